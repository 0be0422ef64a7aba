// Flashes, bursts and recoil. They all run on the map's clock.
import { Easing } from '@tweenjs/tween.js';
import { AnimatedSprite, type PointData, type SpriteOptions, Texture } from 'pixi.js';
import type { ClientGame } from '../../game/ClientGame';

export const FULL_TURN = 2 * Math.PI;
const KICK_MS = 80;

/** Chance for the eye only; the world has its own. */
export function between(low: number, high: number): number {
  return low + Math.random() * (high - low);
}

export interface AnimationLook extends Omit<SpriteOptions, 'texture'> {
  frames: string;
  /** Frames per sixtieth of a second. */
  animationSpeed: number;
}

/** It plays only as its owner steps it with the game's ticker. */
export function createAnimation(game: ClientGame, { frames, ...look }: AnimationLook, loop = true): AnimatedSprite {
  const textures = game.assets.sprites.animations[frames] ?? [Texture.EMPTY];
  const animation = new AnimatedSprite({ anchor: 0.5, ...look, textures, loop, autoUpdate: false });
  animation.play();
  return animation;
}

/** Hidden until it is fired. */
export function createFlash(game: ClientGame, look: AnimationLook): AnimatedSprite {
  const flash = createAnimation(game, { ...look, anchor: { x: 0, y: 0.5 }, visible: false }, false);
  flash.onComplete = () => {
    flash.visible = false;
  };
  return flash;
}

export function fireFlash(flash: AnimatedSprite): void {
  flash.visible = true;
  flash.gotoAndPlay(0);
}

export function stepFlash(game: ClientGame, flash: AnimatedSprite): void {
  if (isGamePaused(game)) flash.visible = false;
  if (flash.visible) flash.update(game.ticker);
}

export function isGamePaused(game: ClientGame): boolean {
  return game.gameProcessor.gameSpeed === 0;
}

/** Lets a shell land after its flight, unless the game is paused by then. */
export function afterFlight(game: ClientGame, flightMs: number, land: () => void): void {
  game.animations.animate({}, {}, flightMs, { onComplete: () => isGamePaused(game) || land() });
}

export function spawnExplosion(game: ClientGame, position: PointData, scale: number, animationSpeed: number): void {
  const look = { frames: 'explosion_4/explosion_4', position, scale, animationSpeed, rotation: between(0, FULL_TURN) };
  const explosion = game.effectsContainer.addChild(createAnimation(game, look, false));
  explosion.onComplete = () => explosion.removeFromParent();
}

/** A gun throws its model back, and the model returns slowly. */
export class Recoil {
  private firedAt = Number.NEGATIVE_INFINITY;
  private direction = 0;

  constructor(
    private readonly clock: { timeElapsed: number },
    private readonly distance: number,
    private readonly returnMs: number,
  ) {}

  /** The direction is that of the shot. */
  kick(direction: number): void {
    this.firedAt = this.clock.timeElapsed;
    this.direction = direction;
  }

  displace(position: PointData): void {
    const age = this.clock.timeElapsed - this.firedAt;
    if (age >= KICK_MS + this.returnMs) return;
    const share =
      age < KICK_MS ? Easing.Cubic.Out(age / KICK_MS) : 1 - Easing.Quadratic.InOut((age - KICK_MS) / this.returnMs);
    position.x -= share * this.distance * Math.cos(this.direction);
    position.y -= share * this.distance * Math.sin(this.direction);
  }
}
