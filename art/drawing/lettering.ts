import opentype from 'opentype.js';
import { packageFile } from './packages';
import { move, path, type Svg } from './svg';

const FACES = {
  headline: '@fontsource/bebas-neue/files/bebas-neue-latin-400-normal.woff',
  heavy: '@fontsource/oswald/files/oswald-latin-700-normal.woff',
  antique: '@fontsource/im-fell-english/files/im-fell-english-latin-400-normal.woff',
};

/** Text as outlines, so that no picture depends on installed fonts. Its ink is centred on the origin. */
export function lettering(text: string, face: keyof typeof FACES, size: number, fill?: string, letterSpacing = 0): Svg {
  const outlines = opentype.loadSync(packageFile(FACES[face])).getPath(text, 0, 0, size, { letterSpacing });
  const { x1, y1, x2, y2 } = outlines.getBoundingBox();
  return move(-(x1 + x2) / 2, -(y1 + y2) / 2, path(outlines.toPathData(2), fill));
}
