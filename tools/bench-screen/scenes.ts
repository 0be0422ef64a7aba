import type { Page } from 'playwright-core';
import { lookAt, type Place } from '../../e2e/support/game';

export interface BenchScene {
  name: string;
  /** Brings a paused game as France in 1936 to the state to measure. Scenes run in this order, in one game. */
  arrange(page: Page): Promise<void>;
  /** Screen pixels by which the map is dragged before every frame. */
  panPixels: number;
  /** The most script time that a frame should take. */
  budgetMs: number;
}

function stillAndPanning(name: string, place: Place, zoom: number): BenchScene[] {
  const arrange = (page: Page) => lookAt(page, place, zoom);
  return [
    { name: `${name}, still`, arrange, panPixels: 0, budgetMs: 4 },
    { name: `${name}, panning`, arrange, panPixels: 8, budgetMs: 8 },
  ];
}

export const scenes: BenchScene[] = [
  ...stillAndPanning('world', { x: 8300, y: 3500 }, 0.15),
  ...stillAndPanning('europe', { x: 8000, y: 1700 }, 0.6),
  ...stillAndPanning('france', 'Paris', 3.5),
];
