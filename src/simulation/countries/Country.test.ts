/*
 * Checks how a country is built from a record, how its own tables and cached counts follow later
 * changes, and how its displayed name and statistics come out. Tests that need a world make their
 * own, so owners and draw counts do not carry over from one to the next. The random part is
 * checked by replaying the game's seed in a second generator, which makes the order of draws part
 * of what is tested.
 */
import { describe, expect, it } from 'vitest';
import { ideologies } from '../kinds';
import { createRandom } from '../maths/random';
import { provinceAt } from '../testing/testMap';
import { createEmptyWorld, createTestWorld, present, runTicks } from '../testing/testWorld';
import { Country } from './Country';
import { getLocalizedCountryName, type NamedCountry } from './countryNaming';
import { calculateCountryStats } from './countryStats';

const LAND = [provinceAt(0, 0), provinceAt(1, 0), provinceAt(0, 1), provinceAt(1, 1)];
const WATER = provinceAt(4, 0);
const IMPASSABLE = provinceAt(6, 4);

describe('a new country', () => {
  it('draws its aggressiveness and then its money, and only what its record lacks', () => {
    const game = createEmptyWorld();
    // A second generator with the game's seed repeats its draws. The first `quick()` below must be
    // the one for aggressiveness and the second the one for money, so the two expectations cannot
    // change places.
    const { quick } = createRandom(game.random.seed);
    const drawn = game.addNewCountry({ name: 'A', economy: 10, militaryIndustry: 20, provincesIdList: LAND });
    expect(drawn.aiAggressiveness).toBeCloseTo(0.45 + 0.1 * quick(), 6);
    // The reroll cost is the base of 1000 plus 40 for each of the four provinces: 1000 + 4 x 40 =
    // 1160.
    expect(drawn).toMatchObject({
      money: 4400 + 1500 * quick() + 5000,
      supplies: 1200,
      construction: 80,
      techRerollCost: 1160,
    });

    // Zero counts as a given value, not as a gap to fill.
    const given = game.addNewCountry({ name: 'B', money: 0, aiAggressiveness: 0, nameTemplateIndex: 0 });
    expect(given).toMatchObject({ money: 0, aiAggressiveness: 0, nameTemplateIndex: 0 });
    // Both draws belong to the first country; the second, with its money and aggressiveness given,
    // added none.
    expect(game.random.drawCount).toBe(2);
  });

  // A missing core list and an empty one differ: the first falls back to the owned land, the
  // second claims nothing.
  it.each([
    ['all it owns without a list', undefined, LAND],
    ['nothing with an empty list', [], []],
    ['listed water, but nothing impassable or unknown', [WATER, IMPASSABLE, 1], [WATER]],
  ])('owns only passable land, and claims %s', (_what, coreProvinceIdList, expected) => {
    const country = createEmptyWorld().addNewCountry({
      name: 'A',
      provincesIdList: [...LAND, WATER, IMPASSABLE, 1],
      coreProvinceIdList,
    });
    expect(country.serialize()).toMatchObject({
      provincesIdList: LAND,
      coreProvinceIdList: expected,
      startingCoreProvinceIdList: expected,
    });
  });

  it('takes its provinces from whoever had them', () => {
    const { game, a, at } = createTestWorld();
    const usurper = game.addNewCountry({ name: 'E', provincesIdList: [at(0, 0).id] });
    // Ownership is held twice, as the province's owner and in the country's set, so both sides are
    // checked.
    expect(at(0, 0).ownerCountry).toBe(usurper);
    expect(a.provinceSet.has(at(0, 0))).toBe(false);
  });
});

describe('a country', () => {
  // The country is first moved away from its starting values, since a field missing from the
  // record would go unnoticed if it still held its default.
  it('is built from its record without a difference, and without a draw', () => {
    const { game, c, at } = createTestWorld({ buildings: { airport: [{ provinceId: provinceAt(5, 0), level: 1 }] } });
    for (const id of [611, 171, 101]) game.techProcessor.applyTechToCountry(c, game.techProcessor.getTech(id));
    game.calculateCountryAircraftReachableProvinceSet(c);
    at(5, 0).addDevastation(0.3);
    c.modData = { favourite: { colour: 'red' } };
    // 101 ticks is longer than the tuned intervals for resupply (72) and events (100).
    runTicks(game, 101);
    // `JSON.stringify` calls the country's `toJSON`, so this is its record as text. Comparing text
    // also makes the order of keys and list entries count.
    const text = JSON.stringify(c);

    const elsewhere = createEmptyWorld();
    const copy = new Country(elsewhere, JSON.parse(text));
    expect(JSON.stringify(copy)).toBe(text);
    // Both tables start as copies of the configuration, so the copy must have regained the changes
    // made by ideology and technologies.
    expect([copy.buildableItems, copy.unitAttackModifiers]).toEqual([c.buildableItems, c.unitAttackModifiers]);
    expect(elsewhere.random.drawCount).toBe(0);
  });

  it('has prices of its own, which never compound over changes of ideology', () => {
    const { game, a, c } = createTestWorld();
    const infantry = (country: Country) => [
      present(country.buildableItems[0]).cost,
      country.unitAttackModifiers.infantry?.landAttack,
    ];
    game.techProcessor.applyTechToCountry(c, game.techProcessor.getTech(101));
    // Only the second country got the technology. The first keeps 4000 and 100, which shows that
    // the tables are not shared between countries.
    expect([infantry(a), infantry(c)]).toEqual([
      [4000, 100],
      [3200, 108],
    ]);
    game.changeCountryIdeology(c, ideologies.Communist);
    // The Communist figures are 0.8 and 0.9 of the Democratic ones below: 3200 of 4000 and 108 of
    // 120. Applied again to the current price, the factor would give 2560.
    expect(infantry(c)).toEqual([3200, 108]);
    game.changeCountryIdeology(c, ideologies.Democratic);
    expect(infantry(c)).toEqual([4000, 120]);
  });

  it('counts its reactors again after one is built', () => {
    const { a, at } = createTestWorld();
    // This call also fills the cache with 0. Without it the test would pass even if building a
    // plant did not clear the cached count.
    expect(a.getNuclearReactorCount()).toBe(0);
    at(0, 0).addBuilding('nuclearPlant');
    expect(a.getNuclearReactorCount()).toBe(1);
  });
});

describe('the name on screen', () => {
  const strings = {
    country_gaul_name: 'Gaul',
    country_gaul_adj: 'Gallic',
    country_gaul_fascist: 'Gallic Order',
    old_gaul: 'Free Gaul',
    template_peoples_republic: "People's Republic of {NAME}",
    template_empire: '{ADJ} Empire',
    template_rebels: 'Free {NAME}',
  };
  const { Democratic, Authoritarian, Communist, Fascist } = ideologies;

  // Each row overrides the defaults "Stored" and "gaul". An index without a template, such as 9,
  // gives the plain name, and a set template wins over an override key. "constructor" must not
  // find the property that every object inherits. In "Ca$&h" the `$&` must survive, though
  // `String.replace` would expand it in a replacement string.
  it.each<[Partial<NamedCountry>, string]>([
    [{ nameKey: null, ideology: Fascist }, 'Stored'],
    [{ nameKey: 'unknown' }, 'Stored'],
    [{ ideology: Democratic, nameTemplateIndex: 0 }, 'Gaul'],
    [{ ideology: Communist, nameTemplateIndex: 0 }, "People's Republic of Gaul"],
    [{ ideology: Authoritarian, nameTemplateIndex: 2 }, 'Gallic Empire'],
    [{ ideology: Authoritarian, nameTemplateIndex: 9 }, 'Gaul'],
    [{ ideology: Fascist, nameTemplateIndex: 1 }, 'Gallic Order'],
    [{ ideology: Fascist, nameOverrideKey: 'old_gaul' }, 'Free Gaul'],
    [{ ideology: Authoritarian, nameOverrideKey: 'old_gaul', nameTemplateIndex: 2 }, 'Gallic Empire'],
    [{ nameOverrideKey: 'constructor' }, 'Gaul'],
    [
      { nameKey: 'unknown', baseName: 'Ca$&h', ideology: Communist, nameTemplateIndex: 0 },
      "People's Republic of Ca$&h",
    ],
    [{ nameKey: null, ideology: Communist, nameTemplateIndex: 0 }, 'Stored'],
    [{ isRebel: true, nameKey: null, ideology: Communist, nameTemplateIndex: 0 }, "People's Republic of Stored"],
    [
      { isRebel: true, nameKey: null, adjName: 'Storish', ideology: Authoritarian, nameTemplateIndex: 2 },
      'Storish Empire',
    ],
    [{ isRebel: true, nameKey: null, ideology: Democratic }, 'Free Stored'],
    [
      { isRebel: true, nameKey: null, baseName: 'Store', ideology: Communist, name: "People's Republic of Store" },
      'Free Store',
    ],
    [{ isRebel: true, ideology: Democratic }, 'Free Gaul'],
    [{ isRebel: true, ideology: Authoritarian, nameTemplateIndex: 0 }, 'Free Gaul'],
    [{ isRebel: true, ideology: Fascist, nameTemplateIndex: 0 }, 'Gallic Order'],
  ])('of %j is %s', (fields, expected) => {
    expect(getLocalizedCountryName({ name: 'Stored', nameKey: 'gaul', ...fields }, strings)).toBe(expected);
  });
});

it('rates a country without land or units without dividing by zero', () => {
  const country = createTestWorld().game.addNewCountry({ name: 'Nowhere' });
  // A gain without any land or units to set it against: supplies must rate 1 and money, which has
  // no gain, 0, rather than Infinity or NaN.
  country.previousResourceGainLoss.supplies.total = 5;
  expect(calculateCountryStats(country)).toMatchObject({
    supplyGain: 1,
    supplyAmount: 0,
    moneyGain: 0,
    targetLandTroops: 0,
  });
});
