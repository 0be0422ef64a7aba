import type { ServerEnvironment } from '@/server/environment';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { EventBus } from '../bus/bus';
import type { KeyboardManager } from '../keys/KeyboardManager';
import type { SaveManager } from '../storage/saveManager';
import type { Store } from '../store/store';

/** What the browser tests reach of the page. Higher layers add their members by declaration merging. */
export interface TestHandle {
  store: Store;
  globalEvents: EventBus;
  keyboardManager: KeyboardManager;
  saveManager: SaveManager;
  pageEnvironment: ServerEnvironment;
  getDebugCompareGameState(game: GameProcessor): string;
}

declare global {
  interface Window {
    /** Exists only in a page built with `--mode test`. */
    kestrovaTest: TestHandle;
  }
}

export function exposeToTests(members: Partial<TestHandle>): void {
  if (import.meta.env.MODE === 'test') window.kestrovaTest = { ...window.kestrovaTest, ...members };
}
