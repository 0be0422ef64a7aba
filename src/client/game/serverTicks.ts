import { showErrorToast } from '@/app/components/toasts';
import { errorText } from '@/app/formatting/errorText';
import { fillText } from '@/localisation/placeholders';
import type { ServerTick } from '@/server/protocol/messages';
import type { ClientGame } from './ClientGame';

const PLAYER_DATA_INTERVAL_TICKS = 20;

/** A tick changes the world at once; the interface hears of it once a frame, however many ticks fell into it. */
export class ServerTicks {
  onServerTick(this: ClientGame, tick: ServerTick): void {
    const { isSingleplayer } = this.gameSession;
    // The server of a hosted game has advanced the shared world before it sends the tick.
    const isHosting = !isSingleplayer && this.hasLocalServer();
    if (!isHosting) this.gameProcessor.onTick(tick.actionsThisTick);
    if (!isHosting && !isSingleplayer) this.compareWithServer(tick);
    this.unshownTickCount++;
    this.checkAutosave();
  }

  onTicksFailing(this: ClientGame, error: unknown): void {
    const { gameStoppedTitle, gameStoppedMsg } = this.$store.state.localizedStrings;
    showErrorToast(gameStoppedTitle, fillText(gameStoppedMsg, errorText(error)));
  }

  showServerTicks(this: ClientGame): void {
    if (this.unshownTickCount === 0) return;
    this.previousShownTick = this.$store.state.gameTickCounter;
    this.$store.commit('gameTickCounter', this.gameProcessor.gameTickCounter);
    for (; this.unshownTickCount > 0; this.unshownTickCount--) this.$store.commit('incrementUiUpdateCounter');
    this.uiController.onServerTick();
    if (!this.isScenarioEditor) this.inputManager.onServerTick();
    this.checkSteamPresenceYear();
    if (this.hasPassedMultipleOf(PLAYER_DATA_INTERVAL_TICKS)) {
      this.updateChatGameData();
      this.updatePlayerListData();
    }
  }

  /** For periodic work while ticks are being shown: whether one of them was a multiple of `intervalTicks`. */
  hasPassedMultipleOf(this: ClientGame, intervalTicks: number): boolean {
    const period = (tick: number) => Math.floor(tick / intervalTicks);
    return period(this.gameProcessor.gameTickCounter) !== period(this.previousShownTick);
  }
}
