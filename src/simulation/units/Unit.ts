import type { Battle } from '../battles/Battle';
import type { BombingBattle } from '../battles/BombingBattle';
import type { BuildableUnit } from '../config/buildableItems';
import type { AttackModifiers } from '../config/combatValues';
import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { someOf } from '../foundations/collections';
import { findByIds } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { type UnitCategory, unitCategories } from '../kinds';
import { detMat } from '../maths/detMat';
import type { Province } from '../provinces/Province';
import { modPresence } from '../registries';
import { isFriendOf } from '../wars/allegiance';
import { type IdentifiedUnitRecord, type UnitRecord, writeUnitRecord } from './unitRecord';

export type { NewUnitRecord, UnitRecord } from './unitRecord';

/** A unit holds its cost in manpower and supplies divided by this. */
const COST_DIVISOR: Record<UnitCategory, number> = {
  [unitCategories.LAND]: 1,
  [unitCategories.AIR]: 2,
  [unitCategories.WATER]: 10,
};
const UNDERSUPPLIED_MORALE_REGAIN = 0.75;
/** On top of the above when less than half of the need was met, which halves the regain in all. */
const STARVED_MORALE_REGAIN = 0.6666667;
const UNBREAKABLE_MORALE = 0.1;
const FINAL_STAND_LOSS_FACTOR = 1.5;

export interface StrengthModifier {
  labelKey: string;
  /** Written after the label. */
  suffix?: string;
  multiplier: number;
}

/** One division, air wing or ship. */
export class Unit {
  // Read for every unit in every tick, so they lie together in memory.
  readonly category: UnitCategory;
  ownerCountry: Country;
  /** While travelling, the province it last left. */
  currentProvince: Province;
  targetProvince: Province | null;
  attackModifiers: AttackModifiers;
  /** The combat values whose limit `entrenchment` has reached. Not saved; whoever lowers `entrenchment` clears it. */
  fullyEntrenchedFor: AttackModifiers | null = null;
  entrenchment: number;
  attackingBattle: Battle | null = null;
  /** The provinces still to go, `targetProvince` first; null while stationary. */
  targetPath: Province[] | null;
  travelProgress: number;
  isForcedRetreat: boolean;
  /** The step that was last looked up, and its length: a march asks for the same one tick after tick. */
  private measuredFrom: Province | null = null;
  private measuredTo: Province | null = null;
  private measuredDistance = 0;

  readonly gameProcessor: GameProcessor;
  readonly id: number;
  /** The `value` of its build item. */
  readonly type: string;

  maxMorale = 0;
  maxManpower = 0;
  maxSupply = 0;
  isSecondBattleLineUnit = false;
  receivedDamageMultiplier = 1;

  morale: number;
  manpower: number;
  supply: number;
  /** The scarcer of manpower and supply, as of the last `updateStrength`. */
  strengthFraction: number;
  proportionResuppliedLastTick: number;

  baseMoneyCost = 15;
  baseManpowerCost = 0;
  /** Per cent of `maxSupply` used up each resource tick. */
  baseSupplyCostPercent = 0.1;
  moraleRegainRate = gameConfig.baseMoraleRegainRate;

  maxMovementSpeed = gameConfig.baseUnitMovementSpeed;
  maxWaterMovementSpeed = gameConfig.baseUnitWaterMovementSpeed * gameConfig.landUnitThroughWaterSpeedMod;
  /** The speeds of the current order: those of the slowest unit that was ordered with it. */
  movementSpeed: number;
  waterMovementSpeed: number;
  isInMixedGroup: boolean;
  /** Fights for the province it attacks, but will not enter it. */
  isSupportAttack: boolean;
  /** Has to reach friendly ground, and may cross neutral land and leave its range to get there. */
  isExiled: boolean;
  /** Where an air wing flies on to once it has reached its staging airport. */
  pendingAirTargetProvinceId: number | null;
  volunteerForCountryId: number | null;
  /** Where an air wing is resupplied. */
  airportProvince: Province | null;

  /** A carrier and its fighter name each other. */
  isCarrierBased = false;
  carrierId: number | null = null;
  carrierFighterId: number | null = null;

  readonly defendingBattleSet = new Set<Battle>();
  bombingBattle: BombingBattle | null = null;
  airBattle: Battle | null = null;
  navalBattle: Battle | null = null;
  isFinalStand: boolean;
  isMoraleBrokenInBattle: boolean;

  /** When its last forced retreat ended. */
  lastForcedRetreatTick: number;
  previousForcedRetreatProvinceIds: number[];
  lastProvinceIdForcedRetreatedFrom: number | null;
  lastForcedRetreatAttemptTick: number;
  consecutiveForcedRetreatAttempts: number;

  aiAssignedProvince: Province | null;
  aiReservedNavalInvasion: boolean;
  aiReservedNukeEscort: boolean;

  modData: Record<string, unknown>;

  constructor(gameProcessor: GameProcessor, record: IdentifiedUnitRecord) {
    const provinceById = (id?: number | null) => gameProcessor.PROVINCES.get(id) ?? null;
    const owner = gameProcessor.COUNTRIES.get(record.ownerCountryId);
    const province = provinceById(record.currentProvinceId);
    if (!owner) throw new Error(`Cannot find country id: ${record.ownerCountryId}`);
    if (!province) throw new Error(`Cannot find province id: ${record.currentProvinceId}`);

    this.gameProcessor = gameProcessor;
    this.id = record.id;
    this.type = record.type;
    this.ownerCountry = owner;
    this.currentProvince = province;
    this.category = this.getBuildItem().category;
    this.attackModifiers = this.copyAttackModifiers();
    this.refreshOwnerDerivedStats();

    this.morale = record.morale ?? this.maxMorale;
    this.manpower = record.manpower ?? this.maxManpower;
    this.supply = record.supply ?? this.maxSupply;
    this.strengthFraction = record.strengthFraction ?? this.getStrengthFraction();
    this.entrenchment = record.entrenchment ?? 0;
    this.proportionResuppliedLastTick = record.proportionResuppliedLastTick ?? 1;

    this.movementSpeed = record.movementSpeed ?? this.maxMovementSpeed;
    this.waterMovementSpeed = record.waterMovementSpeed ?? this.maxWaterMovementSpeed;
    this.targetProvince = provinceById(record.targetProvinceId);
    this.targetPath = record.targetPathIds ? findByIds(gameProcessor.PROVINCES, record.targetPathIds) : null;
    this.travelProgress = record.travelProgress ?? 0;
    this.isInMixedGroup = record.isInMixedGroup ?? false;
    this.isSupportAttack = record.isSupportAttack ?? false;
    this.isForcedRetreat = record.isForcedRetreat ?? false;
    this.isExiled = record.isExiled ?? false;
    this.pendingAirTargetProvinceId = record.pendingAirTargetProvinceId ?? null;
    this.volunteerForCountryId = record.volunteerForCountryId ?? null;
    this.airportProvince = provinceById(record.airportProvinceId);

    this.isFinalStand = record.isFinalStand ?? false;
    this.isMoraleBrokenInBattle = record.isMoraleBrokenInBattle ?? false;
    this.lastForcedRetreatTick = record.lastForcedRetreatTick ?? 0;
    this.previousForcedRetreatProvinceIds = [...(record.previousForcedRetreatProvinceIds ?? [])];
    this.lastProvinceIdForcedRetreatedFrom = record.lastProvinceIdForcedRetreatedFrom ?? null;
    this.lastForcedRetreatAttemptTick = record.lastForcedRetreatAttemptTick ?? -1;
    this.consecutiveForcedRetreatAttempts = record.consecutiveForcedRetreatAttempts ?? 0;

    this.aiAssignedProvince = provinceById(record.aiAssignedProvinceId);
    this.aiReservedNavalInvasion = record.aiReservedNavalInvasion ?? false;
    this.aiReservedNukeEscort = record.aiReservedNukeEscort ?? false;
    this.modData = record.modData ? structuredClone(record.modData) : {};
  }

  get isStationary(): boolean {
    return this.targetPath === null;
  }

  /** False once destroyed, which almost any change of the world around a unit can bring about. */
  get isAlive(): boolean {
    return this.gameProcessor.UNITS.get(this.id) === this;
  }

  /** The country it serves as a volunteer, while that country lives. */
  get hostCountry(): Country | null {
    if (this.volunteerForCountryId === null) return null;
    return this.gameProcessor.COUNTRIES.get(this.volunteerForCountryId) ?? null;
  }

  get carrier(): Unit | null {
    return this.gameProcessor.UNITS.get(this.carrierId) ?? null;
  }

  protected getBuildItem(): BuildableUnit {
    const item = this.ownerCountry.findBuildableItem(this.type);
    if (item?.type === 'unit') return item;
    throw new Error(`Cannot find unit type: ${this.type}`);
  }

  private copyAttackModifiers(): AttackModifiers {
    return { ...(this.ownerCountry.unitAttackModifiers[this.type] ?? gameConfig.baseUnitAttackModifiers) };
  }

  /** Morale, manpower and supply stay as they are, even above their new maxima. */
  refreshOwnerDerivedStats(): void {
    const item = this.getBuildItem();
    this.attackModifiers = this.copyAttackModifiers();
    this.maxMorale = this.attackModifiers.morale;
    this.setMaxManpower(item.manpowerCost);
    this.setMaxSupply(item.supplyCost);
    this.isSecondBattleLineUnit = item.isSecondBattleLineUnit ?? false;
  }

  setMaxManpower(cost: number): void {
    this.maxManpower = cost / COST_DIVISOR[this.category];
  }

  setMaxSupply(cost: number): void {
    this.maxSupply = cost / COST_DIVISOR[this.category];
  }

  /** Moving the unit between the two countries' `unitSet`s is left to the caller. */
  changeOwnerCountry(country: Country): void {
    this.ownerCountry = country;
    this.resetAiReservedFlags();
    this.refreshOwnerDerivedStats();
    if (this.isForcedRetreat) this.beginForcedRetreat();
  }

  /** The only way into a retreat: the owner's air force counts on hearing of it. */
  beginForcedRetreat(): void {
    this.isForcedRetreat = true;
    this.ownerCountry.aiActor?.airUnitsAi.onUnitRetreating(this);
  }

  resetAiReservedFlags(): void {
    this.aiReservedNavalInvasion = false;
    this.aiReservedNukeEscort = false;
  }

  getStrengthFraction(): number {
    return orZero(detMat.min(this.manpower / this.maxManpower, this.supply / this.maxSupply));
  }

  updateStrength(): void {
    this.strengthFraction = this.getStrengthFraction();
  }

  getAttackStrengthModifiers(): StrengthModifier[] {
    return [{ labelKey: 'battleUnitTooltipStrength', multiplier: this.strengthFraction }];
  }

  getAttackStrengthFraction(): number {
    return this.getAttackStrengthModifiers().reduce((product, { multiplier }) => product * multiplier, 1);
  }

  /** Returns what did not fit. The caller follows up with `updateStrength`. */
  resupplyManpower(amount: number): number {
    const total = this.manpower + orZero(amount);
    this.manpower = Math.min(total, this.maxManpower);
    return total - this.manpower;
  }

  /** Returns what did not fit. The caller follows up with `updateStrength`. */
  resupplySupply(amount: number): number {
    const total = this.supply + orZero(amount);
    this.supply = Math.min(total, this.maxSupply);
    return total - this.supply;
  }

  killManpower(amount: number): void {
    this.manpower = detMat.max(0, this.manpower - orZero(amount));
    this.updateStrength();
  }

  removeSupplies(amount: number): void {
    this.supply = detMat.max(0, this.supply - orZero(amount));
    this.updateStrength();
  }

  getMoraleFraction(): number {
    return detMat.min(this.morale / this.maxMorale, this.strengthFraction);
  }

  getMoraleRegainRate(): number {
    return this.moraleRegainRate;
  }

  updateMorale(): void {
    let rate = this.getMoraleRegainRate();
    if (this.proportionResuppliedLastTick < 1) rate *= UNDERSUPPLIED_MORALE_REGAIN;
    if (this.proportionResuppliedLastTick < 0.5) rate *= STARVED_MORALE_REGAIN;
    this.regainMorale(rate);
  }

  regainMorale(amount: number): void {
    if (this.isMoraleBrokenInBattle) return;
    this.morale = detMat.min(this.morale + orZero(amount), this.maxMorale);
    if (this.morale / this.maxMorale > this.strengthFraction) this.morale = this.strengthFraction * this.maxMorale;
  }

  /** A unit in its final stand pays for the morale it lacks with lives; returns how many. */
  removeMorale(amount: number, mayBreak = true): number {
    const left = this.morale - orZero(amount);
    this.morale = detMat.max(mayBreak ? 0 : UNBREAKABLE_MORALE, left);
    if (left >= 0 || !this.isFinalStand) return 0;

    const killed = detMat.min(this.maxManpower * (-left / this.maxMorale) * FINAL_STAND_LOSS_FACTOR, this.manpower);
    this.killManpower(killed);
    return killed;
  }

  entrench(): void {
    const gain = orZero(this.ownerCountry.entrenchmentSpeedModifier * gameConfig.baseEntrenchmentPerTick);
    this.entrenchment = detMat.min(this.attackModifiers.maxEntrenchment, this.entrenchment + gain);
  }

  setFinalStand(): void {
    this.isFinalStand = true;
  }

  /** Whether `getFightingBattles` has any, without making the list. */
  isFighting(): boolean {
    return Boolean(this.attackingBattle ?? this.airBattle ?? this.navalBattle) || this.defendingBattleSet.size > 0;
  }

  /** Every battle it is in but a bombing battle, which hinders nobody's fighting. */
  getFightingBattles(): Battle[] {
    return [this.attackingBattle, ...this.defendingBattleSet, this.airBattle, this.navalBattle].filter(
      (battle) => battle !== null,
    );
  }

  getAllBattles(): Battle[] {
    const battles = this.getFightingBattles();
    return this.bombingBattle ? [...battles, this.bombingBattle] : battles;
  }

  isBrokenOffInAnyBattle(): boolean {
    return this.getAllBattles().some((battle) => battle.isUnitBrokenOff(this));
  }

  isDefendingAgainstAttackFrom(province: Province): boolean {
    if (this.defendingBattleSet.size === 0) return false;
    return someOf(this.defendingBattleSet, (battle) => battle.attackingProvince === province);
  }

  /** For a while after a retreat, a unit cannot be sent back to where it was driven from. */
  isBarredFrom(province: Province): boolean {
    return this.lastProvinceIdForcedRetreatedFrom === province.id && this.isBanInForce();
  }

  private isBanInForce(): boolean {
    const banTicks = gameConfig.ticksBeforeUnitCanEnterProvinceRetreatedFrom;
    return this.lastForcedRetreatTick + banTicks > this.gameProcessor.gameTickCounter;
  }

  /** A transfer ends like a retreat, which would put an old ban into force again. */
  forgetEndedBan(): void {
    if (!this.isBanInForce()) this.lastProvinceIdForcedRetreatedFrom = null;
  }

  getTravelProgressToComplete(): number {
    const { currentProvince, targetProvince } = this;
    if (!targetProvince) return 1;
    if (targetProvince !== this.measuredTo || currentProvince !== this.measuredFrom || modPresence.isAnyEnabled) {
      this.measuredFrom = currentProvince;
      this.measuredTo = targetProvince;
      this.measuredDistance = currentProvince.connectingProvincesDistances.get(targetProvince.id) ?? 0;
    }
    return this.measuredDistance * gameConfig.distanceBetweenProvincesMultiplier;
  }

  resetTravel(): void {
    this.targetProvince = null;
    this.targetPath = null;
    this.travelProgress = 0;
    this.isForcedRetreat = false;
    this.isFinalStand = false;
    this.isInMixedGroup = false;
    this.isSupportAttack = false;
  }

  /** Friendly ground ends an exile in any case; there is no rest where a land battle rages. */
  onFinishForcedRetreat(): void {
    const province = this.currentProvince;
    if (isFriendOf(this.ownerCountry, province.ownerCountry)) this.isExiled = false;
    if (province.battleSet.size > 0) return;

    this.regainMorale(this.maxMorale * gameConfig.moraleRegainAfterForcedRetreat);
    this.previousForcedRetreatProvinceIds.push(province.id);
    this.lastForcedRetreatTick = this.gameProcessor.gameTickCounter;
    this.ownerCountry.aiActor?.navalUnitsAi.onUnitForcedRetreat(this);
  }

  serialize(): UnitRecord {
    return writeUnitRecord(this);
  }

  toJSON(): UnitRecord {
    return this.serialize();
  }
}

function orZero(amount: number): number {
  return amount || 0;
}
