/*
 * Gathers the pictures under assets/sprites into overview images, one PNG for each entry of SHEETS
 * that matches something. writeContactSheets lists and sorts the pictures and filters them by the
 * entry's pattern; writeSheet then has layOut place them three times, from the top down, before
 * the height of the sheet is known. The calls to layOut append to one shared overlays array, and
 * the lower end that one returns is the top of the next.
 */
import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import sharp, { type OverlayOptions } from 'sharp';

const SHEET_WIDTH = 1800;
const GAP = 8;
const DARK = '#20262b';
const MAP_GROUND = '#8fa37c';

interface Sheet {
  name: string;
  /** Which files under assets/sprites/ it shows. */
  shows: RegExp;
  /** Each picture is fitted into a square of these sizes: a close look first, then as the game shows it. */
  sizes: [close: number, inGame: number];
}

/**
 * The lookahead in flags-historical makes it the complement of flags-today, so a file in that
 * folder lands on one of the two. A picture that matches no pattern appears on no sheet.
 */
const SHEETS: Sheet[] = [
  {
    name: 'icons',
    shows: /^sheetSprites\/\w+Icons\w*\/|^ui\/(misc|socials|\w+Icons|\w+Controls|controlButtons)\//,
    sizes: [96, 22],
  },
  { name: 'models', shows: /^sheetSprites\/modelSprites\//, sizes: [340, 64] },
  {
    name: 'markers',
    shows: /^sheetSprites\/(\w+\.png|\w+Animation\/|explosion_4\/|propeller\/)|^(cursor|tiling|sand|unitProgress)/,
    sizes: [128, 32],
  },
  { name: 'flag-layers', shows: /^ui\/flagConstructorIcon\//, sizes: [100, 32] },
  { name: 'flags-today', shows: /^ui\/historicalFlags\/.*_modern/, sizes: [80, 32] },
  { name: 'flags-historical', shows: /^ui\/historicalFlags\/(?!.*_modern)/, sizes: [245, 32] },
  { name: 'screens', shows: /^ui\/(\w+\.|scenarioPics|featureScreenshots)|^mapShadow/, sizes: [580, 120] },
];

/** Lays pictures out in rows from `top` down, and returns where they end. */
async function layOut(files: string[], size: number, top: number, overlays: OverlayOptions[]): Promise<number> {
  // Proportions are kept and small pictures stay as they are: at size 96, a 200 x 100 picture
  // becomes 96 x 48, while a 40 x 40 one is unchanged.
  const fit = { width: size, height: size, fit: 'inside', withoutEnlargement: true } as const;
  const thumbnails = await Promise.all(
    files.map((file) => sharp(file).resize(fit).png().toBuffer({ resolveWithObject: true })),
  );
  let [left, rowTop, bottom] = [GAP, top + GAP, top];
  for (const { data, info } of thumbnails) {
    // At 580 wide, pictures start at 8, 596 and 1184; a fourth would end at 2352, past 1800, so it
    // opens a new row. bottom already includes the gap under the tallest picture so far.
    if (left + info.width > SHEET_WIDTH) [left, rowTop] = [GAP, bottom];
    overlays.push({ input: data, left, top: rowTop });
    left += info.width + GAP;
    bottom = Math.max(bottom, rowTop + info.height + GAP);
  }
  return bottom;
}

const ground = (height: number, background: string) =>
  ({ create: { width: SHEET_WIDTH, height, channels: 3, background } }) as const;

async function writeSheet(files: string[], [close, inGame]: Sheet['sizes'], target: string): Promise<void> {
  const overlays: OverlayOptions[] = [];
  // The inner call runs first: close views from 0 down, then the small ones beneath them. mapEnd
  // is where the map ground stops and the dark begins.
  const mapEnd = await layOut(files, inGame, await layOut(files, close, 0, overlays), overlays);
  const height = await layOut(files, inGame, mapEnd, overlays);
  // Overlays are drawn in order, so the map ground must come before the pictures or it would hide
  // them.
  await sharp(ground(height, DARK))
    .composite([{ input: ground(mapEnd, MAP_GROUND), left: 0, top: 0 }, ...overlays])
    .toFile(target);
}

/** Every picture beside its neighbours, on map ground and on dark. Returns the folder of the sheets. */
export async function writeContactSheets(root: string): Promise<string> {
  const sprites = join(root, 'assets/sprites');
  const folder = join(root, 'pictures/art');
  // Windows separators become slashes because the patterns in SHEETS are written with slashes.
  const pictures = readdirSync(sprites, { recursive: true, encoding: 'utf8' })
    .map((file) => file.replaceAll('\\', '/'))
    .filter((file) => /(\.png|\.jpe?g|Shadow_x2\.webp)$/.test(file))
    .sort();
  mkdirSync(folder, { recursive: true });
  for (const { name, shows, sizes } of SHEETS) {
    const files = pictures.filter((file) => shows.test(file)).map((file) => join(sprites, file));
    // Without files the height would come out as 0, and sharp cannot create an image of no height.
    if (files.length > 0) await writeSheet(files, sizes, join(folder, `${name}.png`));
  }
  return folder;
}
