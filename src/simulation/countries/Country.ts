import type { BuildableItem } from '../config/buildableItems';
import type { AttackModifiers } from '../config/combatValues';
import { gameConfig } from '../config/gameConfig';
import type { ResourceGainLoss, SimpleGainableResource } from '../config/resources';
import { allowFractions } from '../foundations/allowFractions';
import { countOf, someOf, sumOf } from '../foundations/collections';
import type { GameProcessor } from '../GameProcessor';
import { type Ideology, ideologies } from '../kinds';
import { clampColor, darkenColorByAmount, hexStringToNumber } from '../maths/colorUtils';
import { detMat } from '../maths/detMat';
import type { Province } from '../provinces/Province';
import { ProvinceRange } from '../ranges/ProvinceRange';
import type { Unit } from '../units/Unit';
import { getEnemyIn, withAllies } from '../wars/allegiance';
import type { War } from '../wars/War';
import { buildCountry } from './buildCountry';
import type { ComputerPlayer } from './ComputerPlayer';
import { getLocalizedCountryAdjName, getLocalizedCountryBaseName, type NameTable } from './countryNaming';
import { type CountryRecord, type NewCountryRecord, writeCountryRecord } from './countryRecord';
import { createFlagData, type FlagData } from './FlagData';
import type {
  BuildQueueItem,
  CasusBelli,
  CasusBelliQueueItem,
  CountryStats,
  DiplomaticHistoryRecord,
  DiplomaticProposal,
  GameplayStats,
  IdeologyReform,
  Loan,
  StoryEvent,
  VolunteerAgreement,
} from './holdings';
import type { Technology } from './Technology';

export type { CountryRecord, NewCountryRecord };

export type TechDerivedModifiers = ReturnType<typeof startingModifiers>;

/** The breakdown of the last resource tick, by resource. Mods add their own resources. */
export type ResourceGainLosses = Record<string, ResourceGainLoss> &
  Record<
    'money' | 'supplies' | 'construction' | 'goodsDemand' | 'goods' | 'science' | 'nuclearFuel' | 'manpower',
    ResourceGainLoss
  >;

const SCIENCE_COST_PER_PROVINCE = 0.01;

function startingModifiers() {
  return {
    aircraftRangeModifier: 1,
    navalRangeModifier: 1,
    entrenchmentSpeedModifier: 1,
    loanInterestRate: gameConfig.countryLoanInterestRate,
    combinedArmsBonus: 0.1,
    marketAccessModifier: 1,
    researchSlots: 3,
    buildSpeedModifier: 2,
    encryptionStrength: 2,
    decryptionStrength: 1,
    navalInvasionDamageMultiplier: 2.5,
    scienceNeededForNewTech: gameConfig.startingScienceForNewTech,
  };
}

/** One state of the world, living or capitulated. */
export class Country {
  readonly id: number;
  readonly gameProcessor: GameProcessor;

  // Identity
  name: string;
  /** The name it falls back to when its player leaves. */
  aiName: string;
  /** Stem of its keys in the string tables; null for a country without translations. */
  nameKey: string | null;
  /** A whole string key that replaces the name while no name template is set. */
  nameOverrideKey: string | null;
  baseName: string | null;
  adjName: string | null;
  nameTemplateIndex: number | null;
  /** Rose in a civil war without a name of its own. */
  isRebel: boolean;
  landColor = 0;
  darkerLandColor = 0;
  flagData: FlagData;
  ideology: Ideology;
  formedFromFormableId: number | null;
  /** Unit type to the sprite that is drawn for it. */
  unitModelSprites: Record<string, string> = {};

  // Territory and presence
  provinceSet = new Set<Province>();
  coreProvinceSet = new Set<Province>();
  startingCoreProvinceIdSet = new Set<number>();
  maxProvincesCount = 0;
  airportProvinceSet = new Set<Province>();
  portProvinceSet = new Set<Province>();
  provincesWithinAircraftRangeSet = new ProvinceRange([], 0);
  provincesWithinNavalRangeSet = new ProvinceRange([], 0);
  /** By province index: which connected part of the aircraft range it lies in, or -1. */
  aircraftRangeBlobsByIndex: Int32Array | null = null;
  visibleProvincesSet = new Set<Province>();
  provincesNeedingVisibilityRecalculation = new Set<Province>();
  unitSet = new Set<Unit>();

  // Relations. Maps are keyed by the other country's id unless noted.
  /** By war id. */
  warMap = new Map<number, War>();
  countriesAtWarWithSet = new Set<Country>();
  countriesAlliedWithSet = new Set<Country>();
  /** The tick at which each pact was made. */
  nonAggressionPactMap = new Map<number, number>();
  countriesGuaranteeingSet = new Set<Country>();
  countriesGuaranteeingThisCountrySet = new Set<Country>();
  countriesEmbargoingSet = new Set<Country>();
  puppetMasterCountry: Country | null = null;
  puppetCountriesSet = new Set<Country>();
  volunteersSentMap = new Map<number, VolunteerAgreement>();
  volunteersReceivedMap = new Map<number, VolunteerAgreement>();
  /** Drifting goodwill, from -1 to 1. */
  countryRelationsTickerMap = new Map<number, number>();
  diplomaticActionHistory = new Map<number, DiplomaticHistoryRecord>();
  /** Received and not yet answered, by proposal id. */
  diplomaticProposalsMap = new Map<number, DiplomaticProposal>();
  /** Not yet answered, by story id. */
  storyEventsMap = new Map<number, StoryEvent>();
  /** For cooldowns: "<action type id>_<target id>" to the tick of the last such action. */
  lastDiplomaticActionTimes = new Map<string, number>();
  declaredWarsCount = 0;

  // What a capitulated country remembers for its revival
  isCapitulated = false;
  formerAllyIds = new Set<number>();
  formerWarEnemyIds = new Set<number>();
  formerGuaranteeingIds = new Set<number>();
  formerGuaranteedByIds = new Set<number>();
  formerRelationsTicker = new Map<number, number>();

  // Stockpiles and economy
  /** In hundredths; need not be whole. */
  money = 0;
  supplies = 0;
  construction = 0;
  goods = 0;
  /** In thousandths. */
  science = 0;
  nuclearFuel = 0;
  manpower = 0;
  recruitablePopulation = 0;
  /** Not saved: worked out anew before each use. */
  weightedBasePopulation = 0;
  modResources: Record<string, number> = {};
  modData: Record<string, unknown> = {};
  marketAccessBase = 1;
  loans: Loan[] = [];
  maxLoanCount = gameConfig.baseMaxLoanCount;
  grossIncome = 0;
  netIncome = 0;
  previousTotalSupplyDeficitForFullReinforcement = 0;
  totalSupplyDeficitForFullReinforcement = 0;
  goodsInternalConsumption = 0;
  goodsExternalConsumption = 0;
  previousResourceGainLoss = emptyGainLosses();
  mobilisationSpeedIndex = 0;
  mobilisationProductionModifier = 1;
  ideologyReform: IdeologyReform | null = null;
  developmentFactoriesBuiltCount = 0;
  devastationRepairSpeedFraction = 1;
  /** Rises whenever the tables below change, so that the economy refreshes its caches. */
  economyConfigVersion = 0;

  // Queues and technologies
  buildItemQueue = new Map<number, BuildQueueItem>();
  casusBelliQueue = new Map<number, CasusBelliQueueItem>();
  /** By the id of the target. */
  casusBelliMap = new Map<number, CasusBelli[]>();
  techsUnlockedIdSet = new Set<number>();
  rolledTechsForSelection: Technology[] = [];
  techRerollCost = 0;

  // Derived from ideology and technologies: see `resetTechDerivedModifiers` for where they start
  aircraftRangeModifier = 0;
  navalRangeModifier = 0;
  entrenchmentSpeedModifier = 0;
  loanInterestRate = 0;
  combinedArmsBonus = 0;
  marketAccessModifier = 0;
  researchSlots = 0;
  buildSpeedModifier = 0;
  encryptionStrength = 0;
  decryptionStrength = 0;
  navalInvasionDamageMultiplier = 0;
  scienceNeededForNewTech = 0;
  ideologyNonCoreProductionModifier = 1;
  ideologyDevastationRecoveryModifier = 1;

  // Its own copies of the configuration's tables, which ideology and technologies change
  unitAttackModifiers: Record<string, AttackModifiers> = structuredClone(gameConfig.unitAttackModifiers);
  buildableItems: BuildableItem[] = gameConfig.buildableItems.map((item) => ({ ...item }));
  simpleGainableResources: SimpleGainableResource[] = gameConfig.simpleGainableResources.map((row) => ({ ...row }));

  // Statistics
  stats: CountryStats = {
    moneyGain: 0.5,
    supplyGain: 0.5,
    supplyAmount: 0.5,
    manpowerAmount: 0.5,
    constructionAmount: 0.5,
    constructionGain: 0.5,
    moneyAmount: 0.5,
    moneyOverall: 0.5,
    supplyOverall: 0.5,
    countryPowerScore: 0,
    countryNavalPowerScore: 0,
    targetLandTroops: 0,
  };
  /** How hard its wars press on it, from 0 to 1. */
  militaryPressureScore = 0;
  gameplayStats: GameplayStats = { troopsKilled: 0, troopsDied: 0, battlesWon: 0, battlesLost: 0 };
  _nuclearReactorCount: number | null = null;
  _atomicBombCount: number | null = null;

  // Control
  _isHuman = false;
  aiAggressiveness = 0;
  aiActor: ComputerPlayer | null = null;

  /**
   * Takes the listed provinces from their owners and may draw from the game's generator. The record's queues and
   * lists become the country's own. The caller adds it to the living or the capitulated countries.
   */
  constructor(gameProcessor: GameProcessor, record: NewCountryRecord & { id: number }) {
    allowFractions(this);
    this.id = record.id;
    this.gameProcessor = gameProcessor;
    this.name = record.name;
    this.aiName = record.aiName ?? record.name;
    this.nameKey = record.nameKey || null;
    this.nameOverrideKey = record.nameOverrideKey || null;
    this.baseName = record.baseName || null;
    this.adjName = record.adjName || null;
    this.nameTemplateIndex = record.nameTemplateIndex ?? null;
    this.isRebel = record.isRebel ?? false;
    this.setLandColor(record.landColor ?? 0);
    this.flagData = createFlagData(record.flagData);
    this.ideology = record.ideology || ideologies.Authoritarian;
    this.formedFromFormableId = record.formedFromFormableId ?? null;
    buildCountry(this, record);
  }

  get isHuman(): boolean {
    return this._isHuman && !gameConfig.aiControlsPlayerCountry;
  }

  set isHuman(isHuman: boolean) {
    this._isHuman = isHuman;
  }

  get isWatchedByPlayer(): boolean {
    return this._isHuman || this.gameProcessor.spectatedCountryId === this.id;
  }

  get marketAccess(): number {
    return this.marketAccessBase * this.marketAccessModifier;
  }

  set marketAccess(base: number) {
    this.marketAccessBase = base;
  }

  /** Takes a colour number or hexadecimal text. */
  setLandColor(color: number | string): void {
    this.landColor = clampColor(hexStringToNumber(color));
    this.darkerLandColor = darkenColorByAmount(this.landColor, gameConfig.fogOfWarOpacity);
  }

  /** Impassable land is nobody's core. */
  addCoreProvince(province: Province): void {
    if (province.isImpassable) return;
    this.coreProvinceSet.add(province);
    province.coreCountryIdSet.add(this.id);
  }

  resetTechDerivedModifiers(): void {
    Object.assign(this, startingModifiers());
  }

  getTechDerivedModifiers(): TechDerivedModifiers {
    return {
      aircraftRangeModifier: this.aircraftRangeModifier,
      navalRangeModifier: this.navalRangeModifier,
      entrenchmentSpeedModifier: this.entrenchmentSpeedModifier,
      loanInterestRate: this.loanInterestRate,
      combinedArmsBonus: this.combinedArmsBonus,
      marketAccessModifier: this.marketAccessModifier,
      researchSlots: this.researchSlots,
      buildSpeedModifier: this.buildSpeedModifier,
      encryptionStrength: this.encryptionStrength,
      decryptionStrength: this.decryptionStrength,
      navalInvasionDamageMultiplier: this.navalInvasionDamageMultiplier,
      scienceNeededForNewTech: this.scienceNeededForNewTech,
    };
  }

  getActualScienceNeededForNewTech(): number {
    return detMat.round(this.scienceNeededForNewTech * (1 + SCIENCE_COST_PER_PROVINCE * this.provinceSet.size));
  }

  isAlliedWith(other: Country): boolean {
    return this.countriesAlliedWithSet.has(other);
  }

  get isAtWar(): boolean {
    return this.countriesAtWarWithSet.size > 0;
  }

  isAtWarWith(other: Country): boolean {
    return this.countriesAtWarWithSet.has(other);
  }

  holdsCasusBelliAgainst(other: Country): boolean {
    return Boolean(this.casusBelliMap.get(other.id)?.length);
  }

  isJustifyingAgainst(other: Country): boolean {
    return someOf(this.casusBelliQueue.values(), (item) => item.targetCountryId === other.id);
  }

  addCasusBelli(target: Country, casusBelli: CasusBelli): void {
    this.casusBelliMap.set(target.id, [...(this.casusBelliMap.get(target.id) ?? []), casusBelli]);
  }

  isPuppetMasterOf(other: Country): boolean {
    return this.puppetCountriesSet.has(other);
  }

  isPuppetOf(other: Country): boolean {
    return this.puppetMasterCountry === other;
  }

  isNonAggressionPactWith(other: Country): boolean {
    return this.nonAggressionPactMap.has(other.id);
  }

  /** Its own row, with the prices and locks of its ideology and technologies. */
  findBuildableItem(value: string | undefined): BuildableItem | undefined {
    return this.buildableItems.find((item) => item.value === value);
  }

  subtractMoney(amount: number): void {
    this.money -= detMat.round(amount);
  }

  getNuclearReactorCount(): number {
    this._nuclearReactorCount ??= sumOf(this.provinceSet, ({ buildings }) => buildings.nuclearPlant ?? 0);
    return this._nuclearReactorCount;
  }

  invalidateNuclearReactorCount(): void {
    this._nuclearReactorCount = null;
  }

  getAtomicBombCount(): number {
    this._atomicBombCount ??= countOf(this.unitSet, (unit) => unit.type === 'atomicBomb');
    return this._atomicBombCount;
  }

  invalidateAtomicBombCount(): void {
    this._atomicBombCount = null;
  }

  addNewAirportProvince(province: Province): void {
    this.airportProvinceSet.add(province);
    this.onAirportsChanged();
  }

  removeAirportProvince(province: Province): void {
    this.airportProvinceSet.delete(province);
    this.onAirportsChanged();
  }

  addNewPortProvince(province: Province): void {
    this.portProvinceSet.add(province);
    this.onPortsChanged();
  }

  removePortProvince(province: Province): void {
    this.portProvinceSet.delete(province);
    this.onPortsChanged();
  }

  assignAiActor(actor: ComputerPlayer): void {
    this.aiActor = actor;
  }

  addWar(war: War, addEnemy = true): void {
    this.warMap.set(war.id, war);
    if (addEnemy) this.countriesAtWarWithSet.add(getEnemyIn(war, this));
  }

  removeWar(war: War): void {
    this.warMap.delete(war.id);
    this.countriesAtWarWithSet.delete(war.attackingCountry);
    this.countriesAtWarWithSet.delete(war.defendingCountry);
  }

  addItemToBuildQueue(item: BuildQueueItem): void {
    this.buildItemQueue.set(item.id, item);
  }

  removeItemFromBuildQueue(id: number): void {
    this.buildItemQueue.delete(id);
  }

  serialize(): CountryRecord {
    return writeCountryRecord(this);
  }

  toJSON(): CountryRecord {
    return this.serialize();
  }

  /** The country as the scenario editor holds it; `entry` has the figures that only a scenario knows. */
  toEditorData(entry: Partial<NewCountryRecord> = {}, strings?: NameTable) {
    return {
      id: this.id,
      name: this.name,
      nameKey: this.nameKey,
      nameOverrideKey: this.nameOverrideKey,
      baseName: strings ? getLocalizedCountryBaseName(this, strings) : this.baseName,
      adjName: getLocalizedCountryAdjName(this, strings),
      nameTemplateIndex: this.nameTemplateIndex,
      landColor: this.landColor,
      ideology: this.ideology,
      flagData: { ...this.flagData },
      population: entry.population ?? 0,
      economy: entry.economy ?? 0,
      militaryIndustry: entry.militaryIndustry ?? 0,
      aiAggressiveness: entry.aiAggressiveness ?? null,
    };
  }

  /** Allies share their airfields and ports, so their ranges change too. */
  private onAirportsChanged(): void {
    for (const country of withAllies(this)) {
      this.gameProcessor.markCountryForAircraftRangeRecalculation(country);
    }
  }

  private onPortsChanged(): void {
    for (const country of withAllies(this)) {
      this.gameProcessor.markCountryForNavalRangeRecalculation(country);
    }
  }
}

function emptyGainLosses(): ResourceGainLosses {
  const zeroes = () => ({ ...gameConfig.resourceGainLossVariables });
  const rows = gameConfig.simpleGainableResources.map((row) => [row.resourceName, zeroes()]);
  return Object.fromEntries([...rows, ['manpower', zeroes()]]);
}
