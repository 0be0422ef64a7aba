/*
 * Follows a single game and reports earned achievements to the desktop bridge. The constructor
 * first settles whether the game counts; only then is the bridge asked which achievements are
 * still open, and the world watched for what those need. World events and finished ticks both end
 * in `check`, which takes an earned definition off the pending list and has it unlocked. That list
 * stays empty until the bridge has answered for all of them, so nothing is checked before then.
 */
import { getDesktopBridge } from '@/app/shells/desktopBridge';
import type { SimulationEvents } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { ClientGame } from '../game/ClientGame';
import { watchWorld } from '../game/watchWorld';
import { ACHIEVEMENTS, type AchievementDefinition, type AchievementEvent } from './achievements';
import { type AchievementIneligibleReason, getAchievementIneligibleReason } from './eligibility';

/** In the desktop shell: watches one game for great deeds, and unlocks each once. */
export class AchievementTracker {
  readonly gameProcessor: GameProcessor;
  readonly ineligibleReason: AchievementIneligibleReason | null = null;
  /** Those that the player has yet to earn. */
  pendingDefinitions: AchievementDefinition[] = [];

  constructor(readonly game: ClientGame) {
    this.gameProcessor = game.gameProcessor;
    // Without the bridge the reason stays null as well, so null alone does not mean that the game
    // is being watched.
    if (!getDesktopBridge()?.steamUnlockAchievement) return;
    this.ineligibleReason = getAchievementIneligibleReason({
      ...game.gameSession,
      isUserScenario: game.gameSession.scenario?.isUserScenario,
      isModded: Boolean(game.$store.state.modHash),
    });
    if (!this.ineligibleReason) this.watchForPending();
  }

  get polledDefinitions(): AchievementDefinition[] {
    return this.pendingDefinitions.filter(({ pollTicks }) => pollTicks);
  }

  private async watchForPending(): Promise<void> {
    const areUnlocked = await Promise.all(ACHIEVEMENTS.map(isUnlocked));
    this.pendingDefinitions = ACHIEVEMENTS.filter((_, index) => !areUnlocked[index]);

    const world = watchWorld(this.gameProcessor);
    // The set gives one subscription per event, even if several definitions name it; the loop
    // inside then serves each of them.
    for (const event of new Set(this.pendingDefinitions.flatMap(({ events }) => events ?? []))) {
      world.on(event, (payload) => {
        // `check` replaces the list instead of changing it, so this loop runs on undisturbed when
        // a definition drops out.
        for (const pending of this.pendingDefinitions)
          if (pending.events?.includes(event)) this.check(pending, payload);
      });
    }
    if (this.polledDefinitions.length > 0) world.on('onTickFinished', () => this.poll());
  }

  private poll(): void {
    for (const pending of this.pendingDefinitions) {
      // With `pollTicks` at 20 the check runs at ticks 20, 40, 60. Definitions without it rely on
      // their events alone.
      if (pending.pollTicks && this.gameProcessor.gameTickCounter % pending.pollTicks === 0) this.check(pending);
    }
  }

  private check(definition: AchievementDefinition, payload?: SimulationEvents[AchievementEvent]): void {
    const { game, gameProcessor } = this;
    const { ownCountry } = game;
    try {
      if (!ownCountry || !definition.check(payload, { game, gameProcessor, ownCountry })) return;
    } catch (error) {
      // One failing check must not stop the others. The definition stays pending and is tried
      // again at its next event or poll.
      console.error(`Achievement check failed for ${definition.id}`, error);
      return;
    }
    // Taken off before the bridge is called, so that an event arriving meanwhile cannot unlock it
    // twice.
    this.pendingDefinitions = this.pendingDefinitions.filter((pending) => pending !== definition);
    unlock(definition);
  }
}

async function isUnlocked({ id }: AchievementDefinition): Promise<boolean> {
  try {
    return (await getDesktopBridge()?.steamIsAchievementUnlocked?.(id)) ?? false;
  } catch (error) {
    console.error(`Failed to read Steam achievement ${id}`, error);
    // If in doubt it counts as still to be earned, and one failed read does not keep the rest from
    // being watched.
    return false;
  }
}

async function unlock({ id }: AchievementDefinition): Promise<void> {
  try {
    await getDesktopBridge()?.steamUnlockAchievement?.(id);
  } catch (error) {
    console.error(`Failed to unlock Steam achievement ${id}`, error);
  }
}
