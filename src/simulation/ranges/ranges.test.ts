/*
 * Checks the ranges and the sight that the game keeps up to date against the same rules worked out
 * by brute force. The first test makes random changes, lets a tick pass and compares the sets of
 * each country; the other two follow an airport through bombing. A change only marks countries,
 * and the end of a tick recomputes them, hence the `runTicks` before a range is compared.
 */
import { expect, it } from 'vitest';
import type { Country } from '../countries/Country';
import { createRandom, pickRandom } from '../maths/random';
import { actionTypes } from '../orders/actions';
import { getBuildableItemIndex } from '../provinces/buildings';
import type { Province } from '../provinces/Province';
import { buildBase, recruit, startWar } from '../testing/testForces';
import { createTestWorld, present, runTicks } from '../testing/testWorld';

/**
 * Sorts the numbers as text, so 10 comes before 9; that is enough, because both sides of a
 * comparison pass through here.
 */
const ids = (provinces: Iterable<Province>) => Array.from(provinces, ({ id }) => id).sort();

/** The rules said plainly. On the test map's grid nothing within a distance is cut off from its centre. */
function recomputeSlowly(country: Country, provinces: Province[]) {
  const isFriend = (other: Country | null) => other === country || other?.isAlliedWith(country);
  const land = provinces.filter((province) => isFriend(province.ownerCountry));
  const touches = (a: Province, b: Province) => a === b || a.connectingProvinces.includes(b);
  const isNear = (a: Province, b: Province, range: number) => Math.hypot(a.x - b.x, a.y - b.y) <= range;
  const lookouts = provinces.filter((p) => land.includes(p) || [...p.unitSet].some((u) => isFriend(u.ownerCountry)));

  // Friendly land counts even without an airport. The base distance is written out here and not
  // read from `gameConfig`, so the two must change together.
  const inAirRange = (p: Province, base: Province) =>
    p === base ||
    (base.buildings.airport && (touches(base, p) || isNear(base, p, 250 * country.aircraftRangeModifier)));
  const inPortRange = (p: Province, port: Province) =>
    touches(port, p) || ((!p.isOwnable || p.isCoastalProvince) && isNear(port, p, 1500 * country.navalRangeModifier));
  // Waters beside friendly land need no port. A port adds neighbours of every kind, but by
  // distance only water and coast.
  const inNavalRange = (p: Province, base: Province) =>
    (!p.isOwnable && touches(base, p)) || (base.buildings.port && inPortRange(p, base));
  return {
    air: ids(provinces.filter((p) => land.some((base) => inAirRange(p, base)))),
    naval: ids(provinces.filter((p) => land.some((base) => inNavalRange(p, base)))),
    visible: ids(provinces.filter((p) => lookouts.some((lookout) => touches(lookout, p)))),
  };
}

it.each(['one', 'two', 'three'])('ranges and sight follow a world that changes at random (%s)', (seed) => {
  const { game } = createTestWorld();
  const draw = createRandom(seed).quick;
  const pick = <T>(list: Iterable<T>) => present(pickRandom([...list], draw));
  const provinces = game.provincesByIndex;
  const land = provinces.filter((province) => province.ownerCountry);
  // Aircraft reach from 50 (250 x 0.2) to just under 175, ships from 75 (1500 x 0.05) to just
  // under 225.
  for (const country of game.COUNTRIES) {
    country.aircraftRangeModifier = 0.2 + draw() * 0.5;
    country.navalRangeModifier = 0.05 + draw() * 0.1;
  }
  // Infantry may appear in any province, owned or not, which puts lookouts beyond friendly land.
  const changes = [
    () => game.changeProvinceOwner(pick(land), pick(game.COUNTRIES)),
    () => buildBase('airport', pick(land)),
    () => buildBase('port', pick(land.filter((province) => province.isCoastalProvince))),
    () => recruit(pick(game.COUNTRIES), 'infantry', pick(provinces)),
    () => {
      const [one, other] = [pick(game.COUNTRIES), pick(game.COUNTRIES)];
      if (one.isAlliedWith(other)) game.diplomacyProcessor.removeAlliance(one, other, true);
      else if (one !== other) game.diplomacyProcessor.addNewAlliance(one, other, true);
    },
  ];

  for (let step = 0; step < 40; step++) {
    pick(changes)();
    runTicks(game, 1);
    for (const country of game.COUNTRIES) {
      const expected = recomputeSlowly(country, provinces);
      expect(ids(country.provincesWithinAircraftRangeSet)).toEqual(expected.air);
      expect(ids(country.provincesWithinNavalRangeSet)).toEqual(expected.naval);
      // Works on the set that the previous step left, so it must drop provinces as well as add
      // them. The full rebuild comes second because it clears the set and would hide a mistake
      // made here.
      game.calculateVisibilityForProvinces(country, provinces);
      expect(ids(country.visibleProvincesSet)).toEqual(expected.visible);
      game.calculateInitialVisibilityForCountry(country);
      expect(ids(country.visibleProvincesSet)).toEqual(expected.visible);
    }
  }
});

it('an airport gives no range while it is bombed unopposed', () => {
  const { game, a, b, at } = createTestWorld();
  buildBase('airport', at(1, 0), at(2, 0));
  startWar(a, b);
  // Fetches the set at each call, because a recomputed range replaces the old object.
  const reachesArland = () => b.provincesWithinAircraftRangeSet.has(at(0, 0));
  const bomber = recruit(a, 'bomber', at(2, 0));
  expect(reachesArland()).toBe(true);
  runTicks(game, 1);
  expect(reachesArland()).toBe(false);

  // The fighter contests the bombing, which reopens the airport although the bomber is still
  // there.
  const interceptor = recruit(b, 'fighter', at(2, 0));
  runTicks(game, 18);
  expect(reachesArland()).toBe(true);
  game.destroyUnit(interceptor);
  runTicks(game, 18);
  expect(reachesArland()).toBe(false);
  game.destroyUnit(bomber);
  runTicks(game, 1);
  expect(reachesArland()).toBe(true);
});

it('an airport that was demolished under bombs is open when it is rebuilt in peace', () => {
  const { game, a, b, at } = createTestWorld();
  buildBase('airport', at(2, 0));
  startWar(a, b);
  const bomber = recruit(a, 'bomber', at(2, 0));
  const demolish = { type: actionTypes.DEMOLISH_BUILDING, countryTakingActionId: b.id, targetProvinceId: at(2, 0).id };
  runTicks(game, 18, [{ ...demolish, itemIndex: present(getBuildableItemIndex('airport')) }]);
  game.destroyUnit(bomber);
  runTicks(game, 1);
  buildBase('airport', at(2, 0));
  // The blockade is a flag on the province, not on the building, so it could outlast the
  // demolition and close the new airport.
  expect([at(2, 0).buildings.airport, at(2, 0).isAirportBlockaded]).toEqual([1, false]);
});
