import { Easing, Tween } from '@tweenjs/tween.js';

export type Animation = Pick<Tween, 'stop' | 'update'>;

export interface AnimationOptions {
  easing?: (progress: number) => number;
  delayMs?: number;
  onUpdate?: () => void;
  onComplete?: () => void;
}

/** The map's property animations. They run on the map's own clock and so stand still when frames stop. */
export class Animations {
  private readonly running = new Set<Animation>();

  constructor(private readonly clock: { timeElapsed: number }) {}

  /** Moves numeric properties of `target` from their present values to `goal`. Stop the result to end it early. */
  animate<Target extends object>(
    target: Target,
    goal: { [Key in keyof Target as Target[Key] extends number ? Key : never]?: number },
    durationMs: number,
    { easing = Easing.Linear.None, delayMs = 0, onUpdate, onComplete }: AnimationOptions = {},
  ): Animation {
    const tween = new Tween(target)
      .to(goal, durationMs)
      .easing(easing)
      .delay(delayMs)
      .onUpdate(onUpdate)
      .onComplete(onComplete)
      .start(this.clock.timeElapsed);
    this.running.add(tween);
    return tween;
  }

  update(): void {
    for (const animation of this.running) {
      if (!animation.update(this.clock.timeElapsed)) this.running.delete(animation);
    }
  }
}
