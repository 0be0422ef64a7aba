import { sumOf } from '@/simulation/foundations/collections';
import { findByIds } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { GameAction } from '@/simulation/orders/actions';
import { Allowance } from '../Allowance';

// Orders are counted by weight, which is 1 for all but long ones.
const WEIGHT_PER_TICK = 300;
const WEIGHT_OVER_TIME = { burst: 3000, perSecond: 400 };
/** Orders pile up while the host's page is hidden. */
const MAX_WAITING_WEIGHT = 10_000;
/** Units, provinces or letters. */
const LENGTH_PER_WEIGHT = 10;

/** Everybody is sent the order, and it costs a search for a route for every province that its units stand in. */
export function weighOrder(world: GameProcessor, action: GameAction): number {
  const unitIds = 'unitsIdList' in action ? action.unitsIdList : [];
  const provinces = new Set(findByIds(world.UNITS, unitIds).map((unit) => unit.currentProvince));
  const length = sumOf(Object.values(action), (value: unknown) =>
    Array.isArray(value) || typeof value === 'string' ? value.length : 0,
  );
  return Math.max(1, provinces.size, Math.ceil(length / LENGTH_PER_WEIGHT));
}

/** One guest's orders on their way into the ticks, so many a tick that he cannot hold up everybody's game. */
export class OrderQueue {
  private readonly waiting: { action: GameAction; weight: number }[] = [];
  private readonly allowance = new Allowance(WEIGHT_OVER_TIME);
  private waitingWeight = 0;
  private weightThisTick = 0;

  /** False when the guest floods the game. */
  add(action: GameAction, weight: number, now: number): boolean {
    this.waiting.push({ action, weight });
    this.waitingWeight += weight;
    return this.allowance.take(now, weight) && this.waitingWeight <= MAX_WAITING_WEIGHT;
  }

  /** As many orders as the present tick still has room for. */
  takeForTick(): GameAction[] {
    const taken: GameAction[] = [];
    while (this.weightThisTick < WEIGHT_PER_TICK) {
      const next = this.waiting.shift();
      if (!next) break;
      this.waitingWeight -= next.weight;
      this.weightThisTick += next.weight;
      taken.push(next.action);
    }
    return taken;
  }

  /** What he has already sent still counts against him. */
  dropWaiting(): void {
    this.waiting.length = 0;
    this.waitingWeight = 0;
  }

  beginTick(): void {
    this.weightThisTick = 0;
  }
}
