import type { ComponentPublicInstance } from 'vue';
import type { TooltipRequest } from '@/app/snapshots/tooltips';

export type TooltipData = Omit<TooltipRequest, 'event'>;

declare module 'vue' {
  interface ComponentCustomOptions {
    /** What the anchored tooltip shows while the pointer rests inside the component. See `offerTooltipData`. */
    __getTooltipData?(): TooltipData;
  }
}

/** By root element: a production build keeps no link from an element to its component. */
const providers = new WeakMap<Element, ComponentPublicInstance>();

/** Call in `mounted`, to have the component's `__getTooltipData` found. */
export function offerTooltipData(component: ComponentPublicInstance): void {
  providers.set(component.$el, component);
}

/** Asks the nearest provider around an element. */
export function findTooltipData(element: Element | null): TooltipData | undefined {
  if (!element) return undefined;
  const provider = providers.get(element);
  return provider?.$options.__getTooltipData?.call(provider) ?? findTooltipData(element.parentElement);
}
