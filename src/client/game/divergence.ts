import { create as createDiffer } from 'jsondiffpatch';
import type { ServerTick } from '@/server/protocol/messages';
import { gameConfig } from '@/simulation/config/gameConfig';
import { getDebugCompareGameState } from '@/simulation/state/compareState';
import { deepEqualsJsonValue, isRecord } from '@/simulation/utilFuncs/values';
import type { ClientGame } from './ClientGame';

/** Notices that this copy of the world differs from the server's. The game goes on; nothing is repaired. */
export class Divergence {
  compareWithServer(this: ClientGame, tick: ServerTick): void {
    const { gameHash, gameTickCounter } = this.gameProcessor;
    if (gameHash !== tick.gameHash) this.onDesyncThisTick();
    if (gameTickCounter === tick.gameTickCounter) return;
    console.warn(
      `Game Tick Counter mismatch after server tick processing: ${tick.gameTickCounter}. Client tick ${gameTickCounter}`,
    );
  }

  onDesyncThisTick(this: ClientGame): void {
    const now = Date.now();
    const tick = this.gameProcessor.gameTickCounter;
    if (now - this.lastDesyncChatMessageTime >= gameConfig.clientLagWarningIntervalMs) {
      this.lastDesyncChatMessageTime = now;
      this.$globalEvents.$emit('chat-message', {
        text: this.$store.state.localizedStrings.chatDesyncDetected,
        type: 'system',
      });
      console.warn(`Game desynchronized at tick ${tick}`);
    }
    if (!this.isDesynced) {
      this.isDesynced = true;
      this.$globalEvents.$emit('desync-detected');
    }
    if (now - this.sentStateCompareRequestTime > gameConfig.stateCompareRequestIntervalMs) {
      this.sentStateCompareRequestTime = now;
      console.log(`Sending full game state compare request at tick ${tick}`);
      this.networkCommunicator.requestFullStateCompare();
    }
  }

  /** Logs where the whole state differs from the server's, given as JSON text. */
  onFullGameStateCompare(this: ClientGame, serverStateText: string): void {
    const serverState: unknown = JSON.parse(serverStateText);
    const clientState: unknown = JSON.parse(getDebugCompareGameState(this.gameProcessor));
    if (deepEqualsJsonValue(serverState, clientState)) return;
    const serverTick = isRecord(serverState) ? serverState.gameTickCounter : null;
    const differ = createDiffer({
      objectHash: (item, index) => ('id' in item ? String(item.id) : `#${index}`),
    });
    console.warn(
      `{Game State Diff: Client tick: ${this.gameProcessor.gameTickCounter}, Server tick: ${serverTick}}`,
      differ.diff(serverState, clientState),
    );
  }
}
