/*
 * Exercises army automation in a small test world, from the orders it gives down to the fronts and
 * quotas behind them. A shared helper collects the orders and feeds them back on the following
 * tick, so a test sees both what was ordered and what came of it. Tests that call `onTick` with an
 * empty list withhold the orders on purpose. The fronts, the quotas and the reading of saved
 * armies are also tested directly, without the automation.
 */
import { describe, expect, it } from 'vitest';
import type { LandArmyAssignment } from '@/app/snapshots/armies';
import { findByIds } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import type { GameAction } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import { findWorldDifference } from '@/simulation/state/compareState';
import { addBuilding, buildBase, order, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestWorld } from '@/simulation/testing/testWorld';
import type { Unit } from '@/simulation/units/Unit';
import { ArmyAutomation, type ArmyOrder } from './ArmyAutomation';
import { calculateProvinceUnitDistribution } from './frontQuotas';
import { FrontSurvey } from './fronts';
import { readSavedArmies } from './savedArmies';

/** A's army faces B. Its orders come back with the next tick, as from a server. */
function createCommand() {
  const world = createTestWorld();
  const { game, a, b } = world;
  const orders: ArmyOrder[] = [];
  // Orders given but not yet delivered; `run` empties this into the next tick.
  const inTransit: GameAction[] = [];
  const stranded: string[][] = [];
  const automation = new ArmyAutomation(game, {
    country: () => a,
    threatenedCoasts: () => new Set(),
    visibleProvinces: () => null,
    send(given) {
      orders.push(given);
      inTransit.push({ ...given, countryTakingActionId: a.id });
    },
    onStranded: (armyIds) => stranded.push(armyIds),
  });
  a._isHuman = true;
  return {
    ...world,
    automation,
    orders,
    stranded,
    // Marks the assignments as changed, so a pass follows at the next finished tick whatever its
    // number. The land and the air army share one id, and the unit's category decides which of
    // them leads it.
    assign(units: Unit[], changes: Partial<LandArmyAssignment> = {}) {
      automation.onArmyAssignmentsUpdated({
        armies: [{ id: 'army', assignedCountryId: b.id, attackMode: 'pause', useAlliedTerritory: false, ...changes }],
        airArmies: [{ id: 'army', assignedCountryId: b.id }],
        unitAssignments: new Map(units.map(({ id }) => [id, 'army'])),
      });
    },
    run(ticks: number) {
      // The queue is emptied before the tick starts, so an order given during a tick arrives one
      // tick later. Hence the many `run(2)` calls: one tick to give the order, one to carry it
      // out.
      for (let tick = 0; tick < ticks; tick++) game.onTick(inTransit.splice(0));
    },
  };
}

/**
 * The end of the unit's path or, without a path, the place where it stands.
 */
const destinationOf = (unit: Unit) => unit.targetPath?.at(-1) ?? unit.currentProvince;

describe('an army', () => {
  it('lines the border, leaves in place who is there, and then falls silent', () => {
    const { a, at, assign, run, orders } = createCommand();
    const army = [at(0, 1), at(0, 2), at(1, 0)].map((province) => recruit(a, 'infantry', province));
    // Never assigned to the army, so it must stay where it is.
    const reserve = recruit(a, 'infantry', at(0, 1));
    assign(army);
    run(300);
    expect(army.map(destinationOf).map(({ id }) => id)).toEqual([at(1, 1).id, at(1, 2).id, at(1, 0).id]);
    expect(destinationOf(reserve).id).toBe(at(0, 1).id);
    // One order per post that still has to be reached. The unit at (1, 0) already stands at its
    // post, and the later passes within the 300 ticks add nothing.
    expect(orders).toHaveLength(2);
  });

  it('leaves alone a unit that the player has sent, until it has arrived', () => {
    // The assignment has to precede the player's order, because an override is recorded only for a
    // unit that an army leads.
    const { a, at, assign, run } = createCommand();
    const unit = recruit(a, 'motorized', at(1, 1));
    assign([unit]);
    // Two steps, since a unit on its first one still counts as standing at its post.
    order(unit, at(0, 0));
    let hasArrived = false;
    for (let tick = 0; tick < 3000 && !hasArrived; tick++) {
      run(1);
      hasArrived = unit.currentProvince === at(0, 0);
    }
    // The override is lifted only during a pass. Any 50 consecutive ticks contain a regular one,
    // and the rest leave time for the new order to arrive.
    run(52);
    expect([hasArrived, destinationOf(unit).id]).toEqual([true, at(1, 1).id]);
  });

  it('leaves alone a unit that the player sends where it is already going', () => {
    const { a, at, assign, run } = createCommand();
    const unit = recruit(a, 'infantry', at(0, 0));
    assign([unit]);
    run(2);
    const post = destinationOf(unit);
    order(unit, post);
    // Turning the army to A itself swaps the border front for defence fronts. The unit must still
    // keep the destination that the player confirmed.
    assign([unit], { assignedCountryId: a.id });
    run(2);
    expect([post.id, destinationOf(unit).id]).toEqual([at(1, 1).id, at(1, 1).id]);
  });

  it('attacks when told to and breaks off when told to', () => {
    const { a, b, at, assign, run } = createCommand();
    const army = [0, 1, 2].map((row) => recruit(a, 'infantry', at(1, row)));
    const isAttacking = () => army.some(({ targetProvince }) => targetProvince?.ownerCountry === b);
    startWar(a, b);
    assign(army, { attackMode: 'fast' });
    for (let tick = 0; tick < 3000 && !isAttacking(); tick++) run(1);
    expect(isAttacking()).toBe(true);
    // Falls back to the default mode `pause`: the first tick sends the halt order and the second
    // applies it.
    assign(army);
    run(2);
    expect(isAttacking()).toBe(false);
  });

  it('is stranded while nobody in it stands where there is a way to its target, whatever an ally may border', () => {
    const { game, a, b, c, at, assign, run, stranded } = createCommand();
    const unit = recruit(a, 'infantry', at(0, 1));
    game.diplomacyProcessor.addNewAlliance(a, b);
    // B is across the border, so there is a front even though B is an ally. C can be reached only
    // through B, which `useAlliedTerritory: false` forbids. A is the army's own country and never
    // leaves it stranded.
    for (const target of [b, c, a]) {
      assign([unit], { assignedCountryId: target.id });
      run(1);
    }
    expect(stranded.splice(0)).toEqual([[], ['army'], []]);

    game.destroyCountry(c);
    // The id of a fallen country still counts as a target without a way to it, whereas null means
    // that no target was set.
    for (const assignedCountryId of [c.id, null]) {
      assign([unit], { assignedCountryId });
      run(1);
    }
    expect(stranded).toEqual([['army'], []]);
  });

  it('thinks once in a pause that falls on its tick, and again when it is changed', () => {
    const { game, a, at, assign, run, orders } = createCommand();
    const army = [recruit(a, 'infantry', at(0, 1))];
    // Leaves the counter at 50, a multiple of the pass interval. In the pause every further tick
    // carries that same number, so only the memory of the last pass keeps each from being due
    // again.
    run(51);
    game.setGameSpeed(0);
    expect(game.gameTickCounter).toBe(50);
    // These orders never arrive, so that every pass would give them again.
    for (const passes of [1, 2]) {
      assign(army);
      for (let tick = 0; tick < 10; tick++) game.onTick([]);
      expect(orders).toHaveLength(passes);
    }
  });

  it('sends a wing to its target once, however long it flies', () => {
    const { a, b, at, assign, run, orders } = createCommand();
    buildBase('airport', at(0, 0));
    at(2, 0).buildings.goodsFactory = 4;
    const wing = recruit(a, 'bomber', at(0, 0));
    startWar(a, b);
    // Each round forces a pass, and the air planner orders the wing anew each time. The repeats
    // are held back because the wing's path already ends at that province.
    for (let pass = 0; pass < 5; pass++) {
      assign([wing]);
      run(2);
    }
    expect([destinationOf(wing).id, wing.currentProvince.id]).toEqual([at(2, 0).id, at(0, 0).id]);
    expect(orders).toHaveLength(1);
  });

  it('changes the world by nothing but its orders', () => {
    // Twin worlds with the same setup, of which only one has armies to lead. Both tick without
    // receiving orders, so a difference could come only from the automation writing to its world.
    const [led, untouched] = [createCommand(), createCommand()];
    for (const { game, a, b, at } of [led, untouched]) {
      addBuilding(at(0, 0), 'airport');
      game.updatePendingRanges();
      for (const type of ['infantry', 'tank', 'fighter', 'bomber']) recruit(a, type, at(0, 0));
      recruit(b, 'infantry', at(2, 1));
      startWar(a, b);
    }
    // With a shared id, the id itself cannot tell the two worlds apart.
    untouched.game.gameId = led.game.gameId;
    led.assign([...led.a.unitSet], { attackMode: 'fast' });
    for (let tick = 0; tick < 200; tick++) for (const { game } of [led, untouched]) game.onTick([]);
    const ordered = led.orders.flatMap(({ unitsIdList }) => findByIds(led.game.UNITS, unitsIdList));
    // Guards against an empty success: both land and air units must have been given orders.
    expect(new Set(ordered.map(({ category }) => category))).toEqual(
      new Set([unitCategories.LAND, unitCategories.AIR]),
    );
    expect(findWorldDifference(led.game, untouched.game)).toBeFalsy();
  });
});

describe('fronts', () => {
  it('of defence follow the worst danger of each province', () => {
    const { a, b, at } = createTestWorld();
    startWar(b, a);
    const frontsOf = (threatened: Province[]) => {
      // A new survey for each call, since it remembers threats and would miss the changed power
      // score below.
      const survey = new FrontSurvey(a, new Set(threatened));
      return survey.frontsIn(a.provinceSet, a).map(({ threat, provinces }) => [threat.toFixed(2), provinces.length]);
    };
    expect(frontsOf([])).toEqual([
      ['0.40', 3],
      ['0.25', 1],
    ]);
    // The threatened coast weighs 0.50, more than B's minimum of 0.40, so (1, 2) leaves B's front
    // and forms one of its own.
    expect(frontsOf([at(1, 2)])).toEqual([
      ['0.40', 2],
      ['0.25', 1],
      ['0.50', 1],
    ]);
    // The threat is the root of the power ratio, capped at 4, which a ratio of 16 reaches. That
    // outweighs the 0.50 of the coast, so (1, 2) returns to B's front.
    b.stats.countryPowerScore = 1000;
    expect(frontsOf([at(1, 2)])).toEqual([
      ['4.00', 3],
      ['0.25', 1],
    ]);
  });

  it('reach through an ally only when allowed, and when he is in the war', () => {
    const { game, a, b, c, at } = createTestWorld();
    game.diplomacyProcessor.addNewAlliance(a, b);
    const countFronts = (joinsAllies: boolean) => {
      const survey = new FrontSurvey(a, new Set());
      return survey.frontsIn(survey.regionOf(at(0, 0), joinsAllies) ?? new Set(), c).length;
    };
    expect(countFronts(true)).toBe(0);
    startWar(c, b);
    // A does not border C, so its own land yields no front. B's border with C counts only once B
    // is at war and its land may be used.
    expect([countFronts(false), countFronts(true)]).toEqual([0, 1]);
  });

  it('share units by threat and length, and space them out from an end', () => {
    const { at } = createTestWorld();
    const line = (row: number, columns: number[]) => columns.map((column) => at(column, row));
    // The weights are 1 * √4 = 2, 0.25 * √7 ≈ 0.66 and 0.5 * √1 = 0.5, which split the ten units
    // into 7, 2 and 1. The columns are shuffled because each line has to be put in order from one
    // of its ends.
    const quotas = calculateProvinceUnitDistribution(10, [
      { threat: 1, provinces: line(0, [2, 0, 1, 3]) },
      { threat: 0.25, provinces: line(3, [6, 5, 4, 3, 2, 1, 0]) },
      { threat: 0.5, provinces: line(1, [0]) },
    ]);
    const held = (row: number, length: number) =>
      Array.from({ length }, (_, column) => quotas.get(at(column, row)) ?? 0);
    // Seven units on four provinces give one each and three spare, at places 0, 2 and 3. Two units
    // on seven provinces are both spare and go to places 1 and 5.
    expect([held(0, 4), held(3, 7), held(1, 1)]).toEqual([[2, 1, 2, 2], [0, 1, 0, 0, 0, 1, 0], [1]]);
  });
});

it('takes from a damaged save the armies that it can', () => {
  // Mixes usable entries with a null army, a country that the lookup does not know, a string in
  // place of a list and an assignment that is no pair. Bad entries are dropped singly, without
  // losing their neighbours.
  const saved = {
    armies: { 2: [null, { id: 'land_army_1', assignedCountryId: 999, attackMode: '' }], 4: 'none' },
    unitAssignments: [[1, 'land_army_1'], 7],
  };
  expect(readSavedArmies(saved, () => null)).toMatchObject({
    armies: { 2: [{ id: 'land_army_1', assignedCountry: null, attackMode: 'pause' }], 4: [] },
    unitAssignments: [[1, 'land_army_1']],
  });
});
