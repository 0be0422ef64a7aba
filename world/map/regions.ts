// Paint every pixel with its region. Provinces are later cut inside regions, so none crosses a border
// of either year or a line along which an event hands land over.

import { required } from '../lists';
import { readCountries1936, readCountriesModern } from '../scenarios/countryTables';
import { type Division, type Polygon, readDivisions } from '../sources/shapes';
import { parsePlace, parsePlaces, readTable } from '../tables';
import { boxOf } from './geometry';
import { valueNoise } from './noise';
import { HEIGHT, type Point, project, WIDTH } from './projection';
import { createRaster, paint, type Raster, type Run, repaint, runsInside } from './raster';
import { type Claim, covers, type Parcel, parseTerritory, winningClaim } from './territory';

/** Land that shares its whole history. Countries go by their name keys. */
export interface Region {
  owner1936: string;
  /** False for colonies, mandates and conquests. */
  isHomeland1936: boolean;
  ownerModern: string;
  /** The areas of areas.tsv that it lies in. */
  areas: string[];
  /** The countries whose cities may name its provinces. */
  cityCodes: Set<string>;
}

export interface RegionMap {
  raster: Raster;
  /** By label; the labels of `WATERS` have none. */
  regions: Map<number, Region>;
  /** Places too small for the map's scale that were drawn larger, and that no cleaning may take away. */
  outposts: Point[];
}

export const WATERS = { sea: 0, lake: 1, suez: 2, panama: 3 };
const FIRST_LAND_LABEL = 4;

export function isLand(label: number): boolean {
  return label >= FIRST_LAND_LABEL;
}

export function isCanal(label: number): boolean {
  return label === WATERS.suez || label === WATERS.panama;
}

export function paintRegions(): RegionMap {
  const raster = createRaster();
  const divisions = readDivisions();
  const parcels = new Map<number, Parcel>();
  for (const [index, division] of divisions.entries()) {
    parcels.set(FIRST_LAND_LABEL + index, { division, zones: [] });
    for (const polygon of division.polygons) paint(raster, runsOfPolygon(polygon), FIRST_LAND_LABEL + index);
  }
  const outposts = paintOutposts(raster, divisions);
  splitByZones(raster, parcels);
  return { raster, regions: mergeIntoRegions(raster, parcels), outposts };
}

/** Nothing for the one Aleutian island that lies across the seam. */
export function runsOfPolygon(polygon: Polygon): Run[] {
  const rings = polygon.map((ring) => ring.map(project));
  const { left, right } = boxOf(rings.flat());
  return right - left > WIDTH / 2 ? [] : runsInside(rings);
}

function paintOutposts(raster: Raster, divisions: Division[]): Point[] {
  return readTable('outposts', ['name', 'territory', 'place', 'radius']).map(({ name, territory, place, radius }) => {
    const claims = parseTerritory(territory);
    const index = divisions.findIndex((division) => winningClaim(claims, { division, zones: [] }));
    if (index < 0) throw new Error(`Cannot find the territory of ${name}`);
    const centre = project(parsePlace(place));
    paint(raster, runsInside([islandRing(centre, Number(radius))]), FIRST_LAND_LABEL + index);
    return centre;
  });
}

/** An uneven ring that nowhere comes nearer to its centre than `radius`. */
function islandRing([x, y]: Point, radius: number): Point[] {
  const corners = 18;
  return Array.from({ length: corners }, (_, corner) => {
    const angle = (2 * Math.PI * corner) / corners;
    const [dx, dy] = [Math.cos(angle), Math.sin(angle)];
    const reach = radius * (1.3 + 0.3 * valueNoise(x + 1.3 * dx, y + 1.3 * dy));
    return [x + reach * dx, y + reach * dy];
  });
}

function splitByZones(raster: Raster, parcels: Map<number, Parcel>): void {
  for (const zone of readTable('zones', ['name', 'ring'])) {
    const insideLabels = new Map<number, number>();
    repaint(raster, runsInside([parsePlaces(zone.ring).map(project)]), (label) => {
      const parcel = parcels.get(label);
      if (!parcel) return label;
      const inside = insideLabels.get(label) ?? FIRST_LAND_LABEL + parcels.size;
      insideLabels.set(label, inside);
      if (!parcels.has(inside)) parcels.set(inside, { ...parcel, zones: [...parcel.zones, zone.name] });
      return inside;
    });
  }
}

function mergeIntoRegions(raster: Raster, parcels: Map<number, Parcel>): Map<number, Region> {
  const historyOf = readHistories([...parcels.values()]);
  const regions = new Map<number, Region>();
  const labelsByHistory = new Map<string, number>();
  const regionLabels = new Uint16Array(FIRST_LAND_LABEL + parcels.size);
  for (const [parcelLabel, parcel] of parcels) {
    const history = historyOf(parcel);
    const label = labelsByHistory.get(JSON.stringify(history)) ?? FIRST_LAND_LABEL + regions.size;
    const region = regions.get(label) ?? { ...history, cityCodes: new Set() };
    region.cityCodes.add(parcel.division.cityCode);
    labelsByHistory.set(JSON.stringify(history), label);
    regions.set(label, region);
    regionLabels[parcelLabel] = label;
  }
  for (let pixel = 0; pixel < WIDTH * HEIGHT; pixel++) raster[pixel] = regionLabels[raster[pixel]!]!;
  return regions;
}

function readHistories(parcels: Parcel[]): (parcel: Parcel) => Omit<Region, 'cityCodes'> {
  const claims1936 = readCountries1936().flatMap(({ key, homeland, possessions }) => [
    ...parseTerritory(homeland).map((claim) => ({ ...claim, key, isHomeland: true })),
    ...parseTerritory(possessions).map((claim) => ({ ...claim, key, isHomeland: false })),
  ]);
  const claimsModern = readCountriesModern().flatMap(({ key, territory }) =>
    parseTerritory(territory).map((claim) => ({ ...claim, key })),
  );
  const areaClaims = readTable('areas', ['name', 'territory']).flatMap(({ name, territory }) =>
    parseTerritory(territory).map((claim) => ({ ...claim, key: name })),
  );
  for (const claim of [...claims1936, ...claimsModern, ...areaClaims]) checkNames(claim, parcels);
  return (parcel) => {
    const claim1936 = required(winningClaim(claims1936, parcel), `who owned ${parcel.division.code} in 1936`);
    return {
      owner1936: claim1936.key,
      isHomeland1936: claim1936.isHomeland,
      ownerModern: required(winningClaim(claimsModern, parcel), `who owns ${parcel.division.code}`).key,
      areas: [...new Set(areaClaims.filter((claim) => covers(claim, parcel)).map((claim) => claim.key))],
    };
  };
}

/** A misspelt division would silently stay with the wrong owner. */
function checkNames({ code, names }: Claim, parcels: Parcel[]): void {
  const unknown = names.filter((name) => !parcels.some((parcel) => covers({ code, names: [name] }, parcel)));
  if (unknown.length > 0) throw new Error(`${code} has no division named ${unknown.join(' or ')}`);
}
