/*
 * Tests of the world's clock, its handling of orders, its ids and its random draws. Each case
 * builds a fresh small world and drives it through the same calls the game uses, then compares
 * counters, seeds or ids with exact values. The expected numbers follow from the starting fields:
 * the counter begins at -1 and the speed at 2.
 */
import { describe, expect, it } from 'vitest';
import { createRandom } from './maths/random';
import { actionTypes } from './orders/actions';
import { createTestWorld, present, runTicks } from './testing/testWorld';

describe('the tick', () => {
  it('is numbered from 0 and seeds the generators from its number', () => {
    const { game } = createTestWorld();
    runTicks(game, 1);
    expect([game.gameTickCounter, game.random.seed, game.aiRandom.seed]).toEqual([
      0,
      `0${game.randomSeed}`,
      `0ai${game.randomSeed}`,
    ]);
  });

  it('takes orders in a pause, and runs again only from the next call', () => {
    const { game, a } = createTestWorld();
    let finished = 0;
    game.events.on('onTickFinished', () => finished++);
    game.setGameSpeed(0);
    // The speed is 0 when this call begins, so the clock stays at -1 although the second order
    // starts the game. The orders and `onTickFinished` still go through.
    game.onTick([
      { type: actionTypes.SET_COUNTRY_HUMAN, countryTakingActionId: a.id, isHuman: 1 },
      { type: actionTypes.SET_GAME_SPEED, gameSpeed: 1 },
    ]);
    expect([game.gameTickCounter, a.isHuman, finished]).toEqual([-1, true, 1]);
    game.onTick([]);
    expect(game.gameTickCounter).toBe(0);
  });

  // Below zero becomes 1 and anything above the top becomes 5. A text is ignored, so the starting
  // speed of 2 stays.
  it.each([
    [-3, 1],
    [9, 5],
    ['4', 2],
  ])('takes speed %j as %i', (asked, expected) => {
    const { game } = createTestWorld();
    game.setGameSpeed(asked);
    expect(game.gameSpeed).toBe(expected);
  });
});

it('starts ids again past 16 bits, and skips those in use, by fallen countries too', () => {
  const { game, a, d, at } = createTestWorld();
  const raise = () =>
    present(game.addNewUnit({ type: 'infantry', ownerCountryId: a.id, currentProvinceId: at(0, 0).id })).id;
  const veteran = raise();
  // The first unit takes 0xffff itself. The second starts over from the lowest id and has to pass
  // the veteran, who still holds his.
  game.nextUnitId = 0xffff;
  expect([raise(), raise()]).toEqual([0xffff, veteran + 1]);

  game.onTick([{ type: actionTypes.OFFER_ALLIANCE, countryTakingActionId: a.id, targetCountryId: d.id }]);
  const [proposalId, proposal] = present([...d.diplomaticProposalsMap][0]);
  game.destroyCountry(d);
  // Puts the proposal back into the fallen country's map, so that its id is in use there and
  // nowhere among the living.
  d.diplomaticProposalsMap.set(proposalId, proposal);
  game.nextDiplomaticProposalId = 0x10000;
  expect(game.takeId('nextDiplomaticProposalId')).toBe(proposalId + 1);
});

it('shuffles with one draw less than the list is long', () => {
  const random = createRandom('cards');
  expect(createTestWorld().game.randomShuffleArray([1, 2, 3, 4, 5], random.quick).toSorted()).toEqual([1, 2, 3, 4, 5]);
  expect(random.drawCount).toBe(4);
});
