const MEASURING_WINDOW_MS = 1000;
/** A stall counts as no more than this, so that one of them does not spoil the average. */
const LONGEST_FRAME_MS = 100;

export class FrameRateMeter {
  private workMs = 0;
  private elapsedMs = 0;
  private frameCount = 0;

  /** Once a second returns the rate achieved and, in parentheses, the rate that the frames' own work would allow. */
  countFrame(workMs: number, deltaMs: number): string | null {
    this.workMs += workMs;
    this.elapsedMs += Math.min(deltaMs, LONGEST_FRAME_MS);
    this.frameCount++;
    if (this.elapsedMs <= MEASURING_WINDOW_MS) return null;
    const rate = (totalMs: number) => Math.round((1000 * this.frameCount) / totalMs);
    const text = `${rate(this.elapsedMs)} (${rate(this.workMs)})`;
    this.workMs = 0;
    this.elapsedMs = 0;
    this.frameCount = 0;
    return text;
  }
}
