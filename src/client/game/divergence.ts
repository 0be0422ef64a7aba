/*
 * Checks this client's world against the server's, first by hash and tick number and then, on
 * request, by the whole state. A differing hash leads to a chat warning, an event and a request
 * for the full comparison, which finds where the two states part and sums that up in a digest. The
 * times and flags that keep warnings, requests and reports from piling up are fields of the game.
 */
import { reportCrash } from '@/app/reporting/crashReporter';
import { type DesyncDigest, diffGameStates } from '@/server/digest/diffGameStates';
import type { ServerTick } from '@/server/protocol/messages';
import { gameConfig } from '@/simulation/config/gameConfig';
import { deepEqualsJsonValue, isRecord } from '@/simulation/foundations/values';
import { findFirstDifference, getDebugCompareGameState } from '@/simulation/state/compareState';
import { gameVersion } from '@/simulation/version';
import type { ClientGame } from './ClientGame';

/** Notices that this copy of the world differs from the server's. The game goes on; nothing is repaired. */
export class Divergence {
  compareWithServer(this: ClientGame, tick: ServerTick): void {
    const { gameHash, gameTickCounter } = this.gameProcessor;
    if (gameHash !== tick.gameHash) this.onDesyncThisTick();
    // A differing tick number is only logged, and by itself sets off neither the warning nor the
    // request.
    if (gameTickCounter === tick.gameTickCounter) return;
    console.warn(
      `Game Tick Counter mismatch after server tick processing: ${tick.gameTickCounter}. Client tick ${gameTickCounter}`,
    );
  }

  /**
   * Runs for each tick whose hash differs, so every reaction has its own limit: the chat warning
   * and the request each wait for an interval of their own, and the event is sent only while
   * isDesynced is still false.
   */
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

  onPing(this: ClientGame, roundTripMs: number): void {
    this.$store.commit('pingRTT', roundTripMs);
  }

  /**
   * Logs where the whole state differs from the server's, given as JSON text. That may be a stranger's, so the time
   * grows only with the length of both.
   */
  onFullGameStateCompare(this: ClientGame, serverStateText: string, isJoin = false): void {
    // Text that is not valid JSON throws from here to the caller.
    const serverState: unknown = JSON.parse(serverStateText);
    // Parsed from text like the server's state, so that both sides hold nothing but JSON values
    // and can be compared alike.
    const clientState: unknown = JSON.parse(getDebugCompareGameState(this.gameProcessor));
    if (!isRecord(serverState) || !isRecord(clientState) || deepEqualsJsonValue(serverState, clientState)) return;
    console.warn(
      `{Game State Diff: Client tick: ${this.gameProcessor.gameTickCounter}, Server tick: ${serverState.gameTickCounter}}`,
      findFirstDifference(serverState, clientState),
    );
    const digest = this.buildDesyncDigest(serverState, clientState, isJoin);
    console.warn('Desync digest:', digest, JSON.stringify(digest));
    // Only the first difference found is reported. Later ones still reach the console.
    if (!this.hasSentDesyncReport) reportDesync(clientState.gameId, digest);
    this.hasSentDesyncReport = true;
  }

  buildDesyncDigest(
    this: ClientGame,
    serverState: Record<string, unknown>,
    clientState: Record<string, unknown>,
    isJoin = false,
  ): DesyncDigest {
    const { gameProcessor, joinedAtTick } = this;
    // A client that joined at tick 1200 and is now at 1250 gets a sinceJoin of 50. Without a join
    // tick it is null rather than a misleading number.
    return diffGameStates(serverState, clientState, {
      version: gameVersion,
      src: isJoin ? 'join' : 'runtime',
      joinTick: joinedAtTick,
      sinceJoin: joinedAtTick === null ? null : gameProcessor.gameTickCounter - joinedAtTick,
      speed: gameProcessor.gameSpeed,
      hashPhase: gameProcessor._hashPhase,
      hashInterval: gameConfig.hashGameStateInterval,
    });
  }
}

function reportDesync(gameId: unknown, { summary, seeds, paths, samples, worst }: DesyncDigest): void {
  // The message is the same for every desync, so what tells them apart goes into the tags, and the
  // parts of the digest are attached as JSON text.
  reportCrash(new Error('Desync detected'), {
    tags: { gameId, desyncClass: summary.seedClass, desyncSeed: summary.seedShape, desyncSource: summary.src },
    extra: {
      desyncSummary: JSON.stringify(summary),
      desyncSeeds: JSON.stringify(seeds),
      desyncPaths: JSON.stringify(paths),
      desyncSamples: JSON.stringify(samples),
      desyncWorst: JSON.stringify(worst),
    },
  });
}
