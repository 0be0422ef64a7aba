import { clamp } from '../clamp';

declare global {
  interface Window {
    /** True on phones and tablets, inside the phone shell or in a browser. Set at start-up. */
    IS_MOBILE_DEVICE?: boolean;
  }
}

/** Shared by every touch gesture: how long a finger must rest, and how far it may stray meanwhile. */
export const TOUCH_HOLD_MS = 250;
export const TOUCH_MOVE_THRESHOLD_PX = 14;

/** The interface is drawn at its plain size from this window height up, and at most twice as large below it. */
const UNSCALED_HEIGHT_PX = 800;
const MAX_UI_SCALE = 2;
/** In a narrower window the sizes follow its width. */
const NARROWEST_ASPECT = 16 / 10;
/** A touch screen that is held upright has its own layout, in sizes for fingers. */
const UPRIGHT_UNIT_PX = 8;

export function isTouchDevice(): boolean {
  return globalThis.window?.IS_MOBILE_DEVICE === true;
}

export function isHeldUpright(): boolean {
  return isTouchDevice() && window.innerWidth <= window.innerHeight;
}

/** The style sheets' `--u` in pixels, for sizes that a script works out. */
export function sizeUnitPx(): number {
  const unit = Math.min(window.innerHeight, window.innerWidth / NARROWEST_ASPECT) / 100;
  return isHeldUpright() ? Math.max(UPRIGHT_UNIT_PX, unit) : unit;
}

export function updateMobileUiScale(): void {
  // The screen's short side, because an on-screen keyboard shrinks the window.
  const height = Math.min(window.screen.width, window.screen.height, window.innerWidth / NARROWEST_ASPECT);
  const scale = isHeldUpright() ? 1 : clamp(UNSCALED_HEIGHT_PX / height, 1, MAX_UI_SCALE);
  const { style } = document.documentElement;
  style.setProperty('--mobile-ui-scale', String(scale));
  if (isHeldUpright()) style.setProperty('--u', `${sizeUnitPx()}px`);
  else style.removeProperty('--u');
}

export function detectDevice(): void {
  window.IS_MOBILE_DEVICE = window.matchMedia('(pointer: coarse) and (hover: none)').matches;
  if (!window.IS_MOBILE_DEVICE) return;
  document.documentElement.classList.add('mobile_device');
  updateMobileUiScale();
  window.addEventListener('resize', updateMobileUiScale);
}
