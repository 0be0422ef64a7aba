// @vitest-environment happy-dom
// What a mod wraps on a class of the table is called, also where the game has a fast path of its own.
import { afterEach, expect, it, vi } from 'vitest';
import { actorOf, createPlannedWorld } from '@/ai/testing/statecraft';
import { mapModes } from '@/app/mapModes';
import { createCommandPost } from '@/client/testing/hands';
import { createPlayingClient } from '@/client/testing/testClient';
import { actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { ProvinceRange } from '@/simulation/ranges/ProvinceRange';
import { modPresence } from '@/simulation/registries';
import { rebuildWorld } from '@/simulation/state/rebuild';
import { order, recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createEmptyWorld, createTestWorld, present, runTicks } from '@/simulation/testing/testWorld';
import { classes } from './classes';
import { components } from './components';
import { modules } from './modules';

// Set before any world is created and not set back here, so it holds for every test below.
modPresence.isAnyEnabled = true;
// The spies sit on prototypes that all tests share. Without restoring them, a rule wrapped in one
// test would still govern the next.
afterEach(() => vi.restoreAllMocks());

it('the step rule bends routes and stops marches', () => {
  const { game, a, at } = createTestWorld();
  const unit = recruit(a, 'infantry', at(0, 0));
  const closed = new Set([at(0, 1)]);
  const ends = new Set<Province>();
  // Taken before the spy is placed, since reading it afterwards would give the wrapper and make it
  // call itself. It is called without a receiver, so it works from its arguments alone.
  const { isUnitMovementBlocked } = classes.Pathfinder.prototype;
  vi.spyOn(classes.Pathfinder.prototype, 'isUnitMovementBlocked').mockImplementation((...step) => {
    // The third argument is recorded as the end of the route, while the fourth is the province
    // whose entry is refused.
    ends.add(step[2]);
    return closed.has(step[3]) || isUnitMovementBlocked(...step);
  });
  order(unit, at(0, 2));
  // With (0, 1) closed, the way from (0, 0) to (0, 2) must bend through (1, 1).
  expect(unit.targetPath).toContain(at(1, 1));
  runTicks(game, 1);
  // Each call during planning and marching must have named the end of the whole route, and not the
  // next province on it.
  expect([...ends]).toEqual([at(0, 2)]);
  // Closing the bend after the march has begun shows that the rule is also asked on the way: the
  // unit halts short of its goal.
  closed.add(at(1, 1));
  runUntil(game, () => unit.isStationary);
  expect(unit.currentProvince).not.toBe(at(0, 2));
});

it('troops dig in as the wrapped rule says', () => {
  const { game, a, at } = createTestWorld();
  const unit = recruit(a, 'infantry', at(0, 0));
  // The original is not called, so exactly 0.25 after one tick can only come from the wrapper.
  vi.spyOn(classes.GameProcessor.prototype, 'updateUnitEntrenchment').mockImplementation((digger) => {
    digger.entrenchment = 0.25;
  });
  runTicks(game, 1);
  expect(unit.entrenchment).toBe(0.25);
});

it('a battle ends when the wrapped rule finds a side disengaged', () => {
  const { game, a, b, at } = createTestWorld();
  startWar(a, b);
  const defender = recruit(b, 'infantry', at(2, 0));
  order(recruit(a, 'infantry', at(1, 0)), at(2, 0));
  // Answers true for the defenders and false for the attackers, so the attackers win as soon as
  // the battle asks.
  vi.spyOn(classes.Battle.prototype, 'isSideFullyDisengaged').mockImplementation((isAttackers) => !isAttackers);
  runUntil(game, () => a.gameplayStats.battlesWon > 0);
  // High morale shows that the defender was not worn down, and that the wrapped answer ended the
  // battle.
  expect(defender.morale).toBeGreaterThan(80);
});

it('battles are also rebuilt through the wrapped operations', () => {
  const { game, a, b, at } = createTestWorld();
  startWar(a, b);
  order(recruit(a, 'infantry', at(1, 0)), at(2, 0));
  recruit(b, 'infantry', at(2, 0));
  runUntil(game, () => game.BATTLES.getCount() > 0);
  // Placed only once the battle exists, so the call that first created it is not counted. The
  // single call expected below is the one that rebuilds it.
  const addNewLandBattle = vi.spyOn(classes.GameProcessor.prototype, 'addNewLandBattle');
  rebuildWorld(createEmptyWorld(), game.serializeFullGameState());
  expect(addNewLandBattle).toHaveBeenCalledOnce();
});

it('a save is written by the wrapped operation', () => {
  // Placed before the client is built, so that a reference taken during its creation would be the
  // spy too.
  const serializeFullGameState = vi.spyOn(classes.GameProcessor.prototype, 'serializeFullGameState');
  const { game } = createPlayingClient();
  // Forgets the calls made while the client started but leaves the spy in place, so just the save
  // is counted.
  serializeFullGameState.mockClear();
  game.getSerializedGameStateForSave();
  expect(serializeFullGameState).toHaveBeenCalledOnce();
});

it('computer players ask the wrapped operations also where the game has a shorter way', () => {
  const { game, a, at } = createPlannedWorld();
  recruit(a, 'infantry', at(0, 0));
  const { troopsAi, airUnitsAi } = actorOf(a);
  // The count of 1 beforehand proves that the recruit is seen, so the 0 that follows is due to the
  // wrapped method and not to an empty world.
  expect(troopsAi.calculateBlobTroopCountAllocation().size).toBe(1);
  vi.spyOn(classes.TroopsAi.prototype, 'getAvailableLandUnitSet').mockReturnValue(new Set());
  expect(troopsAi.calculateBlobTroopCountAllocation().size).toBe(0);

  // Range and sight are set by hand to the same single province, which leaves one entry to expect.
  a.provincesWithinAircraftRangeSet = new ProvinceRange([at(1, 1)], game.provinceMaskWordCount);
  a.visibleProvincesSet = new Set([at(1, 1)]);
  vi.spyOn(classes.AirUnitsAi.prototype, 'getTroopsInWaterFactor').mockReturnValue(50);
  // No influence is passed in, so the value must come from the wrapped factor of 50, within 0.05.
  expect(airUnitsAi.computeInfluenceMaps([])).toEqual([[at(1, 1), expect.closeTo(50, 1)]]);

  vi.spyOn(classes.GlobalAi.prototype, 'findCountryBlobs').mockReturnValue([new Set([at(0, 0)])]);
  // The country gains a province that the wrapped method does not name. Finding only (0, 0) in the
  // map shows that the result was taken from the wrapper and not worked out another way.
  game.changeProvinceOwner(at(2, 0), a);
  game.globalAi.onTick(true);
  expect(game.globalAi.countryBlobsMap.get(a)).toEqual([new Set([at(0, 0)])]);
});

it('a computer player proposes what the wrapped evaluation favours', () => {
  const { game, a, c } = createPlannedWorld();
  const { prototype } = classes.DiplomacyAi;
  const { _evaluateAction } = prototype;
  // A function and not an arrow, because the original needs the calling instance as its "this".
  vi.spyOn(prototype, '_evaluateAction').mockImplementation(function (this: typeof prototype, other, type) {
    const isFavoured = other === c && type === actionTypes.GUARANTEE;
    // Keeps the rest of the original evaluation and changes only the score: 1 for a guarantee to
    // country c, and -0.1 for everything else.
    return { ...present(_evaluateAction.call(this, other, type)), proposalScore: isFavoured ? 1 : -0.1 };
  });
  actorOf(a).diplomacyAi.chooseApproach()?.execute();
  // Matching an array also checks its length, so exactly one action may be queued.
  expect(game.aiActionQueue).toMatchObject([{ type: actionTypes.GUARANTEE, targetCountryId: c.id }]);
});

it('the map takes the steps of its classes by name', () => {
  const { CountryController, InputManager, UnitController, UnitLabel } = classes;
  // These spies have no implementation of their own, so the originals still run and the calls are
  // merely recorded. They are placed before the command post is created, so that its set-up goes
  // through them as well.
  const steps = [
    vi.spyOn(CountryController.prototype, 'refreshProvinceTint'),
    vi.spyOn(CountryController.prototype, 'updateAtomicBombBlackScreen'),
    vi.spyOn(CountryController.prototype, 'getBuildEffectLines'),
    vi.spyOn(CountryController.prototype, 'onDestroyCountry'),
    vi.spyOn(InputManager.prototype, 'onProvinceClickPolitical'),
    vi.spyOn(UnitController.prototype, 'restackProvince'),
    vi.spyOn(UnitLabel.prototype, 'createMovementArrow'),
  ];
  // The actions below are there to trigger the spied steps: dragging, clicking a label, ordering a
  // move, hovering in build mode and destroying a country.
  const { game, at, country, deploy, drag, spot, clickLabel, pointer, run } = createCommandPost();
  drag([spot(1, 0)]);
  const [unit] = deploy('A', 'infantry', 1, [0, 0]);
  clickLabel(unit);
  order(present(unit), at(1, 0).gameProvince);
  game.$store.commit('mapMode', mapModes.UNIT_BUILD);
  game.$store.commit('selectedBuildItemValue', 'fort');
  // Ample means keep the cost of the fort from standing in the way of the build display.
  Object.assign(country('A'), { money: 1e9, construction: 1e9 });
  run();
  pointer('move', spot(1, 0));
  game.gameProcessor.destroyCountry(country('D'));
  // A second run after the destruction gives the client the chance to react to it.
  run();
  // Collects the steps that were not called, so one failure shows all that were missed and not
  // just the first.
  expect(steps.filter((step) => step.mock.calls.length === 0).map((step) => step.getMockName())).toEqual([]);
});

it('the methods of a mixin are found on the component', () => {
  // Reads the methods of the component itself, where the lifting of mixins must have put this one.
  expect(components.gameUI?.methods).toHaveProperty('getResourceTooltip');
  expect(Object.keys(components)).toEqual(expect.arrayContaining(['chatBox', 'basicProgressBar', 'app']));
});

it("the rules' own functions keep the names by which mods call them", () => {
  // Names that mods call and that must therefore survive any move between the merged modules. The
  // list is split at blanks and line breaks, so its layout is free.
  const names = `getBuildableItemIndex getBuildingItems findBuildingItem getMaxLevel getUnitVisualsSource
    getQueuedBuildingCountInProvince getBuildingTotalLevelInProvince getNonCoreProductionMod
    calculateBuildingLevelChangeGains getChangeableResourceNames isChangeableResource getResourceLabel
    isStockpileField getResourceAmount setResourceAmount addResourceAmount canAffordResourceCosts canAfford pay refund
    calculateCountryStats countUnits getCountryPowerScore calculateAverageDevastation transferProvincesCooldownKey
    getDiplomaticActionTimeoutTicks canAnswerProposal getProvinceTransferCooldownRemainingTicks
    getMaxVolunteerDivisions getMaxTransferProvinceCount getProvinceTransferDevastation canTransferProvinceTo
    getNonAggressionPactDecayProgress getNonAggressionPactDevastationPenalty getEarlyPeaceDevastationPenalty
    getPeaceTimeoutProgress getPeaceTimeoutDevastationPenalty calculateCasusBelliCost getMaxPuppetCount
    canShowFormablePuppet canEstablishFormablePuppet canShowFormableProclaim canProclaimFormable calculateAngle
    angleDifference rotateVector distanceBetweenPoints squaredDistanceBetweenPoints rectangleContains isInsideCircle
    doRectanglesIntersect findLineIntersectPoint calculateProvinceCenterPos getIdeologyModifier applyIdeologyModifiers
    applyIdeologyAndTechnologies resetAndReapplyAllModifiers calculateMoneyPrintingResults canPrintMoney
    calculateLoanResults canAffordLoan canTakeMoreLoans getRemainingLoanSlots calculateBuySellMarketPrice
    getReformSpeed getReformCost getCivilWarSupport dateToMs getDateMsFromTick getTickTimeForSpeed monthsToTicks
    daysToTicks yearsToTicks setPrescision capitalizeFirstLetter arraysEqual isRecord hasEntries deepEqualsJsonValue
    idsOf findByIds getDebugCompareGameState`;
  // Further functions may be present, but a listed one that is renamed or removed fails the test.
  expect(Object.keys(modules.utilFuncs)).toEqual(expect.arrayContaining(names.split(/\s+/)));
});
