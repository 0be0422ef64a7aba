// The collection draws every flag at 4:3. Stretching that to 5:3 would turn discs into ovals, so the extra width
// goes into the columns in which nothing happens.

import type { Pixels } from '../drawing/picture';
import { range } from '../drawing/svg';

const CHANNEL_TOLERANCE = 6;
/** Where this share of a column differs from the one before it, an upright stripe ends. */
const STRIPE_EDGE_SHARE = 0.95;
/** A narrower run of plain columns between two figures is an arm of a cross or a gap in an emblem. */
const LEAST_INNER_RUN_SHARE = 0.23;

function changedShare({ data, width, height }: Pixels, x: number): number {
  if (x === 0) return 0;
  let changed = 0;
  for (let y = 0; y < height; y++) {
    const at = (y * width + x) * 4;
    if (range(4).some((c) => Math.abs(data[at + c]! - data[at + c - 4]!) > CHANNEL_TOLERANCE)) changed++;
  }
  return changed / height;
}

/** Cuts a list before every item that begins something new. */
function splitBefore(columns: number[], begins: (x: number) => boolean): number[][] {
  const parts: number[][] = [];
  for (const x of columns) {
    if (parts.length === 0 || begins(x)) parts.push([]);
    parts.at(-1)?.push(x);
  }
  return parts;
}

/** The columns of one upright stripe that take its extra width: the plain ones, or all when there are none. */
function columnsToRepeat(stripe: number[], changes: number[]): number[] {
  const runs = splitBefore(stripe, (x) => changes[x] !== 0);
  const isMargin = (run: number[]) => run.length > 2 && (run === runs[0] || run === runs.at(-1));
  const plain = runs.filter((run) => isMargin(run) || run.length >= changes.length * LEAST_INNER_RUN_SHARE);
  return plain.length > 0 ? plain.flatMap((run) => run.slice(1, -1)) : stripe;
}

export function widen(flag: Pixels, width: number): Pixels {
  const changes = range(flag.width).map((x) => changedShare(flag, x));
  const weights = changes.map(() => 1);
  for (const stripe of splitBefore(range(flag.width), (x) => changes[x]! >= STRIPE_EDGE_SHARE)) {
    const repeated = columnsToRepeat(stripe, changes);
    for (const x of repeated) weights[x]! += (stripe.length * (width / flag.width - 1)) / repeated.length;
  }

  const data = Buffer.alloc(width * flag.height * 4);
  let [source, reach] = [0, weights[0]!];
  for (let x = 0; x < width; x++) {
    while (reach <= x + 0.5 && source < flag.width - 1) reach += weights[++source]!;
    for (let y = 0; y < flag.height; y++) {
      data.writeUInt32LE(flag.data.readUInt32LE((y * flag.width + source) * 4), (y * width + x) * 4);
    }
  }
  return { data, width, height: flag.height };
}
