// Pictures that are made from the world map.

import { createRandom } from '@/simulation/maths/random';
import type { WorldMap, WorldMapProvince } from '@/simulation/provinces/worldData';
import { blur, grain, raised } from '../drawing/filters';
import { lettering } from '../drawing/lettering';
import { type Picture, picture } from '../drawing/picture';
import {
  band,
  circle,
  downward,
  each,
  edged,
  fade,
  line,
  move,
  outward,
  path,
  place,
  rect,
  ring,
  type Svg,
  star,
  times,
  turn,
  within,
} from '../drawing/svg';
import { borderOf, coastline, isLand, landOutline, outlineOf, type Realm } from './world';

/**
 * Pixels per map unit: four units of the map become one pixel.
 */
const SHADOW_SCALE = 1 / 4;
/** A blur takes what lies outside its picture for empty: this much more is drawn on either side, and cut off. */
const SHADOW_MARGIN = 100;
/**
 * Size in pixels of the two scenario pictures. landIn divides it by a view's scale to learn how
 * much of the map they show.
 */
const CARD = { width: 1280, height: 480 };

/**
 * What lies on the sea: a blue haze, shallows and a close shade along every coast, and the faint borders of the sea
 * provinces. All of it is thin, so that the fog shows through. The copies make the left and right edge join.
 */
export function coastShadow(world: WorldMap): Picture {
  // These sizes go to sharp's extract below, which takes whole pixels, so the map's width and
  // height must be divisible by four.
  const [width, height] = [world.mapWidth * SHADOW_SCALE, world.mapHeight * SHADOW_SCALE];
  const outline = landOutline(world);
  // The rim is given in map units and shrinks with the map: 70 units become 17.5 pixels. The
  // copies stand one map width to the left and right, so that a blur near one edge picks up the
  // land beyond the other.
  const land = (colour: string, rim: number) =>
    each([-width, 0, width], (x) => place(x, 0, SHADOW_SCALE, edged(colour, rim, path(outline, colour))));
  const seaBorders = world.provinces.filter((province) => !isLand(province)).map(outlineOf);
  const wide = picture(
    width + 2 * SHADOW_MARGIN,
    height,
    move(
      SHADOW_MARGIN,
      0,
      fade(0.17, rect(0, 0, width, height, '#2f6f9f')),
      fade(0.055, place(0, 0, SHADOW_SCALE, line(seaBorders.join(''), 4, '#bfe0f0'))),
      fade(0.26, blur(18, land('#4a9cbd', 70))),
      fade(0.45, blur(2, land('#04101a', 6))),
    ),
  );
  // Everything was moved right by the margin, so cutting from there puts the map's left edge back
  // at 0. There is no margin above and below, where the map does not join.
  const draw = async () => (await wide.draw()).extract({ left: SHADOW_MARGIN, top: 0, width, height });
  return { width, height, draw };
}

/**
 * The rectangle is larger than the picture, so the gradient spreads past its edges and does not
 * close in too early. For 2560 x 1440 it runs from -384 to 2944 across and from -360 to 1800 down.
 */
const vignette = (width: number, height: number, strength: number) =>
  rect(-width * 0.15, -height * 0.25, width * 1.3, height * 1.5, outward([0.3, '#000', 0], [1, '#000', strength]));

/** The world engraved in a plate of dark steel. */
export function steelPlate(world: WorldMap): Picture {
  const [width, height] = [2560, 1440];
  // Scales the map until its width fills the plate, and sets it 170 pixels down. dy shifts a
  // single layer: the pale coast lies 1.8 pixels lower than the dark one drawn over it, and the
  // sliver that still shows looks like light on the lip of a groove.
  const onPlate = (dy: number, ...body: Svg[]) => place(0, 170 + dy, width / world.mapWidth, ...body);
  const coast = coastline(world);
  // Lines stand 160 pixels apart. The 15 steps give uprights from 160 to 2400; the level lines
  // start at 80, and those from the tenth on (1520) fall below the plate.
  const graticule = times(15, (i) => band(`M${(i + 1) * 160} 0V${height}M0 ${i * 160 + 80}H${width}`, 1.5, '#000'));
  return picture(
    width,
    height,
    rect(0, 0, width, height, downward([0, '#364048'], [1, '#232a30'])),
    fade(0.22, graticule),
    onPlate(0, path(landOutline(world), '#48535c'), fade(0.14, line(landOutline(world), 5, '#000'))),
    onPlate(1.8, fade(0.28, line(coast, 12, '#d9c48f'))),
    onPlate(0, line(coast, 12, '#101417')),
    grain(width, height, { colour: '#9aa7b0', frequency: '0.002 0.5', opacity: 0.07 }),
    grain(width, height, { colour: '#000', frequency: 0.0025, opacity: 0.22, seed: 5 }),
    vignette(width, height, 0.85),
  );
}

/**
 * A window on the world map: left and top are in map units, scale is in pixels per unit.
 */
interface View {
  left: number;
  top: number;
  scale: number;
}

/**
 * The shift lies inside the scaling, so left and top are taken off in map units before anything is
 * scaled.
 */
const seenThrough = ({ left, top, scale }: View, ...body: Svg[]) => place(0, 0, scale, move(-left, -top, ...body));

/**
 * Keeps the land whose bounding box overlaps the card. At left 6750 and scale 0.56 the card spans
 * 1280 / 0.56, about 2286 units, so the right limit is near 9036. A box that just touches the
 * limit is left out.
 */
function landIn(world: WorldMap, { left, top, scale }: View): WorldMapProvince[] {
  const [right, bottom] = [left + CARD.width / scale, top + CARD.height / scale];
  return world.provinces.filter(
    (p) => isLand(p) && p.x < right && p.x + p.width > left && p.y < bottom && p.y + p.height > top,
  );
}

/** A country as old atlases print it: a thin wash, and a stronger ribbon along its frontier. */
function washed({ landColor, provincesIdList }: Realm, land: WorldMapProvince[]): Svg {
  // Only provinces within the view are looked at, so a country elsewhere on the globe ends up
  // empty and adds nothing to the picture.
  const provinces = land.filter(({ id }) => provincesIdList.includes(id));
  if (provinces.length === 0) return '';
  // Where a country continues beyond the view, the cut counts as frontier too, but it lies off the
  // card. The ribbon is 16 units wide and clipped to the country's own area, so its inner half
  // remains and neighbours' colours do not mix.
  const [area, frontier] = [provinces.map(outlineOf).join(''), borderOf(provinces)];
  return (
    fade(0.36, path(area, landColor)) +
    within(path(area), fade(0.55, line(frontier, 16, landColor))) +
    line(frontier, 2, '#4a3b22')
  );
}

/**
 * The arrow is drawn from its tail at the origin towards the right, then turned about that tail
 * and moved to x, y. The head adds 32 to the length: 90 puts the tip 122 pixels away.
 */
const thrust = (x: number, y: number, degrees: number, length: number, colour: string) =>
  move(
    x,
    y,
    turn(
      degrees,
      fade(
        0.82,
        path(
          `M0-13Q${length / 2} -26 ${length} -7V-19L${length + 32} 6 ${length - 6} 19 ${length - 3} 8Q${length / 2} -6 0 13z`,
          colour,
        ),
      ),
    ),
  );
/**
 * The tilt follows from x, so it looks random but is the same in every run. For x = 610, 4270 % 30
 * is 10, which gives -5 degrees; whole positive x stay between -15 and 14.
 */
const counter = (x: number, y: number, colour: string) =>
  move(
    x,
    y,
    turn(
      ((x * 7) % 30) - 15,
      raised(5, rect(-15, -10, 30, 20, colour, 2)),
      line('M-10-6H10V6H-10L10-6M-10-6 10 6', 1.3, '#f1e7c8'),
    ),
  );

/** A staff map of Europe under a lamp. */
export function mapTable(world: WorldMap, realms: Realm[]): Picture {
  const view = { left: 6750, top: 1270, scale: 0.56 };
  const { width, height } = CARD;
  const [red, blue] = ['#a5301f', '#2c4f7c'];
  const land = landIn(world, view);
  const provinces = path(land.map(outlineOf).join(''), '#e8d9ae');
  const coast = coastline(world);
  // Later layers cover earlier ones: the land hides the inner half of the pale coastal band, and
  // the thin coast line goes over the washes. Arrows and counters are placed in card pixels, not
  // map units, so after a change of the view they must be moved by hand.
  return picture(
    width,
    height,
    rect(0, 0, width, height, '#93a89c'),
    seenThrough(
      view,
      fade(0.25, line(coast, 26, '#dfe3c4')),
      edged('#bba673', 1.2, provinces),
      each(realms, (realm) => washed(realm, land)),
      line(coast, 2.6, '#4a3b22'),
    ),
    fade(
      0.2,
      times(11, (i) => band(`M${i * 120 + 40} 0V${height}M0 ${i * 120}H${width}`, 1, '#33260f')),
    ),
    move(
      150,
      220,
      fade(
        0.65,
        ring(0, 0, 44, 1.5, '#33260f'),
        star(0, 0, 40, '#6b5630', 8, 0.25),
        star(0, 0, 64, '#33260f', 4, 0.16),
        move(0, -80, lettering('N', 'antique', 26, '#33260f')),
      ),
    ),
    thrust(570, 160, 158, 90, red),
    thrust(670, 130, 4, 130, red),
    thrust(700, 215, 30, 110, red),
    thrust(1050, 95, 170, 100, blue),
    thrust(370, 285, -30, 60, blue),
    each(
      [
        [610, 135],
        [640, 182],
        [585, 200],
        [660, 320],
      ] as const,
      ([x, y]) => counter(x, y, red),
    ),
    each(
      [
        [415, 200],
        [345, 115],
        [895, 170],
        [1080, 135],
        [480, 275],
      ] as const,
      ([x, y]) => counter(x, y, blue),
    ),
    move(1010, 410, turn(-18, raised(8, rect(0, -6, 250, 12, red), path('M0-6-30 0 0 6z', '#dcb984')))),
    grain(width, height, { colour: '#7a5a28', frequency: 0.012, opacity: 0.2 }),
    rect(0, -300, width, height + 500, outward([0, '#ffd98a', 0.22], [1, '#ffd98a', 0])),
    vignette(width, height, 0.8),
  );
}

/** Provinces are small where many people live, so an equal number of lights in each traces the settled land. */
function cityLights(province: WorldMapProvince): Svg {
  // The seed is the province's id, so its lights stay put from run to run. Another draw inserted
  // between the existing ones would change those that follow.
  const random = createRandom(String(province.id));
  const { centerPos, approxRadius = 0 } = province;
  if (!centerPos) return '';
  // The difference of two random numbers gathers around zero, so lights crowd at the centre and
  // thin out towards 1.3 radii.
  const scatter = () => (random.quick() - random.quick()) * approxRadius * 1.3;
  // The same 22 lights are spread thinner in a large province, so they are dimmed: a radius up to
  // 22 keeps full strength, 44 gets half. A missing radius divides by zero, and the minimum turns
  // that infinity into 1.
  const brightness = Math.min(1, 22 / approxRadius);
  const towns = times(22, () =>
    circle(centerPos.x + scatter(), centerPos.y + scatter(), 0.5 + random.quick() ** 3 * 1.8, '#ffcf7a'),
  );
  // The fourth power keeps most centres small: a draw of 0.5 gives a radius of 1.9, and only draws
  // near 1 approach 7.5.
  return fade(brightness, towns, circle(centerPos.x, centerPos.y, 1.5 + random.quick() ** 4 * 6, '#fff1cc'));
}

/** Europe and the Near East from orbit, at night. */
export function continentAtNight(world: WorldMap): Picture {
  const view = { left: 6600, top: 1250, scale: 0.44 };
  const land = landIn(world, view);
  const lights = seenThrough(view, each(land, cityLights));
  const coast = coastline(world);
  // The same lights are laid down as a wide glow, a narrow glow and sharp points; passing them
  // twice to the wide blur strengthens it. The blurs stand outside seenThrough, so their radii are
  // not scaled with the map.
  return picture(
    CARD.width,
    CARD.height,
    rect(0, 0, CARD.width, CARD.height, '#06101f'),
    blur(6, seenThrough(view, line(coast, 12, '#1f5285'))),
    seenThrough(
      view,
      edged('#1b2a3d', 1.5, path(land.map(outlineOf).join(''), '#142133')),
      line(coast, 1.8, '#47729c'),
    ),
    blur(7, lights, lights),
    blur(1.5, lights),
    lights,
    vignette(CARD.width, CARD.height, 0.7),
  );
}
