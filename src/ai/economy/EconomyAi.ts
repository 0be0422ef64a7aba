import { gameConfig } from '@/simulation/config/gameConfig';
import { logModFailureOnce } from '@/simulation/foundations/modFailures';
import { highestFirst } from '@/simulation/foundations/ordering';
import { ideologies } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import type { AiActor } from '../AiActor';
import { Planner } from '../Planner';
import type { Action, EvaluatedFactor } from './Action';
import {
  BuildCities,
  BuildConstructionFactories,
  BuildGoodsFactory,
  BuildMilitaryFactories,
  BuildNuclearReactor,
  BuildResearchLabs,
} from './industry';
import { BuildAirports, BuildSupplyHubs } from './infrastructure';
import { BuildAtomicBomb, BuildLandingCraft, BuildNavalUnits, BuildTroops } from './recruitment';
import { BuySupplies, Idle, PrintMoney } from './treasury';

const NOISE = 0.2;
const FASCIST_TROOPS_BONUS = 0.08;

export type EconomyActionClass = new (ai: AiActor) => Action;

/** With their weights. The order is that of the draws and of the saved record, and it settles ties. */
const actionClasses: [EconomyActionClass, number][] = [
  [Idle, 1.05],
  [BuildTroops, 1.25],
  [BuildNavalUnits, 1.02],
  [BuildGoodsFactory, 1.25],
  [BuildMilitaryFactories, 1.15],
  [BuildResearchLabs, 1.1],
  [BuildConstructionFactories, 0.77],
  [BuildLandingCraft, 1.1],
  [BuildCities, 1.15],
  [PrintMoney, 1.1],
  [BuySupplies, 1.1],
  [BuildNuclearReactor, 1],
  [BuildAtomicBomb, 1],
  [BuildAirports, 0.85],
  [BuildSupplyHubs, 0.95],
];

const modActionClasses = new Set<unknown>();

/** Gives a mod's action to every planner that is built from now on. */
export function addEconomyAiAction(actionClass: EconomyActionClass, weight: number): void {
  actionClasses.push([actionClass, weight]);
  modActionClasses.add(actionClass);
}

const FAILED = Symbol('failed');

/** A step of an action. The failure of a mod's action is noted, and the action passed over. */
function attempt<Result>(actionClass: unknown, step: () => Result): Result | typeof FAILED {
  if (!modActionClasses.has(actionClass)) return step();
  try {
    return step();
  } catch (error) {
    logModFailureOnce('An economy action', error);
    return FAILED;
  }
}

export interface ScoredEconomyAction {
  action: Action;
  /** This and the fatigue are in whole per cent. */
  score: number;
  fatigue: number;
  factors: EvaluatedFactor[];
}

/** Both by the action's description. */
export interface EconomyAiRecord {
  actions: Record<string, object>;
  fatigue: Record<string, number>;
}

/** Ranks everything the country could spend its money on. What it does often, it tires of. */
export class EconomyAi extends Planner<EconomyAiRecord> {
  readonly actionsList: Action[];
  /** A factor on each action's score; 1 is fully rested. */
  readonly actionFatigue = new Map<string, number>();

  constructor(aiActor: AiActor, saved?: Partial<EconomyAiRecord> | null) {
    super(aiActor);
    this.actionsList = actionClasses
      .map(([Class, weight]) => attempt(Class, () => Object.assign(new Class(aiActor), { weight })))
      .filter((action) => action !== FAILED);
    for (const action of this.actionsList) {
      const record = saved?.actions?.[action.description];
      if (record) attempt(action.constructor, () => action.restore(record));
      this.actionFatigue.set(action.description, saved?.fatigue?.[action.description] ?? 1);
    }
  }

  /** Best first. It rests the actions, draws and keeps books: only the economy step may call it. */
  chooseAction(): ScoredEconomyAction[] {
    for (const action of this.actionsList) {
      const fatigue = this.fatigueOf(action);
      this.actionFatigue.set(action.description, fatigue + (1 - fatigue) * gameConfig.economyAiActionFatigueRecovery);
    }
    return highestFirst(
      this.actionsList.map((action) => this.rate(action)),
      ({ score }) => score,
    );
  }

  /** Only the best action is tried: when it is too dear, the country saves up for it. */
  executeBest(ranking: readonly ScoredEconomyAction[]): void {
    for (const { action } of ranking) {
      const hasOrdered = attempt(action.constructor, () => action.execute());
      if (hasOrdered === FAILED) continue;
      if (hasOrdered) this.applyActionFatigue(action);
      return;
    }
  }

  private rate(action: Action): ScoredEconomyAction {
    const fatigue = this.fatigueOf(action);
    const value = attempt(action.constructor, () => action.evaluate());
    let score = value === FAILED ? -Infinity : value * this.getActionWeight(action);
    if (Number.isFinite(score)) score *= fatigue;
    if (gameConfig.enableRandomnessForAiBuildingSelections)
      score += NOISE * (this.gameProcessor.aiRandom.quick() - 0.5);
    return {
      action,
      score: detMat.round(100 * score),
      fatigue: detMat.round(100 * fatigue),
      factors: gameConfig.aiDebug ? action.evaluatedFactors : [],
    };
  }

  private fatigueOf(action: Action): number {
    return this.actionFatigue.get(action.description) ?? 1;
  }

  getActionWeight(action: Action): number {
    const { weight } = action;
    const isFavoured = action.constructor === BuildTroops && this.country.ideology === ideologies.Fascist;
    return isFavoured ? weight + FASCIST_TROOPS_BONUS : weight;
  }

  applyActionFatigue(action: Action): void {
    if (action instanceof Idle || !this.actionFatigue.has(action.description)) return;
    const tired = this.fatigueOf(action) - gameConfig.economyAiActionFatiguePenalty;
    this.actionFatigue.set(action.description, detMat.max(tired, 0));
  }

  serialize(): EconomyAiRecord {
    const actions: EconomyAiRecord['actions'] = {};
    for (const action of this.actionsList) {
      const record = attempt(action.constructor, () => action.serialize());
      if (record && record !== FAILED) actions[action.description] = record;
    }
    return { actions, fatigue: Object.fromEntries(this.actionFatigue) };
  }
}
