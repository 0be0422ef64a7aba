import { createRandom, type Draw } from '@/simulation/maths/random';
import type { Cancel, ServerEnvironment } from '../environment';

interface Timer {
  dueAt: number;
  run(): void;
}

/** A world outside in which nothing happens until it is told to, for tests and tools. */
export class ManualEnvironment implements ServerEnvironment {
  readonly chance: Draw;
  readonly pendingFrames = new Set<(frameTime: number) => void>();
  private readonly timers = new Set<Timer>();
  private time = 0;

  constructor(seed = 'test') {
    this.chance = createRandom(`set-up ${seed}`).quick;
  }

  now(): number {
    return this.time;
  }

  nextFrame(run: (frameTime: number) => void): Cancel {
    const request = (frameTime: number) => run(frameTime);
    this.pendingFrames.add(request);
    return () => this.pendingFrames.delete(request);
  }

  after(ms: number, run: () => void): Cancel {
    const timer = { dueAt: this.time + ms, run };
    this.timers.add(timer);
    return () => this.timers.delete(timer);
  }

  every(ms: number, run: () => void): Cancel {
    let cancel: Cancel;
    const repeat = () => {
      cancel = this.after(ms, repeat);
      run();
    };
    cancel = this.after(ms, repeat);
    return () => cancel();
  }

  /** Lets time pass without frames, and runs the timers on the way. */
  wait(ms = 0): void {
    const end = this.time + ms;
    for (let timer = this.firstDueBy(end); timer; timer = this.firstDueBy(end)) {
      this.timers.delete(timer);
      this.time = Math.max(this.time, timer.dueAt);
      timer.run();
    }
    this.time = end;
  }

  /** Lets time pass as in a frozen page: timers run late, at the next `wait`. */
  stall(ms: number): void {
    this.time += ms;
  }

  frame(afterMs: number): void {
    this.wait(afterMs);
    const frames = [...this.pendingFrames];
    this.pendingFrames.clear();
    for (const run of frames) run(this.time);
  }

  private firstDueBy(time: number): Timer | undefined {
    return [...this.timers].filter(({ dueAt }) => dueAt <= time).sort((a, b) => a.dueAt - b.dueAt)[0];
  }
}
