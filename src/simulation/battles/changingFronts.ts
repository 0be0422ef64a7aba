import type { Country } from '../countries/Country';
import { someOf } from '../foundations/collections';
import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import { isBeyondReach } from '../movement/stepRules';
import { isLand } from '../movement/terrain';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { isEnemyOf, isFriendOf } from '../wars/allegiance';
import type { War } from '../wars/War';
import type { Battle } from './Battle';
import type { BattleSide } from './BattleSide';
import { joinByAlignment } from './entry';

const { LAND } = unitCategories;

/** The share of its full manpower and supply that a unit loses breaking out of a contested province. */
const BREAKOUT_LOSSES = 0.2;

/** What happens to units that stand still while the front moves: a war begins or ends, a province changes hands. */
export class ChangingFronts {
  /** Troops leave a conquered province for the next friendly one, and any other as exiles. */
  retreatAllUnfriendlyUnitsFromProvince(this: GameProcessor, province: Province): void {
    const holder = province.ownerCountry;
    for (const unit of [...province.unitSet]) {
      const isWelcome = isFriendOf(unit.ownerCountry, holder) || unit.volunteerForCountryId === holder?.id;
      if (isWelcome) continue;
      const isDrivenOut = isEnemyOf(unit.hostCountry ?? unit.ownerCountry, holder);
      if (unit.category === LAND && !isDrivenOut) this.exileUnit(unit);
      else this.unitForceRetreat(unit);
    }
  }

  refreshBombingBattleOnProvince(this: GameProcessor, province: Province): void {
    const battle = province.bombingBattle;
    if (battle) {
      for (const wing of battle.attackers.units) {
        if (!isEnemyOf(wing.ownerCountry, province.ownerCountry)) this.removeUnitFromBattle(battle, wing);
      }
    }
    for (const unit of province.unitSet) this.checkIfUnitEntersBombingBattle(unit);
  }

  removeNonWarringUnitsFromBombingBattles(this: GameProcessor): void {
    for (const battle of this.BATTLES) {
      if (!battle.isBombingBattle) continue;
      const { attackers, defenders, defendingProvince: province } = battle;
      for (const wing of attackers.units) {
        const hasTarget = isLand(province)
          ? isEnemyOf(wing.ownerCountry, province.ownerCountry)
          : facesEnemy(battle, wing, defenders);
        if (!hasTarget) this.removeUnitFromBattle(battle, wing);
      }
      dismissUnopposed(this, battle, defenders, attackers);
    }
  }

  /** Whoever has no enemy left on the other side leaves the battle, but keeps its orders. */
  removeNonWarringUnitsFromFightingBattles(this: GameProcessor): void {
    for (const battle of this.BATTLES) dismissBystanders(this, battle);
  }

  /** Troops caught on the new enemy's soil seize it or break out; ships and wings that lost their range head home. */
  processUnitsWarStartInEnemyTerritory(this: GameProcessor, country: Country): void {
    this.calculateCountryNavalReachableProvinceSet(country);
    this.calculateCountryAircraftReachableProvinceSet(country);
    this.countriesNeedingNavalRangeRecalculation.delete(country);
    this.countriesNeedingAircraftRangeRecalculation.delete(country);

    const caught = new Map<Province, Unit>();
    for (const unit of country.unitSet) {
      if (isEnemyOf(country, unit.currentProvince.ownerCountry)) caught.set(unit.currentProvince, unit);
    }
    for (const [province, unit] of caught) {
      // An earlier break-out can have toppled the country.
      if (!unit.isAlive) continue;
      const enemies = this.getEnemyUnitListInProvince(country, province, LAND);
      if (enemies.length === 0 && unit.category === LAND) this.onUnitOccupyProvince(unit, province);
      else this.handleUnitsWarStartInContestedProvince(province, country, enemies);
    }

    for (const unit of [...country.unitSet]) {
      if (!unit.isCarrierBased && isBeyondReach(unit, unit.currentProvince)) this.exileUnit(unit);
    }
  }

  /** The smaller force gives way; on a tie, the country's own. */
  handleUnitsWarStartInContestedProvince(
    this: GameProcessor,
    province: Province,
    country: Country,
    enemies: Unit[],
  ): void {
    const own = [...province.unitSet].filter((unit) => unit.ownerCountry === country && unit.category === LAND);
    const [leaving, staying] = own.length <= enemies.length ? [own, enemies] : [enemies, own];
    this.moveUnitsFromContestedProvince(leaving, province);
    // Those who left may have taken the last province of those who stay.
    const occupier = staying.find((unit) => unit.isAlive);
    if (occupier) this.onUnitOccupyProvince(occupier, province);
  }

  moveUnitsFromContestedProvince(this: GameProcessor, units: Unit[], province: Province): void {
    for (const unit of units) {
      if (!unit.isAlive) continue;
      unit.killManpower(unit.maxManpower * BREAKOUT_LOSSES);
      unit.removeSupplies(unit.maxSupply * BREAKOUT_LOSSES);
      if (unit.strengthFraction <= 0) this.destroyUnit(unit);
      else breakOut(this, unit, province);
    }
  }

  processLandUnitsJoiningBattlesAtWarStart(this: GameProcessor, attacker: Country, defender: Country): void {
    for (const unit of [...attacker.unitSet, ...defender.unitSet]) this.checkIfLandUnitEntersLandBattleAtWarStart(unit);
  }

  checkIfLandUnitEntersLandBattleAtWarStart(this: GameProcessor, unit: Unit): void {
    const isBusy = unit.attackingBattle || unit.defendingBattleSet.size > 0 || unit.isForcedRetreat;
    if (unit.category !== LAND || isBusy) return;
    for (const battle of unit.currentProvince.battleSet) {
      joinByAlignment(this, battle, unit);
      // A unit can defend against many attacks, but take part in only one.
      if (unit.attackingBattle) return;
    }
  }

  checkForNewBattlesAtWarStart(this: GameProcessor, war: War): void {
    for (const unit of war.attackingCountry.unitSet) {
      if (unit.isStationary) this.checkIfUnitEntersBattleInsideProvince(unit);
    }
  }
}

/** A raid keeps them: whoever stands below is listed among its defenders. */
export function dismissBystanders(game: GameProcessor, battle: Battle): void {
  if (battle.isBombingBattle) return;
  dismissUnopposed(game, battle, battle.attackers, battle.defenders);
  dismissUnopposed(game, battle, battle.defenders, battle.attackers);
}

export function facesEnemy(battle: Battle, unit: Unit, opponents: BattleSide): boolean {
  return someOf(opponents.units, (opponent) => battle.areUnitsEnemies(unit, opponent));
}

function dismissUnopposed(game: GameProcessor, battle: Battle, side: BattleSide, opponents: BattleSide): void {
  for (const unit of side.units) {
    if (!facesEnemy(battle, unit, opponents)) game.removeUnitFromBattle(battle, unit);
  }
}

function breakOut(game: GameProcessor, unit: Unit, province: Province): void {
  const way = game.findConnectedProvinceForOccupation(unit, province);
  if (!way) {
    game.unitForceRetreat(unit);
    if (unit.isFinalStand) game.destroyUnit(unit);
    return;
  }
  unit.targetProvince = way;
  unit.targetPath = [way];
  unit.isForcedRetreat = false;
  unit.isExiled = false;
  unit.isFinalStand = false;
  game.onUnitCompleteMove(unit);
}
