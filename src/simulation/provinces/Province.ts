import type { Battle } from '../battles/Battle';
import { BombingBattle } from '../battles/BombingBattle';
import type { Country } from '../countries/Country';
import { allowFractions } from '../foundations/allowFractions';
import { findByIds, hasEntries, idsOf } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { type ProvinceType, provinceTypes } from '../kinds';
import { detMat } from '../maths/detMat';
import { calculateProvinceCenterPos, type Point } from '../maths/geometry';
import { modPresence } from '../registries';
import type { Unit } from '../units/Unit';
import { findPort } from './findPort';
import type { BorderPolyline, MapPoint, WorldMapProvince } from './worldData';

/** What play changes about a province. The state hash is taken over its text, so the order of keys is binding. */
export interface ProvinceRecord {
  id: number;
  ownerCountryId: number | null;
  coreCountryIdList: number[];
  buildings: Record<string, number>;
  devastation: number;
  recruitablePopulation: number;
  basePopulation: number;
  manpower: number;
  unitSetIdList: number[];
  battleSetIdList: number[];
  airBattleIdList: number[];
  navalBattleIdList: number[];
  bombingBattleId: number | null;
  totalResupplyScore: number;
  ownResupplyScore: number;
  lastTotalResupplyScore: number;
  totalResupplyDemand: number;
  isPortBlockaded: boolean;
  isAirportBlockaded: boolean;
  modData?: Record<string, unknown>;
}

export const RIVER_CANAL_IDS: readonly number[] = [11001560, 11189725];

const FRACTIONAL_FIELDS = [
  'devastation',
  'manpower',
  'recruitablePopulation',
  'basePopulation',
  'totalResupplyScore',
  'ownResupplyScore',
  'lastTotalResupplyScore',
  'totalResupplyDemand',
  '_cachedBuildingUpkeep',
  '_cachedPopulationMod',
  '_aiStrategicValue',
] as const;

/** One cell of the world map, land or water. */
export class Province {
  // Read at every step of a march or a search, so they lie together in memory.
  /** The number of its colour in the map. */
  readonly id: number;
  /** Its position in `provincesByIndex`, and its bit in the province masks. */
  index = -1;
  readonly type: ProvinceType;
  ownerCountry: Country | null = null;
  readonly isOwnable: boolean;
  isImpassable = false;
  isMountains = false;
  readonly isRiverCanal: boolean;
  /** False spares hot code a look into `waterLinkMap`, which a mod may fill for any province. */
  hasStraits = modPresence.isAnyEnabled;
  readonly connectingProvinces: Province[] = [];
  /** By the neighbour's id. */
  readonly connectingProvincesDistances = new Map<number, number>();
  unitSet = new Set<Unit>();
  /** The land battles in which it is defended. */
  battleSet = new Set<Battle>();
  bombingBattle: BombingBattle | null = null;

  readonly gameProcessor: GameProcessor;
  readonly name: string;

  // Geometry, in map pixels
  /** The centre of the bounding box. */
  readonly x: number;
  readonly y: number;
  readonly contourPolygons: MapPoint[][];
  readonly borderPolylines: BorderPolyline[];
  readonly centerPos: Point;
  readonly approxRadius: number;
  readonly labelPos: MapPoint;
  readonly isBorderingEndOfMap: boolean;

  // Straits
  /** Land across a strait, to the water between. */
  readonly waterLinkMap = new Map<Province, Province>();
  /** For the water of a strait: its two shores. */
  linksLandProvinces: [Province, Province] | null = null;

  // Coast
  isCoastalProvince = false;
  portPosition: Point | null = null;
  /** The only way between this land and the sea. */
  portWaterProvince: Province | null = null;
  isPortBlockaded = false;
  isAirportBlockaded = false;

  // Claims and contents
  coreCountryIdSet = new Set<number>();
  airBattleSet = new Set<Battle>();
  navalBattleSet = new Set<Battle>();

  // Economy and population
  /** Building to level; one without a level has no key. */
  buildings: Record<string, number> = {};
  /** From 0 to 1. */
  devastation = 0;
  manpower = 0;
  recruitablePopulation = 0;
  basePopulation = 0;
  totalResupplyScore = 0;
  ownResupplyScore = 0;
  lastTotalResupplyScore = 0;
  totalResupplyDemand = 0;
  modData: Record<string, unknown> = {};

  // Caches of the economy and of the computer players; never saved
  _economyBuildingsDirty = true;
  /** Output before devastation and mobilisation, one entry for each of the owner's resource rows. */
  _cachedBaseGains = new Float64Array(0);
  _cachedBuildingGains = new Float64Array(0);
  _cachedBuildingUpkeep = 0;
  _cachedPopulationMod = 1;
  /** These three say what the cached output was worked out for. */
  _cachedIsCore = false;
  _cachedOwnerId = -1;
  _cachedConfigVersion = -1;
  _aiStrategicValueDirty = true;
  _aiStrategicValue = 1;

  constructor(gameProcessor: GameProcessor, entry: WorldMapProvince, name = String(entry.id)) {
    allowFractions(this, FRACTIONAL_FIELDS);
    this.id = entry.id;
    this.gameProcessor = gameProcessor;
    this.type = Number(entry.provinceType) === provinceTypes.LAND ? provinceTypes.LAND : provinceTypes.WATER;
    this.name = name;
    this.x = entry.x + entry.width / 2;
    this.y = entry.y + entry.height / 2;
    this.contourPolygons = entry.contourPolygons;
    this.borderPolylines = entry.borderPolylines;
    this.isBorderingEndOfMap = entry.isBorderingEndOfMap;
    this.isOwnable = this.type === provinceTypes.LAND;
    this.isRiverCanal = RIVER_CANAL_IDS.includes(entry.id);

    const { centerPos, approxRadius, labelPos } = entry.centerPos
      ? { ...entry, centerPos: entry.centerPos }
      : calculateProvinceCenterPos(this.x, this.y, entry.contourPolygons);
    this.centerPos = centerPos;
    this.approxRadius = approxRadius ?? 0;
    this.labelPos = labelPos ?? [centerPos.x, centerPos.y];
  }

  /** What a country can hold. */
  get isPassableLand(): boolean {
    return this.isOwnable && !this.isImpassable;
  }

  get isPassableWater(): boolean {
    return this.type === provinceTypes.WATER && !this.isImpassable;
  }

  isCoreOf(country: Country): boolean {
    return this.coreCountryIdSet.has(country.id);
  }

  setCoastalProvince(): void {
    this.isCoastalProvince = true;
    this.findPortPosition();
  }

  findPortPosition(): void {
    const port = findPort(this);
    if (!port) console.warn('No port position found for province', this.id);
    this.portPosition = port?.position ?? { ...this.centerPos };
    this.portWaterProvince = port?.water ?? null;
  }

  addDevastation(amount: number): void {
    if (amount) this.devastation = detMat.min(this.devastation + amount, 1);
  }

  removeDevastation(amount: number): void {
    this.devastation = detMat.max(this.devastation - amount, 0);
  }

  /** `power` is in per cent of full devastation. */
  onBombed(power: number): void {
    this.devastation = detMat.min(this.devastation + power / 100, 1);
  }

  addBuilding(building: string): void {
    this.buildings[building] = (this.buildings[building] ?? 0) + 1;
    this.onBuildingChanged(building);
  }

  /** Takes one level away; false when there is none. */
  removeBuilding(building: string): boolean {
    const level = this.buildings[building];
    if (!level) return false;
    if (level > 1) this.buildings[building] = level - 1;
    else delete this.buildings[building];
    this.onBuildingChanged(building);
    return true;
  }

  /** Takes over a record but for its owner. Its units and battles must exist already. */
  updateDataFromNetwork(record: ProvinceRecord): void {
    const { UNITS, BATTLES } = this.gameProcessor;
    this.coreCountryIdSet = new Set(record.coreCountryIdList);
    this.buildings = { ...record.buildings };
    this.modData = record.modData ? structuredClone(record.modData) : {};
    this.markCachesDirty();
    this.devastation = record.devastation;
    this.manpower = record.manpower;
    this.recruitablePopulation = record.recruitablePopulation;
    this.basePopulation = record.basePopulation || record.recruitablePopulation + record.manpower;
    this.unitSet = new Set(findByIds(UNITS, record.unitSetIdList));
    this.battleSet = new Set(findByIds(BATTLES, record.battleSetIdList));
    this.airBattleSet = new Set(findByIds(BATTLES, record.airBattleIdList));
    this.navalBattleSet = new Set(findByIds(BATTLES, record.navalBattleIdList));
    const raid = BATTLES.get(record.bombingBattleId);
    this.bombingBattle = raid instanceof BombingBattle ? raid : null;
    this.totalResupplyScore = record.totalResupplyScore;
    this.ownResupplyScore = record.ownResupplyScore;
    this.lastTotalResupplyScore = record.lastTotalResupplyScore;
    this.totalResupplyDemand = record.totalResupplyDemand;
    this.isPortBlockaded = Boolean(record.isPortBlockaded);
    this.isAirportBlockaded = Boolean(record.isAirportBlockaded);
  }

  serialize(): ProvinceRecord {
    return {
      id: this.id,
      ownerCountryId: this.ownerCountry?.id ?? null,
      coreCountryIdList: [...this.coreCountryIdSet],
      buildings: this.buildings,
      devastation: this.devastation,
      recruitablePopulation: this.recruitablePopulation,
      basePopulation: this.basePopulation,
      manpower: this.manpower,
      unitSetIdList: idsOf(this.unitSet),
      battleSetIdList: idsOf(this.battleSet),
      airBattleIdList: idsOf(this.airBattleSet),
      navalBattleIdList: idsOf(this.navalBattleSet),
      bombingBattleId: this.bombingBattle?.id ?? null,
      totalResupplyScore: this.totalResupplyScore,
      ownResupplyScore: this.ownResupplyScore,
      lastTotalResupplyScore: this.lastTotalResupplyScore,
      totalResupplyDemand: this.totalResupplyDemand,
      isPortBlockaded: this.isPortBlockaded,
      isAirportBlockaded: this.isAirportBlockaded,
      ...(hasEntries(this.modData) && { modData: this.modData }),
    };
  }

  toJSON(): ProvinceRecord {
    return this.serialize();
  }

  private onBuildingChanged(building: string): void {
    if (building === 'nuclearPlant') this.ownerCountry?.invalidateNuclearReactorCount();
    this.markCachesDirty();
  }

  private markCachesDirty(): void {
    this._economyBuildingsDirty = true;
    this._aiStrategicValueDirty = true;
  }
}
