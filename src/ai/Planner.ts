import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { GameOrder } from '@/simulation/orders/actions';
import type { AiActor } from './AiActor';

/**
 * One concern of a computer player: built from its actor and its saved record, ticked, and written down again.
 * Every participant runs it for himself, so whatever a later decision depends on must be in the record.
 */
export abstract class Planner<SavedRecord> {
  readonly gameProcessor: GameProcessor;
  readonly country: Country;

  constructor(readonly aiActor: AiActor) {
    this.gameProcessor = aiActor.gameProcessor;
    this.country = aiActor.country;
  }

  /** What the planners of forces call it. */
  get ai(): AiActor {
    return this.aiActor;
  }

  abstract serialize(): SavedRecord;

  isDue(periodTicks: number): boolean {
    return this.aiActor.isDue(periodTicks);
  }

  order(order: GameOrder): void {
    this.aiActor.order(order);
  }
}
