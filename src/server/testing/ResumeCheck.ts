import type { GameProcessor } from '@/simulation/GameProcessor';
import { actionTypes, type GameAction } from '@/simulation/orders/actions';
import type { WorldData } from '@/simulation/provinces/worldData';
import { findWorldDifference } from '@/simulation/state/compareState';
import type { FullGameState } from '@/simulation/state/fullState';
import { rebuildWorld } from '@/simulation/state/rebuild';
import { createEmptyWorld } from '@/simulation/testing/testWorld';
import { msgpackCodec } from '../protocol/msgpackCodec';

const speedOrder = (gameSpeed: number): GameAction => ({ type: actionTypes.SET_GAME_SPEED, gameSpeed });

/** A second world made from the bytes of the first one's state. */
export function copyThroughBytes(game: GameProcessor, map: WorldData): GameProcessor {
  const copy = createEmptyWorld(map, 'another seed');
  rebuildWorld(copy, msgpackCodec.decode(msgpackCodec.encode(game.serializeFullGameState())) as FullGameState);
  return copy;
}

/** Runs a world beside a copy rebuilt from its saved state, and throws at the first field in which they differ. */
export class ResumeCheck {
  private copy: { game: GameProcessor; madeAtTick: number } | undefined;

  constructor(
    private readonly game: GameProcessor,
    private readonly map: WorldData,
  ) {}

  onTick(actions: readonly GameAction[] = []): void {
    this.game.onTick(actions);
    if (!this.copy) return;
    this.copy.game.onTick(actions);
    // Often at first, when a difference is still near its cause.
    const age = this.game.gameTickCounter - this.copy.madeAtTick;
    if (Math.log2(age) % 2 === 0) this.compare();
  }

  /** Settles with the previous copy and makes a new one. */
  saveAndResume(): void {
    this.compare();
    this.copy = { game: copyThroughBytes(this.game, this.map), madeAtTick: this.game.gameTickCounter };
    this.compare();
  }

  /** The same in a pause, with orders given on both sides of the saving. The pausing takes one tick. */
  saveAndResumePaused(orders: readonly GameAction[]): void {
    const { gameSpeed } = this.game;
    this.onTick([speedOrder(0)]);
    this.onTick(orders);
    this.saveAndResume();
    this.onTick([...orders, speedOrder(gameSpeed)]);
  }

  compare(): void {
    const difference = this.copy && findWorldDifference(this.game, this.copy.game);
    if (!difference) return;
    throw new Error(
      `The world saved at tick ${this.copy?.madeAtTick} differs at tick ${this.game.gameTickCounter} in ${difference}`,
    );
  }
}
