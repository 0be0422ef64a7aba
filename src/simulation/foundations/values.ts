// Small functions on numbers, texts, lists and plain records.
import { detMat } from '../maths/detMat';

/** Rounds to a number of decimal digits. */
export function setPrescision(value: number, digits: number): number {
  const scale = detMat.pow(10, digits);
  return detMat.round(value * scale) / scale;
}

export function capitalizeFirstLetter(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

export function arraysEqual<T>(a: readonly T[] | null | undefined, b: readonly T[] | null | undefined): boolean {
  if (a === b) return true;
  if (!a || !b || a.length !== b.length) return false;
  return a.every((item, index) => item === b[index]);
}

/** A record with keys: neither null nor a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function hasEntries(record: object): boolean {
  return Object.keys(record).length > 0;
}

/** Equality of structure and values. The order of keys does not matter. */
export function deepEqualsJsonValue(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((item, index) => deepEqualsJsonValue(item, b[index]));
  }
  if (!isRecord(a) || !isRecord(b)) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && deepEqualsJsonValue(a[key], b[key]))
  );
}

export function idsOf(items: Iterable<{ readonly id: number }>): number[] {
  const ids = [];
  for (const item of items) ids.push(item.id);
  return ids;
}

/** What these ids name, in their order; ids that name nothing are skipped. */
export function findByIds<T>(collection: { get(id: number): T | undefined }, ids: Iterable<number> | undefined): T[] {
  const found: T[] = [];
  for (const id of ids ?? []) {
    const item = collection.get(id);
    if (item) found.push(item);
  }
  return found;
}
