import { Container, type Text } from 'pixi.js';
import type { LayerItem } from '../map/LayerItemContainer';

/** Country ids start at 10, so these never collide with one. */
export const NO_COUNTRY_ID = 0;
export const IMPASSABLE_ID = 1;
export const PUPPET_PREVIEW_ID = -1;

/** A country's border lies over the land of those below it. */
export const countryZIndex = { unowned: 0, foreign: 1, own: 100, ownHighlighted: 150, highlighted: 200 } as const;

/** Holds those provinces of one country that are on screen, so that filters can treat them as one shape. */
export class CountryContainer extends Container<LayerItem> {
  /** The country's names on the map, that of the largest territory first. They hang in the label layer. */
  labels: Text[] = [];

  constructor(
    readonly id: number,
    readonly baseZIndex: number = countryZIndex.foreign,
  ) {
    super({ sortableChildren: true, zIndex: baseZIndex });
  }
}
