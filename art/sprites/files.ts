/*
 * Maps the path of each output file to the work that makes it. Most pictures go out twice, as
 * single PNG files and as frames of one atlas, so they pass through `kept` and are not drawn again
 * for the second use. Flags go to the atlas alone, tiles and spares to single files alone. The
 * atlas image and its JSON share one build, which keeps the frame boxes true to the page.
 */
import { type Files, pictureFiles } from '../drawing/output';
import {
  imageOf,
  mapValues,
  named,
  type Picture,
  type Pictures,
  type Pixels,
  picture,
  pixelsOf,
} from '../drawing/picture';
import { type SheetData, shared } from '../drawing/sheet';
import { band, rect, times } from '../drawing/svg';
import { flagLayers, wholeFlags } from '../flags/files';
import { buildAtlas } from './atlas';
import { animations, effects } from './effects';
import { icons } from './icons';
import { markers } from './markers';
import { aircraftModels } from './models/aircraft';
import { landModels } from './models/land';
import { shipModels } from './models/ships';
import { spareModels } from './models/spares';

const LABEL_FLAG = { width: 128, height: 80 };

/** The frames that the screens also load singly. */
const sprites: Pictures = {
  ...markers,
  ...icons,
  ...effects,
  ...named('modelSprites/', { ...landModels, ...shipModels, ...aircraftModels }),
};

/** The map loads these singly, and only for mods. */
const spares = named('modelSprites/', spareModels);

/**
 * The stripes repeat every 128 pixels, which divides 256, so the tile joins itself on all sides.
 * Five are needed because the first and last fill two opposite corners.
 */
const tiles: Pictures = {
  'tilingStripes.png': picture(
    256,
    256,
    times(5, (i) => band(`M${i * 128 - 320} 320l384-384`, 45, '#fff')),
  ),
  'unitProgress.png': picture(46, 3, rect(0, 0, 46, 3, '#fff')),
  'sand.png': picture(8, 8, rect(0, 0, 8, 8, '#cdbb8f')),
};

/**
 * The new size must replace both the declared size and the drawn one. `fill` stretches the flag
 * whatever its proportions.
 */
function forLabel(flag: Picture): Picture {
  return { ...LABEL_FLAG, draw: async () => imageOf(await pixelsOf(flag)).resize({ ...LABEL_FLAG, fit: 'fill' }) };
}

/** The screens tint black layers with a filter; the map multiplies, and needs them white. */
function whitened(layer: Picture): Picture {
  // Alpha is left out of the negation, or clear areas would turn solid.
  return { ...layer, draw: async () => imageOf(await pixelsOf(layer)).negate({ alpha: false }) };
}

/**
 * Drawing runs concurrently, but the results keep the order of the entries. One failure rejects
 * the whole set.
 */
async function drawAll(pictures: Pictures): Promise<Record<string, Pixels>> {
  const drawn = Object.entries(pictures).map(async ([name, source]) => [name, await pixelsOf(source)] as const);
  return Object.fromEntries(await Promise.all(drawn));
}

/** A picture that is drawn once however often it is asked for. */
function kept(source: Picture): Picture {
  const pixels = shared(() => pixelsOf(source));
  return { ...source, draw: async () => imageOf(await pixels()) };
}

/**
 * `wholeFlags` is spread last, so it wins over a layer of the same name, and it is not whitened.
 */
export function files(): Files {
  const singles = mapValues(sprites, kept);
  const flags = mapValues({ ...mapValues(flagLayers(), whitened), ...wholeFlags() }, forLabel);
  const atlas = shared(async () => buildAtlas(await drawAll({ ...singles, ...flags })));
  return {
    ...pictureFiles({
      ...named('sprites/', tiles),
      ...named('sprites/sheetSprites/', { ...singles, ...spares }, '.png'),
    }),
    'sprites/sprites-0.webp': async () =>
      imageOf((await atlas()).page)
        .webp({ quality: 88, alphaQuality: 100, smartSubsample: true })
        .toBuffer(),
    'sprites/sprites-0.json': async () => {
      const { page, frames } = await atlas();
      const meta = { image: 'sprites-0.webp', size: { w: page.width, h: page.height }, scale: 1 };
      return JSON.stringify({ frames, animations, meta } satisfies SheetData);
    },
  };
}
