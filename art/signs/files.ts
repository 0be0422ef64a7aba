import opentype from 'opentype.js';
import type { Files } from '../drawing/output';
import type { Point } from '../drawing/svg';
import { type Outline, signs } from './outlines';

const EM = 1000;
/** Font units for a step of the signs' grid, and the height of its centre: that of a capital letter's middle. */
const STEP = 9;
const MIDDLE = 350;

const onEm = ([x, y]: Point): Point => [Math.round(EM / 2 + x * STEP), Math.round(MIDDLE - y * STEP)];

/** A font tells a hole by the way round that it runs. */
function wound({ points, isHole }: Outline): Point[] {
  const area = points.reduce((sum, [x, y], i) => {
    const [lastX, lastY] = points.at(i - 1) ?? [x, y];
    return sum + lastX * y - x * lastY;
  }, 0);
  return area > 0 === isHole ? points : points.toReversed();
}

function glyph(name: string, unicode: number | undefined, outlines: Outline[]): opentype.Glyph {
  const path = new opentype.Path();
  for (const outline of outlines) {
    for (const [i, [x, y]] of wound(outline).map(onEm).entries()) path[i ? 'lineTo' : 'moveTo'](x, y);
    path.close();
  }
  return new opentype.Glyph({ name, unicode, advanceWidth: EM, path });
}

/** The library announces in the console that a font has characters beyond 16 bits. */
function writeQuietly(font: opentype.Font): Uint8Array {
  const { log } = console;
  console.log = () => {};
  try {
    return new Uint8Array(font.toArrayBuffer());
  } finally {
    console.log = log;
  }
}

/** A font of the signs that stand in texts, so that none depends on an installed emoji font. */
export function files(): Files {
  const glyphs = Object.entries(signs).map(([sign, outlines], i) => glyph(`sign${i}`, sign.codePointAt(0), outlines));
  const font = new opentype.Font({
    familyName: 'Signs',
    styleName: 'Regular',
    unitsPerEm: EM,
    ascender: 800,
    descender: -200,
    glyphs: [glyph('.notdef', undefined, []), ...glyphs],
  });
  return { 'fonts/signs.otf': async () => writeQuietly(font) };
}
