import type { Container } from 'pixi.js';
import type { Rectangle } from '@/simulation/utilFuncs/geometry';
import type { ClientGame } from '../game/ClientGame';
import type { ProvinceGraphics } from './ProvinceGraphics';

/** Stage units below the screen from which a province's unit labels can still reach into view. */
const LABEL_REACH = 300;

/** Keeps what is off screen out of the scene graph, and moves provinces along as the world wraps. */
export class ProvinceCuller {
  private stamp = 0;
  private near: ProvinceGraphics[] = [];
  private previouslyNear: ProvinceGraphics[] = [];

  constructor(private readonly game: ClientGame) {}

  /** Names the container that a province belongs in. It hangs there whenever it is on screen. */
  attachProvinceSprite(graphics: ProvinceGraphics, parent: Container): void {
    graphics._cullParent = parent;
    if (graphics.isOnScreen && graphics.parent !== parent) parent.addChild(graphics);
  }

  /** Visits the provinces near the view and those that just left it; all others are detached already. */
  cull(): void {
    const { camera, provinceGrid } = this.game;
    const view = camera.getVisibleWorldRect();
    const labelHeight = view.height + LABEL_REACH / camera.currentGameZoomScale;
    const stamp = ++this.stamp;
    [this.near, this.previouslyNear] = [this.previouslyNear, this.near];
    this.near.length = 0;
    provinceGrid.forEachNear({ ...view, height: labelHeight }, (graphics) => {
      if (graphics._cullStamp === stamp) return;
      graphics._cullStamp = stamp;
      this.near.push(graphics);
      this.processProvince(graphics, view, labelHeight);
    });
    for (const graphics of this.previouslyNear) {
      if (graphics._cullStamp !== stamp) this.processProvince(graphics, view, labelHeight);
    }
  }

  private processProvince(graphics: ProvinceGraphics, view: Rectangle, labelHeight: number): void {
    const x = this.game.wrappedX(graphics.originalX);
    graphics.x = x;
    const box = graphics.boundingRectangle;
    const left = box.x + x - graphics.originalX;
    const isInColumn = left < view.x + view.width && left + box.width > view.x && box.y + box.height > view.y;
    const isOnScreen = isInColumn && box.y < view.y + view.height;
    graphics.isOnScreenForLabels = isInColumn && box.y < view.y + labelHeight;
    if (isOnScreen !== graphics.isOnScreen) this.setOnScreen(graphics, isOnScreen);
  }

  private setOnScreen(graphics: ProvinceGraphics, isOnScreen: boolean): void {
    graphics.isOnScreen = isOnScreen;
    graphics.attachBuildingIcons();
    if (isOnScreen) {
      graphics._cullParent?.addChild(graphics);
      if (graphics.nameLabel) this.game.provinceNameContainer.addChild(graphics.nameLabel);
    } else {
      graphics.removeFromParent();
      graphics.nameLabel?.removeFromParent();
    }
  }
}
