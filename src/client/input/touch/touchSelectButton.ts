// The HUD draws the select button, but touches pass through it to the canvas and are told apart by their place.

import type { PointData } from 'pixi.js';
import { clamp } from '@/app/clamp';
import type { Store } from '@/app/store/store';

const findButton = () => document.querySelector<HTMLElement>('.touch_select_button');

export function isOnSelectButton({ x, y }: PointData): boolean {
  const box = findButton()?.getBoundingClientRect();
  if (!box?.width) return false;
  return Math.hypot(x - box.left - box.width / 2, y - box.top - box.height / 2) <= box.width / 2;
}

/** Centres the button on the finger, as far as it stays whole inside its area. */
export function moveSelectButton(store: Store, { x, y }: PointData): void {
  const button = findButton();
  const area = button?.offsetParent?.getBoundingClientRect();
  if (!button || !area) return;
  const radius = button.getBoundingClientRect().width / 2;
  const share = (offset: number, size: number) => clamp(offset, radius, size - radius) / size;
  store.commit('touchSelectButtonPosition', {
    x: share(x - area.left, area.width),
    y: share(y - area.top, area.height),
  });
}
