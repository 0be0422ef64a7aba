import type { Container } from 'pixi.js';
import type { Rectangle } from '@/simulation/maths/geometry';
import { CountryContainer } from '../countries/CountryContainer';
import type { ClientGame } from '../game/ClientGame';
import type { ProvinceGraphics } from './ProvinceGraphics';

/** Stage units below the screen from which a province's unit labels can still reach into view. */
const LABEL_REACH = 300;
/**
 * Every change to the scene makes the renderer batch the map anew. The area that is kept attached therefore follows
 * a pan in steps of this many stage units, not in every frame.
 */
const CULLING_STEP = 120;

/** From this share of the map's width in view, nothing is culled: that would save little and cost a batching a step. */
const WHOLE_MAP_SHARE = 0.6;

function widenToSteps({ x, y, width, height }: Rectangle, step: number, offset: number): Rectangle {
  const stepBelow = (value: number) => Math.floor((value - offset) / step) * step + offset;
  const stepsOver = (length: number) => (Math.ceil(length / step) + 1) * step;
  return { x: stepBelow(x), y: stepBelow(y), width: stepsOver(width), height: stepsOver(height) };
}

function unite(a: Rectangle, b: Rectangle): Rectangle {
  const x = Math.min(a.x, b.x);
  const y = Math.min(a.y, b.y);
  return {
    x,
    y,
    width: Math.max(a.x + a.width, b.x + b.width) - x,
    height: Math.max(a.y + a.height, b.y + b.height) - y,
  };
}

function reachesInto(box: Rectangle, shiftX: number, area: Rectangle): boolean {
  const left = box.x + shiftX;
  const isInColumn = left < area.x + area.width && left + box.width > area.x;
  return isInColumn && box.y < area.y + area.height && box.y + box.height > area.y;
}

function isSameRectangle(a: Rectangle, b: Rectangle | undefined): boolean {
  return a.x === b?.x && a.y === b.y && a.width === b.width && a.height === b.height;
}

/** Keeps what is off screen out of the scene graph, and moves provinces along as the world wraps. */
export class ProvinceCuller {
  private _queryStamp = 0;
  private culledView: Rectangle | undefined;
  private areas: { drawnArea: Rectangle; labelArea: Rectangle } | null = null;
  private isAllAttached = false;
  /** The provinces near the view now, and those of the pass before. */
  private _candidates: ProvinceGraphics[] = [];
  private _activeSet: ProvinceGraphics[] = [];

  constructor(private readonly game: ClientGame) {}

  /** Names the container that a province belongs in. It hangs there whenever it is on screen. */
  attachProvinceSprite(graphics: ProvinceGraphics, parent: Container): void {
    graphics._cullParent = parent;
    if (graphics.isOnScreen && graphics.parent !== parent) parent.addChild(graphics);
  }

  cull(): void {
    const { camera, mapWidth } = this.game;
    const view = camera.getVisibleWorldRect();
    if (isSameRectangle(view, this.culledView)) return;
    this.culledView = view;
    if (view.width >= WHOLE_MAP_SHARE * mapWidth) this.attachAll();
    else this.attachNear(view, camera.currentGameZoomScale);
  }

  private attachAll(): void {
    if (!this.isAllAttached) {
      this._candidates = [...this.game.PROVINCE_SPRITES];
      this.isAllAttached = true;
      this.areas = null;
      for (const graphics of this._candidates) {
        graphics.isOnScreenForLabels = true;
        if (!graphics.isOnScreen) this.setOnScreen(graphics, true);
      }
    }
    for (const graphics of this._candidates) this.wrap(graphics);
  }

  /** Visits the provinces near the view and those that just left it; all others are detached already. */
  private attachNear(view: Rectangle, zoom: number): void {
    const step = CULLING_STEP / zoom;
    const drawnArea = widenToSteps(view, step, 0);
    // Half a step apart, so that ground and units are not batched anew in the same frame.
    const labelArea = widenToSteps(view, step, step / 2);
    labelArea.height += LABEL_REACH / zoom;
    if (isSameRectangle(drawnArea, this.areas?.drawnArea) && isSameRectangle(labelArea, this.areas?.labelArea)) return;
    this.areas = { drawnArea, labelArea };
    this.isAllAttached = false;
    const stamp = ++this._queryStamp;
    [this._candidates, this._activeSet] = [this._activeSet, this._candidates];
    this._candidates.length = 0;
    this.game.provinceGrid.queryCandidates(unite(drawnArea, labelArea), (graphics) => {
      if (graphics._cullStamp === stamp) return;
      graphics._cullStamp = stamp;
      this._candidates.push(graphics);
      this.processProvince(graphics, drawnArea, labelArea);
    });
    for (const graphics of this._activeSet) {
      if (graphics._cullStamp !== stamp) this.processProvince(graphics, drawnArea, labelArea);
    }
  }

  /** Moves the province to its copy in view. Returns how far that lies from the map proper. */
  private wrap(graphics: ProvinceGraphics): number {
    const x = this.game.wrappedX(graphics.originalX);
    const shiftX = x - graphics.originalX;
    if (shiftX === graphics._wrapShiftX) return shiftX;
    graphics.x = x;
    graphics._wrapShiftX = shiftX;
    if (graphics.parent instanceof CountryContainer) graphics.parent.invalidateExtent();
    return shiftX;
  }

  private processProvince(graphics: ProvinceGraphics, drawnArea: Rectangle, labelArea: Rectangle): void {
    const shiftX = this.wrap(graphics);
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
