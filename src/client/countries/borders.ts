import type { Filter } from 'pixi.js';
import { GlowFilter } from 'pixi-filters/glow';
import type { ResolvedGraphicsLevel } from '@/app/device/graphicsLevel';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { type CountryContainer, countryZIndex } from './CountryContainer';
import type { CountryController } from './CountryController';
import { CountryOutlineFilter } from './CountryOutlineFilter';

const BORDER = { color: 0x181818, quality: 0.5 };
/** In screen pixels; the zoom is added to the base. The glow already darkens the edge, so its border is finer. */
const BORDER_WIDTH = { base: 1.5, baseWithGlow: 1, widest: 8 };
/** A dark shading along the inside of a country's edge. */
const GLOW = { color: 0x000000, distance: 20, innerStrength: 1, outerStrength: 0, quality: 0.05, alpha: 1 };

/** Borders and highlights. They are not lines but filters around all that a country's container draws. */
export class Borders {
  applyGraphicsLevel(this: CountryController, level: ResolvedGraphicsLevel): void {
    this.borderFilter = level === 'very_low' ? null : new CountryOutlineFilter(BORDER);
    this.borderFilterOwnCountryOnly = level === 'low';
    this.glowFilter = level === 'high' ? createGlow() : null;
    this.applyCountryContainerFilters();
  }

  applyCountryContainerFilters(this: CountryController): void {
    for (const container of this.COUNTRY_CONTAINERS.container.children) this.dressContainer(container);
  }

  /** Gives a container the filters and the place in the drawing order that its present role asks for. */
  dressContainer(this: CountryController, container: CountryContainer | null): void {
    if (!container) return;
    if (container === this.highlightedCountryContainer) {
      container.zIndex = countryZIndex.highlighted;
      container.filters = this.getFiltersWithHighlight(container);
    } else if (container === this.ownHighlightedCountryContainer) {
      container.zIndex = countryZIndex.ownHighlighted;
      container.filters = this.getFiltersWithOwnHighlight(container);
    } else {
      container.zIndex = this.getBaseZIndex(container);
      container.filters = this.getBaseFilters(container);
    }
    this.game.ground.invalidate();
  }

  getBaseZIndex(this: CountryController, container: CountryContainer): number {
    return container.id === this.game.ownCountryId ? countryZIndex.own : container.baseZIndex;
  }

  shouldUseBorderFilter(this: CountryController, container: CountryContainer): boolean {
    return this.borderFilter !== null && (!this.borderFilterOwnCountryOnly || container.id === this.game.ownCountryId);
  }

  getBaseFilters(this: CountryController, container: CountryContainer): Filter[] {
    return [this.glowFilter, borderOf(this, container)].filter((filter) => filter !== null);
  }

  getFiltersWithHighlight(this: CountryController, container: CountryContainer): Filter[] {
    return [...this.getBaseFilters(container), this.highlightFilter];
  }

  getFiltersWithOwnHighlight(this: CountryController, container: CountryContainer): Filter[] {
    return [borderOf(this, container), this.ownHighlightFilter].filter((filter) => filter !== null);
  }

  updateBorderFilter(this: CountryController): void {
    if (!this.borderFilter) return;
    const base = (this.glowFilter ? BORDER_WIDTH.baseWithGlow : BORDER_WIDTH.base) * gameConfig.resolution;
    this.borderFilter.thickness = Math.min(base + this.game.camera.currentGameZoomScale, BORDER_WIDTH.widest);
  }

  /** Outlines the country that the pointer is on, in yellow. */
  highlightCountry(this: CountryController, country: Country | null | undefined): void {
    moveHighlight(this, 'highlightedCountryContainer', country?.id ?? null);
  }

  unhighlightCountry(this: CountryController): void {
    this.highlightCountry(null);
  }

  /** Outlines the country that the player has taken while others are still choosing, in white. */
  highlightOwnCountry(this: CountryController, countryId: number | null): void {
    moveHighlight(this, 'ownHighlightedCountryContainer', countryId);
  }

  unhighlightOwnCountry(this: CountryController): void {
    this.highlightOwnCountry(null);
  }
}

function borderOf(controller: CountryController, container: CountryContainer): Filter | null {
  return controller.shouldUseBorderFilter(container) ? controller.borderFilter : null;
}

function createGlow(): Filter {
  return Object.assign(new GlowFilter(GLOW), { resolution: 'inherit', antialias: 'inherit' });
}

function moveHighlight(
  controller: CountryController,
  highlight: 'highlightedCountryContainer' | 'ownHighlightedCountryContainer',
  countryId: number | null,
): void {
  const previous = controller[highlight];
  const next = countryId === null ? null : controller.getCountryContainer(countryId);
  if (next === previous) return;
  controller[highlight] = next;
  controller.dressContainer(previous);
  controller.dressContainer(next);
}
