export interface MeasuredText {
  words: string;
  /** Of the nearest element that has one. */
  className: string;
  sizePx: number;
  /** Those that are in sight. */
  lines: { left: number; right: number; middle: number }[];
  /** How far it reaches beyond the window, or beyond a box that cuts it and does not scroll. */
  cutPx: number;
  /** How far it reaches beyond the plate that it is written on. */
  spillPx: number;
  /** Texts of one layer are laid out together, and none is meant to cover another. */
  layer: number;
}

/** Runs in the page: every visible text, and the hints in empty fields. */
export function measureTexts(): MeasuredText[] {
  const measured: MeasuredText[] = [];
  const layers: (Element | undefined)[] = [];
  const visible = { visibilityProperty: true, opacityProperty: true };

  const nodes = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (nodes.nextNode()) {
    const { parentElement: holder, textContent } = nodes.currentNode;
    const words = textContent?.trim();
    if (!words || !holder?.checkVisibility(visible) || holder.id === 'first_loading_text') continue;
    const range = document.createRange();
    range.selectNode(nodes.currentNode);
    const { left, right, top } = range.getBoundingClientRect();
    // The closed build menu waits there, and so do the cards that find no room.
    if (right <= 0 || top >= innerHeight) continue;

    let lines = [...range.getClientRects()].map((r) => ({ left: r.left, right: r.right, middle: r.y + r.height / 2 }));
    let sizePx = holder.currentCSSZoom * Number.parseFloat(getComputedStyle(holder).fontSize);
    let [cutPx, scrolls, scrollsSideways] = [0, false, false];
    let spillPx: number | undefined;
    let layer: Element | undefined;
    for (let box: HTMLElement | null = holder; box; box = box.parentElement) {
      const style = getComputedStyle(box);
      const edge = box.getBoundingClientRect();
      const sideways = Math.max(edge.left - left, right - edge.right);
      const upOrDown = Math.max(...lines.flatMap(({ middle }) => [edge.top - middle, middle - edge.bottom]));
      sizePx *= Number.parseFloat(style.scale) || 1;
      scrolls ||= ['auto', 'scroll'].includes(style.overflowY) || style.webkitLineClamp !== 'none';
      scrollsSideways ||= ['auto', 'scroll'].includes(style.overflowX);
      if (style.overflowX !== 'visible')
        cutPx = Math.max(cutPx, scrollsSideways ? 0 : sideways, scrolls ? 0 : upOrDown);
      if (style.overflowY !== 'visible')
        lines = lines.filter(({ middle }) => middle > edge.top && middle < edge.bottom);
      const isPlate = style.backgroundImage !== 'none' || style.backgroundColor !== 'rgba(0, 0, 0, 0)';
      if (isPlate && !layer) spillPx ??= Math.max(scrollsSideways ? 0 : sideways, scrolls ? 0 : upOrDown);
      if (['absolute', 'fixed', 'sticky'].includes(style.position)) layer ??= box;
    }
    if (!layers.includes(layer)) layers.push(layer);
    const className = holder.closest('[class]')?.classList[0] ?? '';
    measured.push({ words, className, sizePx, lines, cutPx, spillPx: spillPx ?? 0, layer: layers.indexOf(layer) });
  }

  const pen = document.createElement('canvas').getContext('2d');
  for (const field of document.querySelectorAll<HTMLInputElement>('input:placeholder-shown')) {
    if (!pen || !field.checkVisibility(visible)) continue;
    const { fontSize, fontFamily, letterSpacing, paddingLeft, paddingRight } = getComputedStyle(field);
    Object.assign(pen, { font: `${fontSize} ${fontFamily}`, letterSpacing: letterSpacing.replace('normal', '0px') });
    const room = field.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    measured.push({
      words: field.placeholder,
      className: field.classList[0] ?? '',
      sizePx: field.currentCSSZoom * Number.parseFloat(fontSize),
      lines: [],
      cutPx: pen.measureText(field.placeholder).width - room,
      spillPx: 0,
      layer: -1,
    });
  }
  return measured;
}
