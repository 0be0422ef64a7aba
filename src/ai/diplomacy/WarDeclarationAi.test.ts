/*
 * Checks how a possible target of war is rated, both the final score and the single factors behind
 * it. Each case arranges a small planned world, then `rate` has one country list its candidates
 * and picks out the target in question. The first test multiplies the factors by hand to pin down
 * the score; the table at the end compares just the factors that its arrangement is about.
 */
import { describe, expect, it } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { addBuilding, buildBase, startWar } from '@/simulation/testing/testForces';
import { present } from '@/simulation/testing/testWorld';
import { actorOf, createPlannedWorld, type PlannedWorld, restoreConfigAfterEach } from '../testing/statecraft';
import type { WarFactors } from './warFactors';

restoreConfigAfterEach();

function rate(own: Country, target: Country) {
  const actor = actorOf(own);
  // Computed anew for each rating, so that the neighbours match what the arrangement has done to
  // the world.
  actor.neighbourSet = actor.findNeighbourCountriesSet();
  const candidates = actor.diplomacyAi.warDeclarationAi.getPotentialWarTargetList();
  return present(candidates.find(({ country }) => country.id === target.id));
}

const ally = (one: Country, other: Country) => one.gameProcessor.diplomacyProcessor.addNewAlliance(one, other);

describe('a target of war', () => {
  it('scores the product of its factors, and more than double with a casus belli', () => {
    // Without this a random share would enter the score, and it could not be compared to five
    // decimals.
    gameConfig.enableRandomnessForAiDiplomacy = false;
    const { a, b } = createPlannedWorld();
    a.manpower = 12_000;
    const readiness = (0.5 * (0.5 ** 0.6 + 0.5 ** 0.8)) / 2;
    // Aggressiveness, size, no wars, ideology, one mountain of six, no industry, the biggest threat.
    const product = 0.5 * 0.75 * readiness * 0.9 * 1.2 * (11 / 12) * 0.75 * 0.8;
    expect(rate(a, b).score).toBeCloseTo(product, 5);
    a.casusBelliMap.set(b.id, [{ casusBelliIndex: 0, endTick: -1 }]);
    // The product is about 0.069. A casus belli doubles it and adds 0.15, which gives about 0.287.
    expect(rate(a, b).score).toBeCloseTo(2 * product + 0.15, 5);
  });

  it('that is out of reach scores nothing and costs no draw', () => {
    const { game, a, d } = createPlannedWorld();
    expect(rate(a, d)).toMatchObject({ score: 0, scoreData: { unreachable: true } });
    // The count covers the rating of the whole list, so D has used no random number. A draw for it
    // would shift the ones that come after in the shared generator.
    expect(game.aiRandom.drawCount).toBe(1);
  });

  // A row holds a title, a function that arranges the world and returns the rating country before
  // its target, and the factors expected.
  it.each<[string, (world: PlannedWorld) => [Country, Country], Partial<WarFactors>]>([
    ['across one strait', ({ b, c }) => [b, c], { borderQuality: 0.81, distance: 1 }],
    [
      'overseas, behind a fleet',
      ({ game, a, d, at }) => {
        buildBase('port', at(1, 2), at(1, 4));
        // The ranks held from before would not reflect the naval power set on the next line.
        game.globalAi.topPowerRankMap.clear();
        d.stats.countryNavalPowerScore = 10;
        return [a, d];
      },
      { distance: 0.69 * 0.6, navalSuperiority: 0.15, buildingWorth: 1 },
    ],
    [
      'behind an ally',
      ({ a, b, c }) => {
        ally(a, b);
        return [a, c];
      },
      { allyAtWar: 0.25, navalSuperiority: 1 },
    ],
    [
      'that an ally has fought for a year',
      ({ game, a, b, c }) => {
        // The start is moved back by a year of 18514 ticks, which spares the test from running
        // that long.
        startWar(c, b).warStartTick = game.gameTickCounter - 18_514;
        ally(a, c);
        return [a, b];
      },
      { allyAtWar: 2.2, enemyWouldConnectToAllyFactor: 1.5, biggestThreat: 1, enemyCountryNumberOfWars: 1 },
    ],
    [
      'with an ally next door, forts and industry',
      ({ a, b, c, at }) => {
        ally(b, c);
        addBuilding(at(2, 0), 'fort', 5);
        addBuilding(at(2, 0), 'suppliesFactory', 20);
        return [a, b];
      },
      { countrySize: 0.75 / 1.3, terrainFactor: 5 / 6, buildingWorth: 1.25 },
    ],
    [
      'that has declared one war, in the eyes of a democracy that has just attacked another',
      ({ a, b, d }) => {
        b.declaredWarsCount = 1;
        startWar(a, d).warStartTick -= 7714 / 2;
        return [a, b];
      },
      { enemyDeclaredWarsFactor: 0.679, recentWarFactor: 0.25 },
    ],
    [
      'early in the game, under a fresh pact and half a year after a peace',
      ({ game, a, b }) => {
        // Three separate causes share this world, since each shows in a factor of its own.
        game.gameStartCooldownMonths = 48;
        game.diplomacyProcessor.addNonAggressionPact(a, b);
        a.diplomaticActionHistory.set(b.id, { peaceSigned: game.gameTickCounter - 18_771 / 2 });
        return [a, b];
      },
      { gameStartFactor: 0.05, nonAggressionPact: 0.7, peaceTimeout: 0.3 },
    ],
  ])('%s', (_, arrange, factors) => {
    const { scoreData } = rate(...arrange(createPlannedWorld()));
    // Two decimals allow a deviation of less than 0.005, so fractions such as 5 / 6 need not match
    // exactly. Factors that a row leaves out are not compared.
    const roughly = Object.entries(factors).map(([name, value]) => [name, expect.closeTo(value, 2)]);
    expect(scoreData).toMatchObject(Object.fromEntries(roughly));
  });
});
