// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';
import { Store } from '@/app/store/store';
import type { GameSession } from '@/server/session';
import { setUpNewWorld } from '@/server/setup/newWorld';
import { ManualEnvironment } from '@/server/testing/ManualEnvironment';
import { DIFFICULTY } from '@/simulation/kinds';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { createEmptyWorld, present } from '@/simulation/testing/testWorld';
import { createLoadedClient } from '../testing/testClient';
import { AchievementTracker } from './AchievementTracker';

/**
 * Passes every eligibility check, so each table row overrides just the field it is about.
 * `isUserScenario` has to be an explicit false, because undefined already counts as a player's
 * scenario.
 */
const ELIGIBLE = { isSingleplayer: true, difficulty: DIFFICULTY.NORMAL, scenario: { isUserScenario: false } };

afterEach(() => vi.unstubAllGlobals());

/**
 * Has to run before a tracker is created, so that the tracker finds the stubbed global. The stub
 * reports nothing as unlocked yet, and the returned spy records each unlock.
 */
function installBridge() {
  const unlock = vi.fn(async () => {});
  vi.stubGlobal('desktopBridge', { steamIsAchievementUnlocked: async () => false, steamUnlockAchievement: unlock });
  return unlock;
}

// Each row holds the expected reason, the changes to an eligible game and the mod hash. The
// tutorial row carries a hash too, which pins the precedence of `unsupportedMode` over `modded`.
// The empty `scenario` stands for one of unknown origin.
it.each<[string | null, Partial<GameSession>, string | null]>([
  [null, {}, null],
  ['unsupportedMode', { isTutorial: true }, 'hash'],
  ['modded', {}, 'hash'],
  ['customScenario', { scenario: {}, difficulty: DIFFICULTY.EXTREME }, null],
  ['difficultyTooLow', { difficulty: DIFFICULTY.EASY }, null],
  ['multiplayer', { isSingleplayer: false }, null],
])('finds the reason %s in %j', async (reason, session, modHash) => {
  installBridge();
  const { game } = createLoadedClient({ ...ELIGIBLE, ...session });
  game.$store.commit('modHash', modHash);
  const tracker = new AchievementTracker(game);
  // A timer fires only after the promise callbacks already queued, which gives the bridge's
  // asynchronous answers time to settle.
  await new Promise((resolve) => setTimeout(resolve));
  expect([tracker.ineligibleReason, tracker.pendingDefinitions.length]).toEqual([reason, reason ? 0 : 2]);
});

it('rewards Luxembourg at nine tenths of the real map, not a province sooner, and once', async () => {
  const unlock = installBridge();
  const gameProcessor = createEmptyWorld(readBuiltInMap());
  setUpNewWorld(gameProcessor, { mapConfiguration: readBuiltInScenario('1936') }, new ManualEnvironment().chance);
  const ownCountry = present([...gameProcessor.COUNTRIES].find(({ nameKey }) => nameKey === 'luxembourg'));
  const game = Object.assign(createLoadedClient(ELIGIBLE).game, { gameProcessor, ownCountry, $store: new Store() });
  const tracker = new AchievementTracker(game);
  // Ticks finished before the polled definitions are in place would go unnoticed, and the checks
  // below would then prove nothing.
  await vi.waitUntil(() => tracker.polledDefinitions.length > 0, 30_000);
  // Moves the counter and emits the event without simulating, so provinces change hands only
  // through `conquerOne`.
  const finishTick = (tick: number) => {
    gameProcessor.gameTickCounter = tick;
    gameProcessor.events.emit('onTickFinished');
  };

  // The same filter as in `countConquerableProvinces`, so both sides measure against the same
  // total.
  const land = [...gameProcessor.PROVINCES].filter(({ isOwnable, isImpassable }) => isOwnable && !isImpassable);
  const foreign = land.filter(({ ownerCountry }) => ownerCountry !== ownCountry);
  const conquerOne = () => gameProcessor.changeProvinceOwner(present(foreign.pop()), ownCountry);
  // Stops one province short, in whole numbers to avoid rounding. With 105 provinces the threshold
  // is 95: the loop ends at 94, since 10 * 95 is no longer below 945.
  while (10 * (ownCountry.provinceSet.size + 1) < 9 * land.length) conquerOne();
  // Tick 100 is a polling tick but a province is lacking; at 101 there is enough land but no poll
  // is due. Tick 200 unlocks, and 300 must not unlock again.
  finishTick(100);
  conquerOne();
  finishTick(101);
  expect(unlock).not.toHaveBeenCalled();
  finishTick(200);
  finishTick(300);
  expect(unlock.mock.calls).toEqual([['WORLD_CONQUEST_LUXEMBOURG']]);
});
