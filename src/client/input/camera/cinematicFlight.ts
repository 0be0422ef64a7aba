/*
 * Flies the camera between two stored views by animating a single progress value from 0 to 1 and
 * placing the view from it on each update. A change of speed restarts the animation from the
 * progress reached. Arrival and cancelling take the same way out, which drops the tween and brings
 * the interface back.
 */
import { Easing } from '@tweenjs/tween.js';
import { clamp } from '@/app/clamp';
import type { Animation } from '../../map/Animations';
import type { Camera } from './Camera';

export interface CinematicView {
  x: number;
  y: number;
  zoom: number;
}

const SHORTEST_FLIGHT_SECONDS = 0.5;
const LONGEST_FLIGHT_SECONDS = 600;

/** A slow flight between two stored views, with the interface hidden. */
export class CinematicFlight {
  startCinematicMove(this: Camera): Animation | null {
    if (!this.cinematicPos1 || !this.cinematicPos2) return null;
    this.cinematicProgress.value = 0;
    fly(this);
    this.game.hideDebugUi();
    return this.cinematicMoveTween;
  }

  updateCinematicSpeed(this: Camera, seconds: number): void {
    this.cinematicMoveSpeed = clamp(seconds, SHORTEST_FLIGHT_SECONDS, LONGEST_FLIGHT_SECONDS);
    if (this.cinematicMoveTween) fly(this);
  }

  cancelCinematicMove(this: Camera): void {
    if (!this.cinematicMoveTween) return;
    this.cinematicMoveTween.stop();
    this.cinematicMoveTween = null;
    this.game.showDebugUi();
  }
}

/** Flies the rest of the way, from the progress reached. */
function fly(camera: Camera): void {
  const { cinematicPos1: from, cinematicPos2: to, cinematicProgress: progress } = camera;
  if (!from || !to) return;
  const between = (key: keyof CinematicView) => from[key] + (to[key] - from[key]) * progress.value;
  const onUpdate = () => {
    camera.setPosition(between('x'), between('y'));
    camera.zoomTowards(between('zoom'));
  };
  // Only the remaining share of the time is left: at progress 0.25 and 40 seconds for the whole
  // flight, 30 seconds.
  const durationMs = (1 - progress.value) * camera.cinematicMoveSpeed * 1000;
  // Two running tweens would both write the same progress value.
  camera.cinematicMoveTween?.stop();
  camera.cinematicMoveTween = camera.game.animations.animate(progress, { value: 1 }, durationMs, {
    easing: Easing.Cubic.Out,
    onUpdate,
    onComplete: () => camera.cancelCinematicMove(),
  });
  // Places the view at once instead of waiting for the animation's first step.
  onUpdate();
}
