import { Assets, BitmapFont, type Spritesheet, type TextStyleOptions, Texture } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import { getUnitVisualsSource } from '@/simulation/provinces/buildings';
import { packModTextures } from './packModTextures';

/** A sprite sheet of several pages, read as one. */
export class Atlas {
  /** Without a prototype, since players name frames too: "constructor" must find nothing. */
  readonly textures: Record<string, Texture> = Object.create(null);
  readonly animations: Record<string, Texture[]> = {};
  readonly pages: Spritesheet[];

  constructor(firstPage: Spritesheet) {
    this.pages = [firstPage, ...firstPage.linkedSheets];
    Object.assign(this.textures, ...this.pages.map((page) => page.textures));
    // An animation's frames may lie on other pages than its list.
    for (const [name, frames] of this.pages.flatMap((page) => Object.entries(page.data.animations ?? {}))) {
      this.animations[name] = frames.map((frame) => this.frame(frame));
    }
  }

  /** A frame that the sheet lacks draws nothing. */
  frame(name: string): Texture {
    return this.textures[name] ?? Texture.EMPTY;
  }
}

export interface MapAssets {
  mapShadow: Texture;
  tilingStripes: Texture;
  unitProgress: Texture;
  sandTexture: Texture;
  sprites: Atlas;
  /** A half-size picture of every province, named "prov_" and its id. */
  worldmap: Atlas;
}

const BLACK = '#000000';
const LABEL_FAMILY = ['Tahoma', 'Geneva', 'sans-serif'];

/** Glyphs that are not listed here are added to a font when it first meets them. */
const BITMAP_FONTS: Record<string, { style: TextStyleOptions; chars: string }> = {
  unitText: {
    style: {
      fontFamily: LABEL_FAMILY,
      fontSize: 11,
      fontWeight: 'bold',
      fill: '#eeeeee',
      stroke: { color: BLACK, width: 2 },
    },
    chars: '0123456789k.?-',
  },
  buildingLevelText: {
    style: {
      fontFamily: LABEL_FAMILY,
      fontSize: 64,
      fontWeight: 'bold',
      fill: '#eeeeee',
      stroke: { color: BLACK, width: 16, join: 'round' },
    },
    chars: '0123456789.,()+-/%t ',
  },
  debugText: {
    style: { fontFamily: 'Arial', fontSize: 64, fill: '#ffffff', stroke: { color: BLACK, width: 8 } },
    chars: '0123456789.,',
  },
  provinceNameText: {
    style: {
      fontFamily: 'GameFont',
      fontSize: 64,
      fill: '#cccccc',
      stroke: { color: '#333333', width: 6, join: 'round' },
    },
    chars: "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 -'.,()",
  },
};

const SPRITES_FOLDER = 'assets/sprites/';

/** Needs no renderer, only the resolution that it will have. */
export async function loadAssets(resolution: number): Promise<MapAssets> {
  // WebKit draws a picture that a worker has decoded in plain black.
  Assets.setPreferences({ preferWorkers: false });
  const picture = (file: string) => Assets.load<Texture>(SPRITES_FOLDER + file);
  const atlas = async (file: string) => new Atlas(await Assets.load<Spritesheet>(SPRITES_FOLDER + file));
  const [mapShadow, tilingStripes, unitProgress, sandTexture, sprites, worldmap] = await Promise.all([
    picture('mapShadow_x2.webp'),
    picture('tilingStripes.png'),
    picture('unitProgress.png'),
    picture('sand.png'),
    atlas('sprites-0.json'),
    atlas('worldmap-0.json'),
    installBitmapFonts(resolution),
  ]);
  for (const { textureSource } of sprites.pages) textureSource.autoGenerateMipmaps = true;
  for (const { textureSource } of worldmap.pages) textureSource.scaleMode = 'nearest';
  // Uploading them anew would freeze the map whenever a view comes back that was not drawn for a minute.
  const kept = [mapShadow.source, ...[...sprites.pages, ...worldmap.pages].map((page) => page.textureSource)];
  for (const source of kept) source.autoGarbageCollect = false;
  return { mapShadow, tilingStripes, unitProgress, sandTexture, sprites, worldmap };
}

async function installBitmapFonts(screenResolution: number): Promise<void> {
  // Each letter pulls in one subset of the font.
  await document.fonts.load('64px GameFont', 'AłЯ');
  for (const [name, { style, chars }] of Object.entries(BITMAP_FONTS)) {
    // The small figures on unit labels are drawn pixel for pixel; the others are scaled with the map.
    const sampling =
      name === 'unitText' ? ({ resolution: screenResolution, textureStyle: { scaleMode: 'nearest' } } as const) : {};
    BitmapFont.install({ name, style, chars, ...sampling });
  }
}

/** Packing comes before lending, since one mod's unit may borrow from another's. */
export async function addModPictures(sprites: Atlas, maxTextureSize: number): Promise<void> {
  await packModTextures(sprites.textures, maxTextureSize);
  for (const item of gameConfig.buildableItems) {
    if (item.type !== 'unit' || !item.visualsFromUnit) continue;
    for (const folder of ['buildingIcons128px/', 'unitLabelIcons76px/']) {
      sprites.textures[folder + item.value] = sprites.frame(folder + getUnitVisualsSource(item.value));
    }
  }
}
