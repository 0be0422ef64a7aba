// The form of the built-in map. The page fetches it, the tools read it from disk; every participant has the same.
import type { Point } from '../maths/geometry';

/** [x, y] in map pixels; x grows eastwards and y southwards. */
export type MapPoint = [x: number, y: number];
export type Rgb = [red: number, green: number, blue: number];

/** One stretch of border with one neighbour. */
export interface BorderPolyline {
  neighbor_color: Rgb;
  points: MapPoint[];
  /** Null, or the id of no loaded province, along the edge of the map. */
  neighbor_province_id: number | null;
}

export interface WorldMapProvince {
  /** red + 256 x green + 65536 x blue of `color`. */
  id: number;
  /** The bounding box. */
  x: number;
  y: number;
  width: number;
  height: number;
  latitude: number;
  longitude: number;
  color: Rgb;
  /** Open rings; the first is the outline that carries the centre and the label. */
  contourPolygons: MapPoint[][];
  provinceType: number;
  isBorderingEndOfMap: boolean;
  borderPolylines: BorderPolyline[];
  connectingProvinceIds: number[];
  /** These three are computed at load when absent. */
  centerPos?: Point;
  approxRadius?: number;
  labelPos?: MapPoint;
}

export interface WorldMap {
  mapWidth: number;
  mapHeight: number;
  /** In the order in which the provinces are processed. */
  provinces: WorldMapProvince[];
}

export interface ProvinceCityLabel {
  name: string;
  cityX: number;
  cityY: number;
  /** In radians. */
  labelRotation: number;
  /** 0 for a name that is not drawn. */
  labelScale: number;
}

export interface WorldData {
  world: WorldMap;
  /** Pairs of land provinces that a strait joins. */
  world_water_links: [number, number][];
  world_mountains: number[];
  world_impassable_terrain: number[];
  /** By province id. A province without a label is named by its id. */
  provinceCityLabels?: Record<string, ProvinceCityLabel>;
}
