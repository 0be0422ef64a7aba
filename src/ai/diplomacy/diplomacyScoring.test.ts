/*
 * Checks the rating of offers, mostly through `evaluateDiplomaticAction`, with country A judging
 * B. Each case builds its own planned world, changes it, and then compares the named terms or the
 * resulting chance, so nothing carries over between cases. Terms are compared as rounded text in
 * the order in which they were added, so a reordered factor fails a test just as a changed value
 * does.
 */
import { describe, expect, it } from 'vitest';
import { type ActionName, actionTypes } from '@/simulation/orders/actions';
import { startWar } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import { actorOf, createPlannedWorld, type PlannedWorld } from '../testing/statecraft';
import { evaluateDiplomaticAction } from './diplomacyScoring';
import { computeCountryRelations, type Factors } from './relations';

/** In their order, without the terms that are 0. */
const termsOf = (factors: Factors) =>
  Object.entries(factors).flatMap(([name, value]) => (value === 0 ? [] : `${name} ${Number(value.toFixed(3))}`));

/** What the democracy A makes of an offer from its fascist neighbour B. */
const rate = ({ game, a, b, c }: PlannedWorld, name: ActionName) =>
  evaluateDiplomaticAction(a, b, actionTypes[name], game, { attackerCountry: c });

describe('relations', () => {
  // Each row gives a name, a change to the world, and the terms that this change must add to the
  // standing ideology term.
  it.each<[string, (world: PlannedWorld) => unknown, string[]]>([
    ['a war', ({ a, b }) => startWar(a, b), ['warPenalty -0.5', 'embargoingPenalty -0.1']],
    ['a common enemy', ({ a, b, c }) => [startWar(c, a), startWar(c, b)], ['atWarWithSameEnemyBonus 0.2']],
    [
      'an attack on an ally',
      ({ a, b, c }) => [a.countriesAlliedWithSet.add(c), b.countriesAtWarWithSet.add(c)],
      ['atWarWithAllyPenalty -0.35'],
    ],
    [
      'a common ally',
      ({ a, b, c }) => [a, b].map((one) => one.countriesAlliedWithSet.add(c)),
      ['alliedToAlliesBonus 0.15'],
    ],
    [
      "the enemy's ally",
      ({ a, b, c }) => [startWar(a, c), b.countriesAlliedWithSet.add(c)],
      ['alliedToEnemiesPenalty -0.3'],
    ],
    ['conquests', ({ b }) => b.startingCoreProvinceIdSet.clear(), ['aggressivenessScore -0.007']],
    [
      'a fresh gift and a forgotten one',
      ({ a, b }) =>
        a.diplomaticActionHistory.set(b.id, {
          resourcesSent: [
            [743, 9000],
            [10_000, 4000],
          ],
        }),
      ['resourceGiftBonus 0.2'],
    ],
  ])('feel %s', (_, arrange, terms) => {
    // Any rated type would do, since the breakdown holds the relations between the two and not the
    // terms of the offer.
    const world = createPlannedWorld();
    arrange(world);
    expect(termsOf(present(rate(world, 'GUARANTEE')).relationsBreakdown)).toEqual(['ideologyScore -0.2', ...terms]);
  });

  it('are sharpened by world tension and end at -1', () => {
    const { a, b } = createPlannedWorld();
    startWar(a, b);
    // The terms of a war sum to -0.8, which tension takes to -0.92. The extra -1 in the next line
    // would go far past the limit, so the total is cut at exactly -1.
    expect(computeCountryRelations(a, b, { worldTension: 0.5 }).totalRelationsValue).toBeCloseTo(-0.92);
    expect(computeCountryRelations(a, b, { worldTension: 0.5, relationsTicker: -1 }).totalRelationsValue).toBe(-1);
  });
});

describe('an offer', () => {
  // The chance follows from the sum of the terms, without the proposal base. Volunteers come to
  // 0.05 and so to 0.75; the guarantee call comes to 0.06 and so to 0.8. The embargo terms return
  // with opposite signs when its end is offered. Peace without a war has no terms, and a score of
  // 0 is an even chance.
  it.each<[ActionName, number, string[]]>([
    ['OFFER_ALLIANCE', 0, ['base -0.25', 'relationsFactor -0.2', 'strengthFactor 0.05', 'neutralityFactor -0.1']],
    [
      'OFFER_NON_AGGRESSION_PACT',
      0,
      [
        'base -0.3',
        'relationsFactor -0.2',
        'threatSecurityFactor 0.15',
        'neutralityFactor 0.075',
        'ideologyFactor -0.2',
      ],
    ],
    ['SEND_VOLUNTEERS', 0.75, ['relationsFactor -0.2', 'base 0.25']],
    ['DECLARE_EMBARGO', 0, ['base -0.3', 'relationsFactor 0.2', 'neutralityFactor -0.1']],
    ['OFFER_END_EMBARGO', 1, ['base 0.3', 'relationsFactor -0.2', 'neutralityFactor 0.1']],
    ['DEFEND_ALLY', 1, ['baseReluctanceFactor 0.25', 'relationsFactor -0.2', 'supplyFactor 0.06']],
    ['DEFEND_GUARANTEED_COUNTRY', 0.8, ['baseReluctanceFactor 0.2', 'relationsFactor -0.2', 'supplyFactor 0.06']],
    ['OFFER_PEACE', 0.5, []],
  ])('%s from a stronger neighbour has the chance %f', (name, chance, terms) => {
    const world = createPlannedWorld();
    // This is below the neutrality threshold, which yields the neutrality terms of 0.1 either way.
    world.a.aiAggressiveness = 0.3;
    // Makes B twice as strong as A, hence 0.05 for strength in the alliance and 0.15 for threat in
    // the pact.
    world.b.stats.countryPowerScore = 200;
    const evaluation = present(rate(world, name));
    expect(termsOf(evaluation.factors)).toEqual(terms);
    expect(evaluation.acceptanceChance).toBeCloseTo(chance);
  });

  it('of peace is weighed by the course of all wars', () => {
    const world = createPlannedWorld();
    const { game, a, b, c } = world;
    // The war has run for twice the four-year span, which turns the length term from -0.3 into
    // 0.3. The momentum of 0.6 leaves 0.15 * 0.4 = 0.06 for stalemate.
    Object.assign(startWar(b, a), { warStartTick: game.gameTickCounter - 2 * 75_085, warMomentum: 0.6 });
    // The second war is brand new and A is the defender, so it brings the full 0.2 for a fresh
    // attack as well as 0.1 for fighting two wars.
    startWar(c, a);
    a.maxProvincesCount = 8;
    // Two cores in enemy hands cost 0.1 each.
    for (const province of [...b.provinceSet].slice(0, 2)) a.addCoreProvince(province);
    expect(termsOf(present(rate(world, 'OFFER_PEACE')).factors)).toEqual([
      'provinceLossFactor 0.1',
      'enemyHoldsCoresFactor -0.2',
      'warLengthFactor 0.3',
      'aggressivenessFactor -0.25',
      'relativeStrengthFactor 0.083',
      'multipleWarsFactor 0.1',
      'stalemateFactor 0.06',
      'recentWarDeclarationFactor 0.2',
    ]);
  });

  it("of alliance gains by the other's enemy only as far as that one is hated", () => {
    const world = createPlannedWorld();
    const { a, b, c } = world;
    c.stats.countryPowerScore = 250;
    startWar(b, c);
    // A function, because the rating has to be taken again after each change.
    const gain = () => rate(world, 'OFFER_ALLIANCE')?.factors.commonEnemiesFactor;
    expect(gain()).toBe(0);
    // Until this runs there are no stored relations, so hostility is 0 and the enemy counts for
    // nothing. Afterwards relations of -0.1 give a fifth of the 0.06.
    actorOf(a).diplomacyAi.updateCountryRelationsMap();
    expect(gain()).toBeCloseTo(0.06 * (0.1 / 0.5), 4);
    // An enemy that both fight counts by the higher rate and no longer depends on relations: 0.1 *
    // 2 = 0.2.
    startWar(c, a);
    expect(gain()).toBeCloseTo(0.2);
  });

  it('of alliance is not repeated soon after a refusal, which an alliance wipes out', () => {
    const world = createPlannedWorld();
    // The refusal takes a further 0.5 off the base of -0.2.
    world.a.diplomaticActionHistory.set(world.b.id, { allianceOfferRejected: 10_000 });
    expect(rate(world, 'OFFER_ALLIANCE')?.proposalBase).toBeCloseTo(-0.7);
    // Between allies the adjustment for courting is skipped altogether, so the bare base is left.
    world.a.countriesAlliedWithSet.add(world.b);
    expect(rate(world, 'OFFER_ALLIANCE')?.proposalBase).toBe(-0.2);
  });

  it('can be rated between ticks without a trace, and some types not at all', () => {
    const world = createPlannedWorld();
    const { game, a, b } = world;
    // Started before the first snapshot, so that the peace rating has a real war to weigh.
    startWar(a, b);
    // Covers the saved state, the number of random draws and the stored relations, the last of
    // which would grow if a rating filled them in.
    const look = () => [
      JSON.stringify(game.serializeFullGameState()),
      game.aiRandom.drawCount,
      actorOf(a).diplomacyAi.countryRelationsMap.size,
    ];
    const before = look();
    const rated = Object.values(actionTypes).filter((type) => evaluateDiplomaticAction(a, b, type, game));
    // One for each case in the switch of `evaluateDesirability`; a newly rated type has to raise
    // this number.
    expect(rated).toHaveLength(9);
    expect(look()).toEqual(before);
  });
});
