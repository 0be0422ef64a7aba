/*
 * Unit behaviour is checked on small test worlds: strength and morale, entrenchment, saving and
 * loading, refusal of bad records, carriers, and the spreading of new forces. Most cases recruit a
 * unit for country a at a grid position, act on it directly or by running ticks, and compare exact
 * numbers. Changing a balance value in the configuration can therefore break them.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { createRandom } from '../maths/random';
import { modPresence } from '../registries';
import { order, recruit, runUntil, startWar } from '../testing/testForces';
import { createTestWorld, present, runTicks } from '../testing/testWorld';

describe('a unit', () => {
  it.each([
    ['infantry', 20000, 500],
    ['fighter', 1000, 750],
    ['warship', 100, 50],
  ])('of type %s holds %i men and %i supplies', (type, manpower, supply) => {
    const { a, at } = createTestWorld();
    expect(recruit(a, type, at(0, 2))).toMatchObject({ manpower, supply, morale: 100, strengthFraction: 1 });
  });

  it('keeps its morale when it loses strength, but shows and regains no more than its strength', () => {
    const { a, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(0, 0));
    // Of 20000 men 5000 remain, a strength of 0.25. The stored morale stays at 100 until the next
    // regain, which pulls it down to the cap of 25 instead of raising it.
    unit.killManpower(15000);
    expect([unit.morale, unit.getMoraleFraction()]).toEqual([100, 0.25]);
    unit.regainMorale(1);
    expect(unit.morale).toBe(25);
  });

  // Recovery goes in steps, not in proportion: 0.9 gives 3 rather than 3.6, and 0.4 gives 2 rather
  // than 1.6.
  it.each([
    [1, 4],
    [0.9, 3],
    [0.4, 2],
  ])('with %f of its needs met regains %i morale', (proportionResuppliedLastTick, regained) => {
    const { a, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(0, 0), { morale: 0, proportionResuppliedLastTick });
    unit.updateMorale();
    expect(unit.morale).toBeCloseTo(regained, 5);
  });

  it('pays for missing morale with lives in its final stand', () => {
    const { a, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(0, 0), { morale: 10, isFinalStand: true });
    // Only 10 of the 30 points are there. The missing 20 cost 300 men each, so 6000 die and 14000
    // remain.
    expect(unit.removeMorale(30)).toBe(6000);
    expect([unit.morale, unit.manpower]).toEqual([0, 14000]);
  });

  it('digs in up to its maximum, loses it all by moving, and digs in again, also when a mod has lowered it', () => {
    const { game, a, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(0, 0));
    // 1000 ticks bring 0.3, or 0.0003 a tick. Another 200 would reach 0.36, so the maximum of 0.35
    // cuts them short.
    runTicks(game, 1000);
    expect(unit.entrenchment).toBeCloseTo(0.3, 4);
    runTicks(game, 200);
    // toBe compares exactly, and the value is expected in single precision, where 0.35 is a
    // slightly different number.
    expect(unit.entrenchment).toBe(Math.fround(0.35));
    order(unit, at(1, 0));
    runTicks(game, 1);
    expect(unit.entrenchment).toBe(0);
    runUntil(game, () => unit.isStationary);
    runTicks(game, 1200);
    expect(unit.entrenchment).toBe(Math.fround(0.35));

    // Only a mod fills in a trench.
    modPresence.isAnyEnabled = true;
    // The flag is shared by the whole module, so it is reset even when an expectation below fails.
    onTestFinished(() => {
      modPresence.isAnyEnabled = false;
    });
    unit.entrenchment = 0.3;
    runTicks(game, 200);
    expect(unit.entrenchment).toBe(Math.fround(0.35));
  });

  it('comes back from its record as it was', () => {
    const { game, a, at } = createTestWorld();
    const [tank] = ['tank', 'aircraftCarrier', 'atomicBomb', 'landingCraft'].map((type) =>
      recruit(a, type, at(0, 2), { modData: { medals: [1] }, bombingTicksToDroppingNuke: 2, reservedForGameTick: 7 }),
    );
    order(present(tank), at(1, 0));
    // Only movement runs, which leaves the tank on its way with travel state to save.
    for (let tick = 0; tick < 30; tick++) game.updateUnitMovement();
    const text = JSON.stringify([...game.UNITS]);

    const copy = createTestWorld().game;
    // With isNew false the carrier makes no fighter of its own; the fighter comes from its own
    // record.
    for (const record of JSON.parse(text)) copy.addNewUnit(record, false);
    // Comparing text also checks the order of the keys and of the units.
    expect(JSON.stringify([...copy.UNITS])).toBe(text);
    // The carrier's link is in no record; the restored fighter with id 12 has set it again.
    expect([...copy.UNITS].map((unit) => unit.carrierFighterId)).toEqual([null, 12, null, null, null]);
  });

  it('is refused for a taken id or a missing owner, and fails for an unknown type', () => {
    const { game, a, at } = createTestWorld();
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const record = recruit(a, 'infantry', at(0, 0)).serialize();
    expect(game.addNewUnit(record)).toBeUndefined();
    // The null id makes the roster take a fresh one, so the refusal here is due to the owner
    // alone.
    expect(game.addNewUnit({ ...record, id: null, ownerCountryId: 9 })).toBeUndefined();
    expect(() => recruit(a, 'port', at(0, 0))).toThrow('Cannot find unit type');
    expect(game.UNITS.getCount()).toBe(1);
  });
});

it('a carrier brings its fighter, replaces it in port and takes it down with it', () => {
  const { game, a, at } = createTestWorld();
  const carrier = recruit(a, 'aircraftCarrier', at(0, 2));
  // Looked up anew at each call, because a replacement fighter has a different id.
  const fighter = () => game.UNITS.get(carrier.carrierFighterId);
  expect(fighter()?.airportProvince).toBe(at(0, 2));

  game.destroyUnit(present(fighter()));
  carrier.resupplySupply(0);
  expect(fighter()).toBeUndefined();
  carrier.resupplySupply(1);
  expect(fighter()?.strengthFraction).toBeCloseTo(0.1);

  game.destroyUnit(carrier);
  expect([game.UNITS.getCount(), a.unitSet.size, at(0, 2).unitSet.size]).toEqual([0, 0, 0]);
});

it('new forces are shared between territories by weight, and most land units go to the front', () => {
  const { game, a, b, at } = createTestWorld();
  // This province is cut off from the rest of the country's land and forms a second territory.
  game.changeProvinceOwner(at(6, 0), a);
  startWar(a, b);
  game.spawnUnitsAcrossCountry(a, Array(20).fill(''), createRandom('spawn').quick);

  // Weights 18 and 1 give 18 and 1, and the unit left over goes to the heavier.
  expect([0, 1, 2].map((row) => at(1, row).unitSet.size).reduce((sum, count) => sum + count)).toBe(19);
  // Of the 19 units 15 are dealt in turn to three front provinces, 5 each. The other 4 are drawn
  // at random and can only add to that.
  expect(Math.min(...[0, 1, 2].map((row) => at(1, row).unitSet.size))).toBeGreaterThanOrEqual(5);
  expect([...at(6, 0).unitSet].map((unit) => unit.type)).toEqual(['infantry']);
});
