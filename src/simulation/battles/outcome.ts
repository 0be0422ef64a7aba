import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { someOf } from '../foundations/collections';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { isLand } from '../movement/terrain';
import type { Unit } from '../units/Unit';
import { AtomicBombUnit } from '../units/unitTypes';
import type { Battle } from './Battle';
import type { BattleSide } from './BattleSide';
import { dismissBystanders, facesEnemy } from './changingFronts';

const ATOMIC_BOMB_LOSSES = 0.5;

/** The rounds of all battles, and what comes of winning and losing them. */
export class BattleOutcome {
  updateBattles(this: GameProcessor): void {
    for (const battle of this.BATTLES) {
      if (!isDeserted(battle)) continue;
      this.removeBattle(battle);
      // Enemies who could join neither side have waited beside it.
      for (const unit of battle.defendingProvince.unitSet) {
        if (!unit.isFighting()) seekNextFight(this, unit);
      }
    }
    if (this.gameTickCounter % gameConfig.battleTickInterval !== 0) return;

    for (const unit of this.UNITS) {
      if (unit.strengthFraction <= 0) this.destroyUnit(unit);
      else if (unit.getMoraleFraction() <= 0) breakOff(unit);
    }
    for (const battle of this.BATTLES) {
      battle.onBattleTick(this.random);
      if (isOver(battle)) continue;
      // A bystander's good morale would keep up a battle that its beaten allies wait to leave.
      if (battle.lastDamageDone === 0) dismissBystanders(this, battle);
      decide(this, battle);
    }
  }

  /** The attackers of a land battle have nowhere to retreat to: they never left home. */
  tryRetreatFullyDisengagedSide(this: GameProcessor, battle: Battle, isAttackers: boolean): void {
    if (isAttackers && !battle.isFoughtInsideProvince) return;
    const side = isAttackers ? battle.attackers : battle.defenders;
    for (const unit of [...side.disengaged]) this.unitForceRetreat(unit);
  }

  /**
   * The emptied battle is cleared away by the next update; only then do the attackers march on.
   * @param losers the beaten countries, whose units may have fled the battle already.
   */
  onBattleWinAttackers(this: GameProcessor, battle: Battle, losers = [...battle.defenders.countries]): void {
    const { attackers, defenders } = battle;
    countResult(attackers, losers);
    for (const unit of [...defenders.units]) this.unitForceRetreat(unit);
    for (const unit of [...defenders.units]) {
      for (const defended of [...unit.defendingBattleSet]) this.removeBattle(defended);
    }
    for (const unit of [...attackers.units]) {
      if (unit.isSupportAttack) this.unitCancelMove(unit);
      else seekNextFight(this, unit);
    }
  }

  onBattleWinDefenders(this: GameProcessor, battle: Battle, losers = [...battle.attackers.countries]): void {
    const { attackers, defenders } = battle;
    countResult(defenders, losers);
    for (const unit of [...attackers.units]) {
      if (battle.isFoughtInsideProvince) this.unitForceRetreat(unit);
      else this.unitCancelMove(unit);
    }
    const victors = [...defenders.units];
    this.removeBattle(battle);
    for (const unit of victors) seekNextFight(this, unit);
  }

  /** It spares nobody on the ground, the bomber's own side included. */
  dropAtomicBomb(this: GameProcessor, bomb: Unit): void {
    if (!(bomb instanceof AtomicBombUnit)) return;
    const province = bomb.currentProvince;
    province.addDevastation((1 - province.devastation) * gameConfig.atomicBombDevastationFraction);
    for (const unit of province.unitSet) {
      if (unit.category === unitCategories.AIR) continue;
      unit.killManpower(unit.manpower * ATOMIC_BOMB_LOSSES);
      unit.removeSupplies(unit.supply * ATOMIC_BOMB_LOSSES);
      unit.removeMorale(unit.morale, false);
    }
    this.destroyUnit(bomb);
    this.events.emit('onAtomicBombDropped', bomb);
  }
}

/** Units without a quarrel can stay behind when the last enemies leave. Land is bombed even when empty. */
function isDeserted(battle: Battle): boolean {
  const { attackers, defenders, isBombingBattle, defendingProvince } = battle;
  if (isBombingBattle && isLand(defendingProvince)) return attackers.units.size === 0;
  return !someOf(attackers.units, (unit) => facesEnemy(battle, unit, defenders));
}

/** Whoever is left alone has won, even if he was about to break off. The next update ends the battle. */
function isOver({ attackers, defenders, isBombingBattle }: Battle): boolean {
  return !isBombingBattle && (attackers.units.size === 0 || defenders.units.size === 0);
}

/** Those on the ground cannot run from bombs. */
function breakOff(unit: Unit): void {
  for (const battle of unit.getFightingBattles()) battle.setUnitDisengaging(unit);
  if (unit.category === unitCategories.AIR) unit.bombingBattle?.setUnitDisengaging(unit);
}

/** A beaten side first tries to get away; one unit that cannot and stands instead keeps the battle going. */
function decide(game: GameProcessor, battle: Battle): void {
  const { attackers, defenders } = battle;
  const isBeaten = (side: BattleSide) => side.units.size > 0 && battle.isSideFullyDisengaged(side === attackers);
  if (battle.isBombingBattle) {
    game.checkAirportBlockade(battle.defendingProvince);
    if (isBeaten(attackers)) game.onBattleWinDefenders(battle);
  } else if (isBeaten(defenders)) {
    const losers = [...defenders.countries];
    game.tryRetreatFullyDisengagedSide(battle, false);
    if (battle.isSideFullyDisengaged(false)) game.onBattleWinAttackers(battle, losers);
  } else if (isBeaten(attackers)) {
    const losers = [...attackers.countries];
    game.tryRetreatFullyDisengagedSide(battle, true);
    if (battle.isSideFullyDisengaged(true)) game.onBattleWinDefenders(battle, losers);
  }
}

function countResult(winners: BattleSide, losers: Country[]): void {
  for (const country of winners.countries) country.gameplayStats.battlesWon++;
  for (const country of losers) country.gameplayStats.battlesLost++;
}

function seekNextFight(game: GameProcessor, unit: Unit): void {
  game.checkIfUnitEntersAirBattle(unit);
  game.checkIfUnitEntersNavalBattle(unit);
}
