/*
 * Replays scripted orders on the fixture world with a fixed seed, and compares its relations, as
 * text, at four ticks. One world runs through all the stops, so a change early in the script can
 * upset every later expectation.
 */
import { expect, it } from 'vitest';
import { describeRelations } from '@/rules/testing/relations';
import { checkWorld } from '@/simulation/testing/checkWorld';
import { provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { readScenario, startWorld } from '../../worlds';
import { readScript } from '../script';

it('plays a war from the first alliance to the last peace, with volunteers, a puppet and a ceded province', () => {
  const script = readScript('tools/sim/scripts/diplomacy.json');
  const game = startWorld(readScenario('fixture'), 'a');
  // Only runs forward, so the ticks must be asked for in rising order. An order for tick 5 is
  // handed over while the counter still stands at 4.
  const relationsAt = (tick: number) => {
    while (game.gameTickCounter < tick) game.onTick(script.get(game.gameTickCounter + 1) ?? []);
    expect(checkWorld(game)).toEqual([]);
    return describeRelations(game);
  };

  expect(relationsAt(100)).toBe('alliance BD');
  expect(relationsAt(3700)).toBe('war BC, war CD, alliance BD, embargo BC, embargo CD, volunteers AB');
  // The unit is kept in hand, so that its state can be looked at again after the peace.
  const volunteer = game.UNITS.get(10);
  expect(volunteer?.volunteerForCountryId).toBe(testCountryIds.B);
  expect(relationsAt(4050)).toBe('alliance AM, alliance BD, embargo BC, embargo CD, puppet AM');
  expect(relationsAt(4500)).toBe('alliance BD, embargo BC, embargo CD');
  expect([volunteer?.isExiled, volunteer?.currentProvince.ownerCountry?.name]).toEqual([false, 'Arland']);
  expect([0, 1].map((row) => game.PROVINCES.get(provinceAt(0, row))?.ownerCountry?.name)).toEqual([
    'Marches',
    'Arland',
  ]);
});
