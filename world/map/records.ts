// The records that the game loads.

import { calculateLetterSpacing, findBestTextRotationAndScale } from '@/client/map/labelGeometry';
import { provinceTypes } from '@/simulation/kinds';
import type { ProvinceCityLabel, WorldMapProvince } from '@/simulation/provinces/worldData';
import type { Atlas, Tract } from './Atlas';
import { colorOf } from './ids';
import type { Place } from './names';
import { centreOf } from './outlines';
import { unproject } from './projection';

/** Beyond the top and the bottom of the map; no province has this id. */
const NO_PROVINCE = 0;
/** The size of a name in the map's font at scale 1. */
const LETTER_WIDTH_PX = 28;
const LINE_HEIGHT_PX = 70;
const LARGEST_LABEL_SCALE = 1.1;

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
  const width = name.length * (LETTER_WIDTH_PX + calculateLetterSpacing(name.length));
  const fit = tract.region && findBestTextRotationAndScale(tract.rings[0]!, width, LINE_HEIGHT_PX, centreOf(tract));
  return {
    name,
    cityX: Math.round(position[0]),
    cityY: Math.round(position[1]),
    labelRotation: fit?.rotation ?? 0,
    labelScale: Number(Math.min(fit?.scale ?? 0, LARGEST_LABEL_SCALE).toFixed(3)),
  };
}
