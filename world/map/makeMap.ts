import type { WorldData } from '@/simulation/provinces/worldData';
import { required } from '../lists';
import { readCities } from '../sources/cities';
import { Atlas, type Tract } from './Atlas';
import { cleanCoasts } from './coasts';
import { cutCells } from './cut';
import { assignIds } from './ids';
import { checkTownNames, groupCities, nameLand, nameWaters } from './names';
import { centreOf } from './outlines';
import { HEIGHT, type Point, WIDTH } from './projection';
import { labelRecord, provinceRecord } from './records';
import { paintRegions, type Region } from './regions';
import { drawSoundOutlines } from './repair';
import { findLakes, findMountains, findStraits, findWastes } from './terrain';

/** A province that a country can own, as the scenarios see it. */
export interface Territory extends Omit<Region, 'cityCodes'> {
  id: number;
  name?: string;
  centre: Point;
  neighbourIds: number[];
}

export function makeMap(): { data: Required<WorldData>; territories: Territory[] } {
  const cities = readCities();
  checkTownNames(cities);
  const regionMap = paintRegions();
  cleanCoasts(regionMap);
  const cells = cutCells(regionMap.raster, cities);
  const atlas = new Atlas(cells, drawSoundOutlines(cells), regionMap.regions);

  const citiesOf = groupCities(atlas, cities);
  const wastes = findWastes(atlas, citiesOf);
  const passable = atlas.land.filter((tract) => !wastes.has(tract));
  const places = new Map([...nameLand(atlas, passable, citiesOf), ...nameWaters(atlas)]);
  const ids = assignIds(atlas, places);
  const idOf = (tract: Tract) => required(ids.get(tract), 'a province id');

  const provinces = atlas.tracts.map((tract) => provinceRecord(atlas, tract, idOf));
  const labels = [...places, ...wastes].map(([tract, place]) => [idOf(tract), labelRecord(tract, place)]);
  return {
    data: {
      world: { mapWidth: WIDTH, mapHeight: HEIGHT, provinces },
      provinceCityLabels: Object.fromEntries(labels),
      world_water_links: findStraits(atlas).map(([near, far]) => [idOf(near), idOf(far)]),
      world_mountains: findMountains(atlas).map(idOf),
      world_impassable_terrain: [...wastes.keys(), ...findLakes(atlas)].map(idOf),
    },
    territories: passable.map((tract) => ({
      ...tract.region,
      id: idOf(tract),
      name: places.get(tract)?.name,
      centre: centreOf(tract),
      neighbourIds: atlas.neighboursOf(tract).map(idOf),
    })),
  };
}
