/*
 * New units are divided in two stages: first between the separate territories of a country, by
 * weight, then between the provinces inside each territory. Each territory takes its quota off the
 * front of one shared list of types, so the quotas have to add up to the length of that list. The
 * placing draws on the random source passed in, and the provinces are sorted beforehand so that
 * the same draws lead to the same places.
 */
import type { Country } from '../countries/Country';
import { sumOf } from '../foundations/collections';
import type { GameProcessor } from '../GameProcessor';
import { detMat } from '../maths/detMat';
import { type Draw, ownWeight, pickRandom } from '../maths/random';
import type { Province } from '../provinces/Province';
import { facesEnemyOf } from '../wars/allegiance';

const CORE_PROVINCE_WEIGHT = 3;
const SHARE_OF_LAND_UNITS_AT_THE_FRONT = 0.8;

/** Where the armies of a new world, and those that an event grants, first stand. */
export class UnitSpawning {
  /** Spreads new units over the country's separate territories by their size, most land units at the front. */
  spawnUnitsAcrossCountry(
    this: GameProcessor,
    country: Country,
    unitTypes: readonly (string | null | undefined)[],
    random: Draw,
  ): void {
    const waiting = unitTypes.map((type) => type || 'infantry');
    for (const { provinces, quota } of shareOut(this, country, waiting.length)) {
      if (quota > 0) spawnInTerritory(this, country, provinces, waiting.splice(0, quota), random);
    }
  }
}

/**
 * Shares are rounded down, and the units lost by that go one each to the heaviest territories.
 * With 20 units and weights 18 and 1, the floors of 18.9 and 1.05 are 18 and 1, so the unit left
 * over makes the quotas 19 and 1. A country without territories gets an empty list and no units.
 */
function shareOut(game: GameProcessor, country: Country, unitCount: number) {
  const weightOf = (province: Province) => (province.isCoreOf(country) ? CORE_PROVINCE_WEIGHT : 1);
  const territories = game.globalAi
    .findCountryBlobs(country)
    .map((blob) => [...blob].sort((a, b) => a.id - b.id))
    .sort((a, b) => a[0]!.id - b[0]!.id)
    .map((provinces) => ({ provinces, weight: sumOf(provinces, weightOf), quota: 0 }));
  const totalWeight = sumOf(territories, ownWeight);

  let leftOver = unitCount;
  for (const territory of territories) {
    territory.quota = detMat.floor((unitCount * territory.weight) / totalWeight);
    leftOver -= territory.quota;
  }
  for (const territory of territories.toSorted((a, b) => b.weight - a.weight).slice(0, leftOver)) territory.quota++;
  return territories;
}

function spawnInTerritory(
  game: GameProcessor,
  country: Country,
  provinces: Province[],
  types: string[],
  random: Draw,
): void {
  const drawFrom = (list: Province[]) => pickRandom(list, random)!;
  const spawn = (type: string, province: Province) =>
    game.addNewUnit({ type, ownerCountryId: country.id, currentProvinceId: province.id });

  // Units that do not go to the front are drawn among ports and provinces next to another owner's
  // land.
  const portsAndBorders = provinces.filter(
    ({ buildings, connectingProvinces }) =>
      buildings.port || connectingProvinces.some((next) => next.isOwnable && next.ownerCountry !== country),
  );
  // Without such a province, a single one is drawn once and takes all of these units.
  const places = portsAndBorders.length > 0 ? portsAndBorders : [drawFrom(provinces)];
  const front = provinces.filter((province) => facesEnemyOf(country, province));
  game.randomShuffleArray(front, random);

  const landTypes = types.filter((type) => game.isLandUnitType(type));
  const otherTypes = types.filter((type) => !game.isLandUnitType(type));
  // Of 19 land units, 15.2 rounds to 15 for the front; without a front the count is 0, which also
  // keeps the modulo below from dividing by zero.
  const frontCount = front.length > 0 ? detMat.round(SHARE_OF_LAND_UNITS_AT_THE_FRONT * landTypes.length) : 0;
  // Land types come first and frontCount never exceeds their number, so no other type is sent to
  // the front by its index.
  for (const [index, type] of [...landTypes, ...otherTypes].entries()) {
    spawn(type, index < frontCount ? front[index % front.length]! : drawFrom(places));
  }
}
