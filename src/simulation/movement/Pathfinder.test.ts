/*
 * Checks the routes that `Pathfinder` gives on a small test map, and its memory of failed
 * searches. Each test sets up owners, wars, bases or ticks, asks for a route and compares it as a
 * string of cells. The order of queries matters for computer players, since a failed query is
 * remembered and can answer a later one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { moveFlagBits } from '../orders/actions';
import type { Province } from '../provinces/Province';
import { buildBase, recruit, startWar } from '../testing/testForces';
import { createTestWorld } from '../testing/testWorld';
import type { Unit } from '../units/Unit';

// Failed searches print a warning, and many of these tests fail a search on purpose.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

/** The route as the cells of the test map: "12" is column 1, row 2. */
function route(unit: Unit, end: Province, moveFlags = 0): string {
  const path = unit.gameProcessor.pathfinder.findPath(unit, unit.currentProvince, end, 'moveOrder', moveFlags);
  // The starting cell is not part of the route, and an empty string means that there is none.
  return path.map(({ id }) => `${id & 255}${(id >> 8) & 255}`).join(' ');
}

/**
 * Human players have no memory of failures, so a test may ask for a refused route again as soon as
 * the situation has changed.
 */
function createPlayersWorld() {
  const world = createTestWorld();
  for (const country of world.game.COUNTRIES) country.isHuman = true;
  return world;
}

describe('a route', () => {
  it('leads troops through allied land, but not neutral land, and attacks from no bystander', () => {
    const { game, a, b, c, at } = createPlayersWorld();
    const unit = recruit(a, 'infantry', at(1, 1));
    expect(route(unit, at(3, 1))).toBe('');
    game.diplomacyProcessor.addNewAlliance(a, b, true);
    expect(route(unit, at(3, 1))).toBe('21 31');

    a.countriesAtWarWithSet.add(c);
    expect(route(unit, at(5, 1))).toBe('');
    // The last step starts from b's land at 31, so b has to be at war with c too.
    b.countriesAtWarWithSet.add(c);
    expect(route(unit, at(5, 1))).toBe('21 31 51');
  });

  it('takes troops to sea from ports only, and ashore at a friendly port or with landing craft', () => {
    const { a, d, at } = createPlayersWorld();
    startWar(a, d);
    const unit = recruit(a, 'infantry', at(1, 2));
    expect(route(unit, at(1, 3))).toBe('');
    buildBase('port', at(0, 2));
    expect(route(unit, at(1, 3))).toBe('02 03 13');
    // The flag forbids embarking, so the port that served a line earlier no longer helps.
    expect(route(unit, at(1, 3), moveFlagBits.AUTOMATED)).toBe('');

    expect(route(unit, at(1, 4))).toBe('');
    // The craft lies in 13, the sea province from which the last step goes ashore.
    recruit(a, 'landingCraft', at(1, 3));
    expect(route(unit, at(1, 4))).toBe('02 03 13 14');
  });

  it('takes ships from port to port by the sea in front of each, even between neighbours', () => {
    const { a, at } = createPlayersWorld();
    buildBase('port', at(0, 2), at(1, 2));
    expect(route(recruit(a, 'warship', at(0, 2)), at(1, 2))).toBe('03 13 12');
  });

  it('keeps aircraft within range, and off neutral land where the detour is short', () => {
    const { a, at } = createPlayersWorld();
    const wing = recruit(a, 'fighter', at(1, 2));
    expect(route(wing, at(3, 3))).toBe('');
    buildBase('airport', at(1, 2));
    expect(route(wing, at(3, 3))).toBe('13 23 33');
    expect(route(wing, at(3, 2))).toBe('22 32');
  });

  it('lets a computer army take one enemy province at a time', () => {
    const { a, b, at } = createTestWorld();
    startWar(a, b);
    const unit = recruit(a, 'infantry', at(0, 0));
    expect([route(unit, at(2, 0)), route(unit, at(3, 0))]).toEqual(['10 20', '']);
    // This lifts the limit and also bypasses the memory, which would still answer the repeated
    // query with the failure just recorded.
    a.isHuman = true;
    expect(route(unit, at(3, 0))).toBe('10 20 30');
  });

  it('avoids the province a unit was driven from for 400 ticks', () => {
    const { game, a, at } = createPlayersWorld();
    const driven = { lastProvinceIdForcedRetreatedFrom: at(0, 1).id, lastForcedRetreatTick: 1000 };
    const unit = recruit(a, 'infantry', at(0, 0), driven);
    // 399 ticks after the retreat the detour through column 1 still holds; at 1400 the full 400
    // have passed.
    game.gameTickCounter = 1399;
    expect(route(unit, at(0, 2))).toBe('10 11 12 02');
    game.gameTickCounter = 1400;
    expect(route(unit, at(0, 2))).toBe('01 02');
  });
});

describe('the memory of failed routes', () => {
  it("spares a computer player's searches for 600 ticks, but never blocks a direct step", () => {
    const { game, a, b, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(1, 0));
    // Both searches fail and are remembered, the second although its target is a neighbour.
    expect([route(unit, at(3, 0)), route(unit, at(2, 0))]).toEqual(['', '']);
    game.diplomacyProcessor.addNewAlliance(a, b, true);

    const saved = game.pathfinder.serialize();
    // Country, start, end, category (2 is LAND), forced retreat and exile make up the key.
    expect(saved.failedPathCacheKeys[0]).toBe(`${a.id}_${at(1, 0).id}_${at(3, 0).id}_2_false_false`);
    game.pathfinder.restoreCache(saved);
    game.gameTickCounter = 599;
    // The alliance has opened both routes, but the far one is still answered from memory. The
    // direct step is tried before the memory is asked.
    expect([route(unit, at(3, 0)), route(unit, at(2, 0))]).toEqual(['', '20']);
    // The memory's clock stands at 0, so it is emptied as a whole at 600.
    game.gameTickCounter = 600;
    expect(route(unit, at(3, 0))).toBe('20 30');
  });

  it.each(['slidingSelector', 'inputManager'])('is left alone by a preview of the %s', (caller) => {
    const { game, a, at } = createTestWorld();
    const unit = recruit(a, 'infantry', at(1, 0));
    route(unit, at(3, 0));
    const before = game.pathfinder.serialize();
    // Late enough that an ordinary search would empty the memory and move its clock to 700. The
    // preview must do neither, nor record a failure of its own.
    game.gameTickCounter = 700;
    game.pathfinder.findPath(unit, at(1, 0), at(3, 1), caller);
    expect(game.pathfinder.serialize()).toEqual(before);
  });
});
