/*
 * Draws the small panel that tells what a build or demolish click would do. The target is read
 * from the input manager, described either as effect lines or as a single message, and handed to
 * writeBuildPreview, which rebuilds the container's children only if the content differs from the
 * stored wording. The position is set separately on each update with a target, so the panel can
 * follow the camera without being drawn again.
 */
import { BitmapText, Container, Graphics, Sprite } from 'pixi.js';
import type { Province } from '@/simulation/provinces/Province';
import { roomFor } from '../input/building/building';
import { type BuildIntent, type EffectLine, getBuildEffectLines } from './buildEffects';
import type { CountryController } from './CountryController';

/**
 * The glyphs are large and scaled down where they are used: figures by 0.5 and then 0.4, to 12.8,
 * and the single message by 0.25, to 16.
 */
const STYLE = { fontFamily: 'buildingLevelText', fontSize: 64, letterSpacing: 6 };
const LINE_HEIGHT = 20;
const TINTS = { gain: 0x66ff66, loss: 0xff7777 };
const PLATE = { fill: { color: 0x10161b, alpha: 0.85 }, marginX: 5, marginY: 2, radius: 4 };

/** Shows at a province what a click of the build mode would change there. */
export class BuildPreview {
  updateBuildProvinceItemPrice(this: CountryController): void {
    const intent = this.getBuildEffectTarget();
    this.writeBuildPreview(intent ? describe(this, intent) : []);
    // Without a target the container has just been emptied, so its old position does no harm.
    if (!intent) return;
    const { x, y } = intent.province.centerPos;
    const point = this.game.camera.worldToScreenPosition({ x: this.game.wrappedX(x), y });
    this.buildCostSpritesContainer.position.set(Math.round(point.x), Math.round(point.y));
  }

  getBuildEffectTarget(this: CountryController): BuildIntent | null {
    const { demolishHelper, highlightedProvince, hoveredLabel } = this.game.inputManager;
    // A click on a unit's label selects the unit and builds nothing.
    if (hoveredLabel) return null;
    const icon = demolishHelper.highlightedBuilding;
    // A highlighted building takes precedence over the province under the pointer and makes the
    // click a demolition.
    if (icon) return { province: icon.gameProvince, itemValue: icon.buildingValue, isDemolish: true };
    const itemValue = this.game.$store.state.selectedBuildItemValue;
    return highlightedProvince && { province: highlightedProvince.gameProvince, itemValue, isDemolish: false };
  }

  /** Whoever pays for a building in a puppet's land, it works for the puppet. */
  getBuildEffectLines(
    this: CountryController,
    province: Province,
    itemValue: string,
    isDemolish: boolean,
  ): EffectLine[] {
    const { ownerCountry: owner } = province;
    const intent = { province, itemValue, isDemolish };
    // Land without an owner yields no lines, which clears the preview.
    return owner ? getBuildEffectLines(owner, intent, this.game.$store.state.localizedStrings) : [];
  }

  /** Only other words make it draw anew. */
  writeBuildPreview(this: CountryController, content: EffectLine[] | string): void {
    // In JSON a message is quoted and a list is bracketed, so the two kinds of content cannot be
    // mistaken for each other.
    const wording = JSON.stringify(content);
    if (wording === this.buildPreviewWording) return;
    this.buildPreviewWording = wording;
    const container = this.buildCostSpritesContainer;
    // Each effect line is a container with an icon and a figure, so its children must be destroyed
    // along with it.
    for (const line of container.removeChildren()) line.destroy({ children: true });
    if (typeof content === 'string') {
      container.addChild(new BitmapText({ text: content, style: STYLE, scale: 0.25, anchor: 0.5 }));
    } else {
      for (const [index, line] of content.entries()) {
        // Spreads the lines evenly about the province's point: two lie at -10 and 10, three at
        // -20, 0 and 20.
        container.addChild(this.createNewPriceSprite(line, (index - (content.length - 1) / 2) * LINE_HEIGHT));
      }
    }
    // The plate is measured from the finished lines, so it is made last and then inserted at index
    // 0 to lie behind them. Empty content gets no plate.
    if (content.length > 0) container.addChildAt(createPlate(container), 0);
  }

  createNewPriceSprite(
    this: CountryController,
    { texture: frame, text, isNegative }: EffectLine,
    y: number,
  ): Container {
    const texture = this.game.assets.sprites.frame(frame);
    const tint = isNegative ? TINTS.loss : TINTS.gain;
    // The icon ends at x = 0 and the figure begins at 3, so the lines align at this seam whatever
    // their widths.
    const icon = new Sprite({ texture, anchor: { x: 1, y: 0.5 }, scale: 0.45, roundPixels: true });
    const figure = new BitmapText({ text, style: STYLE, tint, anchor: { x: 0, y: 0.6 }, scale: 0.5, x: 3 });
    return new Container({ children: [icon, figure], scale: 0.4, y });
  }
}

function describe(controller: CountryController, { province, itemValue, isDemolish }: BuildIntent) {
  const { inputManager, $store } = controller.game;
  const item = isDemolish ? undefined : inputManager.getSelectedBuildItem();
  // Only building is limited by room. Demolition leaves the item undefined and goes straight to
  // the effects.
  if (item && roomFor(item, province) <= 0) return $store.state.localizedStrings.maxLevelBuilt;
  return controller.getBuildEffectLines(province, itemValue, isDemolish);
}

/** Gains are written in green, and so is the land on which one may build. */
function createPlate(content: Container): Graphics {
  // Padding alters the bounds in place, so it is done on a clone and not on the object that
  // getLocalBounds returns.
  const { x, y, width, height } = content.getLocalBounds().clone().pad(PLATE.marginX, PLATE.marginY);
  return new Graphics().roundRect(x, y, width, height, PLATE.radius).fill(PLATE.fill);
}
