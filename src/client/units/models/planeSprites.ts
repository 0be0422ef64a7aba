/*
 * Steers aircraft models towards a moving target point instead of fixing them to their label. Each
 * update takes a new target if needed, eases the velocity towards it, moves the sprite and turns
 * the model along its velocity. The target lies on a circle around the current province while the
 * unit has no destination and its label has arrived, and otherwise in the formation at the label.
 * `getNewCirclePoints` must run before a circling target is chosen, since it sets the radius and
 * the starting index. The subclasses choose the airframe and whether the model flies as a bomber.
 */
import type { AnimatedSprite, PointData } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import { shortestStepX } from '../../map/wrap';
import type { UnitLabel } from '../UnitLabel';
import { between, createAnimation, FULL_TURN } from './effects';
import { formationSlot, LARGEST_FORMATION, type ModelArguments, UnitSprite } from './UnitSprite';

/** Placed in the pixels of the model's picture. */
interface Propeller extends PointData {
  scale: number;
}

/**
 * Propellers are children of the model, so their places and sizes grow with `scale`: x = 78 at
 * 0.05 is 3.9 world units ahead.
 */
interface Airframe {
  scale: number;
  propellers: Propeller[];
}

/**
 * `targetFollowSpeed` turns the distance to the target into the speed wanted, per ms; `steeringSpeed` is the share of
 * it won a frame.
 */
const CIRCLING = { targetFollowSpeed: 0.0005, steeringSpeed: 0.02 };
const BOMBER_CIRCLING = { targetFollowSpeed: 0.00025, steeringSpeed: 0.01 };
const IN_FORMATION = { targetFollowSpeed: 0.0015, steeringSpeed: 0.04 };
/**
 * The frame length to which `steeringSpeed` refers.
 */
const FRAME_MS = 1000 / 60;
const CIRCLE = { circlePointsCount: 64, smallestRadius: 12, largestRadius: 40 };
/** World units within which an aircraft has reached its target and takes the next. */
const REACH = 10;

/** Aircraft fly freely: they circle their province, dart about in a dogfight, and escort their moving label. */
export class PlaneSprite extends UnitSprite {
  /**
   * In world units per ms.
   */
  readonly velocity = { x: 0, y: 0 };
  targetPoint: PointData = { x: 0, y: 0 };
  protected isBomber = false;
  private readonly propellerList: AnimatedSprite[] = [];
  private steering = CIRCLING;
  private radius = 0;
  /** 1 or -1. */
  private circlingDirection = 1;
  private idlePointsIndex = 0;

  constructor(...args: ModelArguments) {
    super(...args);
    this.zIndex = 100;
    this.modelSprite.scale.set(0.044);
    this.getNewCirclePoints();
    this.setNewTargetPoint();
  }

  override setUnitLabel(label: UnitLabel): void {
    // Within the same stack the plane flies on smoothly; in another stack it is put straight at
    // its new place.
    const hasJumped = label.stack !== this.unitLabel.stack;
    super.setUnitLabel(label);
    if (hasJumped) this.resetPosition();
  }

  override onVisibilityChanged(isShown: boolean): void {
    // Hidden sprites aren't updated, so the old position and velocity may no longer suit the unit.
    if (isShown) this.resetPosition();
  }

  override onProvinceChanged(): void {
    // The current target stays, so the plane finishes that leg before it joins the new circle.
    this.getNewCirclePoints();
  }

  protected assemble({ scale, propellers }: Airframe): void {
    this.modelSprite.scale.set(scale);
    this.addPropellers(propellers);
  }

  addPropellers(propellers: readonly Propeller[]): void {
    for (const { x, y, scale } of propellers) {
      const look = { frames: 'propeller/propeller', animationSpeed: 0.75, x, y, scale };
      this.propellerList.push(this.modelSprite.addChild(createAnimation(this.game, look)));
    }
  }

  protected override updatePosition(deltaMs: number): void {
    const { velocity, game } = this;
    // With a destination the label keeps moving, so the target is renewed on every update and not
    // just on arrival.
    if (this.hasReachedTargetPoint() || this.gameUnit.targetProvince) this.setNewTargetPoint();

    const { targetFollowSpeed, steeringSpeed } = this.steering;
    // Makes steering independent of the frame rate. With a share of 0.02, a frame of 33.3 ms wins
    // 1 - 0.98² = 0.0396, the same as two frames of 16.7 ms.
    const share = 1 - (1 - steeringSpeed) ** (deltaMs / FRAME_MS);
    // The wanted speed falls with the distance: 40 units at 0.0005 ask for 0.02 units per ms. In x
    // the distance is the shorter way round the map.
    velocity.x += (this.distanceX * targetFollowSpeed - velocity.x) * share;
    velocity.y += ((this.targetPoint.y - this.y) * targetFollowSpeed - velocity.y) * share;
    this.position.set(game.wrappedX(this.x + velocity.x * deltaMs), this.y + velocity.y * deltaMs);
  }

  private get distanceX(): number {
    return shortestStepX(this.x, this.targetPoint.x, this.game.mapWidth);
  }

  protected hasReachedTargetPoint(): boolean {
    return this.distanceX ** 2 + (this.targetPoint.y - this.y) ** 2 < REACH ** 2;
  }

  protected override updateFacing(): void {
    // Only the model turns; the rotation of the container is left alone.
    this.modelSprite.rotation = Math.atan2(this.velocity.y, this.velocity.x);
  }

  /**
   * Keeps the plane visible over water, where the base class would swap it for a transport ship.
   */
  protected override updateTransportShip(): void {}

  /**
   * The base step isn't called, so planes leave no wake.
   */
  protected override updateAnimation(): void {
    for (const propeller of this.propellerList) propeller.update(this.game.ticker);
  }

  private getNewCirclePoints(): void {
    // A province radius of 30 gives a circle of 21 to 27, one of 10 is raised to 12, and one of
    // 100 is cut to between 36 and 44.
    const fitting = Math.max(this.gameUnit.currentProvince.approxRadius * between(0.7, 0.9), CIRCLE.smallestRadius);
    this.radius = Math.min(fitting, CIRCLE.largestRadius * between(0.9, 1.1));
    this.circlingDirection = Math.random() > 0.5 ? -1 : 1;
    this.idlePointsIndex = between(0, CIRCLE.circlePointsCount);
  }

  private setNewTargetPoint(): void {
    const isCircling = !this.gameUnit.targetProvince && this.unitLabel.hasArrived;
    const { targetFollowSpeed, steeringSpeed } = isCircling
      ? this.isBomber
        ? BOMBER_CIRCLING
        : CIRCLING
      : IN_FORMATION;
    // The random tenth either way keeps planes with the same target from moving as one.
    this.steering = { targetFollowSpeed: targetFollowSpeed * between(0.9, 1.1), steeringSpeed };
    this.targetPoint = isCircling ? this.nextCirclePoint() : this.formationPoint();
  }

  private nextCirclePoint(): PointData {
    const { airBattle } = this.gameUnit;
    const isDogfighting = airBattle !== null && !this.isBomber;
    // Neighbouring points are 5.6 degrees apart, under 5 units even on the largest circle. A plane
    // within REACH therefore pushes its target on each update, and it stays ahead. In a dogfight
    // the jump can end anywhere on the circle. The index needs no wrapping, since sine and cosine
    // repeat.
    this.idlePointsIndex += isDogfighting ? between(0, CIRCLE.circlePointsCount) : this.circlingDirection;
    return this.getIdlePointAbsolute(this.idlePointsIndex);
  }

  protected getIdlePointAbsolute(index: number): PointData {
    const angle = (FULL_TURN * index) / CIRCLE.circlePointsCount;
    const { x, y } = this.gameUnit.currentProvince.centerPos;
    return { x: x + this.radius * Math.cos(angle), y: y + this.radius * Math.sin(angle) };
  }

  private formationPoint(): PointData {
    const { baseWorldPosition, localStackCount, airplaneStackIndex } = this.unitLabel;
    // A fourth plane, with index 3, shares the third slot instead of falling back to the centre.
    const slot = formationSlot(localStackCount, Math.min(airplaneStackIndex, LARGEST_FORMATION - 1));
    const spacing = gameConfig.unitSpriteStackSpacing;
    return { x: baseWorldPosition.x + slot.x * spacing, y: baseWorldPosition.y + slot.y * spacing };
  }

  private resetPosition(): void {
    this.getNewCirclePoints();
    this.setNewTargetPoint();
    this.velocity.x = 0;
    this.velocity.y = 0;
    // Starting on the target with no speed, the plane takes its next point at the following
    // update.
    this.position.copyFrom(this.targetPoint);
  }
}

const FIGHTER: Airframe = { scale: 0.05, propellers: [{ x: 78, y: 0, scale: 0.9 }] };
const TWIN_BOOM_FIGHTER: Airframe = {
  scale: 0.055,
  propellers: [
    { x: 35, y: -55, scale: 0.7 },
    { x: 35, y: 54, scale: 0.7 },
  ],
};
const BOMBER: Airframe = {
  scale: 0.05,
  propellers: [
    { x: 132, y: -82, scale: 0.6 },
    { x: 132, y: 82, scale: 0.6 },
  ],
};
const ATOMIC_BOMBER: Airframe = {
  scale: 0.05,
  propellers: [
    { x: 135, y: -83, scale: 0.7 },
    { x: 135, y: 82, scale: 0.7 },
  ],
};
const HEAVY_ATOMIC_BOMBER: Airframe = {
  scale: 0.06,
  propellers: [
    { x: 136, y: -132, scale: 0.5 },
    { x: 145, y: -59, scale: 0.5 },
    { x: 145, y: 59, scale: 0.5 },
    { x: 136, y: 134, scale: 0.5 },
  ],
};

export class FighterSprite extends PlaneSprite {
  constructor(...args: ModelArguments) {
    super(...args);
    // `modelName` is set by the base constructor. The airframe's scale replaces the general one of
    // `PlaneSprite`.
    this.assemble(this.modelName === 'p38_fighter' ? TWIN_BOOM_FIGHTER : FIGHTER);
  }
}

export class CarrierFighterSprite extends FighterSprite {}

export class BomberSprite extends PlaneSprite {
  /**
   * Bombers circle at half the follow speed and keep to their circle during an air battle.
   */
  protected override isBomber = true;

  constructor(...args: ModelArguments) {
    super(...args);
    this.assemble(BOMBER);
  }
}

export class AtomicBombSprite extends PlaneSprite {
  protected override isBomber = true;

  constructor(...args: ModelArguments) {
    super(...args);
    this.assemble(this.modelName === 'b29_fortress' ? HEAVY_ATOMIC_BOMBER : ATOMIC_BOMBER);
  }
}
