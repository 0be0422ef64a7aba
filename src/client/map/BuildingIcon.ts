import { BitmapText, Container, Sprite } from 'pixi.js';
import type { BuildableBuilding } from '@/simulation/config/buildableItems';
import type { Province } from '@/simulation/provinces/Province';
import type { Atlas } from './assets';

const FOLDER = 'buildingIcons128px/';
const BLOCKADE_TINT = 0xff4444;
const WORD_BY_WORD = { wordWrap: true, wordWrapWidth: 1, lineHeight: 64, align: 'center' } as const;

/** The symbol and level of one kind of building in one province. */
export class BuildingIcon extends Container {
  readonly buildingValue: string;
  readonly provinceId: number;
  readonly text = new BitmapText({
    // Every word gets a line of its own: "2 (+1)" in one line would run into the next building's caption.
    style: { fontFamily: 'buildingLevelText', fontSize: 64, fill: 0xffffff, ...WORD_BY_WORD },
    anchor: 0.5,
    scale: 0.35,
    y: 42,
    roundPixels: true,
  });
  private slash: Sprite | null = null;

  constructor(
    private readonly sprites: Atlas,
    { value, tint }: BuildableBuilding,
    readonly gameProvince: Province,
  ) {
    super({ scale: 0.15, alpha: 0.95 });
    this.buildingValue = value;
    this.provinceId = gameProvince.id;
    const scale = value === 'port' ? 0.7 : 0.5;
    const symbol = new Sprite({ texture: sprites.frame(FOLDER + value), anchor: 0.5, scale, tint, roundPixels: true });
    this.addChild(symbol, this.text);
  }

  setLevel(built: number, queued: number): void {
    this.text.text = queued > 0 ? `${built} (+${queued})` : `${built}`;
    // The level stays in its place, and the orders hang below it.
    this.text.anchor.y = queued > 0 ? 0.25 : 0.5;
  }

  setBlockaded(isBlockaded: boolean): void {
    if (isBlockaded) {
      const texture = this.sprites.frame(`${FOLDER}slash`);
      this.slash ??= this.addChild(new Sprite({ texture, anchor: 0.5, scale: 0.5, tint: BLOCKADE_TINT }));
    } else {
      this.slash?.destroy();
      this.slash = null;
    }
  }
}
