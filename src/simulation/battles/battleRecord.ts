/*
 * Defines the plain, id-based form of a battle, used both to save one and to start one.
 * `writeBattleRecord` flattens a live battle into numbers, strings and arrays; going the other
 * way, a battle is built from a record that may leave out nearly everything but its units and
 * provinces. Objects are referred to by id, so those units and provinces have to exist before a
 * battle is rebuilt from its record.
 */
import { idsOf } from '../foundations/values';
import type { Battle } from './Battle';

export interface BattleRecord {
  id: number;
  fightTicksCounter: number;
  attackDiceRoll: number;
  defenceDiceRoll: number;
  attackingUnitsIdList: number[];
  defendingUnitsIdList: number[];
  /**
   * The country lists follow from who owns the units on each side, as gathered by `takeStock`.
   */
  attackingCountrySetIdList: number[];
  defendingCountrySetIdList: number[];
  attackingProvinceId: number;
  defendingProvinceId: number;
  progress: number;
  progressTrend: number;
  recentProgressChanges: number[];
  lastDamageDone: number;
  isCrossingStrait: boolean;
  /**
   * Selects the class when the battle is restored, so these names must match the keys in
   * `restoreBattle` and the `recordName` values in `battleKinds`.
   */
  battleType: 'LandBattle' | 'AirBattle' | 'NavalBattle' | 'BombingBattle';
  supportingWarshipsCount: number;
  attackingUnitTypesArray: string[];
  /**
   * From here on, each side's units are split by engagement state. `setState` takes a unit out of
   * its old set before adding it to a new one, so an id belongs in one list of its side at most.
   */
  engagingUnitsAttackingIds: number[];
  engagedUnitsAttackingIds: number[];
  disengagingUnitsAttackingIds: number[];
  disengagedUnitsAttackingIds: number[];
  engagingUnitsDefendingIds: number[];
  engagedUnitsDefendingIds: number[];
  disengagingUnitsDefendingIds: number[];
  disengagedUnitsDefendingIds: number[];
  /** Bombing battles only. */
  bombingTicker?: number;
  /**
   * `BombingBattle.serialize` appends this and the ticker after the common keys, so they come last
   * in the key order.
   */
  isContested?: boolean;
}

/** What it takes to start a battle. One without an id is new; one with an id is being restored. */
export type NewBattleRecord = Partial<BattleRecord> &
  Pick<BattleRecord, 'attackingUnitsIdList' | 'defendingUnitsIdList' | 'attackingProvinceId' | 'defendingProvinceId'>;

/**
 * The form the battle constructors take: `addBattle` fills in a fresh id when the record has none.
 */
export type IdentifiedBattleRecord = NewBattleRecord & { id: number };

/** The order of the keys is part of the state hash. */
export function writeBattleRecord(battle: Battle): BattleRecord {
  // Arrays and sets are copied out, so later rounds of the battle don't alter a record already
  // written.
  const { attackers, defenders } = battle;
  return {
    id: battle.id,
    fightTicksCounter: battle.fightTicksCounter,
    attackDiceRoll: battle.attackDiceRoll,
    defenceDiceRoll: battle.defenceDiceRoll,
    attackingUnitsIdList: idsOf(attackers.units),
    defendingUnitsIdList: idsOf(defenders.units),
    attackingCountrySetIdList: idsOf(attackers.countries),
    defendingCountrySetIdList: idsOf(defenders.countries),
    attackingProvinceId: battle.attackingProvince.id,
    defendingProvinceId: battle.defendingProvince.id,
    progress: battle.progress,
    progressTrend: battle.progressTrend,
    recentProgressChanges: [...battle.recentProgressChanges],
    lastDamageDone: battle.lastDamageDone,
    isCrossingStrait: battle.isCrossingStrait,
    battleType: battle.kind.recordName,
    supportingWarshipsCount: battle.supportingWarshipsCount,
    attackingUnitTypesArray: [...attackers.types],
    engagingUnitsAttackingIds: idsOf(attackers.engaging),
    engagedUnitsAttackingIds: idsOf(attackers.engaged),
    disengagingUnitsAttackingIds: idsOf(attackers.disengaging),
    disengagedUnitsAttackingIds: idsOf(attackers.disengaged),
    engagingUnitsDefendingIds: idsOf(defenders.engaging),
    engagedUnitsDefendingIds: idsOf(defenders.engaged),
    disengagingUnitsDefendingIds: idsOf(defenders.disengaging),
    disengagedUnitsDefendingIds: idsOf(defenders.disengaged),
  };
}
