/*
 * Animates the models of land units by overriding the shared steps of `UnitSprite`. For armed
 * models, `updateAnimation` calls `fire` while the unit fights and the reload time has passed;
 * `fire` then sets the next time and shows the flash. Artillery extends that same `fire` with
 * recoil and a delayed explosion. The anti-air model is drawn as a separate base and gun, and
 * turns its gun by tweens. Timers are compared with `game.timeElapsed`, and no shot or scan turn
 * starts while the game is paused.
 */
import { Easing } from '@tweenjs/tween.js';
import type { AnimatedSprite, Sprite } from 'pixi.js';
import { clamp } from '@/app/clamp';
import { isLand } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Animation } from '../../map/Animations';
import {
  type AnimationLook,
  afterFlight,
  between,
  createFlash,
  FULL_TURN,
  fireFlash,
  Recoil,
  spawnExplosion,
  stepFlash,
} from './effects';
import { MODEL_SCALE, type ModelArguments, UnitSprite } from './UnitSprite';

interface Gun {
  /** Placed in the pixels of the model's picture. */
  flash: AnimationLook;
  /** In ms. */
  baseTimeBetweenMuzzleFlashes: number;
}

const SMALL_FLASH = 'pistolAnimation/pistol';
const RIFLE: Gun = {
  flash: { frames: SMALL_FLASH, scale: 2.5, x: 140, y: 20, animationSpeed: 0.4 },
  baseTimeBetweenMuzzleFlashes: 300,
};
const TANK_GUN: Gun = {
  flash: { frames: SMALL_FLASH, scale: 5, x: 140, animationSpeed: 0.25 },
  baseTimeBetweenMuzzleFlashes: 2000,
};
const FIELD_GUN: Gun = {
  flash: { frames: 'fireAnimation/fire', scale: 2, x: 140, animationSpeed: 0.5 },
  baseTimeBetweenMuzzleFlashes: 3000,
};
const RELOAD_SPREAD_MS = 1200;

/** Fires while it attacks, or stands and defends. */
abstract class ArmedSprite extends UnitSprite {
  protected abstract readonly gun: Gun;
  /**
   * Created at the first shot and then reused for later ones.
   */
  muzzleFlash: AnimatedSprite | null = null;
  /**
   * Zero lets the first shot of a fight go off at once.
   */
  private timeOfNextMuzzleFlash = 0;

  /** Flash and recoil are over by the time the gun is loaded again. */
  override get isMotionless(): boolean {
    return !this.waterWake && this.modelRotation === 0 && this.game.timeElapsed >= this.timeOfNextMuzzleFlash;
  }

  protected override updateAnimation(deltaMs: number): void {
    const { game, gameUnit: unit } = this;
    // Stepped whether or not the unit still fights, so that a flash begun in the last moment of a
    // battle can finish.
    if (this.muzzleFlash) stepFlash(game, this.muzzleFlash);
    const isFighting = unit.attackingBattle !== null || (unit.defendingBattleSet.size > 0 && !unit.targetProvince);
    if (isFighting && !this.isGamePaused() && game.timeElapsed >= this.timeOfNextMuzzleFlash) this.fire();
    super.updateAnimation(deltaMs);
  }

  protected fire(): void {
    // A rifle with a base of 300 ms fires again after 300 to 1500 ms. The random part keeps
    // neighbouring models from firing in step.
    this.timeOfNextMuzzleFlash =
      this.game.timeElapsed + this.gun.baseTimeBetweenMuzzleFlashes + between(0, RELOAD_SPREAD_MS);
    // As a child of the model the flash inherits its scale and turn: x = 140 at the infantry scale
    // of 0.038 lies 5.32 world units ahead of the centre.
    this.muzzleFlash ??= this.modelSprite.addChild(createFlash(this.game, this.gun.flash));
    fireFlash(this.muzzleFlash);
  }
}

const SWAY = { angle: Math.PI / 25, periodMs: 800, settleMs: 100 };

export class InfantrySprite extends ArmedSprite {
  protected readonly gun = RIFLE;
  private marchingMs = 0;

  constructor(...args: ModelArguments) {
    super(...args);
    this.modelSprite.scale.set(0.038);
  }

  protected override updateAnimation(deltaMs: number): void {
    const { targetProvince, attackingBattle, currentProvince } = this.gameUnit;
    if (targetProvince && !attackingBattle && isLand(currentProvince)) {
      this.marchingMs += deltaMs;
      // A full sway takes 800 ms: 7.2 degrees one way at 200 ms, straight at 400, 7.2 degrees the
      // other way at 600. `updateFacing` has already run in this update, so the turn shows from
      // the next one.
      this.modelRotation = SWAY.angle * Math.sin((FULL_TURN * this.marchingMs) / SWAY.periodMs);
    } else {
      this.marchingMs = 0;
      const step = (SWAY.angle * deltaMs) / SWAY.settleMs;
      // Turns back at a steady rate, about 1.15 degrees in 16 ms. Once the remainder is no larger
      // than the step it is subtracted whole, which gives exactly 0, the value that `isMotionless`
      // tests for.
      this.modelRotation -= clamp(this.modelRotation, -step, step);
    }
    super.updateAnimation(deltaMs);
  }
}

export class MotorizedSprite extends UnitSprite {
  /**
   * This model never turns within its formation and has no gun, so the wake is all that can move.
   */
  override get isMotionless(): boolean {
    return !this.waterWake;
  }
}

/**
 * Factors on MODEL_SCALE by model name; a tank not listed here uses 1.
 */
const TANK_SIZES: Record<string, number> = { t34tank: 1.1, m3_stuart_tank: 0.9 };

export class TankSprite extends ArmedSprite {
  protected readonly gun = TANK_GUN;

  constructor(...args: ModelArguments) {
    super(...args);
    // In a parent that sorts its children, tanks lie below artillery at -10, and both below models
    // left at 0.
    this.zIndex = -20;
    this.modelSprite.scale.set(MODEL_SCALE * (TANK_SIZES[this.modelName] ?? 1));
  }
}

const SHELL = { flightMs: 400, burstScale: 0.07, burstSpeed: 0.25, recoil: 5, returnMs: 1100 };

export class ArtillerySprite extends ArmedSprite {
  protected readonly gun = FIELD_GUN;
  private readonly recoil = new Recoil(this.game, SHELL.recoil, SHELL.returnMs);

  constructor(...args: ModelArguments) {
    super(...args);
    this.zIndex = -10;
  }

  protected override updateAnimation(deltaMs: number): void {
    super.updateAnimation(deltaMs);
    // `updatePosition` puts the model back in its slot earlier in each update, so this offset
    // starts afresh and doesn't add up. The peak is 5 units at 80 ms, and it is gone by 1180 ms,
    // well within the reload time.
    this.recoil.displace(this.modelSprite.position);
  }

  protected override fire(): void {
    super.fire();
    this.recoil.kick(this.modelRotation);
    // Chosen at the moment of firing and kept by the callback, so the shell lands there even if
    // the battle ends during its flight. With no target, there is still flash and recoil but no
    // explosion.
    const target = this.gameUnit.attackingBattle?.defendingProvince ?? this.threatenedFrom;
    if (target) afterFlight(this.game, SHELL.flightMs, () => this.spawnExplosion(target));
  }

  protected spawnExplosion({ centerPos, approxRadius }: Province): void {
    // Called once for each axis: a radius of 20 scatters the impact by up to 10 units either way
    // in x and in y.
    const scatter = () => between(-0.5, 0.5) * approxRadius;
    const impact = { x: centerPos.x + scatter(), y: centerPos.y + scatter() };
    spawnExplosion(this.game, impact, SHELL.burstScale, SHELL.burstSpeed);
  }
}

export class AntiTankSprite extends ArtillerySprite {}

/** In ms. */
const SCAN = { scanDuration: 3000, halfTurnMs: 800, turnSpreadMs: 500, restMs: 1200, restSpreadMs: 5000 };

/** Deployed, it stands on its base and scans the sky; on the march the base is packed away. */
export class AntiAirSprite extends UnitSprite {
  readonly baseSprite: Sprite = this.addChild(this.createPart('m1a1_antiAir_base'));
  /**
   * Added after the base, and so drawn above it.
   */
  readonly gunSprite: Sprite = this.addChild(this.createPart('m1a1_antiAir_gun'));
  gunRotation = 0;
  private isScanning = false;
  private turn: Animation | null = null;
  private nextScanTargetTime = 0;

  constructor(...args: ModelArguments) {
    super(...args);
    // The gun turns about a point near its rear end instead of its middle.
    this.gunSprite.anchor.set(0.15, 0.5);
    // `updateTransportShip` rewrites `visible` on each update, so the picture is hidden through
    // `renderable`. Its position is still needed to place the base and the gun.
    this.modelSprite.renderable = false;
  }

  protected override updateAnimation(deltaMs: number): void {
    const { baseSprite, gunSprite, gameUnit: unit } = this;
    const isDeployed = unit.isStationary || unit.attackingBattle !== null;
    if (isDeployed && !this.isScanning) this.startScanning();
    if (!isDeployed && this.isScanning) this.stopScanning();
    if (this.isScanning) this.updateScanning();

    // `updateTransportShip` runs earlier in the same update, so the parts give way to the ship
    // without a frame's delay.
    gunSprite.visible = this.transportShipSprite === null;
    baseSprite.visible = gunSprite.visible && isDeployed;
    baseSprite.position.copyFrom(this.modelSprite.position);
    gunSprite.position.copyFrom(this.modelSprite.position);
    gunSprite.rotation = this.gunRotation;
    super.updateAnimation(deltaMs);
  }

  protected startScanning(): void {
    this.isScanning = true;
    this.nextScanTargetTime = 0;
  }

  protected stopScanning(): void {
    this.isScanning = false;
    // The running tween writes `gunRotation`, so it is stopped before the gun is set to the front.
    this.turn?.stop();
    this.turn = null;
    this.gunRotation = 0;
  }

  protected updateScanning(): void {
    if (!this.isGamePaused() && this.game.timeElapsed >= this.nextScanTargetTime) this.pickNewScanTarget();
  }

  protected pickNewScanTarget(): void {
    const { animations, timeElapsed } = this.game;
    const swing = between(-Math.PI, Math.PI);
    // Longer swings take longer: a quarter turn needs 3000 + 400 ms plus up to 500.
    const turnMs = SCAN.scanDuration + (Math.abs(swing) / Math.PI) * SCAN.halfTurnMs + between(0, SCAN.turnSpreadMs);
    const gunRotation = this.gunRotation + swing;
    this.turn = animations.animate<AntiAirSprite>(this, { gunRotation }, turnMs, { easing: Easing.Quadratic.InOut });
    // The rest of 1200 to 6200 ms counts from the end of the turn, so two turns don't overlap.
    this.nextScanTargetTime = timeElapsed + turnMs + SCAN.restMs + between(0, SCAN.restSpreadMs);
  }
}
