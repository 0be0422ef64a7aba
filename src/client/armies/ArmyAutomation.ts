import { AirUnitsAi } from '@/ai/air/AirUnitsAi';
import { decideTroopAttacks } from '@/ai/land/troopAttacks';
import { fillQuotas } from '@/ai/quotas';
import {
  type AirArmyAssignment,
  type ArmyAssignments,
  armyCategoryOf,
  armyIdOf,
  type LandArmyAssignment,
  RESERVES_IDS,
  type UnitAssignments,
} from '@/app/snapshots/armies';
import type { Country } from '@/simulation/countries/Country';
import { groupBy } from '@/simulation/foundations/collections';
import { idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type UnitCategory, unitCategories } from '@/simulation/kinds';
import { type ActionOf, actionTypes, moveFlagBits } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { isEnemyOf } from '@/simulation/wars/allegiance';
import { watchWorld } from '../game/watchWorld';
import { calculateProvinceUnitDistribution } from './frontQuotas';
import { FrontSurvey } from './fronts';

const PASS_INTERVAL_TICKS = 50;

type MoveOrder = Omit<ActionOf<'UNIT_MOVE' | 'UNIT_SUPPORT_ATTACK'>, 'countryTakingActionId'>;
export type ArmyOrder = MoveOrder | Omit<ActionOf<'UNIT_HALT'>, 'countryTakingActionId'>;

/** What the automation knows of its player, and its one way to the world. */
export interface Commander {
  country(): Country | null;
  threatenedCoasts(): ReadonlySet<Province>;
  /** Null leaves the air force to look for itself. */
  visibleProvinces(): ReadonlySet<Province> | null;
  /** Asked before each regular pass; false skips it. */
  mayPass?(): boolean;
  send(order: ArmyOrder): void;
  /** Told after each pass which armies have no way to their target. */
  onStranded?(armyIds: string[]): void;
}

/**
 * Leads a player's armies: it spreads them over their fronts and, where told to, attacks. It runs on that player's
 * machine alone, so it only reads the world and gives the orders that he could give himself.
 */
export class ArmyAutomation {
  armyAssignments: LandArmyAssignment[] = [];
  airArmyAssignments: AirArmyAssignment[] = [];
  unitArmyAssignments: UnitAssignments = new Map();
  /** By unit id: the post that a land unit was last given. */
  readonly unitAssignedProvinces = new Map<number, Province>();
  /** Units that the player has moved by hand are left alone until they have arrived. */
  readonly playerOverrideUnitIds = new Set<number>();
  armyAssignmentsDirty = false;
  /** Ticks keep coming in a pause, all with the same number. */
  private lastPassTick: number | null = null;
  private playerAirUnitsAi: AirUnitsAi | null = null;

  constructor(
    private readonly world: GameProcessor,
    private readonly commander: Commander,
  ) {
    const events = watchWorld(world);
    events.on('onTickFinished', () => this.onGameTickFinished());
    events.on('onUnitPathSet', ({ unit, moveFlags }) => this.trackPlayerOverride(unit, moveFlags));
    events.on('onUnitOrderRepeated', ({ unit, moveFlags }) => this.trackPlayerOverride(unit, moveFlags));
  }

  onArmyAssignmentsUpdated({ armies, airArmies, unitAssignments }: ArmyAssignments): void {
    this.armyAssignments = armies;
    this.airArmyAssignments = airArmies;
    this.unitArmyAssignments = unitAssignments;
    this.armyAssignmentsDirty = true;
  }

  private trackPlayerOverride(unit: Unit, moveFlags: number): void {
    if (unit.ownerCountry !== this.commander.country()) return;
    if (moveFlags & moveFlagBits.AUTOMATED || unit.isForcedRetreat) return;
    const category = armyCategoryOf(unit);
    const isLed =
      category !== unitCategories.WATER && armyIdOf(unit, this.unitArmyAssignments) !== RESERVES_IDS[category];
    if (isLed) this.playerOverrideUnitIds.add(unit.id);
  }

  private onGameTickFinished(): void {
    const country = this.commander.country();
    const tick = this.world.gameTickCounter;
    const isDue =
      tick % PASS_INTERVAL_TICKS === 0 && tick !== this.lastPassTick && (this.commander.mayPass?.() ?? true);
    if (!country || !(isDue || this.armyAssignmentsDirty)) return;
    this.armyAssignmentsDirty = false;
    this.lastPassTick = tick;
    this.assignArmyUnitsToProvinces(country);
  }

  assignArmyUnitsToProvinces(country: Country): void {
    for (const id of this.playerOverrideUnitIds) {
      if (!this.world.UNITS.get(id)?.targetPath?.length) this.playerOverrideUnitIds.delete(id);
    }
    const survey = new FrontSurvey(country, this.commander.threatenedCoasts());
    const stranded = this.armyAssignments.filter((army) => !this.leadLandArmy(army, country, survey));
    this.commander.onStranded?.(stranded.map(({ id }) => id));
    this.assignAirArmyUnitsToProvinces(country);
  }

  private unitsOf(armyId: string, category: UnitCategory, country: Country): Unit[] {
    return [...this.world.UNITS].filter(
      (unit) =>
        unit.ownerCountry === country &&
        armyCategoryOf(unit) === category &&
        this.unitArmyAssignments.get(unit.id) === armyId &&
        !this.playerOverrideUnitIds.has(unit.id),
    );
  }

  /** Returns false if the army has a target abroad, and none of its units stands where there is a front to it. */
  private leadLandArmy(army: LandArmyAssignment, country: Country, survey: FrontSurvey): boolean {
    const target = this.world.COUNTRIES.get(army.assignedCountryId);
    const troops = this.unitsOf(army.id, unitCategories.LAND, country);
    if (troops.length === 0) return true;
    // A country that has fallen is still its target.
    if (!target) return army.assignedCountryId === null;
    let hasFront = target === country;
    const regionOf = (unit: Unit) => survey.regionOf(unit.currentProvince, army.useAlliedTerritory);
    for (const [region, units] of groupBy(troops, regionOf)) {
      const fronts = survey.frontsIn(region, target);
      if (fronts.length === 0) continue;
      hasFront = true;
      this.stableAssignUnitsToProvinces(units, calculateProvinceUnitDistribution(units.length, fronts));
      this.sendArmyMoveOrders(units);
      if (army.attackMode === 'fast') this.attackWithArmyUnits(units, country);
      else this.stopAttackingUnits(units, country);
    }
    return hasFront;
  }

  private stableAssignUnitsToProvinces(units: Unit[], quotas: Map<Province, number>): void {
    const posts = this.unitAssignedProvinces;
    fillQuotas(units, quotas, (unit, province) => posts.set(unit.id, province), {
      lastPostOf: (unit) => posts.get(unit.id) ?? null,
    });
  }

  /** Who is at his post or on his way there gets no order: a steady front is silent. */
  private sendArmyMoveOrders(units: Unit[]): void {
    const unreachedPostOf = ({ id, currentProvince, targetPath }: Unit) => {
      const post = this.unitAssignedProvinces.get(id);
      return post === currentProvince || post === targetPath?.at(-1) ? null : post;
    };
    for (const [post, movers] of groupBy(units, unreachedPostOf))
      this.move(actionTypes.UNIT_MOVE, idsOf(movers), post.id);
  }

  private stopAttackingUnits(units: Unit[], country: Country): void {
    const attackers = units.filter(
      ({ attackingBattle, targetProvince }) =>
        attackingBattle || isEnemyOf(country, targetProvince?.ownerCountry ?? null),
    );
    if (attackers.length > 0) this.commander.send({ type: actionTypes.UNIT_HALT, unitsIdList: idsOf(attackers) });
  }

  /** Volunteers fight their host's wars. */
  private attackWithArmyUnits(units: Unit[], country: Country): void {
    const sideOf = ({ volunteerForCountryId: hostId }: Unit) =>
      hostId === null ? country : this.world.COUNTRIES.get(hostId);
    for (const [side, troopsArray] of groupBy(units, sideOf)) {
      decideTroopAttacks({
        troopsArray,
        enemyCountriesSet: side.countriesAtWarWithSet,
        ownCountry: side,
        sendMoveOrder: (unitIds, provinceId) => this.move(actionTypes.UNIT_MOVE, unitIds, provinceId),
        sendSupportOrder: (unitIds, provinceId) => this.move(actionTypes.UNIT_SUPPORT_ATTACK, unitIds, provinceId),
      });
    }
  }

  private assignAirArmyUnitsToProvinces(country: Country): void {
    for (const army of this.airArmyAssignments) {
      const target = this.world.COUNTRIES.get(army.assignedCountryId);
      const units = this.unitsOf(army.id, unitCategories.AIR, country);
      if (target && units.length > 0) this.airPlannerOf(country).assignUnitsForCountry(units, target);
    }
  }

  /**
   * The computer players' planner, of middling temper. It gives every wing its order anew at each pass, but a server
   * bounds what a player orders. A player who joins the rebels gets a new one.
   */
  private airPlannerOf(country: Country): AirUnitsAi {
    if (this.playerAirUnitsAi?.country === country) return this.playerAirUnitsAi;
    const moveTroops = (unitIds: number[], provinceId: number) => {
      const isUnderWay = (id: number) => this.world.UNITS.get(id)?.targetPath?.at(-1)?.id === provinceId;
      if (!unitIds.every(isUnderWay)) this.move(actionTypes.UNIT_MOVE, unitIds, provinceId);
    };
    this.playerAirUnitsAi = new AirUnitsAi(
      { gameProcessor: this.world, country, constructionRng: { quick: () => 0.5 } },
      { moveTroops },
    );
    this.playerAirUnitsAi.visibleProvincesSetOverride = this.commander.visibleProvinces();
    return this.playerAirUnitsAi;
  }

  private move(type: MoveOrder['type'], unitsIdList: number[], targetProvinceId: number): void {
    this.commander.send({ type, unitsIdList, targetProvinceId, moveFlags: moveFlagBits.AUTOMATED });
  }
}
