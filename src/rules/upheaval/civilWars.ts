import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { selectTemplateIndex } from '@/simulation/countries/countryNaming';
import type { FlagData } from '@/simulation/countries/FlagData';
import { resetAndReapplyAllModifiers } from '@/simulation/countries/ideologyModifiers';
import { SILENTLY } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type Ideology, ideologies, unitCategories } from '@/simulation/kinds';
import { blendColors, darkenColorByAmount, shiftHue } from '@/simulation/maths/colorUtils';
import { detMat } from '@/simulation/maths/detMat';
import { pickRandom } from '@/simulation/maths/random';
import { findConnectedGroups, spreadFrom } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { getEnemyIn, isEnemyOf, isFriendOf } from '@/simulation/wars/allegiance';
import { areEnemies } from '../diplomacy/parties';
import { isStockpileField } from '../economy/costs';

export interface CivilWarOptions {
  /** The rebels' flag; else the pending flag of a reform, else the country's own. */
  flagData?: Partial<FlagData> | null;
  rebelName?: string | null;
  /** Drawn when absent. */
  rebelTemplateIndex?: number | null;
  /** A capitulated country that rises as the rebels, in place of a new one. */
  rebelCountryId?: number | null;
  /** With `rebelCountryId`: the size of the nation before the first split of the same event. */
  nationProvinceCount?: number | null;
  /** A human player goes over to the rebels unless this is false. */
  playerJoinsRebels?: boolean;
}

/** The rebels' hue differs from the government's by up to half of this, in per cent of a turn. */
const REBEL_HUE_SPREAD = 5;
const REVOLUTIONARY_RED = 0xff3300;

const REBEL_COLORS: Record<number, (color: number) => number> = {
  [ideologies.Democratic]: (color) => darkenColorByAmount(color, 1.15),
  [ideologies.Communist]: (color) => blendColors(color, REVOLUTIONARY_RED, 0.6),
  [ideologies.Fascist]: (color) => darkenColorByAmount(color, 0.75),
};

export function getRebelLandColor(color: number, ideology: number): number {
  return REBEL_COLORS[ideology]?.(color) ?? color;
}

/** How a country splits into government and rebels, and what the winner inherits. */
export class CivilWars {
  /** The connected groups of the cores that a country owns, largest first. */
  findCoreBlobs(country: Country): Set<Province>[] {
    const isOwnCore = (province: Province) =>
      province.ownerCountry === country && country.coreProvinceSet.has(province);
    return findConnectedGroups(country.coreProvinceSet, isOwnCore).sort((a, b) => b.size - a.size);
  }

  /** The largest core blob, when it is large enough to be split. */
  findCivilWarRegion(this: GameProcessor, country: Country): Set<Province> | undefined {
    const [largest] = this.findCoreBlobs(country);
    return largest && largest.size > 1 ? largest : undefined;
  }

  /** A country too small to split changes its ideology peacefully, unless the event names the rebels. */
  startCivilWarFromEvent(
    this: GameProcessor,
    country: Country,
    ideology: Ideology,
    support: number,
    options: CivilWarOptions = {},
  ): void {
    const region = this.findCivilWarRegion(country);
    if (options.rebelCountryId == null) {
      if (region) this.startCivilWar(country, region, ideology, support, options);
      else this.changeCountryIdeology(country, ideology, options.flagData);
      return;
    }
    if (!region || !this.CAPITULATED_COUNTRIES.has(options.rebelCountryId)) return;
    const nationSize = options.nationProvinceCount || region.size;
    const share = detMat.min((region.size - 1) / region.size, (support * nationSize) / region.size);
    this.startCivilWar(country, region, ideology, share, options);
  }

  /** Rebels of the new ideology take the share `support` of the region, the stockpiles and the forces. */
  startCivilWar(
    this: GameProcessor,
    country: Country,
    region: Set<Province>,
    ideology: Ideology,
    support: number,
    options: CivilWarOptions = {},
  ): void {
    const seed = pickRandom([...region], this.random.quick);
    const size = countRebelProvinces(country, region, support);
    const flagData = options.flagData ?? country.ideologyReform?.pendingFlagData ?? country.flagData;
    if (!seed || size < 1) {
      country.ideologyReform = null;
      this.changeCountryIdeology(country, ideology, flagData);
      return;
    }
    const rebelLand = [...spreadFrom(seed, (province) => region.has(province))].slice(0, size);
    const playerJoinsRebels = options.playerJoinsRebels !== false;
    const rebels = raiseRebels(this, country, ideology, { ...options, flagData, playerJoinsRebels });
    if (!rebels) return;

    shareCores(country, rebels);
    handOverLand(this, country, rebels, rebelLand);
    shareStockpiles(country, rebels, support);
    sharePolicies(this, country, rebels);
    shareForces(this, country, rebels, support, seed);
    country.ideologyReform = null;
    if (country._isHuman && playerJoinsRebels) movePlayer(country, rebels);
    this.events.emit('onCivilWarStarted', { originalCountry: country, rebelCountry: rebels, playerJoinsRebels });

    for (const enemy of [country, ...getCivilWarOpponents(country)]) {
      const war = { attackingCountryId: rebels.id, defendingCountryId: enemy.id, isCivilWar: true };
      this.diplomacyProcessor.addNewWar(war, true, false);
    }
    leaveNeutralLand(this, rebels);
  }

  getRebelLandColor(color: number, ideology: number): number {
    return getRebelLandColor(color, ideology);
  }

  /** It keeps its own name, colour and flag; its old alliances and wars stay forgotten. */
  reviveDormantRebelCountry(this: GameProcessor, id: number, ideology: Ideology, parent: Country): Country | undefined {
    const rebels = this.CAPITULATED_COUNTRIES.get(id);
    if (!rebels) return undefined;
    this.CAPITULATED_COUNTRIES.delete(id);
    this.COUNTRIES.add(rebels);
    rebels.isCapitulated = false;
    rebels.countryRelationsTickerMap = new Map();
    rebels.ideology = ideology;
    rebels.techsUnlockedIdSet = new Set(parent.techsUnlockedIdSet);
    resetAndReapplyAllModifiers(rebels);
    this.resourcesProcessor.markSupplyGraphDirty();
    this.events.emit('onNewCountry', { id });
    return rebels;
  }

  capitulateCivilWarLoser(this: GameProcessor, winner: Country, loser: Country): void {
    for (const province of [...loser.provinceSet]) this.changeProvinceOwner(province, winner);
    if (!loser.isCapitulated) this.destroyCountry(loser);
  }

  /** A country that falls in a civil war leaves its fleets, air wings, puppets and conquests to the other side. */
  checkCivilWarEnd(this: GameProcessor, loser: Country): void {
    const heir = getCivilWarOpponents(loser).at(-1);
    if (!heir) return;
    const units: Unit[] = [];
    for (const unit of [...loser.unitSet]) {
      if (unit.category === unitCategories.LAND || !unit.isAlive) continue;
      this.transferUnitToCountry(unit, heir);
      this.exileUnitsInUnfriendlyTerritory([unit]);
      units.push(unit);
    }
    this.refreshAllAirUnitAirports(heir);
    this.events.emit('onUnitsTransferred', { units });
    for (const puppet of [...loser.puppetCountriesSet]) {
      this.diplomacyProcessor.removePuppet(loser, puppet, SILENTLY);
      endWarsNotSharedWith(heir, puppet);
      this.diplomacyProcessor.addPuppet(heir, puppet, SILENTLY);
    }
    for (const province of [...loser.provinceSet]) {
      if (!loser.coreProvinceSet.has(province)) this.changeProvinceOwner(province, heir);
    }
  }
}

/** A player's country keeps a province: it would capitulate before he could take either side. */
function countRebelProvinces(country: Country, region: Set<Province>, support: number): number {
  const count = detMat.max(1, detMat.round(region.size * support));
  return country._isHuman ? Math.min(count, country.provinceSet.size - 1) : count;
}

function raiseRebels(game: GameProcessor, country: Country, ideology: Ideology, options: CivilWarOptions) {
  // Both draws are made for a dormant country too, though it needs neither.
  const hueShift = detMat.round(REBEL_HUE_SPREAD * (game.random.quick() - 0.5));
  const nameTemplateIndex = options.rebelTemplateIndex ?? selectTemplateIndex(ideology, game.random.quick);
  if (options.rebelCountryId != null) return game.reviveDormantRebelCountry(options.rebelCountryId, ideology, country);

  return game.addNewCountry({
    ...nameRebels(country, options),
    nameTemplateIndex,
    landColor: getRebelLandColor(shiftHue(country.landColor, hueShift), ideology),
    ideology,
    flagData: options.flagData,
    provincesIdList: [],
    coreProvinceIdList: [],
    techsUnlockedIdList: [...country.techsUnlockedIdSet],
  });
}

/** A given name stands as it is. Without one, each client makes it from the divided country's own. */
function nameRebels(country: Country, { rebelName, playerJoinsRebels }: CivilWarOptions) {
  if (rebelName) return { name: rebelName };
  const { aiName, nameKey, baseName, adjName } = country;
  const playerKeepsName = country._isHuman && !playerJoinsRebels;
  return { name: playerKeepsName ? aiName : country.name, aiName, nameKey, baseName, adjName, isRebel: true };
}

function shareCores(country: Country, rebels: Country): void {
  for (const province of country.coreProvinceSet) {
    rebels.addCoreProvince(province);
    rebels.startingCoreProvinceIdSet.add(province.id);
  }
}

/** Conquest sends a province's manpower home; here the men change sides with their province. */
function handOverLand(game: GameProcessor, country: Country, rebels: Country, land: Province[]): void {
  const manpowerOf = new Map(land.map((province) => [province, province.manpower]));
  for (const province of land) game.changeProvinceOwner(province, rebels);
  let total = 0;
  for (const [province, manpower] of manpowerOf) {
    province.manpower = manpower;
    province.recruitablePopulation -= manpower;
    total += manpower;
  }
  rebels.manpower = total;
  country.manpower -= total;
}

function shareStockpiles(country: Country, rebels: Country, support: number): void {
  for (const { resourceName } of gameConfig.simpleGainableResources) {
    if (!isStockpileField(resourceName)) continue;
    rebels[resourceName] = detMat.floor(country[resourceName] * support);
    country[resourceName] -= rebels[resourceName];
  }
}

function sharePolicies(game: GameProcessor, country: Country, rebels: Country): void {
  rebels.mobilisationSpeedIndex = country.mobilisationSpeedIndex;
  rebels.techRerollCost = country.techRerollCost;
  rebels.rolledTechsForSelection = [...country.rolledTechsForSelection];
  if (rebels.rolledTechsForSelection.length > 0) game.events.emit('onCountryNewTechSelect', rebels);
}

function shareForces(game: GameProcessor, country: Country, rebels: Country, support: number, seed: Province): void {
  const units = [...country.unitSet].filter((unit) => unit.type !== 'carrierFighter');
  const branch = (category: number) => units.filter((unit) => unit.category === category);
  for (const category of [unitCategories.LAND, unitCategories.AIR, unitCategories.WATER]) {
    game.splitUnitsForCivilWar(branch(category), support, seed, rebels);
  }
  winOverGarrison(game, rebels, country);
  winOverGarrison(game, country, rebels);
  game.keepCarrierFightersWithCarriers(branch(unitCategories.WATER));
  game.refreshAllAirUnitAirports(rebels);
  game.refreshAllAirUnitAirports(country);
}

/** The other side's troops in a country's only province join it. They would take it before anybody could act. */
function winOverGarrison(game: GameProcessor, country: Country, other: Country): void {
  if (country.provinceSet.size !== 1) return;
  for (const unit of [...other.unitSet]) {
    if (unit.category === unitCategories.LAND && country.provinceSet.has(unit.currentProvince))
      game.transferUnitToCountry(unit, country);
  }
}

function movePlayer(country: Country, rebels: Country): void {
  rebels._isHuman = true;
  country._isHuman = false;
  country.name = country.aiName;
}

/** The government's allies are not the rebels', whose troops there would take no order. */
function leaveNeutralLand(game: GameProcessor, rebels: Country): void {
  for (const unit of [...rebels.unitSet]) {
    const host = unit.currentProvince.ownerCountry;
    const isOnNeutralLand = host !== null && !isFriendOf(rebels, host) && !isEnemyOf(rebels, host);
    if (unit.category === unitCategories.LAND && isOnNeutralLand) game.callTroopsHome(unit);
  }
}

/** As a puppet it could not make peace, nor could its new master in a war that is not his. */
function endWarsNotSharedWith(heir: Country, puppet: Country): void {
  if (areEnemies(heir, puppet)) return;
  const { diplomacyProcessor: diplomacy } = heir.gameProcessor;
  for (const enemy of [...puppet.countriesAtWarWithSet]) {
    if (areEnemies(heir, enemy)) continue;
    diplomacy.signPeace(puppet, enemy);
    diplomacy.removeEmbargo(puppet, enemy, SILENTLY);
  }
}

function getCivilWarOpponents(country: Country): Country[] {
  return [...country.warMap.values()].filter((war) => war.isCivilWar).map((war) => getEnemyIn(war, country));
}
