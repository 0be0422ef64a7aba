import type { Country } from './countries/Country';
import { someOf } from './foundations/collections';
import type { GameProcessor } from './GameProcessor';

export const FIRST_ID = 10;
/** Orders name units, build orders, proposals and story events in 16 bits. */
const LAST_WIRE_ID = 0xffff;

/**
 * The id that a counter of wire ids yields; the counter then stands one higher. Past the last id it starts again
 * and skips the ids still in use.
 */
export function nextFreeWireId(counter: number, firstId: number, isInUse: (id: number) => boolean): number {
  let id = counter > LAST_WIRE_ID ? firstId : counter;
  for (let tries = 0; tries < LAST_WIRE_ID && isInUse(id); tries++) id = id < LAST_WIRE_ID ? id + 1 : firstId;
  return id;
}

/** Fallen countries count too: they come back with what they held. */
export function anyCountry(game: GameProcessor, test: (country: Country) => boolean): boolean {
  return someOf(game.COUNTRIES, test) || someOf(game.CAPITULATED_COUNTRIES.values(), test);
}

export type IdCounter =
  | 'nextBattleId'
  | 'nextUnitId'
  | 'nextCountryId'
  | 'nextWarId'
  | 'nextBuildingId'
  | 'nextDiplomaticProposalId'
  | 'nextCasusBelliId';

const wireIdTests: Partial<Record<IdCounter, (game: GameProcessor, id: number) => boolean>> = {
  nextUnitId: (game, id) => game.UNITS.items.has(id),
  nextBuildingId: (game, id) => anyCountry(game, (country) => country.buildItemQueue.has(id)),
  nextDiplomaticProposalId: (game, id) => anyCountry(game, (country) => country.diplomaticProposalsMap.has(id)),
};

/** Hands out the ids of new things. */
export class Ids {
  takeId(this: GameProcessor, counter: IdCounter): number {
    const isInUse = wireIdTests[counter];
    const id = isInUse ? nextFreeWireId(this[counter], FIRST_ID, (id) => isInUse(this, id)) : this[counter];
    this[counter] = id + 1;
    return id;
  }
}
