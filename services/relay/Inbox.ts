import { copyToKeep, keptBytesOf } from './Outbox';
import type { Peer } from './Peer';

/** Beyond it, whoever owes most has to go. */
const MAX_WAITING_BYTES = 4 * 2 ** 20;

/** A player's frames that his host has not taken yet. */
interface Debt {
  sender: Peer;
  frames: Uint8Array[];
  bytes: number;
}

/** What waits for a game's host. The players who have sent it answer for it, not he. */
export class Inbox {
  /** Who has come and who has gone. */
  private news: Uint8Array[] = [];
  private readonly debts = new Map<Peer, Debt>();
  private bytes = 0;

  get isEmpty(): boolean {
    return this.news.length + this.debts.size === 0;
  }

  announce(news: Uint8Array): void {
    this.news.push(news);
  }

  forgetNews(): void {
    this.news = [];
  }

  add(sender: Peer, frame: Uint8Array): void {
    const debt = this.debts.get(sender) ?? { sender, frames: [], bytes: 0 };
    this.debts.set(sender, debt);
    debt.frames.push(copyToKeep(frame));
    this.charge(debt, keptBytesOf(frame));
    if (this.bytes <= MAX_WAITING_BYTES) return;
    const greatest = [...this.debts.values()].reduce((most, each) => (each.bytes > most.bytes ? each : most));
    greatest.sender.cutOff();
  }

  /** The smallest debt comes first, so that an order gets through a flood as if there were none. */
  take(): Uint8Array | undefined {
    if (this.news.length > 0 || this.debts.size === 0) return this.news.shift();
    const debt = [...this.debts.values()].reduce((least, each) => (each.bytes < least.bytes ? each : least));
    const frame = debt.frames.shift();
    if (debt.frames.length === 0) this.debts.delete(debt.sender);
    if (frame) this.charge(debt, -keptBytesOf(frame));
    return frame;
  }

  /** What he still had to say goes with him. */
  forget(sender: Peer): void {
    const debt = this.debts.get(sender);
    this.debts.delete(sender);
    if (debt) this.charge(debt, -debt.bytes);
  }

  private charge(debt: Debt, bytes: number): void {
    debt.bytes += bytes;
    this.bytes += bytes;
    debt.sender.owe(debt.bytes);
  }
}
