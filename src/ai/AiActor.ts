/*
 * Runs one country's computer player: a tick refreshes visibility, then takes the steps for
 * diplomacy, economy and research, and after them hands over to the planners for manpower, land,
 * air, sea and nukes. Steps with a period ask isDue, which reads the game's shared tick counter.
 * Orders pass through order, which stamps the country's id on them and queues them with the game
 * processor. The constructor restores the actor from a saved record and draws whatever that lacks,
 * and serialize writes the same record back. From construction until destroy, the actor also
 * listens for removed units and passes them to the planners that keep lists of them.
 */
import { findNeighbourCountries } from '@/simulation/analysis/blobs';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { createRandom, type Draw, pickRandom, type SeededRandom } from '@/simulation/maths/random';
import { actionTypes, type GameOrder } from '@/simulation/orders/actions';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { AirUnitsAi, type AirUnitsAiRecord } from './air/AirUnitsAi';
import { DiplomacyAi, type DiplomacyAiRecord } from './diplomacy/DiplomacyAi';
import { EconomyAi, type EconomyAiRecord } from './economy/EconomyAi';
import { TroopsAi, type TroopsAiRecord } from './land/TroopsAi';
import { ManpowerAi, type ManpowerAiRecord } from './ManpowerAi';
import { NavalInvasionAi, type NavalInvasionAiRecord } from './naval/invasion/NavalInvasionAi';
import { NavalUnitsAi, type NavalUnitsAiRecord } from './naval/NavalUnitsAi';
import { WaterDangerMap, type WaterDangerMapRecord } from './naval/WaterDangerMap';
import { NukeAi, type NukeAiRecord } from './nuclear/NukeAi';
import { drawPeriod } from './periods';
import {
  pickKeyByWeight,
  selectUnitBuildStrategy,
  type UnitBuildStrategy,
  type UnitWeights,
  unitWeightsFor,
  withBonus,
} from './unitBuildStrategy';

/** The order of the keys is part of the state hash. */
export interface AiActorRecord {
  countryId: number;
  incrementorId: number;
  economyActionTickFrequency: number;
  diplomacyActionTickFrequency: number;
  visibilityRecalculationTickFrequency: number;
  /**
   * The weights are not saved, since the constructor derives them again from this strategy.
   */
  unitBuildStrategy: UnitBuildStrategy;
  /**
   * Holds ids instead of countries; the constructor resolves them again and drops those that no
   * longer resolve.
   */
  neighbourCountryIdList: number[];
  economyAi: EconomyAiRecord;
  diplomacyAi: DiplomacyAiRecord;
  troopsAi: TroopsAiRecord;
  airUnitsAi: AirUnitsAiRecord;
  navalUnitsAi: NavalUnitsAiRecord;
  navalInvasionAi: NavalInvasionAiRecord;
  nukeAi: NukeAiRecord;
  waterDangerMap: WaterDangerMapRecord;
  manpowerAi: ManpowerAiRecord;
}

/** The computer player of one country. It changes the world only by the orders that a human could give. */
export class AiActor {
  readonly id: number;
  /** Drawn from only while the actor and its planners are built, and only for what the saved record lacks. */
  readonly constructionRng: SeededRandom;
  /** Unique among the living actors. */
  readonly incrementorId: number;
  isEnabled = true;
  /** As of the last diplomacy step. */
  neighbourSet: Set<Country>;

  readonly economyAi: EconomyAi;
  readonly diplomacyAi: DiplomacyAi;
  readonly troopsAi: TroopsAi;
  readonly airUnitsAi: AirUnitsAi;
  readonly navalUnitsAi: NavalUnitsAi;
  readonly navalInvasionAi: NavalInvasionAi;
  readonly nukeAi: NukeAi;
  readonly waterDangerMap: WaterDangerMap;
  readonly manpowerAi: ManpowerAi;

  /**
   * This period and the two others below are in ticks, and are saved because a fresh draw would
   * shift the actor's schedule.
   */
  readonly economyActionTickFrequency: number;
  readonly diplomacyActionTickFrequency: number;
  /** Stretches the diplomacy period while nothing waits for an answer. */
  readonly idleDiplomacyTickFrequencyMultiplier = 5;
  readonly visibilityRecalculationTickFrequency: number;

  readonly unitBuildStrategy: UnitBuildStrategy;
  readonly weightedUnitSelectionList: UnitWeights;
  /**
   * A copy, so that a change to this actor's weights does not reach the shared config.
   */
  readonly weightedNavalUnitSelectionList: UnitWeights = { ...gameConfig.aiNavalUnitWeights };
  private _bomberFocusUnitSelectionList: UnitWeights | undefined;

  /** The order of these lines is the order of the draws. */
  constructor(
    readonly gameProcessor: GameProcessor,
    readonly country: Country,
    saved?: Partial<AiActorRecord> | null,
  ) {
    this.id = country.id;
    // The seed joins the country's id to the game's seed, so actors of different countries draw
    // different values, while the same country in the same game repeats its own.
    this.constructionRng = createRandom(`${country.id}aiactor${gameProcessor.randomSeed}`);
    this.incrementorId = this.assignIncrementorId(saved?.incrementorId);
    // Without a saved record the set is empty until the first diplomacy step that is due.
    this.neighbourSet = new Set(saved?.neighbourCountryIdList?.flatMap((id) => gameProcessor.resolveCountry(id) ?? []));

    // The planners receive an actor that is only half built: its periods and unit weights are set
    // further down, so a planner's constructor must not read them. The troops planner has to exist
    // before the air and naval planners, which take it as an argument.
    this.economyAi = new EconomyAi(this, saved?.economyAi);
    this.diplomacyAi = new DiplomacyAi(this, saved?.diplomacyAi);
    this.troopsAi = new TroopsAi(this, saved?.troopsAi);
    this.airUnitsAi = new AirUnitsAi(this, this.troopsAi, saved?.airUnitsAi);
    this.navalUnitsAi = new NavalUnitsAi(this, this.troopsAi, saved?.navalUnitsAi);
    this.navalInvasionAi = new NavalInvasionAi(this, saved?.navalInvasionAi);
    this.nukeAi = new NukeAi(this, saved?.nukeAi);
    this.waterDangerMap = new WaterDangerMap(this, saved?.waterDangerMap);
    this.manpowerAi = new ManpowerAi(this, saved?.manpowerAi);

    // These draws follow those of the planners on the same generator. Because ?? skips its right
    // side when a saved value exists, a complete record costs no draw here, and a missing field
    // costs only its own.
    const draw = this.constructionRng.quick;
    this.economyActionTickFrequency = saved?.economyActionTickFrequency ?? drawPeriod('economy', draw);
    this.diplomacyActionTickFrequency = saved?.diplomacyActionTickFrequency ?? drawPeriod('diplomacy', draw);
    this.visibilityRecalculationTickFrequency =
      saved?.visibilityRecalculationTickFrequency ?? drawPeriod('visibility', draw);
    this.unitBuildStrategy = saved?.unitBuildStrategy ?? selectUnitBuildStrategy(country, draw);
    this.weightedUnitSelectionList = unitWeightsFor(this.unitBuildStrategy);
    gameProcessor.events.on('onUnitRemove', this.onUnitRemove);
  }

  /** The order of the steps is the order of their orders and of their draws. */
  onTick(): void {
    this.recalculateVisibility();
    this.onDiplomacyTick();
    this.onEconomyTick();
    this.selectNewTech();
    this.waterDangerMap.onTick();
    this.manpowerAi.onTick();
    this.troopsAi.onTick();
    this.airUnitsAi.onTick();
    this.navalUnitsAi.onTick();
    this.navalInvasionAi.onTick();
    this.nukeAi.onTick();
  }

  /**
   * Tick 0 is due for every positive period. With a period of 40 the due ticks are 0, 40, 80 and
   * so on, so actors that drew the same period act in the same ticks.
   */
  isDue(periodTicks: number): boolean {
    return this.gameProcessor.gameTickCounter % periodTicks === 0;
  }

  /** Applied in this same tick, once every actor has run. */
  order(order: GameOrder): void {
    // The id is written after the spread, so it wins over one already in the order. The caller's
    // object stays as it was.
    const action = { ...order, countryTakingActionId: this.id };
    this.gameProcessor.aiActionQueue.push(action);
  }

  recalculateVisibility(): void {
    // This is the country's own set, not a copy. When the step is not due the marks stay in it and
    // pile up for the next due tick.
    const marked = this.country.provincesNeedingVisibilityRecalculation;
    if (!this.isDue(this.visibilityRecalculationTickFrequency) || marked.size === 0) return;
    const provinces = new Set(marked);
    // A marked province also brings in its direct neighbours, but not theirs in turn. They go into
    // the copy, because adding to the set being walked would make the loop visit them too and
    // spread over the connected map.
    for (const province of marked) for (const next of province.connectingProvinces) provinces.add(next);
    this.gameProcessor.calculateVisibilityForProvinces(this.country, provinces);
    // Emptied only after the calculation; otherwise the same provinces would be worked out again
    // at the next due tick.
    marked.clear();
    if (gameConfig.debugAiVisibility && this.country.isWatchedByPlayer) this.showVisibility();
  }

  private showVisibility(): void {
    const { provincesByIndex, events } = this.gameProcessor;
    const { visibleProvincesSet } = this.country;
    const noteOn = (province: Province) => (visibleProvincesSet.has(province) ? 'VISIBLE' : '');
    events.emit('onAiDebugNotes', new Map(provincesByIndex.map((province) => [province, noteOn(province)])));
  }

  /** A puppet only answers. */
  onDiplomacyTick(): void {
    // With a drawn period of 40, a country with a proposal or story event waiting acts every 40
    // ticks, and an idle one every 200. The neighbours are refreshed first, so that the planner
    // sees the current ones. The initiative is chosen before the proposals are handled but carried
    // out after them; for a puppet it is null and nothing is carried out.
    const { country, diplomacyAi } = this;
    const isAsked = country.diplomaticProposalsMap.size > 0 || country.storyEventsMap.size > 0;
    if (!this.isDue(this.diplomacyActionTickFrequency * (isAsked ? 1 : this.idleDiplomacyTickFrequencyMultiplier)))
      return;
    this.neighbourSet = this.findNeighbourCountriesSet();
    const initiative = country.puppetMasterCountry ? null : diplomacyAi.onTick();
    diplomacyAi.updateDiplomaticProposals();
    initiative?.execute();
  }

  onEconomyTick(): void {
    if (!this.isDue(this.economyActionTickFrequency)) return;
    // The ranking is made once and used twice, so that what the debug event shows is what
    // executeBest receives.
    const ranking = this.economyAi.chooseAction();
    if (gameConfig.aiDebug && this.country.isWatchedByPlayer)
      this.gameProcessor.events.emit('onAiEconomyRanked', ranking);
    this.economyAi.executeBest(ranking);
  }

  /** The great powers race for the bomb; everybody else researches at random. */
  selectNewTech(): void {
    // Has no period of its own: it looks at the offer in every tick and returns at once when that
    // is empty.
    const offered = this.country.rolledTechsForSelection;
    if (offered.length === 0) return;
    const towardsTheBomb =
      this.isAmongStrongest(gameConfig.aiNuclearResearchTopPowerRank) && offered.find((tech) => tech.leadsToNuclear);
    // The shared generator is drawn from only when no nuclear path was taken. An extra draw here
    // would shift the results of everything that draws from it later.
    const tech = towardsTheBomb || pickRandom(offered, this.gameProcessor.aiRandom.quick);
    if (tech) this.order({ type: actionTypes.SELECT_TECH, techId: tech.id });
  }

  isAmongStrongest(count: number): boolean {
    // Ranks count from 0, so a count of 3 admits ranks 0, 1 and 2. A negative rank never
    // qualifies.
    const rank = this.gameProcessor.globalAi.getCountryPowerRank(this.id);
    return rank >= 0 && rank < count;
  }

  getUnitSelectionList(): UnitWeights {
    // The rank is checked at each call, so a country gains or loses the bomber bonus as its power
    // changes. The list with the bonus is built when first needed and then kept for later calls.
    if (!this.isAmongStrongest(gameConfig.aiBomberFocusTopPowerRank)) return this.weightedUnitSelectionList;
    this._bomberFocusUnitSelectionList ??= withBonus(this.weightedUnitSelectionList, {
      bomber: gameConfig.aiTopPowerBomberWeightBonus,
    });
    return this._bomberFocusUnitSelectionList;
  }

  /**
   * The default generator is the one the game shares, so a call without a draw of its own moves
   * the sequence on for the other users too.
   */
  getWeightedRandomFromList(weights: UnitWeights, draw: Draw = this.gameProcessor.aiRandom.quick): string | undefined {
    return pickKeyByWeight(weights, draw);
  }

  /**
   * Does not store its result: within this class neighbourSet changes only at construction and in
   * the diplomacy step.
   */
  findNeighbourCountriesSet(): Set<Country> {
    return findNeighbourCountries(this.country);
  }

  findNeighbourCountries(): Country[] {
    return [...this.findNeighbourCountriesSet()];
  }

  /**
   * Keeps the saved number unless another actor holds it, and otherwise takes the lowest free one
   * from 1 up: with 1, 2 and 4 taken it returns 3. A saved 0 counts as missing. Numbers of actors
   * that have left the set can be given out again.
   */
  private assignIncrementorId(incrementorId?: number): number {
    const taken = new Set([...this.gameProcessor.AI_ACTORS].map((actor) => actor.incrementorId));
    if (incrementorId && !taken.has(incrementorId)) return incrementorId;
    let id = 1;
    while (taken.has(id)) id++;
    return id;
  }

  /** Whoever's it was: a unit that has changed sides may still be on its former owner's lists. */
  private readonly onUnitRemove = ({ unit }: { unit: Unit }): void => {
    // The handler is an arrow function in a field, so that this stays bound to the actor and on
    // and off receive the very same function.
    this.airUnitsAi.onUnitRemove(unit);
    this.navalUnitsAi.onUnitRemove(unit);
    this.waterDangerMap.onUnitRemove(unit);
  };

  /** Called when the country has fallen. */
  destroy(): void {
    // Without the off call the event source would hold on to this actor and keep calling it for
    // units removed later.
    this.diplomacyAi.destroy();
    this.gameProcessor.events.off('onUnitRemove', this.onUnitRemove);
  }

  serialize(): AiActorRecord {
    return {
      countryId: this.id,
      incrementorId: this.incrementorId,
      economyActionTickFrequency: this.economyActionTickFrequency,
      diplomacyActionTickFrequency: this.diplomacyActionTickFrequency,
      visibilityRecalculationTickFrequency: this.visibilityRecalculationTickFrequency,
      unitBuildStrategy: this.unitBuildStrategy,
      neighbourCountryIdList: idsOf(this.neighbourSet),
      economyAi: this.economyAi.serialize(),
      diplomacyAi: this.diplomacyAi.serialize(),
      troopsAi: this.troopsAi.serialize(),
      airUnitsAi: this.airUnitsAi.serialize(),
      navalUnitsAi: this.navalUnitsAi.serialize(),
      navalInvasionAi: this.navalInvasionAi.serialize(),
      nukeAi: this.nukeAi.serialize(),
      waterDangerMap: this.waterDangerMap.serialize(),
      manpowerAi: this.manpowerAi.serialize(),
    };
  }

  /**
   * JSON.stringify calls this by itself, and so writes the record instead of walking the live
   * actor with its links to the whole game.
   */
  toJSON(): AiActorRecord {
    return this.serialize();
  }
}
