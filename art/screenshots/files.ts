import { readdirSync } from 'node:fs';
import { join, parse } from 'node:path';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import { type Files, pictureFiles } from '../drawing/output';
import type { Pictures } from '../drawing/picture';

const SIZE = { width: 1280, height: 720 };
const FOLDER = fileURLToPath(new URL('.', import.meta.url));

/** Every capture of the running game that lies in this folder becomes a feature picture of the same name. */
export function files(): Files {
  const pictures: Pictures = {};
  for (const capture of readdirSync(FOLDER).filter((file) => /\.(png|jpg|webp)$/.test(file))) {
    const draw = () => sharp(join(FOLDER, capture)).resize(SIZE);
    pictures[`sprites/ui/featureScreenshots/${parse(capture).name}.png`] = { ...SIZE, draw };
  }
  return pictureFiles(pictures, { palette: true });
}
