/*
 * Exercises research from the static tree up to its effects on a country. Player choices go in as
 * orders through give, while offers are opened by calling the processor directly, so no test has
 * to wait for ticks. The expected numbers rest on the game configuration and the factors in the
 * tree, and change with them.
 */
import { describe, expect, it, vi } from 'vitest';
import type { Country } from '@/simulation/countries/Country';
import { recruit } from '@/simulation/testing/testForces';
import { createTestWorld, present } from '@/simulation/testing/testWorld';
import { give } from '../testing/orders';
import { techTree } from './techTree';

const tech = (id: number) => present(techTree.get(id));
const offeredIds = (country: Country) => country.rolledTechsForSelection.map(({ id }) => id);

describe('the technology tree', () => {
  it('has 116 technologies in id order, with tiers and the road to the bomb worked out', () => {
    const ids = [...techTree.keys()];
    expect(ids).toHaveLength(116);
    expect(ids).toEqual(ids.toSorted((x, y) => x - y));
    // The tier follows the highest prerequisite: 931 needs 922 (tier 2) and 904 (tier 4), so it is
    // 5.
    expect([101, 106, 931, 932].map((id) => tech(id).tier)).toEqual([1, 6, 5, 6]);
    expect(ids.filter((id) => tech(id).leadsToNuclear)).toEqual([901, 902, 903, 904, 921, 922, 931, 932]);
  });
});

describe('research', () => {
  it('spends science when an offer opens, and opens the next one at once after a choice', () => {
    const { game, d } = createTestWorld();
    // The price of one offer, then that price raised by 3% (102,000 * 1.03 = 105,060), and 7 left
    // over.
    d.science = 102_000 + 105_060 + 7;
    game.techProcessor.updateCountryTechnology(d);
    expect(d.science).toBe(105_067);
    const [first] = offeredIds(d);

    // 932 is not in the open offer, so the order must change nothing.
    give(d, 'SELECT_TECH', { techId: 932 });
    expect(d.techsUnlockedIdSet.size).toBe(0);
    give(d, 'SELECT_TECH', { techId: first });
    expect([...d.techsUnlockedIdSet]).toEqual([first]);
    expect(d.science).toBe(7);
    expect(offeredIds(d)).toHaveLength(3);
    expect(offeredIds(d)).not.toContain(first);
  });

  it('weighs candidates by tier and takes one draw for each pick', () => {
    const { game } = createTestWorld();
    // Weights 1, 0.75 and 0.5625: 0.75 of their sum still falls on the second, and 0.65 of the rest on the last.
    const draw = vi.spyOn(game.random, 'quick').mockReturnValueOnce(0.75).mockReturnValueOnce(0.65);
    const drawn = game.techProcessor.weightedRandomTechSelection([101, 202, 303].map(tech), 2);
    expect(drawn.map(({ id }) => id)).toEqual([202, 303]);
    // Two candidates for two places need no draw, so the count below stays at two.
    expect(game.techProcessor.weightedRandomTechSelection(drawn, 2)).toEqual(drawn);
    expect(draw).toHaveBeenCalledTimes(2);
  });

  it('offers the reactor only after both of its prerequisites', () => {
    const { game, d } = createTestWorld();
    d.techsUnlockedIdSet = new Set([...techTree.keys()].filter((id) => ![922, 931, 932].includes(id)));
    game.techProcessor.rollTechsForNewSelection(d);
    expect(offeredIds(d)).toEqual([922]);
    d.techsUnlockedIdSet.add(922);
    game.techProcessor.rollTechsForNewSelection(d);
    expect(offeredIds(d)).toEqual([931]);
  });

  it('sells a new draw at a rising price, and only while an offer is open', () => {
    const { game, d } = createTestWorld();
    d.money = 3000;
    give(d, 'REROLL_TECH');
    expect(d.money).toBe(3000);
    game.techProcessor.rollTechsForNewSelection(d);
    // The third order would cost about 1307, more than the 732 left, and is refused.
    for (let i = 0; i < 3; i++) give(d, 'REROLL_TECH');
    expect(d.money).toBe(3000 - 1080 - 1188);
  });

  it('changes one country and its standing units, and returns supply that no longer fits', () => {
    const { game, a, d, at } = createTestWorld();
    const bomber = recruit(d, 'bomber', at(1, 4));
    d.supplies = 0;
    for (const id of [601, 631, 932]) game.techProcessor.applyTechToCountry(d, tech(id));

    const item = (country: Country, value: string) => country.buildableItems.find((row) => row.value === value);
    expect(bomber.attackModifiers.stratBombing).toBeCloseTo(88);
    // The supply cost falls from 850 to 850 * 0.9 = 765, and the 85 above it goes back to the
    // stockpile.
    expect([bomber.maxSupply, bomber.supply, d.supplies]).toEqual([765, 765, 85]);
    expect(item(d, 'atomicBomb')).toMatchObject({ cost: 9000, timeToBuildMonths: 1.6, isTechUnlocked: true });
    // The other country keeps its own price and lock, as build items belong to each country.
    expect(item(a, 'atomicBomb')).toMatchObject({ cost: 10000, isTechUnlocked: false });
    expect(item(d, 'infantry')?.cost).toBe(4000);
  });
});
