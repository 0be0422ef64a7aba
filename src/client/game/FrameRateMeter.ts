/** A stall counts as no more than this, so that one of them does not spoil the average. */
const LONGEST_FRAME_MS = 100;

export class FrameRateMeter {
  private readonly fpsTestTimeMs = 1000;
  /** Over the frames counted so far, in ms: their own work, and the time from each to the next. */
  private tickDeltaSum = 0;
  private frameDeltaSum = 0;
  private fpsTickCount = 0;

  /** Once a second returns the rate achieved and, in parentheses, the rate that the frames' own work would allow. */
  onFPS(workMs: number, deltaMs: number): string | null {
    this.tickDeltaSum += workMs;
    this.frameDeltaSum += Math.min(deltaMs, LONGEST_FRAME_MS);
    this.fpsTickCount++;
    if (this.frameDeltaSum <= this.fpsTestTimeMs) return null;
    const rate = (totalMs: number) => Math.round((1000 * this.fpsTickCount) / totalMs);
    const averageFrameFps = rate(this.frameDeltaSum);
    const averageTickFps = rate(this.tickDeltaSum);
    this.tickDeltaSum = 0;
    this.frameDeltaSum = 0;
    this.fpsTickCount = 0;
    return `${averageFrameFps} (${averageTickFps})`;
  }
}
