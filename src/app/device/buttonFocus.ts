/** A button that the pointer has pressed gives up the focus, or the next Enter would press it again. */
export function installButtonFocusRelease(): void {
  function release(): void {
    if (document.activeElement instanceof HTMLButtonElement) document.activeElement.blur();
  }
  window.addEventListener('mouseup', release, true);
}
