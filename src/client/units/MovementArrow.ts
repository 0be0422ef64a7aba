import { Container, MeshRope, type PointData, Sprite, type Texture } from 'pixi.js';
import { clamp } from '@/app/clamp';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { ClientGame } from '../game/ClientGame';
import { restingPoint } from './labelMotion';
import { getCurvePoints, joinAcrossSeam } from './spline';

const SAMPLES_GROWN_PER_MS = 0.12;
const FILL_STEPS = 10;
const TINTS = { retreat: 0xdddd00, support: 0x888888, march: 0xffffff };

function tintFor(unit: Unit): number {
  return unit.isForcedRetreat ? TINTS.retreat : unit.isSupportAttack ? TINTS.support : TINTS.march;
}

/** The route of a selected stack. It grows towards the goal, and loses its tail as the stack reaches each province. */
export class MovementArrow extends Container {
  /** A rope is as wide as its texture is tall, so it is drawn scaled. */
  readonly ropeScale = 0.6;
  readonly pointsBetweenProvinces = 10;
  /** World units by which the band stops short of its goal, to leave room for the head. */
  readonly offsetToLastProvince = 15;
  /** The curve, in world units, without its very first point. */
  readonly smoothPoints: PointData[];
  readonly arrowhead: Sprite;
  fillMesh: MeshRope | null = null;
  private backgroundMesh: MeshRope | null = null;
  private readonly path: Province[];
  private readonly pendingAirTargetProvinceId: number | null;
  private readonly routeTint: number;
  private readonly start: PointData;
  /** The stretch of `smoothPoints` that the band covers; the tip moves on by fractions of a point. */
  private tail = 0;
  private tip = 2;
  private drawnTip = -1;

  constructor(
    private readonly game: ClientGame,
    private readonly unit: Unit,
  ) {
    super({ alpha: 0.75 });
    this.path = [...(unit.targetPath ?? [])];
    this.pendingAirTargetProvinceId = unit.pendingAirTargetProvinceId;
    this.routeTint = tintFor(unit);
    this.start = restingPoint(unit, unit.currentProvince);
    this.smoothPoints = getCurvePoints(this.planRoute(), this.pointsBetweenProvinces).slice(1);
    const texture = game.assets.sprites.frame('arrowhead');
    this.arrowhead = this.addChild(
      new Sprite({ texture, anchor: { x: 0, y: 0.5 }, scale: 0.075, tint: this.routeTint }),
    );
  }

  /** Whether the unit is still on the route that this was drawn for. */
  get isCurrent(): boolean {
    const { unit, path, legsPassed } = this;
    if (unit.pendingAirTargetProvinceId !== this.pendingAirTargetProvinceId) return false;
    if (!unit.targetPath?.length || tintFor(unit) !== this.routeTint) return false;
    return unit.targetPath.every((province, index) => province === path[legsPassed + index]);
  }

  update(deltaMs: number): void {
    this.x = this.game.wrappedX(this.start.x) - this.start.x;
    const tail = Math.max(0, this.legsPassed * this.pointsBetweenProvinces - 1);
    this.tip = clamp(this.tip + SAMPLES_GROWN_PER_MS * deltaMs, tail + 1, this.smoothPoints.length - 1);
    if (tail !== this.tail || Math.floor(this.tip) !== this.drawnTip) this.redraw(tail, Math.floor(this.tip));
    this.updateFill();
  }

  /** Darkens the first leg by as many tenths as the stack has travelled. */
  updateFill(): void {
    const steps = Math.floor((FILL_STEPS * this.unit.travelProgress) / this.unit.getTravelProgressToComplete()) || 0;
    if (this.fillMesh) this.fillMesh.texture = this.getFillTexture(clamp(steps, 0, FILL_STEPS));
  }

  getFillTexture(steps: number): Texture {
    return this.game.assets.sprites.frame(`arrow_fill_${steps}`);
  }

  createFillMesh(startIndex: number): void {
    const course = this.smoothPoints.slice(startIndex, this.drawnTip + 1).slice(0, this.pointsBetweenProvinces);
    this.fillMesh = this.addRope(course, this.getFillTexture(0), 0x000000, 0.65);
  }

  removeFillMesh(): void {
    destroyRope(this.fillMesh);
    this.fillMesh = null;
  }

  getArrowheadRotation(from: PointData, to: PointData): number {
    return Math.atan2(to.y - from.y, to.x - from.x);
  }

  override destroy(): void {
    this.removeRopes();
    super.destroy({ children: true });
  }

  private get legsPassed(): number {
    return this.path.length - (this.unit.targetPath?.length ?? 0);
  }

  private planRoute(): PointData[] {
    const { unit, path, game } = this;
    const beyond = game.gameProcessor.PROVINCES.get(this.pendingAirTargetProvinceId);
    const provinces = beyond && beyond !== path.at(-1) ? [...path, beyond] : path;
    const route = joinAcrossSeam([this.start, ...provinces.map((place) => restingPoint(unit, place))], game.mapWidth);
    const [before, goal] = route.slice(-2);
    if (!before || !goal) return route;
    // At most half of the last leg, or the arrow to a very near goal would point backwards.
    const share = Math.min(0.5, this.offsetToLastProvince / Math.hypot(goal.x - before.x, goal.y - before.y));
    return route.with(-1, { x: goal.x - share * (goal.x - before.x), y: goal.y - share * (goal.y - before.y) });
  }

  private redraw(tail: number, tip: number): void {
    this.tail = tail;
    this.drawnTip = tip;
    const band = this.smoothPoints.slice(tail, tip + 1);
    const [neck, head] = band.slice(-2);
    if (!neck || !head) return;
    this.removeRopes();
    this.backgroundMesh = this.addRope(band, this.game.assets.sprites.frame('arrow'), this.routeTint, 1);
    this.createFillMesh(tail);
    this.arrowhead.position.copyFrom(head);
    this.arrowhead.rotation = this.getArrowheadRotation(neck, head);
  }

  /** Under the arrowhead. */
  private addRope(course: PointData[], texture: Texture, tint: number, alpha: number): MeshRope {
    const points = course.map(({ x, y }) => ({ x: x / this.ropeScale, y: y / this.ropeScale }));
    const rope = new MeshRope({ texture, points, tint, alpha, scale: this.ropeScale });
    rope.autoUpdate = false;
    return this.addChildAt(rope, this.children.length - 1);
  }

  private removeRopes(): void {
    destroyRope(this.backgroundMesh);
    this.removeFillMesh();
  }
}

function destroyRope(rope: MeshRope | null): void {
  const geometry = rope?.geometry;
  rope?.destroy();
  geometry?.destroy(true);
}
