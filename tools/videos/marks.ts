// The pointer and the finger, as the clips draw them. Each points at its own middle.
import { drawMark } from './Reel';

/**
 * `drawMark` puts the origin in the middle of the picture, so coordinates run from -100 to 100 and
 * 0, 0 is the spot pointed at.
 */
const SIZE = 200;
const LIT = '#f3db02';
const INKED = 'stroke="#11161a" stroke-width="3" stroke-linejoin="round"';

/**
 * The path starts at the origin, which makes the arrow's tip the exact point.
 */
const ARROW = `<path d="M0 0v46l11-10 8 18 9-4-8-17h15z" fill="#fff" ${INKED}/>`;
const ring = (radius: number) =>
  `<circle r="${radius}" fill="${LIT}" fill-opacity=".3" stroke="${LIT}" stroke-width="4"/>`;

/** `side` is -1 for the left button and 1 for the right. */
const mouse = (side: number) => `<g transform="translate(56 -46)" ${INKED}>
  <rect x="-20" y="-30" width="40" height="60" rx="19" fill="#fff"/>
  <path d="M0-30h1a19 19 0 0 1 19 19v9H0z" transform="scale(${side} 1)" fill="${LIT}"/>
  <path d="M-20-2h40M0-30v28" fill="none"/></g>`;

/**
 * The rotation turns about the origin, so the fingertip stays close to the point it touches.
 */
const finger = (opacity: number) => `<path transform="rotate(-18)" opacity="${opacity}" fill="#fff" ${INKED}
  d="M-8 4a8 8 0 0 1 16 0v26a7 7 0 0 1 14 2a7 7 0 0 1 14 3a7 7 0 0 1 13 4v22q0 14-8 24H0q-10-10-26-34q-3-8 4-10q6 0 14 12z"/>`;

const key = (label: string) => `<rect x="-44" y="-44" width="88" height="88" rx="12" fill="${LIT}" ${INKED}/>
  <text y="20" font-family="sans-serif" font-weight="bold" font-size="56" text-anchor="middle">${label}</text>`;

/**
 * These marks are drawn once, while the module loads, and importers wait for them. Rings come
 * first in each drawing, so they lie beneath the arrow or finger.
 */
export const marks = {
  mouse: {
    idle: await drawMark(SIZE, ARROW),
    left: await drawMark(SIZE, ring(20) + ARROW + mouse(-1)),
    right: await drawMark(SIZE, ring(20) + ARROW + mouse(1)),
  },
  finger: {
    idle: await drawMark(SIZE, finger(0.75)),
    down: await drawMark(SIZE, ring(24) + finger(1)),
    held: await drawMark(SIZE, ring(42) + ring(24) + finger(1)),
  },
  // Draws anew on each call and returns a promise, unlike the finished marks above.
  key: (label: string) => drawMark(SIZE, key(label)),
};
