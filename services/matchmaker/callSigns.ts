import { randomInt } from 'node:crypto';

const RANKS = ['Admiral', 'Brigadier', 'Captain', 'Colonel', 'Commodore', 'General', 'Major', 'Marshal'];
const BIRDS = ['Condor', 'Crane', 'Falcon', 'Harrier', 'Heron', 'Kite', 'Merlin', 'Osprey', 'Petrel', 'Raven', 'Swift'];

const oneOf = (words: string[]) => words[randomInt(words.length)];

/** A name for a player who has brought none. */
export const drawCallSign = () => `${oneOf(RANKS)} ${oneOf(BIRDS)}`;
