import type { Container } from 'pixi.js';
import type { Rectangle } from '@/simulation/utilFuncs/geometry';
import type { ClientGame } from '../game/ClientGame';
import type { ProvinceGraphics } from './ProvinceGraphics';

/** Stage units below the screen from which a province's unit labels can still reach into view. */
const LABEL_REACH = 300;
/**
 * Every change to the scene makes the renderer batch the map anew. The area that is kept attached therefore follows
 * a pan in steps of this many stage units, not in every frame.
 */
const CULLING_STEP = 120;

function widenToSteps({ x, y, width, height }: Rectangle, step: number): Rectangle {
  const stepBelow = (value: number) => Math.floor(value / step) * step;
  const stepsOver = (length: number) => (Math.ceil(length / step) + 1) * step;
  return { x: stepBelow(x), y: stepBelow(y), width: stepsOver(width), height: stepsOver(height) };
}

function reachesInto(box: Rectangle, shiftX: number, area: Rectangle): boolean {
  const left = box.x + shiftX;
  const isInColumn = left < area.x + area.width && left + box.width > area.x;
  return isInColumn && box.y < area.y + area.height && box.y + box.height > area.y;
}

function isSameRectangle(a: Rectangle, b: Rectangle): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}

/** Keeps what is off screen out of the scene graph, and moves provinces along as the world wraps. */
export class ProvinceCuller {
  private stamp = 0;
  private culledView: Rectangle | null = null;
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
    if (this.culledView && isSameRectangle(view, this.culledView)) return;
    this.culledView = view;
    const zoom = camera.currentGameZoomScale;
    const drawnArea = widenToSteps(view, CULLING_STEP / zoom);
    const labelArea = { ...drawnArea, height: drawnArea.height + LABEL_REACH / zoom };
    const stamp = ++this.stamp;
    [this.near, this.previouslyNear] = [this.previouslyNear, this.near];
    this.near.length = 0;
    provinceGrid.forEachNear(labelArea, (graphics) => {
      if (graphics._cullStamp === stamp) return;
      graphics._cullStamp = stamp;
      this.near.push(graphics);
      this.processProvince(graphics, drawnArea, labelArea);
    });
    for (const graphics of this.previouslyNear) {
      if (graphics._cullStamp !== stamp) this.processProvince(graphics, drawnArea, labelArea);
    }
  }

  private processProvince(graphics: ProvinceGraphics, drawnArea: Rectangle, labelArea: Rectangle): void {
    const x = this.game.wrappedX(graphics.originalX);
    const shiftX = x - graphics.originalX;
    if (shiftX !== graphics._wrapShiftX) graphics.x = x;
    graphics._wrapShiftX = shiftX;
    const isOnScreen = reachesInto(graphics.boundingRectangle, shiftX, drawnArea);
    graphics.isOnScreenForLabels = reachesInto(graphics.boundingRectangle, shiftX, labelArea);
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
