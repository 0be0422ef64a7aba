import { groupBy } from '@/simulation/foundations/collections';
import { required } from '../lists';
import type { Cells } from './cut';
import type { Outline } from './outlines';
import { type LonLat, type Point, project } from './projection';
import { findPieces, labelAt, nearestPixel, samplePoints } from './raster';
import { isLand, type Region } from './regions';

/** A province in the making. */
export interface Tract extends Outline {
  regionLabel: number;
  /** None on water. */
  region?: Region;
  /** An even scattering of its pixels. */
  samples: Point[];
}

export interface LandTract extends Tract {
  region: Region;
}

/** A coastal town can lie this far out in the simplified sea. */
const SHORE_REACH_PX = 7;
const SAMPLE_STEP_PX = 4;

/** The finished shapes, for looking up what lies where. */
export class Atlas {
  /** Land first: rings have no holes, and a click takes the first province that contains it. */
  readonly tracts: Tract[];
  readonly land: LandTract[];
  private readonly byCell: Map<number, Tract>;

  constructor(
    private readonly cells: Cells,
    outlines: Outline[],
    regions: Map<number, Region>,
  ) {
    const pieces = groupBy(findPieces(cells.raster), (piece) => piece.label);
    const tracts = outlines.map((outline): Tract => {
      const regionLabel = cells.regionOf(outline.cell);
      const runs = isLand(regionLabel) ? (pieces.get(outline.cell) ?? []).flatMap((piece) => piece.runs) : [];
      return { ...outline, regionLabel, region: regions.get(regionLabel), samples: samplePoints(runs, SAMPLE_STEP_PX) };
    });
    this.land = tracts.filter(isLandTract);
    this.tracts = [...this.land, ...tracts.filter((tract) => !tract.region)];
    this.byCell = new Map(tracts.map((tract) => [tract.cell, tract]));
  }

  tractOf(cell: number): Tract {
    return required(this.byCell.get(cell), `cell ${cell}`);
  }

  neighboursOf({ borders }: Tract): Tract[] {
    const cells = new Set(borders.flatMap(({ neighbour }) => neighbour ?? []));
    return [...cells].map((cell) => this.tractOf(cell));
  }

  landNear(point: Point): LandTract | undefined {
    const { cells } = this;
    const pixel = nearestPixel(cells.raster, point, SHORE_REACH_PX, (cell) => isLand(cells.regionOf(cell)));
    const tract = pixel && this.tractOf(labelAt(cells.raster, pixel));
    return tract && isLandTract(tract) ? tract : undefined;
  }

  landAt(place: LonLat): LandTract {
    return required(this.landNear(project(place)), `land at ${place.join(' ')}`);
  }
}

function isLandTract(tract: Tract): tract is LandTract {
  return tract.region !== undefined;
}
