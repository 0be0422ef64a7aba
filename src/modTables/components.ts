import type { ComponentOptions } from 'vue';

const byPath = import.meta.glob<ComponentOptions>('../ui/**/*.vue', { eager: true, import: 'default' });

const bareName = (path: string) => path.slice(path.lastIndexOf('/') + 1, -'.vue'.length);

/** Its own, over those of its mixins. */
function membersOf(component: ComponentOptions, kind: 'methods' | 'computed'): object {
  const inherited = component.mixins?.map((mixin: ComponentOptions) => membersOf(mixin, kind)) ?? [];
  return Object.assign({}, ...inherited, component[kind]);
}

/** A mod finds every member on the component itself, whichever mixin it was written in, and can wrap it there. */
function liftMixins(component: ComponentOptions): ComponentOptions {
  return Object.assign(component, {
    methods: membersOf(component, 'methods'),
    computed: membersOf(component, 'computed'),
  });
}

/** Every component, under the name of its file. */
export const components = Object.fromEntries(
  Object.entries(byPath).map(([path, component]) => [bareName(path), liftMixins(component)]),
);
