import { setImmediate as nextRound, setTimeout as sleep } from 'node:timers/promises';
import { Allowance } from '@/server/Allowance';
import type { Limits } from './limits';

/** Requests that have been read and wait for their turn. The others wait outside, where they take less memory. */
const READY_REQUESTS = 16;
/** Whoever has not read an answer for so long, while others wait for their turn, makes way. */
const READING_PATIENCE_MS = 15_000;
/** How much longer than its work an address rests once its allowance is used up. */
const REST_PER_WORK = 5;

/** An HTTP response, for one. */
interface Answer {
  readonly destroyed: boolean;
  once(event: 'close', listener: () => void): unknown;
  destroy(): void;
}

/** The answers to one address. Each is built in its turn, and the games' frames come in between. */
export class Turns {
  private readonly queue: { answer: Answer; build(): Promise<void>; skip(): void }[] = [];
  /** From before they are built until they have been read. The oldest comes first. */
  private readonly underWay = new Set<Answer>();
  private readonly work: Allowance;
  private entrance = Promise.resolve();
  private isServing = false;
  private onTurn = () => {};
  private onRead = () => {};

  constructor(private readonly limits: Limits) {
    this.work = new Allowance(limits.answeringMs);
  }

  get isIdle(): boolean {
    return !this.isServing && this.underWay.size === 0 && this.work.isWhole(performance.now());
  }

  /** Even to look at a thousand requests takes long enough to be felt. */
  enter(): Promise<void> {
    this.entrance = this.entrance.then(() => this.letOneIn());
    return this.entrance;
  }

  /** The building must not wait for the network. False when it was left out, because nobody listens any more. */
  run(answer: Answer, build: () => Promise<void>): Promise<boolean> {
    return new Promise((resolve, reject) => {
      this.queue.push({ answer, build: () => build().then(() => resolve(true), reject), skip: () => resolve(false) });
      if (!this.isServing) void this.serve();
    });
  }

  private async letOneIn(): Promise<void> {
    await nextRound();
    while (this.queue.length >= READY_REQUESTS) {
      await new Promise<void>((resolve) => {
        this.onTurn = resolve;
      });
    }
  }

  private async serve(): Promise<void> {
    this.isServing = true;
    for (let next = this.queue.shift(); next; next = this.queue.shift()) {
      this.onTurn();
      while (this.underWay.size >= this.limits.answersUnderWay) await this.seeOneOut();
      if (next.answer.destroyed) {
        next.skip();
        continue;
      }
      this.keepUntilRead(next.answer);
      const startedAt = performance.now();
      await next.build();
      const now = performance.now();
      if (this.work.take(now, now - startedAt)) await nextRound();
      else await sleep((now - startedAt) * REST_PER_WORK);
    }
    this.isServing = false;
  }

  private keepUntilRead(answer: Answer): void {
    this.underWay.add(answer);
    answer.once('close', () => {
      this.underWay.delete(answer);
      this.onRead();
    });
  }

  private async seeOneOut(): Promise<void> {
    const [oldest] = this.underWay;
    const patience = setTimeout(() => oldest?.destroy(), READING_PATIENCE_MS);
    await new Promise<void>((resolve) => {
      this.onRead = resolve;
    });
    clearTimeout(patience);
  }
}
