// The simulation's only door to the clock and to true chance. What is made here is made once, by the host, and
// reaches everybody else in the full state.
import type { Draw } from './random';

export const unseededDraw: Draw = () => Math.random();

export function createGameId(draw: Draw): string {
  return Date.now().toString(36) + draw().toString(36).slice(2, 8).padEnd(6, '0');
}
