// Effects inside one country: its wealth, its buildings and forces, its government.

import { contentLimits } from '@/simulation/content/contentLimits';
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { detMat } from '@/simulation/maths/detMat';
import { pickRandom } from '@/simulation/maths/random';
import { findBuildingItem, getBuildingTotalLevelInProvince, getMaxLevel } from '@/simulation/provinces/buildings';
import type { Province } from '@/simulation/provinces/Province';
import type { EventEffect } from '@/simulation/scenario/MapConfiguration';
import { getResourceAmount, setResourceAmount } from '../economy/costs';
import type { CivilWarOptions } from '../upheaval/civilWars';
import { isChangeableResource } from './changeableResources';

const MAX_AGGRESSIVENESS = 2;
/**
 * Exported so that other code can use the same default for a split without a percentage.
 */
export const DEFAULT_SUPPORT_PERCENT = 50;

/** Authors write the amounts that players see. */
const HELD_PER_SHOWN = new Map([
  ['money', 100],
  ['science', 1000],
]);

export function addDevastation(_game: GameProcessor, country: Country, { amount = 0 }: EventEffect): void {
  for (const province of country.provinceSet) {
    // A negative amount heals, and its sign is turned because removeDevastation takes the size of
    // the reduction.
    if (amount < 0) province.removeDevastation(-amount);
    else province.addDevastation(amount);
  }
}

export function removeDevastation(_game: GameProcessor, country: Country, { amount = 0 }: EventEffect): void {
  // The clamp turns a negative amount into 0, so this effect cannot add devastation. Anything
  // above 1 counts as 1.
  for (const province of country.provinceSet) province.removeDevastation(detMat.clamp(amount, 0, 1));
}

export function setAggressiveness(_game: GameProcessor, country: Country, { amount }: EventEffect): void {
  // Tests for undefined and not for a falsy value, because 0 is a valid setting.
  if (amount !== undefined) country.aiAggressiveness = detMat.clamp(amount, 0, MAX_AGGRESSIVENESS);
}

export function addResources(game: GameProcessor, country: Country, { resource, amount }: EventEffect): void {
  // An amount that is missing, 0 or NaN stops here. So does a name that is another field of the
  // country, such as "id", which would otherwise be overwritten.
  if (!isChangeableResource(resource) || !amount) return;
  // An author's 2 science becomes 2000 held, and 3 money becomes 300; resources outside the map
  // are held as shown.
  const change = amount * (HELD_PER_SHOWN.get(resource) ?? 1);
  // Manpower is handed on as a change to be distributed, while the others are written as a new
  // total that cannot fall below 0.
  if (resource === 'manpower') game.resourcesProcessor.distributeManpowerChangeAndRecalculate(country, change);
  else setResourceAmount(country, resource, detMat.max(0, getResourceAmount(country, resource) + change));
}

/** In the named province, or in one drawn from those that have room for it. */
export function addBuilding(game: GameProcessor, country: Country, effect: EventEffect): void {
  const item = findBuildingItem(effect.buildingType);
  // Fractions are cut off: 2.7 gives 2 levels, and 0.5 gives 0 and so no building.
  const levels = detMat.floor(effect.level ?? 1);
  if (!item || levels <= 0) return;
  // Serves twice: to pick candidates for the draw, and to check again before each level is added.
  // A maximum of 0 or none at all means no limit.
  const hasRoom = (province: Province) =>
    game.buildProcessor.canPlaceBuildingInProvince(province, item.value) &&
    getBuildingTotalLevelInProvince(province, item.value) < (item.maxBuildingLevel || Infinity);

  const site =
    effect.provinceId === undefined ? drawProvince(game, country, hasRoom) : game.PROVINCES.get(effect.provinceId);
  // Covers three cases at once: an unknown province, a draw without candidates, and a named
  // province that belongs to someone else.
  if (site?.ownerCountry !== country) return;
  // Bounds the loop, so a level of 1e9 doesn't ask for a billion rounds. If the province fills up
  // sooner, the levels built so far remain.
  const mostLevels = Math.min(levels, getMaxLevel(item));
  for (let built = 0; built < mostLevels && hasRoom(site); built++) {
    game.addNewBuilding({ currentProvinceId: site.id, itemToBuild: item });
  }
}

function drawProvince(game: GameProcessor, country: Country, accepts: (province: Province) => boolean) {
  // A set lists provinces in the order they were added. Sorting by id makes the draw depend on
  // which provinces qualify and not on how the country came by them.
  const candidates = [...country.provinceSet].filter(accepts).sort((a, b) => a.id - b.id);
  return candidates.length > 0 ? pickRandom(candidates, game.random.quick) : undefined;
}

/** The mix of types is the one that the country's computer player would build. */
export function addUnits(game: GameProcessor, country: Country, { unitCount }: EventEffect): void {
  const actor = country.aiActor;
  // Without a computer player there is no list of weights to draw from, so the country gets no
  // units.
  if (!actor || unitCount === undefined) return;
  // A count of 2.9 gives 2 units and a negative one gives none; the upper limit turns 250 into
  // 100.
  const length = detMat.clamp(detMat.floor(unitCount), 0, contentLimits.EVENT_ADD_UNITS_MAX);
  const weights = actor.getUnitSelectionList();
  // Draws once for each unit. A draw that yields nothing becomes an empty list, which flatMap
  // drops, so fewer units than asked for may appear.
  const types = Array.from({ length }).flatMap(() => actor.getWeightedRandomFromList(weights, game.random.quick) ?? []);
  game.spawnUnitsAcrossCountry(country, types, game.random.quick);
}

export function changeIdeology(game: GameProcessor, country: Country, { ideology, flagData }: EventEffect): void {
  // A missing ideology, 0 and the one already in force all leave the country as it is.
  if (ideology && ideology !== country.ideology) game.changeCountryIdeology(country, ideology, flagData);
}

export function startCivilWar(game: GameProcessor, country: Country, effect: EventEffect): void {
  // Passes no rebel country and no province count, unlike the custom form, which names both.
  divide(game, country, effect, { rebelName: effect.displayName, flagData: effect.flagData });
}

/** Several splits in one list of effects all measure their support against the nation as it was before the first. */
export function startCustomCivilWar(game: GameProcessor, country: Country, effect: EventEffect): void {
  const { rebelCountryId } = effect;
  // Only a capitulated country can rise as the rebels; a living one would have land and a
  // government of its own.
  if (rebelCountryId === undefined || !game.CAPITULATED_COUNTRIES.has(rebelCountryId)) return;
  const sizes = game.gameEventProcessor.civilWarNationProvinceCounts;
  // The first split measures the nation and stores the size for the next. With 6 provinces and 33
  // percent, two splits take 2 each, because the second still reads 6 although 4 are left. Without
  // a core blob the size is 0.
  const nationProvinceCount = sizes.get(country.id) ?? game.findCoreBlobs(country)[0]?.size ?? 0;
  sizes.set(country.id, nationProvinceCount);
  divide(game, country, effect, { rebelCountryId, nationProvinceCount });
}

/** A player is asked for his side first. */
function divide(game: GameProcessor, country: Country, effect: EventEffect, options: CivilWarOptions): void {
  const { ideology, supportPercentage = DEFAULT_SUPPORT_PERCENT } = effect;
  if (!ideology) return;
  // Turns the percentage into a share from 0 to 1: 33 becomes 0.33, and 150 becomes 1.
  const support = detMat.clamp(supportPercentage, 0, 100) / 100;
  // When the question has been queued, the war must not start here as well, so the method ends and
  // leaves the start to the answer.
  if (game.gameEventProcessor.queueCivilWarSideChoice(country, ideology, support, options)) return;
  game.startCivilWarFromEvent(country, ideology, support, options);
}
