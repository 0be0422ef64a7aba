// Every province as a small white picture, which the map shows in place of its polygons when zoomed out.

import type { WorldMap, WorldMapProvince } from '@/simulation/provinces/worldData';
import type { Files } from '../drawing/output';
import { picture } from '../drawing/picture';
import { type Frame, pack, type SheetData } from '../drawing/sheet';
import { each, edged, element, move, path, place } from '../drawing/svg';
import { isLand, outlineOf } from './world';

/** The map draws every frame at twice its size, whatever the page's own scale. */
const DRAWN_SCALE = 2;
const RIM_COLOUR = '#eeeeee';
/** Half of it lies outside the shape and closes the gaps between neighbours. */
const RIM_PIXELS = 1.3;

/** Water lies under the land and is all of one colour, so a coarse page serves it. */
const LAND_SCALE = 0.64;
const WATER_SCALE = 0.2;

function pageFiles(name: string, provinces: WorldMapProvince[], scale: number, linkedPages?: string[]): Files {
  const pixelsPerUnit = scale / DRAWN_SCALE;
  const lengthOf = (units: number) => Math.ceil(units * pixelsPerUnit + RIM_PIXELS / 2);
  const { size, placed } = pack(
    provinces.map((province) => ({ province, w: lengthOf(province.width), h: lengthOf(province.height) })),
    1,
  );

  const shapes = each(placed, ({ item: { province }, box }) =>
    place(box.x, box.y, pixelsPerUnit, move(-province.x, -province.y, path(outlineOf(province), '#fff'))),
  );
  const crisp = element(
    'g',
    { 'shape-rendering': 'crispEdges' },
    edged(RIM_COLOUR, RIM_PIXELS / pixelsPerUnit, shapes),
  );
  const page = picture(size.w, size.h, crisp);

  const frames: Record<string, Frame> = {};
  for (const { item, box } of placed) {
    const { w, h } = box;
    frames[`prov_${item.province.id}`] = {
      frame: box,
      trimmed: false,
      spriteSourceSize: { x: 0, y: 0, w, h },
      sourceSize: { w, h },
    };
  }
  const data: SheetData = { frames, meta: { image: `${name}.png`, size, scale, related_multi_packs: linkedPages } };
  return {
    [`sprites/${name}.png`]: async () => (await page.draw()).png({ colours: 4, effort: 1, dither: 0 }).toBuffer(),
    [`sprites/${name}.json`]: async () => JSON.stringify(data),
  };
}

export function provinceSheetFiles({ provinces }: WorldMap): Files {
  return {
    ...pageFiles('worldmap-0', provinces.filter(isLand), LAND_SCALE, ['worldmap-1.json']),
    ...pageFiles(
      'worldmap-1',
      provinces.filter((province) => !isLand(province)),
      WATER_SCALE,
    ),
  };
}
