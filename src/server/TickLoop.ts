import type { Cancel, ServerEnvironment } from './environment';

/** After a stall the game slows down instead of racing: a frame makes up for this much time at most. */
const MAX_CATCH_UP_MS = 50;

/** Fires ticks of a fixed length from the display's frames. */
export class TickLoop {
  private cancelFrame: Cancel | null = null;
  /** Tells a frame that the loop was restarted or stopped from inside one of its ticks. */
  private run = 0;

  constructor(
    private readonly environment: ServerEnvironment,
    private readonly tick: () => void,
  ) {}

  start(tickTimeMs: number): void {
    this.stop();
    const run = this.run;
    let accumulatedTime = 0;
    let lastFrameTime = this.environment.now();

    const onFrame = (frameTime: number) => {
      // Asked for first, so that a tick that throws does not end the game.
      this.cancelFrame = this.environment.nextFrame(onFrame);
      // A frame is stamped when it begins, which can be before the loop started.
      const passed = Math.max(0, frameTime - lastFrameTime);
      lastFrameTime += passed;
      accumulatedTime = Math.min(accumulatedTime + passed, Math.max(tickTimeMs, MAX_CATCH_UP_MS));
      while (run === this.run && accumulatedTime >= tickTimeMs) {
        accumulatedTime -= tickTimeMs;
        this.tick();
      }
    };
    this.cancelFrame = this.environment.nextFrame(onFrame);
  }

  stop(): void {
    this.run++;
    this.cancelFrame?.();
    this.cancelFrame = null;
  }
}
