import { gameConfig } from '../config/gameConfig';
import { hasEntries } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { hashTexts } from '../maths/hash';
import type { Entity } from './fullState';

/** Writing the whole world as text would cost a frame, so each call hashes one of these in turn. */
const PHASES: ((game: GameProcessor) => number)[] = [
  (game) => game._hashMapItems(game.UNITS.items),
  (game) => game._hashMapItems(game.COUNTRIES.items),
  (game) => game._hashMapItems(game.PROVINCES.items),
  (game) => hashTexts(entityTexts([...game.WARS, ...game.BATTLES])),
  (game) => hashTexts(remainingTexts(game)),
];

/** The number by which participants notice that their worlds have drifted apart. */
export class StateHash {
  /** `gameHash` changes only when the last phase has been taken. */
  hashGameState(this: GameProcessor): void {
    if (!gameConfig.enableStateHashing || this.isSingleplayer) {
      this.gameHash = this.gameTickCounter;
      return;
    }
    const phase = this._hashPhase;
    this._hashPhase = (phase + 1) % PHASES.length;
    this._partialHashes[phase] = PHASES[phase]?.(this) ?? 0;
    if (this._hashPhase === 0) this.gameHash = hashTexts([this.gameTickCounter, ...this._partialHashes].map(String));
  }

  _hashMapItems(items: ReadonlyMap<number, Entity>): number {
    return hashTexts(entityTexts(items.values()));
  }
}

function* entityTexts(entities: Iterable<Entity>): Iterable<string> {
  for (const entity of entities) {
    yield String(entity.id);
    yield JSON.stringify(entity.serialize());
  }
}

function* remainingTexts(game: GameProcessor): Iterable<string> {
  yield* game.gameEventProcessor.firedOnceEvents;
  for (const [name, value] of game.gameEventProcessor.variables) yield name + JSON.stringify(value);
  yield* entityTexts(game.AI_ACTORS);
  yield JSON.stringify(game.globalAi.serialize());
  yield JSON.stringify(game.aiDirector.serialize());
  if (hasEntries(game.modData)) yield JSON.stringify(game.modData);
}
