/** Call these while a component is being created. What they set up ends when the component does. */
import { getCurrentInstance, onScopeDispose, watch } from 'vue';
import { type BusHandlers, globalEvents } from '../bus/bus';
import { KeyboardManager } from '../keys/KeyboardManager';

export function listenOnBus(handlers: BusHandlers): void {
  onScopeDispose(globalEvents.$onEach(handlers));
}

/** While `isOpen` holds, Escape and the phone's back button call `close`. */
export function closeOnEscape(id: string, isOpen: () => boolean, close: () => void): void {
  const keyboardManager = getCurrentInstance()?.proxy?.$keyboardManager;
  if (!keyboardManager) throw new Error(`The Escape handler ${id} was set up outside a component`);
  const pop = () => keyboardManager.popEscapeHandler(id);
  watch(
    isOpen,
    (open, wasOpen) => {
      if (open) keyboardManager.pushEscapeHandler(id, close);
      else if (wasOpen) pop();
    },
    { immediate: true, flush: 'sync' },
  );
  onScopeDispose(() => {
    if (isOpen()) pop();
  });
}

export function restGameKeysWhile(isOpen: () => boolean): void {
  watch(
    isOpen,
    (open, _wasOpen, onCleanup) => {
      if (!open) return;
      KeyboardManager.menusBeforeGame++;
      onCleanup(() => KeyboardManager.menusBeforeGame--);
    },
    { immediate: true, flush: 'sync' },
  );
}

export function listenOnPage<Type extends keyof DocumentEventMap>(
  type: Type,
  handler: (event: DocumentEventMap[Type]) => void,
): void {
  document.addEventListener(type, handler);
  onScopeDispose(() => document.removeEventListener(type, handler));
}

/** Hears the event before any element or other listener does, and so can keep it from them. */
export function listenFirst<Type extends keyof WindowEventMap>(
  type: Type,
  handler: (event: WindowEventMap[Type]) => void,
): void {
  window.addEventListener(type, handler, true);
  onScopeDispose(() => window.removeEventListener(type, handler, true));
}

export function repeatEvery(intervalMs: number, action: () => void): void {
  const interval = window.setInterval(action, intervalMs);
  onScopeDispose(() => window.clearInterval(interval));
}

/** One action that waits for its time. Starting another withdraws it. */
export function createTimer() {
  let timeout: number | undefined;
  const stop = () => window.clearTimeout(timeout);
  onScopeDispose(stop);
  return {
    stop,
    start(delayMs: number, action: () => void): void {
      stop();
      timeout = window.setTimeout(action, delayMs);
    },
  };
}
