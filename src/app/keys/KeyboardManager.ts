import type { EventBus } from '../bus/bus';
import { isTouchDevice } from '../device/device';
import type { Store } from '../store/store';

/**
 * Decides what Escape and the phone's back button do: overlays push a close handler when they open and remove it when
 * they close. It also keeps select-all out of the game, and the on-screen keyboard out of the way.
 */
export class KeyboardManager {
  /** How many menus stand before the game and keep the keys from it. */
  static menusBeforeGame = 0;
  /** The last entry is the top. */
  escapeStack: { id: string; close: () => void }[] = [];
  wasPointerPressedSinceFocus = false;
  private readonly listeners = new AbortController();

  constructor(
    readonly $store: Store,
    readonly $globalEvents: EventBus,
  ) {
    const { signal } = this.listeners;
    window.addEventListener('keydown', (event) => this.onKeyDown(event), { signal });
    if (!isTouchDevice()) return;
    document.addEventListener('pointerdown', () => this.onPointerDown(), { signal, capture: true });
    document.addEventListener('focusin', (event) => this.onFocusIn(event), { signal });
    window.visualViewport?.addEventListener('resize', KeyboardManager.revealFocusedInput, { signal });
  }

  static isInput(element: EventTarget | null | undefined): boolean {
    if (!(element instanceof HTMLElement)) return false;
    return element.tagName === 'INPUT' || element.tagName === 'TEXTAREA' || element.isContentEditable === true;
  }

  static isInputFocused(): boolean {
    return KeyboardManager.isInput(document.activeElement);
  }

  static areGameKeysResting(): boolean {
    return KeyboardManager.menusBeforeGame > 0 || KeyboardManager.isInputFocused();
  }

  static closeOnScreenKeyboard(): void {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  static revealFocusedInput(): void {
    if (KeyboardManager.isInputFocused()) document.activeElement?.scrollIntoView({ block: 'nearest' });
  }

  pushEscapeHandler(id: string, close: () => void): void {
    this.popEscapeHandler(id);
    this.escapeStack.push({ id, close });
  }

  popEscapeHandler(id: string): void {
    this.escapeStack = this.escapeStack.filter((entry) => entry.id !== id);
  }

  hasHandler(id: string): boolean {
    return this.escapeStack.some((entry) => entry.id === id);
  }

  getStackSize(): number {
    return this.escapeStack.length;
  }

  /** Closes the top overlay, or with none open toggles the pause menu of a game. False when there was nothing to do. */
  goBack(): boolean {
    const top = this.escapeStack.pop();
    if (top) {
      top.close();
      return true;
    }
    if (!this.$store.state.isGameVisible) return false;
    this.$globalEvents.$emit('toggle-esc-menu');
    return true;
  }

  destroy(): void {
    this.listeners.abort();
    this.escapeStack = [];
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape' && !event.repeat && this.goBack()) event.preventDefault();

    const isSelectAll = (event.ctrlKey || event.metaKey) && (event.key === 'a' || event.key === 'A');
    if (isSelectAll && !KeyboardManager.isInputFocused()) event.preventDefault();

    const isDone = event.key === 'Enter' && !event.defaultPrevented && event.target instanceof HTMLInputElement;
    if (isDone && isTouchDevice()) KeyboardManager.closeOnScreenKeyboard();
  }

  private onPointerDown(): void {
    this.wasPointerPressedSinceFocus = true;
  }

  /** Focus that jumps from field to field without a touch is the keyboard's Next key: close the keyboard instead. */
  private onFocusIn({ target, relatedTarget }: FocusEvent): void {
    if (target instanceof HTMLInputElement && !target.enterKeyHint) target.enterKeyHint = 'done';
    if (!this.wasPointerPressedSinceFocus && KeyboardManager.isInput(relatedTarget)) {
      KeyboardManager.closeOnScreenKeyboard();
    }
    this.wasPointerPressedSinceFocus = false;
  }
}
