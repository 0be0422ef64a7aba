import type { ClientGame } from '@/client/game/ClientGame';

declare module '@/app/page/testHandle' {
  interface TestHandle {
    /** Appears a moment after the menu, once the game's code has arrived. */
    clientGame: ClientGame;
  }
}
