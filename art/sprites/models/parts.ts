// Models are seen from straight above with their front to the right, and are built up from parts, lowest first.
// Many countries share each model, so none bears a national marking.

import { INK, outlined, raised, stained } from '../../drawing/filters';
import { centred, type Picture } from '../../drawing/picture';
import {
  circle,
  downward,
  each,
  edged,
  fade,
  line,
  type Point,
  paint,
  rect,
  ring,
  type Svg,
  times,
} from '../../drawing/svg';

export const GUNMETAL = '#3d4144';
const RUBBER = '#232425';
export const TIMBER = '#8a6238';
export const GLASS = downward([0, '#d9eef7'], [0.45, '#6d9db8'], [1, '#2a4658']);

/** Laid over a shape, makes it look round about the level axis. */
export const ROUNDNESS = downward(
  [0, '#000', 0.35],
  [0.3, '#fff', 0.3],
  [0.5, '#fff', 0.05],
  [0.55, '#000', 0],
  [1, '#000', 0.5],
);

/** A solid part that stands `height` above what is under it. */
export const part = (colour: string, height: number, ...shape: Svg[]) =>
  raised(height, edged('#0007', 1.2, paint(colour, ...shape)));

/** A level cylinder about the axis y = 0: a barrel, a boom, a cowling. */
export const tube = (from: number, to: number, diameter: number, colour: string, rounding = 2) =>
  part(
    colour,
    3,
    each([colour, ROUNDNESS], (fill) => rect(from, -diameter / 2, to - from, diameter, fill, rounding)),
  );

export const seams = (d: string, width = 1.6) => fade(0.42, line(d, width, INK));
export const hatch = (x: number, y: number, radius: number, colour: string) =>
  part(colour, 3, circle(x, y, radius)) + fade(0.4, ring(x, y, radius * 0.62, 1.5, INK));
export const rivets = (...points: Point[]) =>
  fade(
    0.5,
    each(points, ([x, y]) => circle(x, y, 1.8, INK)),
  );

export const grille = (x: number, y: number, width: number, height: number, slats: number) =>
  fade(
    0.6,
    times(slats, (i) => rect(x + (i * width) / slats, y, (width / slats) * 0.55, height, INK)),
  );

export const tyre = (x: number, y: number, length: number, width: number) =>
  part(RUBBER, 3, rect(x - length / 2, y - width / 2, length, width, undefined, width / 3)) +
  times(Math.floor(length / 9), (i) => rect(x - length / 2 + 5 + i * 9, y - width / 2 + 3, 3, width - 6, '#3d3f40'));

/** Hard-edged patches of a second paint. */
export const camouflaged = (colour: string, seed: number, ...body: Svg[]) =>
  stained({ colour, seed, frequency: 0.016, opacity: 0.92, contrast: 60 }, ...body);

/** Weathers the parts and outlines the whole, so that it stands out on any country's colour. */
export function model(width: number, height: number, ...parts: Svg[]): Picture {
  return centred(
    width,
    height,
    outlined(2.2, stained({ colour: '#2a2114', frequency: '0.02 0.05', opacity: 0.13 }, ...parts)),
  );
}
