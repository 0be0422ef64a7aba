export interface MeasuredTarget {
  /** The first class of its own, or of the nearest element that has one. */
  className: string;
  /** The space around its middle in which a tap reaches it, measured no further than a finger needs. */
  widthPx: number;
  heightPx: number;
  /** The classes of the panel that lies over its middle or one of its sides. */
  coveredBy: string[];
  /** The classes of all that ends this space. */
  hemmedInBy: string[];
}

export interface MeasuredScreen {
  targets: MeasuredTarget[];
  /** The panels and targets that reach beyond the window, and how far. */
  beyond: { className: string; px: number }[];
}

/** Runs in the page: all that can be pressed, and every panel, but not what a list has scrolled out of sight. */
export function measureTargets(): MeasuredScreen {
  const STEP_PX = 0.5;
  const ENOUGH_PX = 40;
  const EDGE_PX = 3;
  const visible = { visibilityProperty: true, opacityProperty: true };
  // These are methods because the compiler wraps other functions into a call that the page does not know.
  const look = {
    hasHand(element: Element | null): boolean {
      return !!element && getComputedStyle(element).cursor.endsWith('pointer');
    },
    /** Whether a list or a box cuts part of it off. */
    isCut(box: DOMRect, holder: HTMLElement | null): boolean {
      if (!holder || holder === document.body) return false;
      const edge = holder.getBoundingClientRect();
      const slackPx = 0.5 - (holder.clientTop * edge.width) / holder.offsetWidth;
      const isInside =
        box.top > edge.top - slackPx &&
        box.bottom < edge.bottom + slackPx &&
        box.left > edge.left - slackPx &&
        box.right < edge.right + slackPx;
      const { overflowY } = getComputedStyle(holder);
      // The root cuts off what leaves the screen, which is what is looked for.
      const isRoot = overflowY === 'clip' && edge.width >= innerWidth && edge.height >= innerHeight;
      return (!isInside && overflowY !== 'visible' && !isRoot) || look.isCut(box, holder.parentElement);
    },
    coverOf(target: Element, x: number, y: number): string[] {
      let outermost: string[] = [];
      const over = document.elementFromPoint(x, y);
      if (target.contains(over)) return [];
      for (let cover = over; cover && !cover.contains(target); cover = cover.parentElement) {
        // A list scrolls on under its own foot.
        if (getComputedStyle(cover).position === 'sticky' && cover.parentElement?.contains(target)) return [];
        if (cover.classList.length > 0) outermost = [...cover.classList];
      }
      return outermost;
    },
    reach(target: Element, x: number, y: number, dx: number, dy: number): { px: number; end: string[] } {
      let px = 0;
      while (px < ENOUGH_PX && target.contains(document.elementFromPoint(x + dx * px, y + dy * px))) px += STEP_PX;
      return { px, end: look.coverOf(target, x + dx * px, y + dy * px) };
    },
  };

  const measured: MeasuredScreen = { targets: [], beyond: [] };
  for (const element of document.querySelectorAll('body *')) {
    const box = element.getBoundingClientRect();
    if (!box.width || !box.height || !element.checkVisibility(visible) || element.closest('[inert]')) continue;
    // A card that finds no room waits below the screen.
    if (box.top >= innerHeight && element.closest('.floating_card')) continue;
    const style = getComputedStyle(element);
    const isControl = element.matches('button, [role="button"], .standard_button, select, input');
    // A link within a line of text is as high as the line.
    const isLink = !isControl && style.display.startsWith('inline');
    const isTarget =
      (isControl || (look.hasHand(element) && !look.hasHand(element.parentElement) && !isLink)) &&
      style.pointerEvents !== 'none' &&
      !element.matches(':disabled');
    const isPanel =
      ['absolute', 'fixed'].includes(style.position) &&
      (style.backgroundImage !== 'none' || style.backgroundColor !== 'rgba(0, 0, 0, 0)');
    // A tick box is pressed with its line.
    const target = element.closest('label') ?? element;
    if (!(isTarget || isPanel) || look.isCut(target.getBoundingClientRect(), target.parentElement)) continue;

    const className = element.closest('[class]')?.classList[0] ?? '';
    const px = Math.max(-box.left, -box.top, box.right - innerWidth, box.bottom - innerHeight);
    if (px > 0) measured.beyond.push({ className, px });
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    if (!isTarget || !document.elementFromPoint(x, y)) continue;

    const spots = [
      [x, y],
      [box.left + EDGE_PX, y],
      [box.right - EDGE_PX, y],
      [x, box.top + EDGE_PX],
      [x, box.bottom - EDGE_PX],
    ] as const;
    const coveredBy =
      spots.map(([left, top]) => look.coverOf(target, left, top)).find((cover) => cover.length > 0) ?? [];
    const [left, right] = [look.reach(target, x, y, -1, 0), look.reach(target, x, y, 1, 0)];
    const [up, down] = [look.reach(target, x, y, 0, -1), look.reach(target, x, y, 0, 1)];
    measured.targets.push({
      className,
      widthPx: left.px + right.px,
      heightPx: up.px + down.px,
      coveredBy,
      hemmedInBy: [left, right, up, down].flatMap(({ end }) => end),
    });
  }
  return measured;
}
