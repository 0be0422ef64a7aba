import seedrandom from 'seedrandom';
import { sumOf } from '../foundations/collections';
import { detMat } from './detMat';

/** A source of numbers in [0, 1). */
export type Draw = () => number;

export interface SeededRandom {
  /** The next number of the stream. It may be handed on without its object. */
  readonly quick: Draw;
  readonly seed: string;
  /** How many numbers have been drawn: with the seed, the whole state of the generator. */
  drawCount: number;
}

/** The same seed gives the same numbers everywhere. Most generators are never drawn from, so keying waits. */
export function createRandom(seed: string, drawsAlreadyMade = 0): SeededRandom {
  let stream: seedrandom.PRNG | undefined;
  const random: SeededRandom = {
    seed,
    drawCount: drawsAlreadyMade,
    quick() {
      if (!stream) {
        stream = seedrandom(seed);
        for (let i = 0; i < drawsAlreadyMade; i++) stream.quick();
      }
      random.drawCount++;
      return stream.quick();
    },
  };
  return random;
}

/** Shuffles in place, with one draw less than the list is long. */
export function shuffle<T>(list: T[], draw: Draw): T[] {
  for (let i = list.length - 1; i > 0; i--) {
    const j = detMat.floor(draw() * (i + 1));
    [list[i], list[j]] = [list[j]!, list[i]!];
  }
  return list;
}

/** One draw, even from an empty list. */
export function pickRandom<T>(list: readonly T[], draw: Draw): T | undefined {
  return list[detMat.floor(draw() * list.length)];
}

/** One draw from a list that is not empty. Should rounding leave nothing picked, it is the last entry. */
export function pickWeighted<T>(list: readonly T[], weightOf: (entry: T) => number, draw: Draw): T {
  let rest = draw() * sumOf(list, weightOf);
  for (const entry of list) {
    rest -= weightOf(entry);
    if (rest <= 0) return entry;
  }
  return list[list.length - 1]!;
}

export const ownWeight = ({ weight }: { weight: number }): number => weight;
