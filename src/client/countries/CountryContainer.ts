import { Bounds, Container, type Text } from 'pixi.js';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';

/** Country ids start at 10, so these never collide with one. */
export const NO_COUNTRY_ID = 0;
export const IMPASSABLE_ID = 1;
export const PUPPET_PREVIEW_ID = -1;

/** A country's border lies over the land of those below it. */
export const countryZIndex = { unowned: 0, foreign: 1, own: 100, ownHighlighted: 150, highlighted: 200 } as const;

/** World units by which a province's rim or picture can overhang its bounding rectangle. */
const OVERHANG = 4;

/** Holds those provinces of one country that are on screen, so that filters can treat them as one shape. */
export class CountryContainer extends Container<ProvinceGraphics> {
  /** The country's names on the map, that of the largest territory first. They hang in the label layer. */
  labels: Text[] = [];
  private readonly extent = new Bounds();
  private isExtentStale = true;

  constructor(
    readonly id: number,
    readonly baseZIndex: number = countryZIndex.foreign,
  ) {
    super({ sortableChildren: true, zIndex: baseZIndex });
    this.onRender = () => this.fitFilterArea();
    this.on('childAdded', () => this.invalidateExtent());
    this.on('childRemoved', () => this.invalidateExtent());
  }

  invalidateExtent(): void {
    this.isExtentStale = true;
  }

  /** Spares the renderer measuring every shape and mountain to learn how much it has to filter. */
  private fitFilterArea(): void {
    if (!this.isExtentStale || !this.filters?.length) return;
    this.isExtentStale = false;
    const extent = this.extent.clear();
    for (const { boundingRectangle, _wrapShiftX } of this.children) {
      const { x, y, width, height } = boundingRectangle;
      extent.addFrame(x + _wrapShiftX, y, x + _wrapShiftX + width, y + height);
    }
    this.filterArea = extent.pad(OVERHANG).rectangle;
  }
}
