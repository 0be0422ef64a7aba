import { Easing } from '@tweenjs/tween.js';
import type { PointData } from 'pixi.js';
import { clamp } from '@/app/clamp';
import { gameConfig } from '@/simulation/config/gameConfig';
import { include } from '@/simulation/foundations/include';
import { type Rectangle, rectangleContains } from '@/simulation/maths/geometry';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../../game/ClientGame';
import type { Animation } from '../../map/Animations';
import { isPointInPolygon } from '../../map/labelGeometry';
import { homeX } from '../../map/wrap';
import { CameraGestures } from './cameraGestures';
import { CinematicFlight, type CinematicView } from './cinematicFlight';

export type CameraWorld = Pick<
  ClientGame,
  'stage' | 'gameStage' | 'mapWidth' | 'mapHeight' | 'animations' | 'provinceGrid' | 'hideDebugUi' | 'showDebugUi'
> & { renderer: { screen: Rectangle; canvas: HTMLElement } } & Partial<Pick<ClientGame, 'tutorialController'>>;

const START_ZOOM = 0.6;
const ZOOM_MS = 200;
/** From the middle of the map, in world units: the game opens over Europe. */
const START_OFFSET = { x: 100, y: -1800 };

export interface Camera extends CameraGestures, CinematicFlight {}

/**
 * Which part of the world is seen, and how large. The game stage's pivot is the world point at the centre of the
 * screen and its scale the zoom; screen points are page pixels.
 */
export class Camera {
  /** The zoom asked for; the one shown follows it in a short animation. */
  targetGameZoom = START_ZOOM / gameConfig.globalScale;
  currentGameZoomScale = this.targetGameZoom;
  zoomTween: Animation | null = null;
  /** The anchor: while the zoom animates, this world point stays at this screen point. */
  zoomStartMouseWorldPos: PointData = { x: 0, y: 0 };
  zoomStartMouseScreenPos: PointData = { x: 0, y: 0 };
  private zoomTweenGoal = 0;

  /** While set, a pan moves the view and the zoom animation does not. */
  isDragging = false;
  /** The last point of a pan with the middle button. */
  draggingOriginScreen: PointData | null = null;
  touchPinching = false;
  /** When the last pinch ended, by `performance.now()`. */
  touchPinchEndTime = 0;
  lastTouchDistance = 0;
  lastTouchMidpoint: PointData = { x: 0, y: 0 };

  cinematicPos1: CinematicView | null = null;
  cinematicPos2: CinematicView | null = null;
  /** Seconds for a whole flight. */
  cinematicMoveSpeed = 40;
  readonly cinematicProgress = { value: 0 };
  cinematicMoveTween: Animation | null = null;

  constructor(readonly game: CameraWorld) {
    this.listenToGestures(game.renderer.canvas);
    this.updateStageScaleZoom();
  }

  get pixelsPerWorldUnit(): number {
    return this.game.stage.scale.x * this.game.gameStage.scale.x;
  }

  /**
   * The zoom that decides between country names and full unit labels. A small window shrinks the map but not the
   * labels, which would bury it, so there the change comes later.
   */
  get apparentZoom(): number {
    return Math.min(this.currentGameZoomScale, this.pixelsPerWorldUnit);
  }

  /** The tutorial's first step keeps the player's hands off the view. */
  get isLocked(): boolean {
    return this.game.tutorialController?.cameraLocked ?? false;
  }

  get screenCenter(): PointData {
    const { width, height } = this.game.renderer.screen;
    return { x: width / 2, y: height / 2 };
  }

  update(): void {
    const isHeadingThere = this.zoomTween !== null && this.zoomTweenGoal === this.targetGameZoom;
    const isThere = this.zoomTween === null && this.targetGameZoom === this.currentGameZoomScale;
    if (!isHeadingThere && !isThere) this.setGameZoomTarget(this.targetGameZoom);
    this.updateStageScaleZoom();
  }

  setPosition(x: number, y: number): void {
    this.game.gameStage.pivot.set(homeX(x, this.game.mapWidth), y);
  }

  getCameraCenter(): PointData {
    const { x, y } = this.game.gameStage.pivot;
    return { x, y };
  }

  resetToMapStart(): void {
    this.setPosition(this.game.mapWidth / 2 + START_OFFSET.x, this.game.mapHeight / 2 + START_OFFSET.y);
  }

  screenToWorldPosition({ x, y }: PointData): PointData {
    const { screenCenter, pixelsPerWorldUnit: scale } = this;
    const { pivot } = this.game.gameStage;
    return { x: (x - screenCenter.x) / scale + pivot.x, y: (y - screenCenter.y) / scale + pivot.y };
  }

  /** Takes the point as it is; the game's `wrappedX` tells which copy of a place is the one in view. */
  worldToScreenPosition({ x, y }: PointData): PointData {
    const { screenCenter, pixelsPerWorldUnit: scale } = this;
    const { pivot } = this.game.gameStage;
    return { x: (x - pivot.x) * scale + screenCenter.x, y: (y - pivot.y) * scale + screenCenter.y };
  }

  getVisibleWorldRect(): Rectangle {
    const { width, height } = this.game.renderer.screen;
    const scale = this.pixelsPerWorldUnit;
    return { ...this.screenToWorldPosition({ x: 0, y: 0 }), width: width / scale, height: height / scale };
  }

  /** Where shapes overlap, the province that comes first in the world's list wins. */
  getProvinceFromMousePosition(screenPoint: PointData): Province | null {
    const world = this.screenToWorldPosition(screenPoint);
    const point = { x: homeX(world.x, this.game.mapWidth), y: world.y };
    const hit = this.game.provinceGrid
      .itemsAt(point.x, point.y)
      .find(
        ({ boundingRectangle, contourPolygons }) =>
          rectangleContains(point, boundingRectangle) &&
          contourPolygons.some((ring) => isPointInPolygon([point.x, point.y], ring)),
      );
    return hit?.gameProvince ?? null;
  }

  /** Starts an eased zoom that keeps the world point under `screenPoint` where it is. */
  zoomTowards(zoom: number, screenPoint: PointData = this.screenCenter): void {
    this.anchorZoomAt(screenPoint);
    this.targetGameZoom = clamp(zoom, gameConfig.minCameraZoom, gameConfig.maxCameraZoom);
  }

  /** Sets the zoom at once, keeping the world point under `screenPoint` where it is. */
  zoomAtScreenPoint(screenPoint: PointData, zoom: number): void {
    this.zoomTween?.stop();
    this.zoomTween = null;
    this.zoomTowards(zoom, screenPoint);
    this.currentGameZoomScale = this.targetGameZoom;
    this.updateStageScaleZoom();
    this.returnToAnchor();
  }

  /** Moves the view so that the world follows the pointer from one screen point to the other. */
  panByScreenDrag(from: PointData, to: PointData): void {
    if (this.isLocked) return;
    this.panBy((from.x - to.x) / this.pixelsPerWorldUnit, (from.y - to.y) / this.pixelsPerWorldUnit);
    if (this.zoomTween) this.anchorZoomAt(this.screenCenter);
  }

  /** A pan by the player, in world units. It ends a cinematic flight and takes the zoom's anchor along. */
  panBy(dx: number, dy: number): void {
    this.cancelCinematicMove();
    const { pivot } = this.game.gameStage;
    this.setPosition(pivot.x + dx, pivot.y + dy);
    const anchor = this.zoomStartMouseWorldPos;
    this.zoomStartMouseWorldPos = { x: anchor.x + dx, y: anchor.y + dy };
    this.game.tutorialController?.notice('tutorial:camera-moved');
  }

  private anchorZoomAt({ x, y }: PointData): void {
    this.zoomStartMouseScreenPos = { x, y };
    this.zoomStartMouseWorldPos = this.screenToWorldPosition({ x, y });
  }

  private returnToAnchor(): void {
    const drifted = this.screenToWorldPosition(this.zoomStartMouseScreenPos);
    const { pivot } = this.game.gameStage;
    const anchor = this.zoomStartMouseWorldPos;
    this.setPosition(pivot.x + anchor.x - drifted.x, pivot.y + anchor.y - drifted.y);
  }

  private setGameZoomTarget(zoom: number): void {
    this.zoomTween?.stop();
    this.zoomTweenGoal = zoom;
    this.zoomTween = this.game.animations.animate<Camera>(this, { currentGameZoomScale: zoom }, ZOOM_MS, {
      easing: Easing.Quartic.Out,
      onUpdate: () => {
        this.updateStageScaleZoom();
        if (!this.isDragging) this.returnToAnchor();
      },
      onComplete: () => {
        // The last eased step can miss the goal by a rounding error, which would start the animation anew.
        this.currentGameZoomScale = zoom;
        this.zoomTween = null;
      },
    });
  }

  private updateStageScaleZoom(): void {
    this.game.gameStage.scale.set(this.currentGameZoomScale);
  }
}

include(Camera, CameraGestures, CinematicFlight);
