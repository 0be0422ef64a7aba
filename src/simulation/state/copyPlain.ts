import { isRecord } from '../foundations/values';

/**
 * A deep copy of lists and plain records, without the keys that hold nothing. The state hash ignores such a key,
 * but MessagePack would bring it back as null, which the hash does not ignore.
 */
export function copyPlain<T>(value: T): T;
export function copyPlain(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copyPlain);
  if (!isRecord(value)) return value;
  // Filled key by key, a large record would become a hash table, which is several times slower to make and to save.
  const copy = { ...value };
  for (const key in copy) {
    const field = copy[key];
    if (field === undefined) delete copy[key];
    else if (typeof field === 'object') copy[key] = copyPlain(field);
  }
  return copy;
}
