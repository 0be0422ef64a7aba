import { type Ref, watch } from 'vue';

type ElementRef = Readonly<Ref<HTMLElement | null>>;

/** Reports when an element appears and whenever its size changes. Call it in `setup` or in a lifecycle hook. */
export function watchSize(element: () => HTMLElement | null, onResize: (shown: HTMLElement) => void): void {
  watch(element, (shown, _before, onCleanup) => {
    if (!shown) return;
    const observer = new ResizeObserver(() => onResize(shown));
    observer.observe(shown);
    onCleanup(() => observer.disconnect());
  });
}

/** Tells the style sheets an element's size on the screen as `NAME-width` and `NAME-height`, while it exists. */
export function publishSize(element: ElementRef, name: `--${string}`): void {
  const { style } = document.documentElement;
  const sides = ['width', 'height'] as const;
  watchSize(
    () => element.value,
    (shown) => {
      const box = shown.getBoundingClientRect();
      for (const side of sides) style.setProperty(`${name}-${side}`, `${box[side]}px`);
    },
  );
  watch(element, (_shown, _before, onCleanup) =>
    onCleanup(() => {
      for (const side of sides) style.removeProperty(`${name}-${side}`);
    }),
  );
}
