import type { Page } from 'playwright-core';
import { lookAt } from '../../e2e/support/game';
import { warScenes } from './warScenes';

export interface PictureScene {
  name: string;
  /** Brings a paused game as France in 1936 to the moment of the picture. Scenes run in this order, in one game. */
  arrange(page: Page): Promise<void>;
}

export const scenes: PictureScene[] = [
  { name: 'world', arrange: (page) => lookAt(page, { x: 8300, y: 3500 }, 0.15) },
  { name: 'europe', arrange: (page) => lookAt(page, { x: 8100, y: 1750 }, 0.49) },
  { name: 'france', arrange: (page) => lookAt(page, 'Paris', 1.6) },
  { name: 'province', arrange: (page) => lookAt(page, 'Lyon', 6) },
  { name: 'pacific-seam', arrange: (page) => lookAt(page, { x: 0, y: 2100 }, 0.25) },
  ...warScenes,
];
