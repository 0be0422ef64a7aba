// Who attacks, who joins in and who gives up. The number and the order of the draws are part of the rules.
import type { Country } from '@/simulation/countries/Country';
import { detMat } from '@/simulation/maths/detMat';
import { type Draw, pickRandom } from '@/simulation/maths/random';
import { unseededDraw } from '@/simulation/maths/unseeded';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';

const ADVANCE_INTO_EMPTY_LAND_CHANCE = 0.4;
/** By the level of the enemy's fort. */
const FORT_DETERRENCE = [0, 0.2, 0.3, 0.4, 0.6, 0.7, 0.8, 0.9, 0.93, 0.97, 0.98];
/** A unit in a fort of some level prefers to stay in it with the chance of that level divided by this. */
const FORT_COMFORT_SCALE = 11;
const STRONG_FORT_LEVEL = 5;
const LOSING_TREND = -0.5;
const SHAKEN_MORALE = 0.3;
/** The country's stock, and the unit's strength, from 0 to 1. */
const SUPPLIES = { low: 0.3, nearlyGone: 0.1 };
const STRENGTH = { worn: 0.7, crippled: 0.5 };

type SendOrder = (unitIds: number[], provinceId: number) => void;

export interface TroopAttackOptions {
  troopsArray: readonly Unit[];
  enemyCountriesSet: ReadonlySet<Country>;
  /** Whose supplies count: for volunteers, their host. */
  ownCountry: Country;
  attackAggressiveness?: number;
  sendMoveOrder: SendOrder;
  sendSupportOrder: SendOrder;
  /** Left out by a player's own armies, whose orders travel through the server. */
  rng?: Draw;
}

type Pass = Required<TroopAttackOptions>;

/** One round of decisions for the units of a front. It changes nothing itself; it only sends orders. */
export function decideTroopAttacks(options: TroopAttackOptions): void {
  const { troopsArray, enemyCountriesSet, attackAggressiveness = 1, rng = unseededDraw, sendMoveOrder } = options;
  if (!troopsArray?.length || !enemyCountriesSet?.size) return;
  const pass: Pass = { ...options, attackAggressiveness, rng };
  const ordered = new Set<Unit>();
  const attacked = new Set<Province>();

  for (const unit of troopsArray) {
    const target = isIdle(unit) && chooseAttack(pass, unit);
    if (!target) continue;
    if (target.unitSet.size > 0) attacked.add(target);
    ordered.add(unit);
    sendMoveOrder([unit.id], target.id);
  }
  for (const unit of troopsArray) {
    if (callsAttackOff(unit, rng)) sendMoveOrder([unit.id], unit.currentProvince.id);
    else if (attacked.size > 0 && isIdle(unit) && !ordered.has(unit)) considerJoining(pass, unit, attacked);
  }
}

function isIdle(unit: Unit): boolean {
  return unit.type !== 'antiAir' && !unit.targetProvince && !unit.attackingBattle;
}

function fortLevel(province: Province): number {
  return province.buildings.fort ?? 0;
}

function chooseAttack(pass: Pass, unit: Unit): Province | null {
  const candidates: Province[] = [];
  for (const next of unit.currentProvince.connectingProvinces) {
    if (!next.ownerCountry || !pass.enemyCountriesSet.has(next.ownerCountry)) continue;
    candidates.push(next);
    if (next.battleSet.size > 0) candidates.push(next);
  }
  const target = candidates.length > 0 && pickRandom(candidates, pass.rng);
  if (!target) return null;

  const goes =
    target.unitSet.size === 0
      ? pass.rng() < ADVANCE_INTO_EMPTY_LAND_CHANCE * pass.attackAggressiveness
      : !holdsBack(pass, unit, target);
  return goes ? target : null;
}

/** Every reason is weighed, and draws, even when an earlier one has settled the matter. */
function holdsBack({ rng, attackAggressiveness, ownCountry }: Pass, unit: Unit, target: Province): boolean {
  const hesitates = () => rng() > 0.5 * attackAggressiveness;
  const { supplyAmount } = ownCountry.stats;
  const strength = unit.getStrengthFraction();
  const courage = detMat.max(0, unit.getMoraleFraction() + 0.4 * (attackAggressiveness - 1));
  const deterrence = FORT_DETERRENCE[fortLevel(target)] ?? 0;
  const ownFort = fortLevel(unit.currentProvince);
  const lacksNerve = detMat.pow(rng() / 2 + 0.5, 0.6) > courage;
  const savesSupplies = supplyAmount < SUPPLIES.low && hesitates();
  const isOutOfSupplies = supplyAmount < SUPPLIES.nearlyGone && (strength < STRENGTH.crippled || hesitates());
  const isTooWorn = strength < STRENGTH.worn && hesitates();
  const fearsTheirFort = deterrence > 0 && rng() < deterrence;
  const keepsToOwnFort = ownFort > 0 && ownFort / FORT_COMFORT_SCALE > rng();
  return lacksNerve || savesSupplies || isOutOfSupplies || isTooWorn || fearsTheirFort || keepsToOwnFort;
}

function callsAttackOff(unit: Unit, rng: Draw): boolean {
  const { targetProvince, attackingBattle } = unit;
  if (!targetProvince || !attackingBattle) return false;
  const ownFort = fortLevel(unit.currentProvince);
  if (ownFort >= STRONG_FORT_LEVEL && rng() < detMat.pow(ownFort / FORT_COMFORT_SCALE, 3)) return true;
  if (!(attackingBattle.progressTrend < LOSING_TREND)) return false;
  if (fortLevel(targetProvince) > 0 && rng() < 0.5) return true;
  return unit.getMoraleFraction() < SHAKEN_MORALE + rng() / 2;
}

function considerJoining(pass: Pass, unit: Unit, attacked: ReadonlySet<Province>): void {
  const { rng, sendMoveOrder, sendSupportOrder } = pass;
  const candidates = unit.currentProvince.connectingProvinces.filter((next) => attacked.has(next));
  const target = candidates.length > 0 && pickRandom(candidates, rng);
  const morale = unit.getMoraleFraction();
  if (!target || morale < SHAKEN_MORALE || morale < 0.75 * rng()) return;
  const send = rng() > 0.5 ? sendMoveOrder : sendSupportOrder;
  send([unit.id], target.id);
}
