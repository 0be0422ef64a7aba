/*
 * Turns a target province, or a chain of them, into move orders for the selected units. A single
 * province gets the whole selection in one order, after a check whether a hint is due. Along a
 * chain the units are shared out category by category, with one order for each post that received
 * any. Sending also credits the units with a move by hand, and `consumePlayerIssuedMove` later
 * uses up that credit when it is asked about a unit's new path.
 */
import { fillText } from '@/localisation/placeholders';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { idsOf } from '@/simulation/foundations/values';
import { unitCategories } from '@/simulation/kinds';
import { isWater } from '@/simulation/movement/terrain';
import { actionTypes } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isEnemyOf } from '@/simulation/wars/allegiance';
import type { ClientGame } from '../../game/ClientGame';
import { homeX } from '../../map/wrap';
import { ONE_TIME_HINTS } from '../../tutorial/hints';
import { unitsOf } from '../../units/selectionCommands';
import type { InputManager } from '../InputManager';
import type { MapPointer } from '../pointer/mapPointer';
import { spreadUnits } from './spreadUnits';

type MoveType = (typeof actionTypes)['UNIT_MOVE' | 'UNIT_MOVE_APPEND_PATH' | 'UNIT_SUPPORT_ATTACK'];

/** A path that is set later than this after the order is no longer the answer to it. */
const MOVE_CREDIT_MS = 5000;
const LANDING_CRAFT_ICON = 'assets/sprites/sheetSprites/unitLabelIcons76px/landingCraft.png';
const HINT_MS = { neutralLand: 4000, landingCraft: 2000 };

export class MoveOrders {
  /** Shift appends to the present path. Ctrl, on a single province, supports an attack without entering. */
  createMoveOrderForSelectedUnits(this: InputManager, pointer: MapPointer, chain: Province[]): void {
    const units = unitsOf(this.selectedUnitLabels);
    const [target] = chain;
    if (!target || units.length === 0) return;
    const move = pointer.shiftKey ? actionTypes.UNIT_MOVE_APPEND_PATH : actionTypes.UNIT_MOVE;
    if (chain.length === 1) {
      this.checkAndShowMoveBlockedHint(units, target, pointer);
      // The order is sent even when a hint has just said that the way is blocked. Ctrl takes
      // precedence over Shift here.
      sendMove(this, pointer.ctrlKey ? actionTypes.UNIT_SUPPORT_ATTACK : move, units, target);
      this.game.tutorialController?.notice('tutorial:unit-moved');
      return;
    }
    // Categories are spread independently, so one province can receive land units, aircraft and
    // ships together.
    for (const category of [unitCategories.LAND, unitCategories.AIR, unitCategories.WATER]) {
      const force = units.filter((unit) => unit.category === category);
      for (const post of spreadUnits(force, chain, (unit, place) => distanceAsDrawn(this.game, unit, place))) {
        if (post.units.length > 0) sendMove(this, move, post.units, post.place);
      }
    }
    this.game.tutorialController?.notice('tutorial:units-distributed');
  }

  /** Says why land units cannot reach the enemy province that they are sent against, where the reason is a known one. */
  checkAndShowMoveBlockedHint(this: InputManager, units: Unit[], target: Province, pointer: MapPointer): void {
    const { ownCountry: own, $store, $globalEvents } = this.game;
    const enemy = target.ownerCountry;
    const blocked = own && enemy && isEnemyOf(own, enemy) && findBlockedLandUnit(units, target);
    if (!blocked) return;

    const strings = $store.state.localizedStrings;
    const place = { mouseX: pointer.x, mouseY: pointer.y };
    const { ownerCountry: host, connectingProvinces } = blocked.currentProvince;
    // The unit stands right beside its target, on the soil of a country that is not at war with
    // the enemy. This case is tested first, so a coastal target does not bring up the landing
    // craft hint instead.
    if (host && host !== enemy && !host.isAtWarWith(enemy) && connectingProvinces.includes(target)) {
      const [hostName, enemyName] = [getLocalizedCountryName(host, strings), getLocalizedCountryName(enemy, strings)];
      const text = fillText(strings.attackFromNeutralLandHint, hostName, enemyName);
      $globalEvents.$emit('show-cursor-hint', { ...place, text, duration: HINT_MS.neutralLand });
    } else if (target.isCoastalProvince && !hasLandingCraftOffshore(own, target)) {
      const text = `${strings.buildItem_landingCraft} ${strings.landingCraftRequiredHint}`;
      $globalEvents.$emit('show-cursor-hint', {
        ...place,
        text,
        icon: LANDING_CRAFT_ICON,
        duration: HINT_MS.landingCraft,
      });
      this.fireOneTimeHint(ONE_TIME_HINTS.landingCraft);
    }
  }

  markPlayerIssuedMoves(this: InputManager, unitIds: number[]): void {
    const credits = this.playerIssuedMoveUnitIds;
    const now = performance.now();
    // Orders that never led to a new path would otherwise leave their entries behind. A `Map`
    // allows deleting while it is being iterated.
    for (const [id, expiry] of credits) if (expiry <= now) credits.delete(id);
    // A further order for the same unit overwrites the expiry and starts the five seconds anew.
    for (const id of unitIds) credits.set(id, now + MOVE_CREDIT_MS);
  }

  /** Whether the unit's new path answers an order that the player gave by hand. */
  consumePlayerIssuedMove(this: InputManager, unitId: number): boolean {
    const expiry = this.playerIssuedMoveUnitIds.get(unitId);
    // Removed whether or not it has expired, so one order is credited with at most one path. A
    // credit given at 1000 ms still counts at 5999 ms but not at 6000.
    this.playerIssuedMoveUnitIds.delete(unitId);
    return expiry !== undefined && expiry > performance.now();
  }
}

function sendMove(input: InputManager, type: MoveType, units: Unit[], target: Province): void {
  const unitsIdList = idsOf(units);
  // Noted before sending, so the credit is in place when the answer comes.
  input.markPlayerIssuedMoves(unitsIdList);
  input.game.networkCommunicator.sendGameActionOrder({ type, unitsIdList, targetProvinceId: target.id, moveFlags: 0 });
}

function distanceAsDrawn(game: ClientGame, unit: Unit, { centerPos }: Province): number {
  // Measures from where the label is drawn, which can differ from the province's centre; without a
  // label the centre has to do. The x is folded back into the map before the distance is taken.
  const { x, y } = game.unitController.labelOf(unit)?.baseWorldPosition ?? unit.currentProvince.centerPos;
  return game.gameProcessor.calculateDistanceWithWrapAround(homeX(x, game.mapWidth), y, centerPos.x, centerPos.y);
}

/** Searches once for all units that would find the same way. */
function findBlockedLandUnit(units: Unit[], target: Province): Unit | undefined {
  const searched = new Set<string>();
  return units.find((unit) => {
    const { currentProvince: start, type, isForcedRetreat, isExiled, volunteerForCountryId } = unit;
    // Ten units of one type in the same province, with equal flags, cost one search instead of
    // ten. If the path search comes to depend on another property of the unit, it has to be added
    // here.
    const likeness = [start.id, type, isForcedRetreat, isExiled, volunteerForCountryId].join();
    // A likeness seen before means that a way was found for it, since `find` would have stopped at
    // the first failure.
    if (unit.category !== unitCategories.LAND || start === target || searched.has(likeness)) return false;
    searched.add(likeness);
    return unit.gameProcessor.pathfinder.findPath(unit, start, target, 'inputManager').length === 0;
  });
}

function hasLandingCraftOffshore(own: Country, coast: Province): boolean {
  // Looks only at the water provinces that border the coast; a craft further out does not count.
  const offshore = coast.connectingProvinces.filter(isWater).flatMap((sea) => [...sea.unitSet]);
  return offshore.some((unit) => unit.type === 'landingCraft' && unit.ownerCountry === own);
}
