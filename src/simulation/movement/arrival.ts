import type { GameProcessor } from '../GameProcessor';
import { unitCategories } from '../kinds';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import { AircraftCarrierUnit } from '../units/unitTypes';
import { isEnemyOf, isFriendOf } from '../wars/allegiance';
import { isLand } from './terrain';

/** The share of the step that troops lose when they find the province still held. */
const PUSH_BACK = 0.2;

export class Arrival {
  onUnitCompleteMove(this: GameProcessor, unit: Unit): void {
    const { targetProvince: next, ownerCountry: owner } = unit;
    if (!next) return;
    if (unit.isSupportAttack && next.ownerCountry && !isFriendOf(owner, next.ownerCountry)) {
      this.unitCancelMove(unit);
      return;
    }
    const isEnteringForeignLand = unit.category === unitCategories.LAND && isLand(next) && next.ownerCountry !== owner;
    if (isEnteringForeignLand && !gainEntry(this, unit, next)) return;

    leaveLocalBattles(this, unit);
    relocate(this, unit, next);
    if (continueJourney(this, unit)) this.checkIfUnitEntersAnyBattle(unit);
  }
}

function gainEntry(game: GameProcessor, unit: Unit, province: Province): boolean {
  if (game.getLandUnitsOpposing(unit, province).length > 0) {
    unit.travelProgress -= PUSH_BACK * unit.getTravelProgressToComplete();
    return false;
  }
  game.onUnitOccupyProvince(unit, province);
  // A country's fall can end a volunteer's service, and with it this march or the unit itself.
  return unit.isAlive && unit.targetProvince === province;
}

function leaveLocalBattles(game: GameProcessor, unit: Unit): void {
  for (const battle of [unit.bombingBattle, unit.airBattle, unit.navalBattle, ...unit.defendingBattleSet]) {
    if (battle) game.removeUnitFromBattle(battle, unit);
  }
}

function relocate(game: GameProcessor, unit: Unit, to: Province): void {
  const { currentProvince: from, ownerCountry: owner } = unit;
  from.unitSet.delete(unit);
  to.unitSet.add(unit);
  unit.currentProvince = to;
  unit.targetPath?.shift();
  game.diplomacyProcessor.updateUnitVolunteerStatus(unit);

  if (unit.category === unitCategories.AIR) game.updateAirUnitAirportProvince(unit);
  if (unit instanceof AircraftCarrierUnit) {
    game.markCountryForAircraftRangeRecalculation(owner);
    const fighter = game.UNITS.get(unit.carrierFighterId);
    if (fighter) fighter.airportProvince = to;
  }
  game.markProvinceForVisibilityRecalculation(from, owner);
  game.markProvinceForVisibilityRecalculation(to, owner);
}

/** Takes up the next step or ends the journey. Returns false for a unit that has to flee on, or is no more. */
function continueJourney(game: GameProcessor, unit: Unit): boolean {
  if (!unit.isAlive) return false;
  const { ownerCountry: owner, isForcedRetreat } = unit;
  const holder = unit.currentProvince.ownerCountry;
  const isBackFromExile =
    isForcedRetreat && unit.isExiled && unit.category !== unitCategories.AIR && isFriendOf(owner, holder);

  const next = unit.targetPath?.[0];
  if (next && !isBackFromExile) {
    unit.targetProvince = next;
    unit.travelProgress = 0;
    return true;
  }

  if (isForcedRetreat && isEnemyOf(owner, holder)) {
    // The spent path must not outlive a retreat that finds no way on.
    unit.resetTravel();
    game.unitForceRetreat(unit);
    return false;
  }
  if (isForcedRetreat) unit.onFinishForcedRetreat();
  unit.resetTravel();
  return true;
}
