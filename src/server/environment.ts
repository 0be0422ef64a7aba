import type { Draw } from '@/simulation/maths/random';
import { unseededDraw } from '@/simulation/maths/unseeded';
import { steadyInterval } from './steadyInterval';

export type Cancel = () => void;

/** All that a server takes from the world outside, so that the same server runs in a page, in Node and in tests. */
export interface ServerEnvironment {
  /** Ms on a clock that never goes back; frames are stamped by the same clock. */
  now(): number;
  nextFrame(run: (frameTime: number) => void): Cancel;
  after(ms: number, run: () => void): Cancel;
  /** Keeps its pace while the page is hidden. */
  every(ms: number, run: () => void): Cancel;
  /** For the set-up of a new world. */
  chance: Draw;
}

export const pageEnvironment: ServerEnvironment = {
  now: () => performance.now(),
  nextFrame(run) {
    const request = requestAnimationFrame(run);
    return () => cancelAnimationFrame(request);
  },
  after(ms, run) {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
  every: steadyInterval,
  chance: unseededDraw,
};
