/*
 * Keeps a small text display over the province or building that a click in the build mode would
 * affect. Each update finds the target, turns it into effect lines or a single message, redraws if
 * the words differ from those shown and then moves the display to the province. The target comes
 * from what the input manager currently has hovered and highlighted, so that state has to be up to
 * date before the update runs.
 */
import { BitmapText, Container, Graphics, Sprite } from 'pixi.js';
import type { ClientGame } from '../../game/ClientGame';
import { type BuildIntent, type EffectLine, getBuildEffectLines } from './buildEffects';
import { roomFor } from './building';

const STYLE = { fontFamily: 'buildingLevelText', fontSize: 64, letterSpacing: 6 };
const LINE_HEIGHT = 20;
const TINTS = { gain: 0x66ff66, loss: 0xff7777 };
const PLATE = { fill: { color: 0x10161b, alpha: 0.85 }, marginX: 5, marginY: 2, radius: 4 };

/** Shows at a province what a click of the build mode would change there. */
export class BuildPreview {
  readonly buildCostSpritesContainer = new Container();
  /** What is written now; only other words make it draw anew. */
  private wording = '';

  constructor(private readonly game: ClientGame) {
    game.buildingPriceDisplayContainer.addChild(this.buildCostSpritesContainer);
  }

  updateBuildProvinceItemPrice(): void {
    const intent = this.getBuildEffectTarget();
    // Without a target an empty list is written, which clears what was shown before.
    this.write(intent ? this.describe(intent) : []);
    if (!intent) return;
    const { x, y } = intent.province.centerPos;
    const point = this.game.camera.worldToScreenPosition({ x: this.game.wrappedX(x), y });
    // Set on every update with a target, even if the words are the same, since the camera may have
    // moved.
    this.buildCostSpritesContainer.position.set(Math.round(point.x), Math.round(point.y));
  }

  private getBuildEffectTarget(): BuildIntent | null {
    const { demolishHelper, highlightedProvince, hoveredLabel } = this.game.inputManager;
    // A click on a unit's label selects the unit and builds nothing.
    if (hoveredLabel) return null;
    // A building picked out by the demolish tool goes before the highlighted province.
    const icon = demolishHelper.highlightedBuilding;
    if (icon) return { province: icon.gameProvince, itemValue: icon.buildingValue, isDemolish: true };
    const itemValue = this.game.$store.state.selectedBuildItemValue;
    return highlightedProvince && { province: highlightedProvince.gameProvince, itemValue, isDemolish: false };
  }

  private describe(intent: BuildIntent): EffectLine[] | string {
    const { ownCountry, inputManager, $store } = this.game;
    const strings = $store.state.localizedStrings;
    // Demolishing needs no room, so it skips the check for a full province.
    const item = intent.isDemolish ? undefined : inputManager.getSelectedBuildItem();
    if (item && roomFor(item, intent.province) <= 0) return strings.maxLevelBuilt;
    return ownCountry ? getBuildEffectLines(ownCountry, intent, strings) : [];
  }

  private write(content: EffectLine[] | string): void {
    const wording = JSON.stringify(content);
    if (wording === this.wording) return;
    this.wording = wording;
    const container = this.buildCostSpritesContainer;
    // Removing the children only detaches them; destroying them frees the old sprites and texts
    // too.
    for (const line of container.removeChildren()) line.destroy({ children: true });
    if (typeof content === 'string') {
      container.addChild(new BitmapText({ text: content, style: STYLE, scale: 0.25, anchor: 0.5 }));
    } else {
      for (const [index, line] of content.entries()) {
        // Centres the lines around zero: three lie at -20, 0 and 20, two at -10 and 10.
        container.addChild(this.createNewPriceSprite(line, (index - (content.length - 1) / 2) * LINE_HEIGHT));
      }
    }
    // The plate is measured from the finished content, then put at index 0 so that it is drawn
    // behind it.
    if (content.length > 0) container.addChildAt(this.createPlate(container), 0);
  }

  /** Gains are written in green, and so is the land on which one may build. */
  private createPlate(content: Container): Graphics {
    // Padding changes the bounds in place, so it is done on a copy.
    const { x, y, width, height } = content.getLocalBounds().clone().pad(PLATE.marginX, PLATE.marginY);
    return new Graphics().roundRect(x, y, width, height, PLATE.radius).fill(PLATE.fill);
  }

  private createNewPriceSprite({ texture: frame, text, isNegative }: EffectLine, y: number): Container {
    const texture = this.game.assets.sprites.frame(frame);
    const tint = isNegative ? TINTS.loss : TINTS.gain;
    // The icon ends at x 0 and the figure starts at 3, so the lines align along their common edge.
    const icon = new Sprite({ texture, anchor: { x: 1, y: 0.5 }, scale: 0.45, roundPixels: true });
    const figure = new BitmapText({ text, style: STYLE, tint, anchor: { x: 0, y: 0.6 }, scale: 0.5, x: 3 });
    return new Container({ children: [icon, figure], scale: 0.4, y });
  }
}
