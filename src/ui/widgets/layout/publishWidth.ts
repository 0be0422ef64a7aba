import { type Ref, watch } from 'vue';

/** Tells the style sheets how wide an element is on the screen, for as long as it exists. Call it in `setup`. */
export function publishWidth(element: Readonly<Ref<HTMLElement | null>>, property: `--${string}`): void {
  watch(element, (shown, _before, onCleanup) => {
    if (!shown) return;
    const { style } = document.documentElement;
    const observer = new ResizeObserver(() => style.setProperty(property, `${shown.getBoundingClientRect().width}px`));
    observer.observe(shown);
    onCleanup(() => {
      observer.disconnect();
      style.removeProperty(property);
    });
  });
}
