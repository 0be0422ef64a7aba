/*
 * Checks how puppets come into being by order: a formable nation released on its homeland, and a
 * custom puppet carved out of chosen provinces. Most cases build a small world, send the order
 * with `give` and read the result off the countries and provinces. The custom cases switch on a
 * flag in the shared `gameConfig`, which has to be switched off again after each of them.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { Province } from '@/simulation/provinces/Province';
import { addBuilding } from '@/simulation/testing/testForces';
import { createTestWorld, present, runTicks, type TestWorld } from '@/simulation/testing/testWorld';
import { give } from '../testing/orders';
import { canShowFormablePuppet } from '../upheaval/formables';

describe('a nation released as a puppet', () => {
  it('gets the land that its master holds, and can be released only once', () => {
    const { game, a, b, at } = createTestWorld();
    // A copy, because `provinceSet` changes as the provinces move below.
    const homeland = [...b.provinceSet];
    give(a, 'ESTABLISH_FORMABLE_PUPPET', { formableId: b.id });
    expect(a.puppetCountriesSet.size).toBe(0);

    // One of the six provinces stays with b, so the puppet starts with five provinces but six
    // cores.
    for (const province of homeland.slice(1)) game.changeProvinceOwner(province, a);
    give(a, 'ESTABLISH_FORMABLE_PUPPET', { formableId: b.id });
    const puppet = present(at(3, 2).ownerCountry);
    expect(puppet).toMatchObject({ name: b.name, ideology: a.ideology, formedFromFormableId: b.id });
    expect([puppet.isPuppetOf(a), puppet.provinceSet.size, puppet.coreProvinceSet.size]).toEqual([true, 5, 6]);

    // The master takes back enough land for another release, but the puppet keeps the last
    // province of the homeland. As it still holds land, the nation counts as being on the map and
    // the order is refused.
    for (const province of homeland.slice(0, 5)) game.changeProvinceOwner(province, a);
    give(a, 'ESTABLISH_FORMABLE_PUPPET', { formableId: b.id });
    expect(a.puppetCountriesSet.size).toBe(1);
  });
});

it('a nation without cores is not on offer', () => {
  const { game, a } = createTestWorld({ formableCountries: [{ id: 200, name: 'Exiles' }] });
  const offered = game.formableCountries.filter((nation) => canShowFormablePuppet(nation, a, game.PROVINCES));
  expect(offered).toEqual([]);
});

describe('a custom puppet', () => {
  const create = (master: Country, provinces: Province[], name = 'Marches') =>
    give(master, 'CREATE_CUSTOM_PUPPET', {
      name,
      baseName: '',
      adjName: 'Marcher',
      landColor: 0x123456,
      flagFirstColor: 0,
      flagIconName: '',
      provinceIds: provinces.map(({ id }) => id),
    });

  function createWorld(isAllowed = true): TestWorld {
    gameConfig.creatingCustomPuppetsAllowed = isAllowed;
    return createTestWorld();
  }

  afterEach(() => {
    gameConfig.creatingCustomPuppetsAllowed = false;
  });

  it('is made as ordered, up to one for every four provinces', () => {
    const { a, at } = createWorld();
    // The limit counts the master's land together with that of its puppets, so it stays at six
    // provinces throughout: 6 / 4 rounds to 2, and the third order is refused.
    for (const row of [0, 1, 2]) create(a, [at(0, row)]);
    expect([a.puppetCountriesSet.size, a.provinceSet.size]).toEqual([2, 4]);
    const puppet = present(at(0, 0).ownerCountry);
    expect(puppet).toMatchObject({ baseName: 'Marches', adjName: 'Marcher', landColor: 0x123456 });
    expect(puppet.flagData).toMatchObject({ firstColor: 0, iconName: null });
    expect(at(0, 0).coreCountryIdSet.has(puppet.id)).toBe(true);
  });

  it('takes its land out of the income on which its master prints money', () => {
    const { game, a, at } = createWorld();
    // Only this province is built up, so giving away `at(0, 1)` and then `at(0, 0)` must lower the
    // income by clearly different amounts.
    addBuilding(at(0, 0), 'city', 5);
    addBuilding(at(0, 0), 'goodsFactory', 5);
    runTicks(game, 1);
    // The clone detaches the figures from the live country. Otherwise the last expectation might
    // compare an object with itself.
    const { grossIncome, previousResourceGainLoss } = structuredClone(a.serialize());
    create(a, [at(0, 1)]);
    const withoutPoorLand = a.grossIncome;
    create(a, [at(0, 0)]);
    expect(withoutPoorLand).toBeLessThan(grossIncome);
    expect(a.grossIncome).toBeLessThan(withoutPoorLand - 50);
    expect(a.previousResourceGainLoss).toEqual(previousResourceGainLoss);
  });

  // Only the first row passes `false`. The others leave the flag undefined, which `createWorld`
  // turns into true, so their refusal has to come from the order itself.
  it.each<[string, (world: TestWorld) => void, boolean?]>([
    ['where the game does not allow it', ({ a, at }) => create(a, [at(0, 0)]), false],
    ['with a foreign province', ({ a, at }) => create(a, [at(0, 0), at(2, 0)])],
    ['with no province', ({ a }) => create(a, [])],
    ['with every province', ({ a }) => create(a, [...a.provinceSet])],
    ['with too long a name', ({ a, at }) => create(a, [at(0, 0)], 'x'.repeat(51))],
  ])('is refused %s', (_, attempt, isAllowed) => {
    const world = createWorld(isAllowed);
    attempt(world);
    // The test world starts with four countries, so a puppet made by mistake would be the fifth.
    expect(world.game.COUNTRIES.getCount()).toBe(4);
  });
});
