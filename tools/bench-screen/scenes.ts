import type { Page } from 'playwright-core';
import { lookAt, type Place } from '../../e2e/support/game';
import { crowdTheWorld } from './crowd';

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

function crowded(zoom: number): BenchScene[] {
  const arrange = async (page: Page) => {
    await crowdTheWorld(page);
    await lookAt(page, { x: 8000, y: zoom < 0.2 ? 3500 : 1700 }, zoom);
  };
  return [
    { name: `3,000 units at ${zoom}, still`, arrange, panPixels: 0, budgetMs: 10 },
    { name: `3,000 units at ${zoom}, panning`, arrange, panPixels: 8, budgetMs: 10 },
  ];
}

export const scenes: BenchScene[] = [
  ...stillAndPanning('world', { x: 8300, y: 3500 }, 0.15),
  ...stillAndPanning('europe', { x: 8000, y: 1700 }, 0.6),
  ...stillAndPanning('france', 'Paris', 3.5),
  // In this window the labels unfold at 0.75, and models appear at 0.83.
  ...[0.15, 0.3, 0.76, 0.85, 3.5].flatMap(crowded),
];
