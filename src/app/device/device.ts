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
/** Any more, and the panels of a game would not fit side by side. */
const MAX_UPRIGHT_UI_SCALE = 1.6;
/** In a narrower window the sizes follow its width. */
const NARROWEST_ASPECT = 16 / 10;

export function isTouchDevice(): boolean {
  return globalThis.window?.IS_MOBILE_DEVICE === true;
}

/** The style sheets' `--u` in pixels, for sizes that a script works out. */
export function sizeUnitPx(): number {
  return Math.min(window.innerHeight, window.innerWidth / NARROWEST_ASPECT) / 100;
}

export function updateMobileUiScale(): void {
  // The screen's short side, because an on-screen keyboard shrinks the window.
  const height = Math.min(window.screen.width, window.screen.height, window.innerWidth / NARROWEST_ASPECT);
  const isUpright = window.innerWidth <= window.innerHeight;
  const scale = clamp(UNSCALED_HEIGHT_PX / height, 1, isUpright ? MAX_UPRIGHT_UI_SCALE : MAX_UI_SCALE);
  const { style } = document.documentElement;
  style.setProperty('--mobile-ui-scale', String(scale));
  // An upright phone shows the game small, but its menus as large as ever.
  style.setProperty('--menu-scale', String(isUpright ? Math.max(1, UNSCALED_HEIGHT_PX / height) : scale));
}

export function detectDevice(): void {
  window.IS_MOBILE_DEVICE = window.matchMedia('(pointer: coarse) and (hover: none)').matches;
  if (!window.IS_MOBILE_DEVICE) return;
  document.documentElement.classList.add('mobile_device');
  updateMobileUiScale();
  window.addEventListener('resize', updateMobileUiScale);
}
