/*
 * Sets up worlds from the small test map and compares counts of buildings and troops with fixed
 * numbers. Each set-up builds a fresh world from one fixed seed, so worlds differ by the options
 * alone. The last tests call single steps of the set-up directly.
 */
import { expect, it } from 'vitest';
import type { Country } from '@/simulation/countries/Country';
import { DIFFICULTY } from '@/simulation/kinds';
import { createRandom } from '@/simulation/maths/random';
import { createTestScenario, testCountryIds } from '@/simulation/testing/testMap';
import { createEmptyWorld, present } from '@/simulation/testing/testWorld';
import { distributeLevels } from './economy';
import { type NewWorldOptions, setUpNewWorld, WorldSetUp } from './newWorld';

const { A, B, D } = testCountryIds;

/**
 * Options given replace the default scenario. What comes back is a lookup of countries by id, not
 * the world itself.
 */
function setUp(options: Partial<NewWorldOptions> = {}) {
  const game = createEmptyWorld();
  setUpNewWorld(game, { mapConfiguration: createTestScenario(), ...options }, createRandom('set-up').quick);
  return (id: number) => present(game.COUNTRIES.get(id));
}

const levels = (country: Country, type: string) =>
  [...country.provinceSet].reduce((sum, { buildings }) => sum + (buildings[type] ?? 0), 0);
const warships = (country: Country) => [...country.unitSet].filter(({ type }) => type === 'warship').length;

it('builds to the measure of the economy; the tenth meant for colonies is lost on a country without any', () => {
  const arland = setUp()(A);
  const types = ['goodsFactory', 'suppliesFactory', 'city', 'airport', 'port'];
  expect(types.map((type) => levels(arland, type))).toEqual([15, 5, 7, 3, 1]);
});

it('raises more troops at war and fewer on the easiest level, and no fleet for a tiny country', () => {
  const mapConfiguration = createTestScenario({ wars: [{ attackingCountryId: B, defendingCountryId: A }] });
  const worlds = [setUp(), setUp({ mapConfiguration }), setUp({ mapConfiguration, difficulty: DIFFICULTY.VERY_EASY })];
  const fightersAndFleet = 1 + 2;
  // The totals are 9, 14 and 12. Taking off the three leaves the part that war and difficulty
  // change.
  expect(worlds.map((country) => country(A).unitSet.size - fightersAndFleet)).toEqual([6, 11, 9]);
  expect([warships(setUp()(A)), warships(setUp()(D))]).toEqual([2, 0]);
});

it('refuses a scenario in which nobody has land', () => {
  const countries = createTestScenario().countries.map((country) => ({ ...country, provincesIdList: [] }));
  // There are two ways to have no landed country: no countries at all, and countries whose
  // province lists are empty.
  for (const nobody of [[], countries]) {
    expect(() => setUp({ mapConfiguration: createTestScenario({ countries: nobody }) })).toThrow('cannot be loaded');
  }
});

it('gathers levels in a quarter of the provinces, in more when they do not fit', () => {
  // A quarter of 20 provinces is 5, which share 12 levels. A quarter of 4 is 1, but with at most 3
  // levels in each, 8 levels need 3 provinces.
  expect([distributeLevels(12, 20, 20), distributeLevels(8, 4, 3)]).toEqual([
    [4, 2, 2, 2, 2],
    [3, 3, 2],
  ]);
});

it('gives the odd units to the largest remainders', () => {
  // The weights add up to 55, so infantry is due 6 * 24 / 55 = 2.62 units and gets 2 outright. The
  // other four units go to the remainders 0.76 (artillery and fighter), 0.62 (infantry) and 0.55
  // (antiAir).
  const weights = { infantry: 24, motorized: 4, artillery: 7, tank: 4, antiAir: 5, bomber: 4, fighter: 7 };
  expect(WorldSetUp.prototype.getUnitTypeDistribution(6, weights).sort()).toEqual([
    'antiAir',
    'artillery',
    'fighter',
    'infantry',
    'infantry',
    'infantry',
  ]);
});

it('fills an empty map with made-up countries, islands included', () => {
  const game = createEmptyWorld();
  new WorldSetUp(game, {}, createRandom('bots').quick).fillMapWithBotCountries(2);
  const land = game.provincesByIndex.filter(({ isOwnable, isImpassable }) => isOwnable && !isImpassable);
  // A province without an owner stays in the list too, since the optional chain then gives
  // undefined.
  expect(land.filter((province) => !province.ownerCountry?.coreProvinceSet.has(province))).toEqual([]);
});
