const PRESSED_CONTROLS = 'button, input[type="checkbox"], input[type="range"]';

/** A control that the pointer has let go gives up the focus, or the next key would press or move it again. */
export function installFocusRelease(): void {
  function release(): void {
    const focused = document.activeElement;
    if (focused instanceof HTMLElement && focused.matches(PRESSED_CONTROLS)) focused.blur();
  }
  function onMouseUp(): void {
    release();
    // The click that follows gives a label's checkbox the focus.
    window.setTimeout(release);
  }
  window.addEventListener('mouseup', onMouseUp, true);
}
