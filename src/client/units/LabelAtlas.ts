/*
 * Draws the parts of unit labels onto large shared pages and hands out textures that are windows
 * onto them. Each request builds a key from what affects the look; a known key returns the stored
 * texture, and a new one has its picture composed, given a free place and printed there. Places
 * are handed out from left to right in rows and are never taken back. The pictures are kept beside
 * the textures, because the pages must be printed again when the graphics context returns.
 */
import { BitmapText, Container, Graphics, Rectangle, RenderTexture, Sprite, Texture } from 'pixi.js';
import type { Country } from '@/simulation/countries/Country';
import type { ClientGame } from '../game/ClientGame';

/** A label is a flag with a plate to its right. In screen pixels. */
export const FLAG_WIDTH = 32;
export const PLATE_WIDTH = 48;
export const LABEL_HEIGHT = 20;

const LAYER_SCALE = 0.25;
/** From the middle of the plate. */
const ICON_PLACE = { x: 13, y: 1 };
const SELECTION = { color: 0xf7cf07, thickness: 3, shade: 0x2a2000 };
const PAGE_SIZE = 1024;
/**
 * Must hold the tallest picture, a selection frame of 20 + 2 * 3 + 2 = 28 pixels. A page has 1024
 * / 32 = 32 rows.
 */
const ROW_HEIGHT = 32;
const GAP = 2;

/**
 * Flags, plates, figures and frames, each drawn once onto a shared page. A label then needs one sprite where it would need
 * five layers, a text or a filter, and a whole screen of labels is drawn in one batch.
 */
export class LabelAtlas {
  private readonly textures = new Map<string, Texture>();
  private readonly stamps: { picture: Container; page: RenderTexture }[] = [];
  private page: RenderTexture | null = null;
  private nextX = 0;
  private nextY = 0;

  constructor(private readonly game: Pick<ClientGame, 'renderer' | 'assets'>) {
    // The pages exist only on the graphics card, and are lost with its context.
    game.renderer.canvas.addEventListener('webglcontextrestored', () => {
      // Each picture still carries its offset on the page, so it lands where it was, and the
      // textures already handed out stay valid.
      for (const { picture, page } of this.stamps) this.print(picture, page);
    });
  }

  flag(country: Country): Texture {
    // The land colour belongs to the key because it fills in for a missing first colour. A country
    // that changes its flag gets a new picture.
    const key = `flag ${country.landColor} ${Object.values(country.flagData)}`;
    return this.textures.get(key) ?? this.stamp(key, FLAG_WIDTH, LABEL_HEIGHT, this.composeFlag(country));
  }

  /** A count or a battle's progress. */
  figure(text: string): Texture {
    const key = `figure ${text}`;
    const known = this.textures.get(key);
    if (known) return known;
    const picture = new BitmapText({
      text,
      style: { fontFamily: 'unitText', fontSize: 11, letterSpacing: 0.5 },
      anchor: 0.5,
    });
    picture.roundPixels = true;
    // An even width puts the middle on a whole pixel: a text 12.3 wide gets 2 * 7 + 4 = 18, with
    // its middle at 9.
    return this.stamp(key, 2 * Math.ceil(picture.width / 2) + 4, LABEL_HEIGHT, picture);
  }

  plate(type: string, plateTint: number, iconTint: number): Texture {
    const key = `plate ${type} ${plateTint} ${iconTint}`;
    const known = this.textures.get(key);
    if (known) return known;
    const { sprites } = this.game.assets;
    const look = { texture: sprites.frame(`unitLabelIcons76px/${type}`), anchor: 0.5, scale: LAYER_SCALE };
    const typeIcon = new Sprite({ ...look, ...ICON_PLACE, tint: iconTint });
    const base = new Sprite({ texture: sprites.frame('unitLabel'), anchor: 0.5, tint: plateTint });
    return this.stamp(key, PLATE_WIDTH, LABEL_HEIGHT, new Container({ children: [base, typeIcon] }));
  }

  /** The outline around a selected label of this width. */
  selectionFrame(labelWidth: number): Texture {
    const key = `frame ${labelWidth}`;
    const known = this.textures.get(key);
    if (known) return known;
    // For a label 80 wide the frame is 86 by 26, and the shade reaches one pixel further on each
    // side. Both shapes are filled, so they show as an outline only from beneath the label.
    const width = labelWidth + 2 * SELECTION.thickness;
    const height = LABEL_HEIGHT + 2 * SELECTION.thickness;
    const picture = new Graphics()
      .roundRect(-width / 2 - 1, -height / 2 - 1, width + 2, height + 2, SELECTION.thickness + 1)
      .fill({ color: SELECTION.shade, alpha: 0.55 })
      .roundRect(-width / 2, -height / 2, width, height, SELECTION.thickness)
      .fill(SELECTION.color);
    return this.stamp(key, width + 2, height + 2, picture);
  }

  private composeFlag({ flagData: flag, landColor }: Country): Container {
    const { sprites } = this.game.assets;
    const picture = new Container();
    const addFlagLayer = (frame: string | null, tint: number | null, scale = LAYER_SCALE) => {
      if (!frame) return;
      picture.addChild(new Sprite({ texture: sprites.frame(frame), tint: tint ?? 0xffffff, anchor: 0.5, scale }));
    };
    // A historical flag is used only if its image is loaded; otherwise a tinted background takes
    // its place. The remaining layers go on top either way.
    if (flag.historicalFlagName && sprites.textures[flag.historicalFlagName])
      addFlagLayer(flag.historicalFlagName, null);
    else addFlagLayer('flagBackground', flag.firstColor ?? landColor);
    addFlagLayer(flag.underIconName, flag.secondColor);
    addFlagLayer(flag.iconName, flag.thirdColor);
    addFlagLayer(flag.overIconName, flag.fourthColor);
    addFlagLayer('flagUi_empty', null, 1);
    return picture;
  }

  /** The picture is centred on its own origin. */
  private stamp(key: string, width: number, height: number, content: Container): Texture {
    const { page, x, y } = this.reserve(width);
    const picture = new Container({ children: [content] });
    // With a 48 by 20 plate placed at (34, 0), the middle comes to (58, 10).
    content.position.set(x + width / 2, y + height / 2);
    this.stamps.push({ picture, page });
    this.print(picture, page);
    const texture = new Texture({ source: page.source, frame: new Rectangle(x, y, width, height) });
    this.textures.set(key, texture);
    return texture;
  }

  private reserve(width: number): { page: RenderTexture; x: number; y: number } {
    // A picture is never split: at 1000 a plate would end at 1048, beyond 1024, so it opens the
    // next row.
    if (this.nextX + width > PAGE_SIZE) {
      this.nextX = 0;
      this.nextY += ROW_HEIGHT;
    }
    // Runs for the first picture and when the rows are used up. `nextX` is 0 in both cases, and
    // earlier pages live on through their textures.
    if (!this.page || this.nextY + ROW_HEIGHT > PAGE_SIZE) {
      const { resolution } = this.game.renderer;
      this.page = RenderTexture.create({ width: PAGE_SIZE, height: PAGE_SIZE, resolution });
      this.nextY = 0;
    }
    const place = { page: this.page, x: this.nextX, y: this.nextY };
    this.nextX += width + GAP;
    return place;
  }

  private print(container: Container, target: RenderTexture): void {
    // Clearing would wipe out the pictures already on the page.
    this.game.renderer.render({ container, target, clear: false });
  }
}
