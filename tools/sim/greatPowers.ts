import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { calculateAverageDevastation } from '@/simulation/countries/countryStats';
import { sumOf } from '@/simulation/foundations/collections';
import { highestFirst } from '@/simulation/foundations/ordering';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { yearsToTicks } from '@/simulation/maths/time';

const GREAT_POWER_COUNT = 8;

/** Reviews the strongest countries of the first day: then, and on each of its anniversaries. */
export function reviewGreatPowers(game: GameProcessor, report: (country: Country, state: string) => void): void {
  /** Each one's net income at every resource tick since the last review. */
  let incomes: Map<Country, number[]> | undefined;
  let years = 0;
  game.events.on('onResourcesTickFinished', () => {
    incomes ??= new Map(findStrongest(game).map((country) => [country, []]));
    for (const [country, list] of incomes) list.push(country.netIncome);
    // The year's last resource tick, so that a run of whole years ends with a review.
    if (game.gameTickCounter + gameConfig.resupplyTickInterval < yearsToTicks(years)) return;
    years++;
    for (const [country, list] of incomes) {
      const year = list.splice(0);
      if (!country.isCapitulated) report(country, describe(country, year));
    }
  });
}

function findStrongest(game: GameProcessor): Country[] {
  return highestFirst(game.COUNTRIES, ({ stats }) => stats.countryPowerScore).slice(0, GREAT_POWER_COUNT);
}

/** Money is as the player reads it; the income is the year's mean for one resource tick. */
function describe(country: Country, incomes: number[]): string {
  const figures = {
    provinces: country.provinceSet.size,
    units: country.unitSet.size,
    money: Math.round(country.money / 100),
    income: (sumOf(incomes, (income) => income) / incomes.length / 100).toFixed(1),
    devastation: `${Math.round(100 * calculateAverageDevastation(country))}%`,
    loans: country.loans.length,
    techs: country.techsUnlockedIdSet.size,
    enemies: country.countriesAtWarWithSet.size,
  };
  return Object.entries(figures)
    .map(([label, figure]) => `${label} ${String(figure).padEnd(4)}`)
    .join(' ')
    .trimEnd();
}
