/*
 * The flat, JSON-friendly form of a unit is defined here, along with the function that fills it in
 * from a live unit. References to provinces and battles become ids or null, and collections become
 * arrays of ids. The looser input types let the same shape serve both for restoring a saved unit
 * and for making a new one from a few fields.
 */
import { hasEntries, idsOf } from '../foundations/values';
import type { Unit } from './Unit';

export interface UnitRecord {
  /**
   * Unique among the living units: addNewUnit refuses a record whose id is taken.
   */
  id: number;
  type: string;
  currentProvinceId: number;
  ownerCountryId: number;
  /**
   * May stand above what the unit's strength allows: losing men does not lower it, while regaining
   * morale caps it.
   */
  morale: number;
  manpower: number;
  supply: number;
  entrenchment: number;
  movementSpeed: number;
  waterMovementSpeed: number;
  strengthFraction: number;
  targetProvinceId: number | null;
  aiAssignedProvinceId: number | null;
  aiReservedNavalInvasion: boolean;
  aiReservedNukeEscort: boolean;
  travelProgress: number;
  isForcedRetreat: boolean;
  lastForcedRetreatTick: number;
  previousForcedRetreatProvinceIds: number[];
  lastProvinceIdForcedRetreatedFrom: number | null;
  lastForcedRetreatAttemptTick: number;
  consecutiveForcedRetreatAttempts: number;
  isFinalStand: boolean;
  isInMixedGroup: boolean;
  isMoraleBrokenInBattle: boolean;
  isSupportAttack: boolean;
  /**
   * Null unless the unit serves as a volunteer; otherwise the key into its owner's
   * volunteersSentMap, where destroyUnit lowers the count.
   */
  volunteerForCountryId: number | null;
  isExiled: boolean;
  pendingAirTargetProvinceId: number | null;
  /**
   * Null, not an empty list, when the unit has no path.
   */
  targetPathIds: number[] | null;
  proportionResuppliedLastTick: number;
  /**
   * An air unit that ends up without an airport after being built is given to
   * updateAirUnitAirportProvince by addNewUnit.
   */
  airportProvinceId: number | null;
  /**
   * The battle ids and the morale fraction are never read back: rebuilt battles link their units themselves. Only the
   * order of the battles that it defends in is kept.
   */
  attackingBattleId: number | null;
  defendingBattleIdList: number[];
  bombingBattleId: number | null;
  airBattleId: number | null;
  navalBattleId: number | null;
  moraleFraction: number;
  /**
   * Left out altogether when it has no entries, so such units have no modData key in their JSON.
   */
  modData?: Record<string, unknown>;
  /** Carrier fighters only. */
  carrierId?: number | null;
  /** Atomic bombs only. */
  bombingTicksToDroppingNuke?: number;
  /** Landing craft only. */
  reservedForGameTick?: number;
}

/** What it takes to make a unit; whatever is absent or null takes the value of a fresh one. */
export type NewUnitRecord = Pick<UnitRecord, 'type' | 'currentProvinceId' | 'ownerCountryId'> & {
  /**
   * The intersection with the picked keys keeps type, province and owner required and not null,
   * although this part would allow null for them.
   */
  [Key in keyof UnitRecord]?: UnitRecord[Key] | null;
};

/**
 * The form that constructors receive, after addNewUnit has settled the id.
 */
export type IdentifiedUnitRecord = NewUnitRecord & { id: number };

/** The order of the keys is part of the state hash. */
export function writeUnitRecord(unit: Unit): UnitRecord {
  // Absent references are written as null rather than undefined, because JSON.stringify drops
  // undefined properties and the set of keys would then vary from unit to unit.
  const record: UnitRecord = {
    id: unit.id,
    type: unit.type,
    currentProvinceId: unit.currentProvince.id,
    ownerCountryId: unit.ownerCountry.id,
    morale: unit.morale,
    manpower: unit.manpower,
    supply: unit.supply,
    entrenchment: unit.entrenchment,
    movementSpeed: unit.movementSpeed,
    waterMovementSpeed: unit.waterMovementSpeed,
    strengthFraction: unit.strengthFraction,
    targetProvinceId: unit.targetProvince?.id ?? null,
    aiAssignedProvinceId: unit.aiAssignedProvince?.id ?? null,
    aiReservedNavalInvasion: unit.aiReservedNavalInvasion,
    aiReservedNukeEscort: unit.aiReservedNukeEscort,
    travelProgress: unit.travelProgress,
    isForcedRetreat: unit.isForcedRetreat,
    lastForcedRetreatTick: unit.lastForcedRetreatTick,
    previousForcedRetreatProvinceIds: [...unit.previousForcedRetreatProvinceIds],
    lastProvinceIdForcedRetreatedFrom: unit.lastProvinceIdForcedRetreatedFrom,
    lastForcedRetreatAttemptTick: unit.lastForcedRetreatAttemptTick,
    consecutiveForcedRetreatAttempts: unit.consecutiveForcedRetreatAttempts,
    isFinalStand: unit.isFinalStand,
    isInMixedGroup: unit.isInMixedGroup,
    isMoraleBrokenInBattle: unit.isMoraleBrokenInBattle,
    isSupportAttack: unit.isSupportAttack,
    volunteerForCountryId: unit.volunteerForCountryId,
    isExiled: unit.isExiled,
    pendingAirTargetProvinceId: unit.pendingAirTargetProvinceId,
    targetPathIds: unit.targetPath && idsOf(unit.targetPath),
    proportionResuppliedLastTick: unit.proportionResuppliedLastTick,
    airportProvinceId: unit.airportProvince?.id ?? null,
    attackingBattleId: unit.attackingBattle?.id ?? null,
    defendingBattleIdList: idsOf(unit.defendingBattleSet),
    bombingBattleId: unit.bombingBattle?.id ?? null,
    airBattleId: unit.airBattle?.id ?? null,
    navalBattleId: unit.navalBattle?.id ?? null,
    moraleFraction: unit.getMoraleFraction(),
  };
  // The deep clone keeps later changes to the unit's mod data out of the record. It throws on
  // values that cannot be cloned, such as functions.
  if (hasEntries(unit.modData)) record.modData = structuredClone(unit.modData);
  return record;
}
