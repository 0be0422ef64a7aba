/*
 * Creates, restores, fills and dissolves battles while keeping three views in step: the game's
 * battle list, the links held by each unit, and the links held by the province. Creation and
 * joining both pass through `link`, which picks the unit's field by kind of battle; removal undoes
 * the same links. Listeners hear of a new battle once it is fully linked, and of its end twice:
 * before its units leave and after everything is detached.
 */
import type { GameProcessor } from '../GameProcessor';
import type { Unit } from '../units/Unit';
import { AirBattle } from './AirBattle';
import type { Battle } from './Battle';
import type { BattleSide } from './BattleSide';
import { BombingBattle } from './BombingBattle';
import type { BattleRecord, IdentifiedBattleRecord, NewBattleRecord } from './battleRecord';
import { LandBattle } from './LandBattle';
import { NavalBattle } from './NavalBattle';

/** Keeps the links between battles, their units and their provinces whole. */
export class BattleMembership {
  /**
   * Needs no restoring flag, since `link` resets travel only for air and naval battles.
   */
  addNewLandBattle(this: GameProcessor, record: NewBattleRecord): LandBattle {
    return addBattle(this, LandBattle, record);
  }

  addNewAirBattle(this: GameProcessor, record: NewBattleRecord, isRestoring = false): AirBattle {
    return addBattle(this, AirBattle, record, isRestoring);
  }

  addNewNavalBattle(this: GameProcessor, record: NewBattleRecord, isRestoring = false): NavalBattle {
    return addBattle(this, NavalBattle, record, isRestoring);
  }

  addNewBombingBattle(this: GameProcessor, record: NewBattleRecord): BombingBattle {
    return addBattle(this, BombingBattle, record);
  }

  restoreBattle(this: GameProcessor, record: BattleRecord): Battle {
    // Each entry is a function, so only the battle named by the record is built.
    const add = {
      LandBattle: () => this.addNewLandBattle(record),
      // The restoring flag keeps the saved travel progress of the units, which linking would
      // otherwise set to zero.
      AirBattle: () => this.addNewAirBattle(record, true),
      NavalBattle: () => this.addNewNavalBattle(record, true),
      BombingBattle: () => this.addNewBombingBattle(record),
    };
    return add[record.battleType]();
  }

  addUnitToBattleAttacker(battle: Battle, unit: Unit, resetsTravel = true): void {
    join(battle, battle.attackers, unit, resetsTravel);
  }

  addUnitToBattleDefender(battle: Battle, unit: Unit, resetsTravel = true): void {
    join(battle, battle.defenders, unit, resetsTravel);
  }

  removeUnitFromBattle(battle: Battle, unit: Unit): void {
    // The caller doesn't name a side, so the unit is deleted from both; deleting from the one it
    // isn't on does nothing.
    for (const side of battle.sides) side.units.delete(unit);
    battle.onUnitLeave(unit);

    // Only a link that points at this very battle is cleared. If no single link matches, the unit
    // was a land defender and the battle leaves its set.
    if (unit.attackingBattle === battle) unit.attackingBattle = null;
    else if (unit.airBattle === battle) unit.airBattle = null;
    else if (unit.navalBattle === battle) unit.navalBattle = null;
    else if (unit.bombingBattle === battle) unit.bombingBattle = null;
    else unit.defendingBattleSet.delete(battle);
  }

  removeUnitFromAllBattles(this: GameProcessor, unit: Unit): void {
    for (const battle of unit.getAllBattles()) this.removeUnitFromBattle(battle, unit);
  }

  removeBattle(this: GameProcessor, battle: Battle): void {
    // Makes a repeated call harmless: a battle already taken off the list emits no events and
    // detaches nothing.
    if (this.BATTLES.get(battle.id) !== battle) return;
    // Listeners still find the units on both sides here; by `onBattleOver` they are gone.
    this.events.emit('onBattleEnding', battle);
    // The units are copied first because each removal shrinks the sets being read.
    for (const unit of [...battle.attackers.units, ...battle.defenders.units]) this.removeUnitFromBattle(battle, unit);

    if (battle.isBombingBattle) {
      // Cleared before the blockade check, which then sees the province without its raid.
      battle.defendingProvince.bombingBattle = null;
      this.checkAirportBlockade(battle.defendingProvince);
    } else {
      getProvinceList(battle).delete(battle);
    }
    this.BATTLES.remove(battle);
    this.events.emit('onBattleOver', battle);
  }
}

function addBattle<Kind extends Battle>(
  game: GameProcessor,
  BattleClass: new (game: GameProcessor, record: IdentifiedBattleRecord) => Kind,
  record: NewBattleRecord,
  isRestoring = false,
): Kind {
  const isNew = record.id === undefined;
  // A new id is taken only when the record has none, so restoring a battle leaves the counter
  // alone.
  const battle = new BattleClass(game, { ...record, id: record.id ?? game.takeId('nextBattleId') });
  game.BATTLES.add(battle);
  // The constructor has already filled the sides, so the units need only their links, not a full
  // `join`.
  for (const side of battle.sides) {
    for (const unit of side.units) link(battle, side, unit, !isRestoring);
  }

  if (battle instanceof BombingBattle) {
    battle.defendingProvince.bombingBattle = battle;
    // A restored province brings its blockade along.
    if (isNew) game.checkAirportBlockade(battle.defendingProvince);
  } else {
    getProvinceList(battle).add(battle);
  }
  if (isNew) game.events.emit('onBattleStarted', battle);
  return battle;
}

/**
 * Bombing battles must not get here: a province holds one raid in a field of its own, and this
 * would put it among the land battles.
 */
function getProvinceList({ isAirBattle, isNavalBattle, defendingProvince }: Battle): Set<Battle> {
  if (isAirBattle) return defendingProvince.airBattleSet;
  return isNavalBattle ? defendingProvince.navalBattleSet : defendingProvince.battleSet;
}

function join(battle: Battle, side: BattleSide, unit: Unit, resetsTravel: boolean): void {
  // Linking comes before the membership test, so adding a unit again renews its link, and may
  // reset its travel, without a second `onUnitJoin`.
  link(battle, side, unit, resetsTravel);
  if (side.units.has(unit)) return;
  side.units.add(unit);
  battle.onUnitJoin(unit);
}

function link(battle: Battle, side: BattleSide, unit: Unit, resetsTravel: boolean): void {
  if (battle instanceof BombingBattle) unit.bombingBattle = battle;
  else if (battle.isAirBattle) unit.airBattle = battle;
  else if (battle.isNavalBattle) unit.navalBattle = battle;
  else if (side === battle.attackers) unit.attackingBattle = battle;
  else unit.defendingBattleSet.add(battle);

  if (resetsTravel && (battle.isAirBattle || battle.isNavalBattle)) unit.travelProgress = 0;
}
