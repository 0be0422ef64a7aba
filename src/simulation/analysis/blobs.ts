import type { BuildingType } from '../config/buildableItems';
import type { Country } from '../countries/Country';
import { findConnectedGroups } from '../movement/terrain';
import type { Province } from '../provinces/Province';

/** Connected provinces of one owner, in the order of the breadth-first search that found them. */
export type Blob = Set<Province>;

/** The shape of a country: all that the analysis knows of it that changes only when borders do. */
export interface BlobData {
  blobs: Blob[];
  /** Only of blobs that touch another country. */
  blobNeighbours: Map<Blob, Set<Country>>;
  blobCoasts: Map<Blob, Set<Province>>;
  /** Those that touch anything foreign, the sea included; all of them when none does. */
  borderProvinces: Province[];
}

/** A mod's building weighs nothing. */
const STRATEGIC_WEIGHTS = new Map(
  Object.entries({
    developmentFactory: 1,
    goodsFactory: 1,
    city: 1,
    suppliesFactory: 1,
    researchLab: 0.7,
    airport: 0.5,
    port: 0.5,
    constructionFactory: 0,
    supplyHub: 0,
    fort: 0,
    nuclearPlant: 0,
  } satisfies Record<BuildingType | 'developmentFactory', number>),
);

export function getProvinceStrategicValue(province: Province): number {
  if (province._aiStrategicValueDirty) {
    province._aiStrategicValue = Object.entries(province.buildings).reduce(
      (value, [type, level]) => value + level * (STRATEGIC_WEIGHTS.get(type) ?? 0),
      1,
    );
    province._aiStrategicValueDirty = false;
  }
  return province._aiStrategicValue;
}

export function findCountryBlobs(country: Country): Blob[] {
  return findConnectedGroups(country.provinceSet, (province) => province.ownerCountry === country);
}

/** In the order in which the walk over the provinces meets them. */
export function findNeighbourCountries(
  country: Country,
  provinces: Iterable<Province> = country.provinceSet,
): Set<Country> {
  const neighbours = new Set<Country>();
  for (const province of provinces) {
    for (const { ownerCountry } of province.connectingProvinces) {
      if (ownerCountry && ownerCountry !== country) neighbours.add(ownerCountry);
    }
  }
  return neighbours;
}

export function computeBlobData(country: Country, blobs: Blob[]): BlobData {
  const blobNeighbours = new Map<Blob, Set<Country>>();
  const border = new Set<Province>();
  for (const blob of blobs) {
    const neighbours = new Set<Country>();
    for (const province of blob) {
      for (const { ownerCountry } of province.connectingProvinces) {
        if (ownerCountry === country) continue;
        border.add(province);
        if (ownerCountry) neighbours.add(ownerCountry);
      }
    }
    if (neighbours.size > 0) blobNeighbours.set(blob, neighbours);
  }
  const blobCoasts = new Map(blobs.map((blob) => [blob, new Set([...blob].filter((each) => each.isCoastalProvince))]));
  return { blobs, blobNeighbours, blobCoasts, borderProvinces: [...(border.size > 0 ? border : country.provinceSet)] };
}
