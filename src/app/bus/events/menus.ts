import type { SavedGameState } from '@/server/session';
import type { SaveMetadata, SaveOutcome } from '../../storage/SaveMetadata';

/** The menus, and the way into a game and out of it. */
export interface MenuEvents {
  loading: [isShown: boolean];
  'show-fullscreen-loading-bars': [onClosed?: () => void];
  'hide-fullscreen-loading-bars': [onOpened?: () => void];
  'return-to-main-menu': [];
  /** Runs the action at once, or once the player has signed in where his platform asks for that. */
  'run-when-signed-in': [action: () => void];
  'debug-mode-enabled': [];

  'toggle-esc-menu': [];
  'open-esc-menu': [];
  'close-esc-menu': [];
  'open-settings-menu': [];
  'toggle-settings-menu': [];
  'close-settings-menu': [];
  'open-language-menu': [];
  'close-language-menu': [];

  'open-save-menu': [];
  'open-load-menu': [];
  'close-save-menu': [];
  /** `existingId` names the save to replace. */
  'request-save-game': [request: { existingId: string | null; callback?: (outcome: SaveOutcome) => void }];
  'load-game': [loaded: { save: SaveMetadata; saveData: SavedGameState }];

  /** The game could not be brought up to its first state. */
  'game-start-failed': [error: unknown];
  'socket-disconnect': [closed: { code: number; reason?: string }];
  'desync-detected': [];
  'relay-status-change': [isConnected: boolean];
  'server-stalled': [isStalled: boolean];
}
