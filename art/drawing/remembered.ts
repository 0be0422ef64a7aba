// Drawing and packing pictures takes a while. What came of it is kept, so that a change makes only those pictures anew
// that it touches.
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { deserialize, serialize } from 'node:v8';

/** Results by the hash of all that they follow from. */
type Results = Map<string, Uint8Array>;

let earlier: Results = new Map();
let current: Results = new Map();

export function recallResults(file: string): void {
  earlier = existsSync(file) ? deserialize(readFileSync(file)) : new Map();
  current = new Map();
}

/** Only those that have been asked for since: the rest belong to no picture any more. */
export const packResults = (): Uint8Array => serialize(current);

/** @param causes everything that the result depends on, settings and library versions included. */
export async function remembered(
  causes: (string | Uint8Array)[],
  work: () => Promise<Uint8Array>,
): Promise<Uint8Array> {
  const hash = createHash('sha1');
  for (const cause of causes) hash.update(cause);
  const key = hash.digest('hex');
  const result = current.get(key) ?? earlier.get(key) ?? (await work());
  current.set(key, result);
  return result;
}
