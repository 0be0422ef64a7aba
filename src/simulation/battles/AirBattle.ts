/*
 * Fixes the kind of a battle to air and leaves the sides, the rounds and the record to the base
 * class.
 */
import type { GameProcessor } from '../GameProcessor';
import { Battle } from './Battle';
import { battleKinds } from './battleKinds';
import type { IdentifiedBattleRecord } from './battleRecord';

/** Air wings fighting over one province. */
export class AirBattle extends Battle {
  constructor(gameProcessor: GameProcessor, record: IdentifiedBattleRecord) {
    super(gameProcessor, record, battleKinds.air);
  }
}
