// The records that the game loads.

import { roundOutline } from '@/client/map/roundCorners';
import { provinceTypes } from '@/simulation/kinds';
import type { ProvinceCityLabel, WorldMapProvince } from '@/simulation/provinces/worldData';
import type { Atlas, Tract } from './Atlas';
import { fitName } from './fitName';
import { colorOf } from './ids';
import type { Place } from './names';
import { centreOf } from './outlines';
import { unproject } from './projection';

/** Beyond the top and the bottom of the map; no province has this id. */
const NO_PROVINCE = 0;

export function provinceRecord(atlas: Atlas, tract: Tract, idOf: (tract: Tract) => number): WorldMapProvince {
  const { left, top, right, bottom } = tract.box;
  const [longitude, latitude] = unproject(centreOf(tract));
  return {
    id: idOf(tract),
    x: left,
    y: top,
    width: right - left,
    height: bottom - top,
    latitude: Number(latitude.toFixed(3)),
    longitude: Number(longitude.toFixed(3)),
    color: colorOf(idOf(tract)),
    contourPolygons: tract.rings,
    provinceType: tract.region ? provinceTypes.LAND : provinceTypes.WATER,
    isBorderingEndOfMap: tract.touchesMapEdge,
    borderPolylines: tract.borders.map(({ neighbour, points }) => {
      const id = neighbour === undefined ? NO_PROVINCE : idOf(atlas.tractOf(neighbour));
      return { neighbor_color: colorOf(id), points, neighbor_province_id: id };
    }),
    connectingProvinceIds: atlas.neighboursOf(tract).map(idOf),
    ...tract.centre,
  };
}

/** Water has a name for its tooltip, but no label. */
export function labelRecord(tract: Tract, { name, position }: Place): ProvinceCityLabel {
  const [outline] = roundOutline(tract.rings, tract.borders);
  const fit = tract.region && fitName(name, outline!, centreOf(tract));
  return {
    name,
    cityX: Math.round(position[0]),
    cityY: Math.round(position[1]),
    labelRotation: fit?.rotation ?? 0,
    labelScale: Number((fit?.scale ?? 0).toFixed(3)),
  };
}
