import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import { findHighest, takeHighest } from '@/simulation/foundations/ordering';
import { findByIds, idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { unitCategories } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { createRandom, type Draw } from '@/simulation/maths/random';
import type { Province } from '@/simulation/provinces/Province';
import { modPresence } from '@/simulation/registries';
import type { Unit } from '@/simulation/units/Unit';
import type { TroopsAi } from '../land/TroopsAi';
import { drawPeriod } from '../periods';
import { fillQuotas, shareOut } from '../quotas';
import { AirFactors, isLandBasedAircraft } from './factors';
import { AirTargets, type InfluenceList } from './targets';

const ALWAYS_REPAIRED_BELOW_STRENGTH = 0.4;
/** By how much of its strength a wing's morale may lag, at most, for it to fly. */
const MORALE_TOLERANCE = 0.2;

export interface AirUnitsAiRecord {
  tickFrequency: number;
  unitSpreadOutFactor: number;
  unitSpreadOutMax: number;
  unitsInForceRetreatIds: number[];
  repairingUnitIds: number[];
}

/** All that the air force needs of its owner: a computer player, or the automation of a player's air armies. */
export interface AirCommand {
  gameProcessor: GameProcessor;
  country: Country;
  constructionRng: { quick: Draw };
  neighbourSet?: ReadonlySet<Country>;
}

export interface AirUnitsAi extends AirFactors, AirTargets {}

/** Decides over which provinces the aircraft should be. Their fights follow from where they meet the enemy. */
export class AirUnitsAi {
  readonly gameProcessor: GameProcessor;
  readonly country: Country;

  // These two are set for the length of a pass against one country.
  enemyCountriesSetOverride: ReadonlySet<Country> | null = null;
  focusCountry: Country | null = null;
  /** What a player sees on his screen. */
  visibleProvincesSetOverride: ReadonlySet<Province> | null = null;

  readonly tickFrequency: number;
  /** Over how many provinces the aircraft spread. Each defeat draws them together; they part again slowly. */
  unitSpreadOutFactor: number;
  readonly unitSpreadOutMax: number;
  readonly unitSpreadOutMin = 0;
  readonly spreadLossFromRetreat = 0.12;
  readonly spreadRecover = 0.004;
  readonly unitsPerProvinceAtFullSpread = 3;
  readonly airUnitPresenceInfluenceBonus = 1;
  readonly unitRepairStartFrequencyModifier = 0.9;
  readonly unitRepairStayModifier = 0.2;

  readonly unitsInForceRetreatSet: Set<Unit>;
  readonly repairingUnitSet: Set<Unit>;
  /** Spares the walk over all the country's units in the many ticks in which it would find nothing. */
  private mayHaveUnseenRetreats = true;

  constructor(
    readonly ai: AirCommand,
    readonly troopsAi: Pick<TroopsAi, 'moveTroops'>,
    saved?: Partial<AirUnitsAiRecord> | null,
  ) {
    const { gameProcessor, country, constructionRng } = ai;
    this.gameProcessor = gameProcessor;
    this.country = country;
    this.tickFrequency = saved?.tickFrequency ?? drawPeriod('air', constructionRng.quick);
    this.unitSpreadOutFactor = saved?.unitSpreadOutFactor ?? 1 + 0.5 * constructionRng.quick();
    this.unitSpreadOutMax = saved?.unitSpreadOutMax ?? this.unitSpreadOutFactor;
    this.unitsInForceRetreatSet = new Set(findByIds(gameProcessor.UNITS, saved?.unitsInForceRetreatIds));
    this.repairingUnitSet = new Set(findByIds(gameProcessor.UNITS, saved?.repairingUnitIds));
  }

  get enemyCountriesSet(): ReadonlySet<Country> {
    return this.enemyCountriesSetOverride ?? this.country.countriesAtWarWithSet;
  }

  get visibleProvincesSet(): ReadonlySet<Province> {
    return this.visibleProvincesSetOverride ?? this.country.visibleProvincesSet;
  }

  onTick(): void {
    this.processRepairingUnits();
    if (this.gameProcessor.gameTickCounter % this.tickFrequency !== 0) return;
    this.unitSpreadOutFactor = detMat.min(this.unitSpreadOutMax, this.unitSpreadOutFactor + this.spreadRecover);
    this.assignAvailableAirUnits(this.country.unitSet);
  }

  /** One of the country's units has begun a forced retreat, or has joined the country in the middle of one. */
  onUnitRetreating(unit: Unit): void {
    if (isLandBasedAircraft(unit)) this.mayHaveUnseenRetreats = true;
  }

  onUnitRemove(unit: Unit): void {
    this.unitsInForceRetreatSet.delete(unit);
    this.repairingUnitSet.delete(unit);
  }

  /** A wing that comes back battered from a retreat stays on the ground until it is nearly whole. */
  processRepairingUnits(): void {
    const draw = this.gameProcessor.aiRandom.quick;
    for (const unit of this.repairingUnitSet) {
      if (unit.strengthFraction >= 1 - this.unitRepairStayModifier * draw()) this.repairingUnitSet.delete(unit);
    }
    const returned = this.getUnitsThatFinishedForceRetreat();
    for (const unit of returned) {
      const threshold = Math.max(this.unitRepairStartFrequencyModifier * draw(), ALWAYS_REPAIRED_BELOW_STRENGTH);
      if (unit.strengthFraction < threshold) this.repairingUnitSet.add(unit);
    }
    const spread = this.unitSpreadOutFactor - this.spreadLossFromRetreat * returned.length;
    this.unitSpreadOutFactor = detMat.max(this.unitSpreadOutMin, spread);
  }

  getUnitsThatFinishedForceRetreat(): Unit[] {
    const retreating = this.unitsInForceRetreatSet;
    const returned: Unit[] = [];
    for (const unit of retreating) {
      if (unit.isForcedRetreat) continue;
      retreating.delete(unit);
      returned.push(unit);
    }
    if (this.mayHaveUnseenRetreats || modPresence.isAnyEnabled) {
      for (const unit of this.country.unitSet)
        if (unit.isForcedRetreat && isLandBasedAircraft(unit)) retreating.add(unit);
      this.mayHaveUnseenRetreats = false;
    }
    return returned;
  }

  /**
   * A pass over the land of one country: in defence if it is the own, otherwise as if at war with it alone. A player's
   * automation runs this on his machine only, so it leaves the world's generators alone.
   */
  assignUnitsForCountry(units: Iterable<Unit>, targetCountry: Country): void {
    const { gameTickCounter, randomSeed } = this.gameProcessor;
    this.focusCountry = targetCountry;
    this.enemyCountriesSetOverride = targetCountry === this.country ? null : new Set([targetCountry]);
    this.assignAvailableAirUnits(units, createRandom(`${gameTickCounter}air${randomSeed}`).quick);
    this.focusCountry = null;
    this.enemyCountriesSetOverride = null;
  }

  assignAvailableAirUnits(units: Iterable<Unit>, draw: Draw = this.gameProcessor.aiRandom.quick): void {
    const { bombers, fighters, carrierFighters } = this.selectAircraft(units, draw);
    const hasFighters = fighters.length + carrierFighters.length > 0;
    const bomberMap = bombers.length > 0 ? this.addEnemyIndustryBomberTargets(bombers) : [];
    const fighterMap = hasFighters ? this.computeInfluenceMaps([...bombers, ...fighters, ...carrierFighters]) : [];
    if (gameConfig.airAiDebug && this.country.isWatchedByPlayer) this.showInfluences(bomberMap, fighterMap);

    this.assignUnitsByInfluence(bombers, bomberMap);
    this.assignUnitsByInfluence(fighters, fighterMap);
    this.processCarrierFighters(carrierFighters, fighterMap);
  }

  private selectAircraft(units: Iterable<Unit>, draw: Draw) {
    const bombers: Unit[] = [];
    const fighters: Unit[] = [];
    const carrierFighters: Unit[] = [];
    for (const unit of units) {
      if (!this.isAtDisposal(unit)) continue;
      const strength = unit.strengthFraction;
      if (unit.getMoraleFraction() + MORALE_TOLERANCE * strength * draw() <= strength) continue;
      if (unit.type === 'bomber') bombers.push(unit);
      else if (unit.type !== 'carrierFighter') fighters.push(unit);
      else if (unit.carrierId !== null) carrierFighters.push(unit);
    }
    return { bombers, fighters, carrierFighters };
  }

  private isAtDisposal(unit: Unit): boolean {
    if (unit.category !== unitCategories.AIR || unit.type === 'atomicBomb') return false;
    return !unit.aiReservedNavalInvasion && !unit.aiReservedNukeEscort && !this.repairingUnitSet.has(unit);
  }

  assignUnitsByInfluence(units: readonly Unit[], targets: InfluenceList): void {
    this.assignUnitsToProvincesStably(units, this.calculateDesiredUnitCountPerProvince(units.length, targets));
  }

  calculateDesiredUnitCountPerProvince(unitCount: number, targets: InfluenceList): Map<Province, number> {
    const wantedPlaces = detMat.ceil((unitCount * this.unitSpreadOutFactor) / this.unitsPerProvinceAtFullSpread);
    const best = takeHighest(targets, detMat.max(1, wantedPlaces), ([, influence]) => influence);
    return shareOut(unitCount, best);
  }

  /** Uses the counts up. Whoever is where he is wanted stays. */
  assignUnitsToProvincesStably(units: readonly Unit[], counts: Map<Province, number>): void {
    fillQuotas(units, counts, (unit, province) => this.send(unit, province));
  }

  /** Each flies to the best province that it can reach from its deck, however many others do. */
  processCarrierFighters(fighters: readonly Unit[], targets: InfluenceList): void {
    if (targets.length === 0) return;
    for (const fighter of fighters) {
      const { carrier } = fighter;
      if (!carrier) continue;
      const reach = this.gameProcessor.getCarrierFighterRangeProvinceSet(carrier);
      const [target] = findHighest(targets, ([province, influence]) => (reach.has(province) ? influence : 0), 0) ?? [];
      if (target) this.send(fighter, target);
    }
  }

  private send(unit: Unit, province: Province): void {
    if (unit.currentProvince !== province) this.troopsAi.moveTroops([unit.id], province.id);
  }

  private showInfluences(bomberMap: InfluenceList, fighterMap: InfluenceList): void {
    const notes = new Map(bomberMap.map(([province, influence]) => [province, `Bombers=${influence.toFixed(2)}\n`]));
    for (const [province, influence] of fighterMap) {
      notes.set(province, `${notes.get(province) ?? ''}Fighters=${influence.toFixed(2)}`);
    }
    this.gameProcessor.events.emit('onAiDebugNotes', notes);
  }

  serialize(): AirUnitsAiRecord {
    return {
      tickFrequency: this.tickFrequency,
      unitSpreadOutFactor: this.unitSpreadOutFactor,
      unitSpreadOutMax: this.unitSpreadOutMax,
      unitsInForceRetreatIds: idsOf(this.unitsInForceRetreatSet),
      repairingUnitIds: idsOf(this.repairingUnitSet),
    };
  }
}

include(AirUnitsAi, AirFactors, AirTargets);
