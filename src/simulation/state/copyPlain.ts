import { isRecord } from '../utilFuncs/values';

/**
 * A deep copy of lists and plain records, without the keys that hold nothing. The state hash ignores such a key,
 * but MessagePack would bring it back as null, which the hash does not ignore.
 */
export function copyPlain<T>(value: T): T;
export function copyPlain(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copyPlain);
  if (!isRecord(value)) return value;
  const copy: Record<string, unknown> = {};
  for (const key of Object.keys(value)) {
    if (value[key] !== undefined) copy[key] = copyPlain(value[key]);
  }
  return copy;
}
