/** The element that a component's template marks with `ref="name"`, while it is drawn. */
export function elementRef(component: { $refs: Record<string, unknown> }, name: string): HTMLElement | null {
  const element = component.$refs[name];
  return element instanceof HTMLElement ? element : null;
}
