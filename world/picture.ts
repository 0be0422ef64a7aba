/*
 * Builds an SVG of the map as text and has sharp turn it into an image file. Fills come first,
 * then borders, straits and names, each layer covering the ones before. Coordinates stay in map
 * units throughout, and the view box scales them to the picture. Line widths and letters are
 * therefore divided by the zoom, to keep their size in pixels.
 */
import sharp from 'sharp';
import { provinceTypes } from '@/simulation/kinds';
import type { WorldMapProvince } from '@/simulation/provinces/worldData';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import { readWorldFile } from './files';
import type { Point } from './map/projection';

export type View = [x: number, y: number, width: number, height: number];

const PICTURE_WIDTH_PX = 2400;
/**
 * Names appear while the view is at most 4000 map units wide, as 2400 / 4000 is 0.6.
 */
const NAMES_FROM_ZOOM = 0.6;
const COLOURS = { sea: '#31526e', lake: '#47708f', waste: '#b3ab98', seaBorder: '#4a6c88', strait: '#d22' };

/** Draws the committed map with the owners of a scenario, for judging it by eye. */
export async function drawPicture(file: string, scenario: MapConfiguration, view: View): Promise<void> {
  // Picture pixels per map unit: a view 1200 wide gives 2, and if it is 700 high the picture is
  // 1400 high.
  const zoom = PICTURE_WIDTH_PX / view[2];
  const { provinces } = readWorldFile('world');
  const layers = [drawFills(provinces, scenario), drawBorders(provinces, scenario, zoom), drawStraits(provinces, zoom)];
  if (zoom >= NAMES_FROM_ZOOM) layers.push(drawNames(provinces, zoom));
  const size = `width="${PICTURE_WIDTH_PX}" height="${Math.round(view[3] * zoom)}" viewBox="${view.join(' ')}"`;
  await sharp(Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${layers.join('')}</svg>`)).toFile(file);
}

function ownersOf({ countries }: MapConfiguration) {
  // An id listed by two countries goes to the later one.
  return new Map(countries.flatMap((country) => (country.provincesIdList ?? []).map((id) => [id, country] as const)));
}

function drawFills(provinces: WorldMapProvince[], scenario: MapConfiguration): string {
  const owners = ownersOf(scenario);
  const mountains = new Set(readWorldFile('world_mountains'));
  const impassable = new Set(readWorldFile('world_impassable_terrain'));
  // SVG paints later shapes over earlier ones, so reversing puts the first provinces on top.
  const fills = provinces.toReversed().map(({ id, provinceType, contourPolygons }) => {
    const shape = contourPolygons.map((ring) => `${pathOf(ring)}Z`).join('');
    // Water that is listed as impassable is coloured as a lake.
    const water = impassable.has(id) ? COLOURS.lake : COLOURS.sea;
    const colour = provinceType === provinceTypes.WATER ? water : (owners.get(id)?.landColor ?? COLOURS.waste);
    // A path without a fill is black, so this darkens the owner's colour by a fifth.
    const shade = mountains.has(id) ? `<path d="${shape}" opacity="0.2"/>` : '';
    return `<path d="${shape}" fill="${colour}"/>${shade}`;
  });
  return fills.join('');
}

function drawBorders(provinces: WorldMapProvince[], scenario: MapConfiguration, zoom: number): string {
  const owners = ownersOf(scenario);
  const paths = { sea: '', inner: '', outer: '' };
  for (const { id, provinceType, borderPolylines } of provinces) {
    for (const { neighbor_province_id: neighbour, points } of borderPolylines) {
      // Two lands without an owner compare as undefined with undefined, so the border between them
      // is an inner one. An owned coast is an outer one, as the sea has no owner.
      const isInner = owners.get(id) === owners.get(neighbour ?? 0);
      paths[provinceType === provinceTypes.WATER ? 'sea' : isInner ? 'inner' : 'outer'] += pathOf(points);
    }
  }
  // At zoom 2 a sea border is half a unit wide, which makes one pixel. The cap of 1.6 units holds
  // below a zoom of about 0.69, so that outer borders do not swamp small provinces in a wide view.
  return (
    stroke(paths.sea, COLOURS.seaBorder, 1 / zoom) +
    stroke(paths.inner, '#0005', 0.8 / zoom) +
    stroke(paths.outer, '#1b1f24', Math.min(1.6, 1.1 / zoom))
  );
}

function drawStraits(provinces: WorldMapProvince[], zoom: number): string {
  const centres = new Map(provinces.map(({ id, centerPos }) => [id, `${centerPos?.x},${centerPos?.y}`]));
  // Points that follow a move command are joined by lines, so each link needs no other command.
  const links = readWorldFile('world_water_links').map(([from, to]) => `M${centres.get(from)} ${centres.get(to)}`);
  return stroke(links.join(''), COLOURS.strait, 2 / zoom);
}

function drawNames(provinces: WorldMapProvince[], zoom: number): string {
  const labels = readWorldFile('provinceCityLabels');
  // A province without a label gets an empty text, not an error.
  const names = provinces
    .filter((province) => province.provinceType === provinceTypes.LAND)
    .map(({ id, centerPos }) => `<text x="${centerPos?.x}" y="${centerPos?.y}">${labels[id]?.name ?? ''}</text>`);
  return `<g font-family="sans-serif" font-size="${13 / zoom}" text-anchor="middle">${names.join('')}</g>`;
}

function stroke(path: string, colour: string, width: number): string {
  return `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linejoin="round"/>`;
}

/**
 * A point turns into text as "x,y", so [[1, 2], [3, 4]] gives "M1,2 3,4". The path stays open, and
 * `drawFills` closes its rings itself.
 */
function pathOf(points: Point[]): string {
  return `M${points.join(' ')}`;
}
