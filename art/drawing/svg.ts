/** A small vocabulary for writing SVG. A shape without a colour takes that of the `paint` around it. */

import { createHash } from 'node:crypto';

export type Svg = string;
export type Point = readonly [x: number, y: number];
type Attributes = Record<string, string | number | undefined>;

export function element(tag: string, attributes: Attributes, ...children: Svg[]): Svg {
  const given = Object.entries(attributes).filter(([, value]) => value !== undefined);
  return `<${tag}${given.map(([name, value]) => ` ${name}="${value}"`).join('')}>${children.join('')}</${tag}>`;
}

const definitions = new Map<string, Svg>();

/** Keeps a gradient, mask or filter for the documents that refer to it, and returns the reference. */
export function define(tag: string, attributes: Attributes, ...children: Svg[]): string {
  // Named after what it is, so that a document changes only with its own parts.
  const id = `def${createHash('sha1')
    .update(element(tag, attributes, ...children))
    .digest('hex')}`;
  definitions.set(id, element(tag, { id, ...attributes }, ...children));
  return `url(#${id})`;
}

function definitionsUsedBy(svg: Svg, found = new Set<Svg>()): Set<Svg> {
  for (const [, id = ''] of svg.matchAll(/url\(#(def\w+)\)/g)) {
    const definition = definitions.get(id);
    if (definition && !found.has(definition)) definitionsUsedBy(definition, found.add(definition));
  }
  return found;
}

export function svgDocument(width: number, height: number, body: Svg): string {
  const namespaces = { xmlns: 'http://www.w3.org/2000/svg', 'xmlns:xlink': 'http://www.w3.org/1999/xlink' };
  const root = { ...namespaces, width, height, 'color-interpolation-filters': 'sRGB' };
  return element('svg', root, element('defs', {}, ...definitionsUsedBy(body)), body);
}

export const rect = (x: number, y: number, width: number, height: number, fill?: string, rx?: number) =>
  element('rect', { x, y, width, height, fill, rx });
export const circle = (cx: number, cy: number, r: number, fill?: string) => element('circle', { cx, cy, r, fill });
export const ellipse = (cx: number, cy: number, rx: number, ry: number, fill?: string) =>
  element('ellipse', { cx, cy, rx, ry, fill });
export const path = (d: string, fill?: string) => element('path', { d, fill });
export const polygon = (points: readonly Point[], fill?: string) => path(`M${points.join(' ')}z`, fill);

/** A stroke with round ends and corners. */
export const line = (d: string, width: number, stroke = 'currentColor') =>
  element('path', {
    d,
    fill: 'none',
    stroke,
    'stroke-width': width,
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
  });

/** A stroke with square ends and sharp corners. */
export const band = (d: string, width: number, stroke = 'currentColor') =>
  element('path', { d, fill: 'none', stroke, 'stroke-width': width });

export const ring = (cx: number, cy: number, r: number, width: number, stroke = 'currentColor') =>
  element('circle', { cx, cy, r, fill: 'none', stroke, 'stroke-width': width });

/** The point at a distance from the origin, in degrees clockwise from straight up. */
export function polar(distance: number, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return [distance * Math.sin(angle), -distance * Math.cos(angle)];
}

export function star(cx: number, cy: number, radius: number, fill?: string, points = 5, innerShare = 0.382): Svg {
  const corners = range(points * 2).map((i) => polar(i % 2 ? radius * innerShare : radius, (i * 180) / points));
  return move(cx, cy, polygon(corners, fill));
}

export const range = (count: number) => Array.from({ length: count }, (_, i) => i);
export const group = (...body: Svg[]) => body.join('');
export const times = (count: number, draw: (i: number) => Svg) => group(...range(count).map(draw));
export const each = <T>(items: readonly T[], draw: (item: T, i: number) => Svg) => group(...items.map(draw));

export const transform = (how: string, ...body: Svg[]) => element('g', { transform: how }, ...body);
export const move = (x: number, y: number, ...body: Svg[]) => transform(`translate(${x} ${y})`, ...body);
export const turn = (degrees: number, ...body: Svg[]) => transform(`rotate(${degrees})`, ...body);
export const flip = (...body: Svg[]) => transform('scale(-1 1)', ...body);
/** Puts a drawing's origin at a point and scales it there. */
export const place = (x: number, y: number, scale: number, ...body: Svg[]) =>
  transform(`translate(${x} ${y}) scale(${scale})`, ...body);
/** The drawing and its mirror image across the upright axis. */
export const leftAndRight = (...body: Svg[]) => group(...body, flip(...body));
/** The drawing and its mirror image across the level axis. */
export const bothSides = (...body: Svg[]) => group(...body, transform('scale(1 -1)', ...body));
/** Copies of the drawing, turned evenly about the origin. */
export const around = (count: number, ...body: Svg[]) => times(count, (i) => turn((i * 360) / count, ...body));

export const paint = (colour: string, ...body: Svg[]) => element('g', { fill: colour, color: colour }, ...body);
export const fade = (opacity: number, ...body: Svg[]) => element('g', { opacity }, ...body);
export const edged = (stroke: string, width: number, ...body: Svg[]) =>
  element('g', { stroke, 'stroke-width': width, 'stroke-linejoin': 'round' }, ...body);

const EVERYWHERE = { x: -2000, y: -2000, width: 6000, height: 6000 };

function masked(mask: Svg, body: Svg): Svg {
  return element('g', { mask: define('mask', { maskUnits: 'userSpaceOnUse', ...EVERYWHERE }, mask) }, body);
}

/** The shape with holes punched through it. The holes must have no colour of their own. */
export const cut = (shape: Svg, ...holes: Svg[]) =>
  masked(element('rect', { ...EVERYWHERE, fill: '#fff' }) + paint('#000', ...holes), shape);

/** What of the drawing lies inside the outline, which must have no colour of its own. */
export const within = (outline: Svg, ...body: Svg[]) => masked(paint('#fff', outline), group(...body));

export type Stop = readonly [offset: number, colour: string, opacity?: number];

const stopsOf = (stops: Stop[]) =>
  each(stops, ([offset, colour, opacity]) =>
    element('stop', { offset, 'stop-color': colour, 'stop-opacity': opacity }),
  );

export const downward = (...stops: Stop[]) => define('linearGradient', { x2: 0, y2: 1 }, stopsOf(stops));
export const rightward = (...stops: Stop[]) => define('linearGradient', {}, stopsOf(stops));
export const outward = (...stops: Stop[]) => define('radialGradient', {}, stopsOf(stops));
