/*
 * Picks the nearest building within reach of a screen point and moves a red outline to it. The
 * chosen icon stays in highlightedBuilding for others to read, and one filter serves whichever
 * icon is outlined.
 */
import type { PointData } from 'pixi.js';
import { CountryOutlineFilter } from '../../countries/CountryOutlineFilter';
import type { ClientGame } from '../../game/ClientGame';
import type { BuildingIcon } from '../../map/BuildingIcon';
import { shortestStepX } from '../../map/wrap';

/** In world units. */
const REACH = 7;

/** Finds and outlines the building that the demolish tool points at. */
export class DemolishHelper {
  highlightedBuilding: BuildingIcon | null = null;
  private readonly outlineFilter = new CountryOutlineFilter({ color: 0xff4444, thickness: 3, quality: 0.5 });

  constructor(
    private readonly game: ClientGame,
    private readonly options = { ownerOnly: true },
  ) {}

  /** An icon that shows only levels on order is no building yet. */
  findNearestBuilding(screenPoint: PointData): BuildingIcon | null {
    const { camera, mapWidth, ownCountry, BUILDING_ICONS } = this.game;
    const point = camera.screenToWorldPosition(screenPoint);
    let nearest: BuildingIcon | null = null;
    // Starting from the reach makes it the limit as well: an icon exactly 7 away is not found.
    let shortest = REACH;
    for (const icon of BUILDING_ICONS.container.children) {
      const { ownerCountry, buildings } = icon.gameProvince;
      // The null check keeps unowned land from counting as own when there is no own country
      // either.
      const isOwn = ownerCountry !== null && ownerCountry === ownCountry;
      if ((this.options.ownerOnly && !isOwn) || !buildings[icon.buildingValue]) continue;
      // Measured the short way round, so that icons across the map's seam are found.
      const distance = Math.hypot(shortestStepX(point.x, icon.x, mapWidth), icon.y - point.y);
      if (distance >= shortest) continue;
      nearest = icon;
      shortest = distance;
    }
    return nearest;
  }

  /** Null outlines nothing. */
  updateHighlight(screenPoint: PointData | null): void {
    const icon = screenPoint && this.findNearestBuilding(screenPoint);
    const previous = this.highlightedBuilding;
    if (icon === previous) return;
    // The icon may have been destroyed since it was outlined.
    if (previous && !previous.destroyed) previous.filters = null;
    if (icon) icon.filters = [this.outlineFilter];
    this.highlightedBuilding = icon;
  }
}
