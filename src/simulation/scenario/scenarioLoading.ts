/*
 * Builds the starting state of a world from a scenario document. The document is first reduced to
 * a checked copy and measured, so that most refusals happen before the world is touched. Countries
 * then come before whatever refers to them: land without an owner, buildings, treaties and finally
 * wars, which depend on the alliances and puppets already in place. Relations whose countries are
 * missing, landless or identical are dropped one by one, without stopping the load.
 */
import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { SILENTLY } from '../events';
import type { GameProcessor } from '../GameProcessor';
import { ideologies } from '../kinds';
import { dateToMs } from '../maths/time';
import { findBuildingItem, getMaxLevel } from '../provinces/buildings';
import type { FormableCountry, ScenarioCountry, StartingWar } from './MapConfiguration';
import { readScenario, type SoundScenario } from './readScenario';
import { checkCountriesSize, checkScriptSize, checkWarSize } from './worldSize';

/**
 * `Date.UTC` counts months from zero, so 6 is July.
 */
const DEFAULT_START_DATE_MS = Date.UTC(1936, 6, 17);

/** From a scenario document to countries, buildings, treaties and wars. Their industry and armies are the server's part. */
export class ScenarioLoading {
  /**
   * Fills a world that has its map and no countries yet from a scenario document, which is checked here and left
   * unchanged. Countries without land capitulate, unless the editor asks to keep them.
   * Returns the checked entries of the starting countries, with the ids that they were given.
   */
  loadMapConfiguration(this: GameProcessor, source: unknown, keepEmptyCountries = false): ScenarioCountry[] {
    const scenario = readScenario(source);
    checkCountriesSize(scenario.countries);
    checkWarSize(scenario);
    applySettings(this, scenario);
    forgetFormables(this);
    // `addNewCountry` writes the id into the entry itself, which is how the returned entries come
    // to carry their final ids.
    for (const entry of scenario.countries) addStartingCountry(this, entry);
    // This waits until the last country is placed, because a later entry can still take land from
    // an earlier one. It comes before the treaties, so that `findPair` no longer finds the
    // landless.
    if (!keepEmptyCountries) capitulateLandless(this);
    settleUnownedLand(this);
    addFormableNations(this, scenario.formableCountries ?? []);
    // Owners must be known by now: `addNewBuilding` registers airports and ports with the country
    // that holds the province.
    addBuildings(this, scenario);
    addTreaties(this, scenario);
    for (const war of scenario.wars ?? []) startWar(this, war);
    this.gameEventProcessor.loadEvents(scenario.events);
    // Events are counted in their registered form, after `loadEvents` has validated them, so a
    // refusal here leaves a world that is already filled.
    checkScriptSize(this.gameEventProcessor.registeredEvents);
    if (scenario.enableRandomCivilWars) {
      this.randomCivilWarsProcessor.enabled = true;
      this.randomCivilWarsProcessor.initialize();
    }
    return scenario.countries;
  }
}

function applySettings(game: GameProcessor, scenario: SoundScenario): void {
  // NaN for a missing part spoils the whole date, so a year without a day gives the default date
  // and not a mixture. The test below is for NaN, not for a falsy value, because 1970-01-01 is 0.
  const { startingYear = Number.NaN, startingMonth = Number.NaN, startingDay = Number.NaN } = scenario;
  const startDateMs = dateToMs(startingYear, startingMonth, startingDay);
  game.startDateMs = Number.isNaN(startDateMs) ? DEFAULT_START_DATE_MS : startDateMs;
  game.gameStartCooldownMonths = scenario.gameStartCooldownMonths ?? game.gameStartCooldownMonths;
  game.defaultAiAggressiveness = scenario.defaultAiAggressiveness ?? game.defaultAiAggressiveness;
}

/**
 * Must run before the first starting country, since `addStartingCountry` appends to this list.
 */
function forgetFormables(game: GameProcessor): void {
  game.formableCountries = [];
  game.proclaimableFormableIdSet.clear();
  game.formedFormableIdSet.clear();
  game.formedFormableCountryIdMap.clear();
}

/** Every starting country is a formable nation too, so that whoever conquers it can release it as a puppet. */
function addStartingCountry(game: GameProcessor, entry: ScenarioCountry): void {
  const { name, nameKey, baseName, adjName, landColor, ideology, flagData } = entry;
  // Read before `addNewCountry`, which overwrites the entry's id when it is taken. With two
  // entries of id 150, the second country becomes 151 while its formable nation stays under 150.
  const writtenId = entry.id;
  const country = game.addNewCountry(entry);
  const identity = { name, nameKey: nameKey ?? null, baseName: baseName || null, adjName: adjName || null };
  game.formableCountries.push(
    toFormable({ ...identity, landColor, ideology, flagData }, writtenId ?? country.id, entry.coreProvinceIdList ?? []),
  );
}

/** Land that the document gives to two countries is the later one's, which can leave the earlier one without any. */
function capitulateLandless(game: GameProcessor): void {
  // The loop runs over a copy, because `destroyCountry` takes countries out of the collection.
  for (const country of [...game.COUNTRIES]) if (country.provinceSet.size === 0) game.destroyCountry(country);
}

/**
 * An id inside `entry` wins over the `id` argument, because the spread comes later; the callers
 * pass either the same id or an entry without one. The two province lists are separate arrays, so
 * a change to one does not reach the other.
 */
function toFormable(entry: ScenarioCountry, id: number, provinceIds: number[]): FormableCountry {
  return {
    id,
    ...entry,
    landColor: entry.landColor ?? 0,
    ideology: entry.ideology ?? ideologies.Authoritarian,
    flagData: { ...entry.flagData },
    provincesIdList: provinceIds,
    coreProvinceIdList: [...provinceIds],
  };
}

function settleUnownedLand(game: GameProcessor): void {
  for (const province of game.PROVINCES) {
    if (!province.isPassableLand || province.ownerCountry) continue;
    province.recruitablePopulation = gameConfig.unownedProvinceStartingRecruitablePopulation;
    // With no manpower, the base population equals the recruitable part, which keeps the sum that
    // `populate` sets up for owned land.
    province.basePopulation = gameConfig.unownedProvinceStartingRecruitablePopulation;
    province.manpower = 0;
  }
}

function addFormableNations(game: GameProcessor, entries: ScenarioCountry[]): void {
  for (const entry of entries) {
    // Without an id the nation could not be listed as proclaimable, so the entry is dropped.
    if (!entry.id) continue;
    const provinceIds = new Set([...(entry.provincesIdList ?? []), ...(entry.coreProvinceIdList ?? [])]);
    game.formableCountries.push(toFormable(entry, entry.id, [...provinceIds]));
    game.proclaimableFormableIdSet.add(entry.id);
  }
  // Countries founded later must not receive the id of a formable nation: with a highest id of
  // 400, the next one is at least 401.
  for (const { id } of game.formableCountries) game.nextCountryId = Math.max(game.nextCountryId, id + 1);
}

function addBuildings(game: GameProcessor, { buildings = {} }: SoundScenario): void {
  for (const [value, placements] of Object.entries(buildings)) {
    const item = findBuildingItem(value);
    if (!item) continue;
    const maxLevel = getMaxLevel(item);
    for (const { provinceId, level } of placements) {
      // Read again for each placement, so repeated ones share a single maximum: with 3 as the
      // maximum, placements of 2 and 2 add 2 and then 1. A negative level gives a negative count,
      // and the loop does not run.
      const standing = game.PROVINCES.get(provinceId)?.buildings[value] ?? 0;
      const levels = Math.min(Math.floor(level), maxLevel - standing);
      for (let i = 0; i < levels; i++) game.addNewBuilding({ currentProvinceId: provinceId, itemToBuild: item });
    }
  }
}

function addTreaties(game: GameProcessor, scenario: SoundScenario): void {
  const diplomacy = game.diplomacyProcessor;
  for (const { country1, country2 } of scenario.alliances ?? []) {
    const pair = findPair(game, country1, country2);
    if (pair) diplomacy.addNewAlliance(...pair, SILENTLY);
  }
  for (const { country1, country2 } of scenario.nonAggressionPacts ?? []) {
    const pair = findPair(game, country1, country2);
    if (pair) diplomacy.addNonAggressionPact(...pair, SILENTLY);
  }
  for (const guarantee of scenario.guarantees ?? []) {
    const pair = findPair(game, guarantee.countryTakingActionId, guarantee.targetCountryId);
    if (pair) diplomacy.addNewGuarantee(guarantee, SILENTLY);
  }
  for (const { masterCountryId, puppetCountryId } of scenario.puppets ?? []) {
    const pair = findPair(game, masterCountryId, puppetCountryId);
    // Checked entry by entry, because each accepted puppet changes the chains that the next check
    // walks. The order of the document therefore decides which of two masters gets a puppet.
    if (pair && canBecomePuppet(...pair)) diplomacy.addPuppet(...pair, SILENTLY);
  }
  for (const { countryTakingActionId, targetCountryId } of scenario.embargoes ?? []) {
    const pair = findPair(game, countryTakingActionId, targetCountryId);
    if (pair) diplomacy.addNewEmbargo(...pair, SILENTLY);
  }
}

/** Nobody serves two masters, and a ring of masters would have no top. */
function canBecomePuppet(master: Country, puppet: Country): boolean {
  // If 101 is already master of 102, then making 102 the master of 101 is refused: the chain of
  // 102 is 102, 101, and it contains the would-be puppet.
  return !puppet.puppetMasterCountry && !withMasters(master).includes(puppet);
}

/** The country, its master, that one's master, and so on. */
function withMasters(country: Country): Country[] {
  const chain = [country];
  // The array grows while the loop walks it, and the loop goes on to the added masters. It ends at
  // a country without a master, so a ring would make it run forever; `canBecomePuppet` keeps rings
  // out.
  for (const { puppetMasterCountry: master } of chain) if (master) chain.push(master);
  return chain;
}

function startWar(game: GameProcessor, war: StartingWar): void {
  const { attackingCountryId, defendingCountryId, attackingCountryName, defendingCountryName } = war;
  const pair = findPair(game, attackingCountryId, defendingCountryId);
  if (!pair) {
    console.warn(
      `Cannot find attacking or defending country for war: ${attackingCountryName} vs ${defendingCountryName}`,
    );
    return;
  }
  // The tie has to be cut before the war is added, or master and puppet would be at war while
  // still bound to each other.
  leaveFamilyAtWar(game, ...pair);
  game.diplomacyProcessor.addNewWar({ attackingCountryId, defendingCountryId }, true, true, false);
}

/** Nobody is at war with his own family: a puppet that is attacked from above leaves it, and else the attacker. */
function leaveFamilyAtWar(game: GameProcessor, attacker: Country, defender: Country): void {
  const above = withMasters(defender);
  if (!withMasters(attacker).some((country) => above.includes(country))) return;
  // The leaver has a master in both cases. If the attacker is above the defender, the defender is
  // its puppet, directly or through others. Otherwise the shared country stands above the
  // attacker. When 101 attacks its puppet 102, 102 leaves; when 102 attacks 101 or a fellow
  // puppet, 102 leaves as well.
  const leaver = above.includes(attacker) ? defender : attacker;
  game.diplomacyProcessor.removePuppet(leaver.puppetMasterCountry, leaver, SILENTLY);
}

/** Two different living countries. */
function findPair(game: GameProcessor, firstId: number, secondId: number): [Country, Country] | undefined {
  // Looks among the living alone, unlike `resolveCountry`, so relations with a country that has
  // just capitulated are skipped.
  const first = game.COUNTRIES.get(firstId);
  const second = game.COUNTRIES.get(secondId);
  return first && second && first !== second ? [first, second] : undefined;
}
