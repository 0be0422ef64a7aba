/*
 * Runs orders, steps and arrivals against a small grid world whose provinces are addressed by
 * column and row. A typical test recruits units, starts the wars it needs, gives an order and runs
 * ticks until a condition holds, then reads the position and travel state from the units. The
 * first group measures single steps, the second what orders do to a path, and the third how air
 * wings transfer between airports beyond their range. Several expectations rest on exact tick
 * counts, so a change of speed or of the order of work within a tick will show up here.
 */
import { describe, expect, it, vi } from 'vitest';
import { actionTypes } from '../orders/actions';
import { buildBase, order, recruit, runUntil, startWar } from '../testing/testForces';
import { createTestWorld, present, runTicks } from '../testing/testWorld';
import type { Unit } from '../units/Unit';

/**
 * Goes through the action handler rather than unitCancelMove, so the exceptions for beaten troops
 * and transfer flights apply. It takes effect at once, without a tick.
 */
function halt(unit: Unit): void {
  const { gameProcessor: game, ownerCountry: owner, id } = unit;
  game.processUnitHaltAction({ type: actionTypes.UNIT_HALT, countryTakingActionId: owner.id, unitsIdList: [id] });
}

describe('a step', () => {
  type Cell = [column: number, row: number];
  // A row names the units, the start, the target and the progress of the first unit after one
  // tick. Infantry makes 50 at home, 30 up a mountain and 21 from the mountains into enemy land,
  // which is 50 times 0.6 times 0.7.
  it.each<[string, string[], Cell, Cell, number]>([
    ['at home', ['infantry'], [2, 0], [3, 0], 50],
    ['of tanks that wait for infantry', ['tank', 'infantry'], [2, 0], [3, 0], 50],
    ['of aircraft that wait for nobody', ['fighter', 'infantry'], [2, 0], [3, 0], 175],
    ['into enemy land', ['motorized'], [2, 0], [1, 0], 105],
    ['up into the mountains', ['infantry'], [2, 1], [2, 2], 30],
    ['from the mountains into enemy land', ['infantry'], [2, 2], [1, 2], 21],
    ['over a strait into enemy land', ['tank'], [3, 1], [5, 1], 49],
    ['on board', ['infantry'], [3, 0], [4, 0], 35],
    ['on board with an escort', ['infantry', 'warship'], [3, 0], [4, 0], 70],
    ['of a ship out of port', ['warship'], [3, 0], [4, 0], 210],
    ['of troops at sea', ['tank'], [4, 0], [4, 1], 75],
  ])('%s', (_, types, from, to, progress) => {
    const { game, a, b, c, at } = createTestWorld();
    // The country in the middle is at war on both sides, so that the rows can step into enemy land
    // to the west and over the strait to the east.
    startWar(b, a);
    startWar(b, c);
    buildBase('port', at(3, 0));
    const group = types.map((type) => recruit(b, type, at(...from)));
    order(group, at(...to));
    runTicks(game, 1);
    expect(group[0]?.travelProgress).toBe(progress);
  });

  it('over a strait ends when an enemy fleet lies in it', () => {
    const { game, b, c, at } = createTestWorld();
    startWar(b, c);
    const unit = recruit(b, 'infantry', at(3, 1));
    order(unit, at(5, 1));
    runTicks(game, 5);
    // Makes sure that the crossing is still under way, so that the halt below can only come from
    // the fleet.
    expect(unit.isStationary).toBe(false);
    recruit(c, 'warship', at(4, 1));
    runTicks(game, 1);
    expect(unit.isStationary).toBe(true);
  });

  // A craft is reserved for one unit per tick. The second division finds it taken, has its move
  // cancelled and stays at sea while the first goes on to land.
  it('onto a beach takes one landing craft for each division', () => {
    const { game, a, d, at } = createTestWorld();
    startWar(a, d);
    recruit(a, 'landingCraft', at(1, 3));
    const troops = [recruit(a, 'infantry', at(1, 3)), recruit(a, 'infantry', at(1, 3))];
    runTicks(game, 1);
    order(troops, at(1, 4));
    runUntil(game, () => at(1, 4).ownerCountry === a);
    expect(troops.map((unit) => unit.currentProvince)).toEqual([at(1, 4), at(1, 3)]);
  });

  it('into a province that is still held throws the unit back by a fifth', () => {
    const { game, a, b, at } = createTestWorld();
    startWar(a, b);
    const unit = recruit(a, 'infantry', at(1, 0));
    recruit(b, 'infantry', at(2, 0));
    order(unit, at(2, 0));
    // One tick of 35 lifts 7990 to 8025, past the 8000 that complete the step. The defender then
    // costs a fifth of 8000, which is 1600, and leaves 6425.
    unit.travelProgress = 7990;
    // Called directly, because a full tick would open a battle for the held province before the
    // unit could arrive.
    game.updateUnitMovementProgress(1, unit);
    expect([unit.currentProvince, unit.travelProgress]).toEqual([at(1, 0), 8025 - 1600]);
  });
});

describe('an order', () => {
  it('moves own units from wherever they stand, can be extended, and is not heard twice', () => {
    const { game, a, b, at } = createTestWorld();
    const [near, far, foreign] = [
      recruit(a, 'infantry', at(0, 1)),
      recruit(a, 'infantry', at(0, 0)),
      recruit(b, 'infantry', at(0, 0)),
    ];
    const onPathSet = vi.fn();
    game.events.on('onUnitPathSet', onPathSet);
    // The foreign unit and the unknown id 999 must both be dropped without spoiling the order for
    // the others.
    const move = {
      type: actionTypes.UNIT_MOVE,
      countryTakingActionId: a.id,
      unitsIdList: [near.id, far.id, foreign.id, 999],
      targetProvinceId: at(0, 2).id,
      moveFlags: 0,
    };
    runTicks(game, 10, [move]);
    runTicks(game, 10, [move]);
    // Two calls are one for each own unit; the repeated order reaches neither, since both already
    // have that target.
    expect(onPathSet).toHaveBeenCalledTimes(2);

    runTicks(game, 10, [{ ...move, type: actionTypes.UNIT_MOVE_APPEND_PATH, targetProvinceId: at(1, 2).id }]);
    // Thirty ticks at 50 make 1500: extending the path leaves the first step as it was, so its
    // progress is kept.
    expect([near.targetPath, near.travelProgress]).toEqual([[at(0, 2), at(1, 2)], 1500]);
    // A step of 8000 at 50 per tick takes 160 ticks, and 30 of the two steps' 320 have passed.
    expect(runUntil(game, () => near.isStationary)).toBe(2 * 160 - 30);

    runTicks(game, 1, [{ ...move, type: actionTypes.UNIT_HALT }]);
    // The far unit started one province further back, so after the same 320 ticks it has just
    // reached the province where the near one's first step ended.
    expect([far.isStationary, far.currentProvince]).toEqual([true, at(0, 2)]);
    runTicks(game, 1, [{ ...move, type: actionTypes.UNIT_DISBAND }]);
    expect([...game.UNITS]).toEqual([foreign]);
  });

  it('that would make a path longer than the map has provinces is refused', () => {
    const { game, a, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(0, 0));
    // Swinging between two neighbours adds one step per order until the limit is reached; after
    // that the path must stay exactly as long as it was.
    for (let i = 0; i < 200; i++) game.onUnitMoveOrder([unit], at(i % 2, 1), true);
    expect(unit.targetPath).toHaveLength(game.PROVINCES.getCount());
  });

  it('to halt does not keep beaten troops in the province that they have lost', () => {
    const { game, a, b, at } = createTestWorld();
    startWar(a, b);
    const unit = recruit(b, 'infantry', at(2, 0));
    game.unitForceRetreat(unit);
    halt(unit);
    expect(unit).toMatchObject({ isForcedRetreat: true, isStationary: false });
  });

  // The province is empty, so an ordinary attacker would take it on arrival. The supporting unit
  // finishes the step and has its move cancelled instead.
  it('to support an attack stops short of the province', () => {
    const { game, a, b, at } = createTestWorld();
    startWar(a, b);
    const unit = recruit(a, 'infantry', at(1, 0));
    game.onUnitMoveOrder([unit], at(2, 0), false, true);
    runUntil(game, () => unit.isStationary);
    expect([unit.currentProvince, at(2, 0).ownerCountry]).toEqual([at(1, 0), b]);
  });
});

describe('an air wing', () => {
  /** Arland at home, and with an airfield on the far coast that reaches only its neighbours. */
  function createWorldWithOutpost() {
    const world = createTestWorld();
    const { game, a, c, at } = world;
    // The short range puts the far coast out of reach from home, so flights there have to become
    // transfers.
    a.aircraftRangeModifier = 0.1;
    game.changeProvinceOwner(at(5, 0), a);
    buildBase('airport', at(0, 0), at(5, 0));
    startWar(a, c);
    return { ...world, wing: recruit(a, 'bomber', at(0, 0)) };
  }

  it('is ferried to a distant airport, and flies on from there to its target', () => {
    const { game, at, wing } = createWorldWithOutpost();
    order(wing, at(5, 1));
    // The path ends at the outpost's airport and not at the target, which is remembered for a
    // second flight.
    expect([wing.isExiled, wing.isForcedRetreat, wing.targetPath?.at(-1)]).toEqual([true, true, at(5, 0)]);
    runUntil(game, () => wing.bombingBattle);
    expect([wing.currentProvince, wing.airportProvince, wing.isExiled]).toEqual([at(5, 1), at(5, 0), false]);
  });

  it('that is halted on its way stays at home, and takes its next order', () => {
    const { game, at, wing } = createWorldWithOutpost();
    order(wing, at(5, 1));
    runTicks(game, 10);
    halt(wing);
    runTicks(game, 10);
    // Halting must also forget the target behind the staging airport, or the wing would set out
    // again during these ten ticks.
    expect(wing).toMatchObject({ currentProvince: at(0, 0), isStationary: true, isForcedRetreat: false });
    order(wing, at(5, 0));
    runUntil(game, () => wing.isStationary);
    runTicks(game, 10);
    expect(wing).toMatchObject({ currentProvince: at(5, 0), isStationary: true });
  });

  it('that is halted again and again over the sea turns back each time, and comes home', () => {
    const { game, at, wing } = createWorldWithOutpost();
    order(wing, at(5, 0));
    runUntil(game, () => wing.currentProvince === at(4, 0));
    // Over the sea a halted wing stays exiled, so the next tick starts another retreat. Ten in a
    // row must not count as a retreat loop and cost the wing its life.
    for (let press = 0; press < 10; press++) {
      halt(wing);
      runTicks(game, 1);
    }
    runUntil(game, () => wing.isStationary);
    expect([wing.isAlive, wing.isExiled, wing.currentProvince.ownerCountry]).toEqual([true, false, wing.ownerCountry]);
  });

  it('that is halted over the sea and given a new target in the same pause stays there', () => {
    const { game, at, wing } = createWorldWithOutpost();
    order(wing, at(5, 0));
    runUntil(game, () => wing.currentProvince === at(4, 0));
    // No tick runs between the halt and the new order, so the wing is still marked as exiled when
    // the order arrives and must lose that mark.
    halt(wing);
    order(wing, at(5, 1));
    runUntil(game, () => wing.isStationary);
    runTicks(game, 10);
    expect(wing).toMatchObject({ currentProvince: at(5, 1), isStationary: true });
  });

  it('returns to where it was beaten long ago', () => {
    const { game, at, wing } = createWorldWithOutpost();
    wing.lastProvinceIdForcedRetreatedFrom = at(5, 1).id;
    runTicks(game, 401);
    order(wing, at(5, 1));
    runUntil(game, () => wing.bombingBattle);
    expect(wing.currentProvince).toBe(at(5, 1));
  });

  it('reaches a distant sea in the same way, and stays', () => {
    const { game, at, wing } = createWorldWithOutpost();
    order(wing, at(4, 0));
    // Both conditions are needed, because the wing can pass over this sea in flight or stand still
    // at an airport before it finally stays.
    runUntil(game, () => wing.isStationary && wing.currentProvince === at(4, 0));
    runTicks(game, 10);
    expect([wing.currentProvince, wing.isStationary, wing.isExiled]).toEqual([at(4, 0), true, false]);
  });

  it('finds its own way when troops and ships get the same order', () => {
    const { game, a, at } = createWorldWithOutpost();
    buildBase('port', at(0, 2), at(5, 0));
    const [wing, ...convoy] = ['fighter', 'infantry', 'aircraftCarrier'].map((type) => recruit(a, type, at(0, 2)));
    const fighter = present(game.UNITS.get(convoy[1]?.carrierFighterId));
    // The carrier's own fighter is in the list too: it has to stay with the convoy while the
    // land-based fighter is set apart.
    const unitsIdList = [wing, ...convoy, fighter].map((unit) => present(unit).id);
    const move = { type: actionTypes.UNIT_MOVE, countryTakingActionId: a.id, targetProvinceId: at(5, 0).id };
    runTicks(game, 1, [{ ...move, unitsIdList, moveFlags: 0 }]);
    expect([wing?.targetProvince, wing?.isExiled]).toEqual([at(1, 2), true]);
    for (const unit of [...convoy, fighter]) {
      expect([unit.targetProvince, unit.isExiled, unit.isInMixedGroup]).toEqual([at(0, 3), false, true]);
    }
  });

  it('ends its exile on an airport that is under attack', () => {
    const { game, a, c, at, wing } = createWorldWithOutpost();
    recruit(a, 'infantry', at(5, 0));
    order(recruit(c, 'infantry', at(6, 0)), at(5, 0));
    order(wing, at(5, 0));
    runUntil(game, () => wing.isStationary);
    // The battle is still being fought when the wing lands, which shows that a contested airport
    // ends the exile all the same.
    expect([at(5, 0).battleSet.size, wing.isExiled, wing.lastForcedRetreatTick]).toEqual([1, false, 0]);
  });

  it('follows its carrier when that sails out of range', () => {
    const { game, a, at } = createTestWorld();
    buildBase('port', at(0, 2));
    const carrier = recruit(a, 'aircraftCarrier', at(0, 2));
    const fighter = game.UNITS.get(carrier.carrierFighterId);
    // Only the carrier gets an order. The fighter moves because falling out of range forces it to
    // retreat towards its ship.
    order(carrier, at(4, 3));
    runUntil(game, () => fighter?.isForcedRetreat);
    runUntil(game, () => carrier.isStationary && fighter?.isStationary);
    expect([fighter?.currentProvince, fighter?.airportProvince]).toEqual([at(3, 3), at(4, 3)]);
  });
});
