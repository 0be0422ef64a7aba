/*
 * Plays the 1936 scenario for thirteen months with orders from each country, and after each month
 * checks that the listed stocks are finite and not overdrawn. The orders for a month go in first,
 * the simulation then runs through that month, and only then are the stocks read, so a fault shows
 * in the month it arises. A listener gathers event names throughout, and the last check uses them
 * to prove that building, research, loans and trade really took place.
 */
import { expect, it } from 'vitest';
import { setUpNewWorld } from '@/server/setup/newWorld';
import type { Country } from '@/simulation/countries/Country';
import { createRandom } from '@/simulation/maths/random';
import { monthsToTicks } from '@/simulation/maths/time';
import type { ActionName } from '@/simulation/orders/actions';
import { readBuiltInMap, readBuiltInScenario } from '@/simulation/testing/builtInWorld';
import { createEmptyWorld, runTicks } from '@/simulation/testing/testWorld';
import { give } from '../testing/orders';

const STOCKS = ['money', 'supplies', 'construction', 'goods', 'science', 'nuclearFuel', 'manpower'] as const;
const DEALS: ActionName[] = [
  'TAKE_LOAN',
  'BUY_CONSTRUCTION_SUPPLIES',
  'SELL_MILITARY_SUPPLIES',
  'PRINT_MONEY',
  'BUY_MILITARY_SUPPLIES',
  'SELL_CONSTRUCTION_SUPPLIES',
  'REROLL_TECH',
];

/** A restless government: each country goes through every lever and every build item, out of step with the others. */
function govern(country: Country, month: number): void {
  // Seven deals and seven speeds share this counter, so thirteen months in a row bring each
  // country to each of them at least once.
  const turn = country.id + month;
  const provinces = [...country.provinceSet];
  give(country, DEALS[turn % DEALS.length]!);
  give(country, 'SELECT_TECH', { techId: country.rolledTechsForSelection[0]?.id });
  give(country, 'SET_MOBILISATION_SPEED', { mobilisationSpeedIndex: turn % 7 });
  // Turn 5 covers items 15 to 17 and turn 6 covers 18 to 20, so successive months skip nothing.
  for (let i = turn * 3; i < turn * 3 + 3; i++) {
    give(country, 'NEW_BUILD_ORDER', {
      targetProvinceId: provinces[i % provinces.length]?.id,
      itemIndex: i % country.buildableItems.length,
    });
  }
}

it('keeps every stockpile of the 1936 world finite through a year of building, research and finance', () => {
  const game = createEmptyWorld(readBuiltInMap());
  setUpNewWorld(game, { mapConfiguration: readBuiltInScenario('1936') }, createRandom('year').quick);
  for (const country of game.COUNTRIES) country.isHuman = true;
  const seen = new Set<string>();
  game.events.on('*', (...[name]) => seen.add(name));

  for (let month = 0; month < 13; month++) {
    for (const country of game.COUNTRIES) govern(country, month);
    runTicks(game, monthsToTicks(1));
    // Rounding a share to 32 bits can overdraw a stock by a crumb.
    const isSound = (amount: number) => Number.isFinite(amount) && amount > -0.01;
    const faults = [...game.COUNTRIES].flatMap((country) =>
      STOCKS.filter((stock) => !isSound(country[stock])).map((stock) => `${country.name} ${stock} ${country[stock]}`),
    );
    expect(faults).toEqual([]);
  }
  expect([...seen]).toEqual(
    expect.arrayContaining([
      'onBuildFinished',
      'onCountryTechDoneSelecting',
      'onTakeLoan',
      'onBuyResources',
      'onSellResources',
    ]),
  );
}, 120_000);
