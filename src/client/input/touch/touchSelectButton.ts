// The HUD draws the select button, but touches pass through it to the canvas and are told apart by their place.

import type { PointData } from 'pixi.js';
import { clamp } from '@/app/clamp';
import { isHeldUpright } from '@/app/device/device';
import type { Store } from '@/app/store/store';

const findButton = () => document.querySelector<HTMLElement>('.touch_select_button');

export function isOnSelectButton({ x, y }: PointData): boolean {
  const box = findButton()?.getBoundingClientRect();
  if (!box?.width) return false;
  return Math.hypot(x - box.left - box.width / 2, y - box.top - box.height / 2) <= box.width / 2;
}

/** Centres the button on the finger, whole inside its area and under no panel, which would take its touches. */
export function moveSelectButton(store: Store, finger: PointData): void {
  const button = findButton();
  const area = button?.offsetParent?.getBoundingClientRect();
  if (!button || !area) return;
  const radius = button.getBoundingClientRect().width / 2;
  const x = clamp(finger.x, area.left + radius, area.right - radius);
  const y = clamp(finger.y, area.top + radius, area.bottom - radius);
  if (!(document.elementFromPoint(x, y) instanceof HTMLCanvasElement)) return;
  store.commit('touchSelectButtonPosition', {
    x: (x - area.left) / area.width,
    y: (y - area.top) / area.height,
    isUpright: isHeldUpright(),
  });
}
