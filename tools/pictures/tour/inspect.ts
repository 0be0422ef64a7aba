import type { Page } from 'playwright-core';

export interface Findings {
  /** Texts that reach beyond the window, or beyond a box that cuts them and does not scroll. */
  cutTexts: string[];
  smallestTextPx: number;
}

/** Measures every visible text. Whether things overlap is left to the eye. */
export function inspect(page: Page): Promise<Findings> {
  return page.evaluate(() => {
    const slackPx = 2;
    const cutTexts = new Set<string>();
    let smallestTextPx = Number.POSITIVE_INFINITY;
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const { parentElement: holder, textContent } = texts.currentNode;
      const text = textContent?.trim();
      if (!text || !holder?.checkVisibility({ visibilityProperty: true, opacityProperty: true })) continue;
      if (holder.id === 'first_loading_text') continue;
      const range = document.createRange();
      range.selectNode(texts.currentNode);
      const { left, right, top, bottom } = range.getBoundingClientRect();
      // The closed build menu waits there.
      if (right < 0) continue;
      const middle = (top + bottom) / 2;
      let scale = holder.currentCSSZoom;
      let scrolls = false;
      let isCut = false;
      for (let box: HTMLElement | null = holder; box; box = box.parentElement) {
        const style = getComputedStyle(box);
        const edge = box.getBoundingClientRect();
        scale *= Number.parseFloat(style.scale) || 1;
        scrolls ||= style.overflowY === 'auto';
        if (style.overflowX !== 'visible') isCut ||= left < edge.left - slackPx || right > edge.right + slackPx;
        if (style.overflowY === 'hidden' && !scrolls) isCut ||= middle < edge.top || middle > edge.bottom;
      }
      if (isCut) cutTexts.add(text.slice(0, 30));
      smallestTextPx = Math.min(smallestTextPx, scale * Number.parseFloat(getComputedStyle(holder).fontSize));
    }
    return { cutTexts: [...cutTexts], smallestTextPx };
  });
}
