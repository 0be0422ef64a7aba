// Scenario documents come from strangers. A reader takes anything and gives back a sound value, or nothing.
import { createFlagData, type FlagData } from '../countries/FlagData';
import { isRecord } from '../foundations/values';
import { type Ideology, isIdeology } from '../kinds';

export type Reader<T> = (value: unknown) => T | undefined;

/** One reader for each field of a record. */
export type FieldReaders<T> = { [Key in keyof Required<T>]: Reader<T[Key]> };

/** Far beyond any real stockpile, yet no sum or product of the rules takes it to infinity. */
export const MAX_AMOUNT = 1e12;

/** Half of a character that takes two code units, such as an emoji. The packer changes it, and worlds would differ. */
const CHARACTER_HALVES = /\p{Surrogate}/gu;

export const cutText = (text: string, maxLength: number): string =>
  text.slice(0, maxLength).replace(CHARACTER_HALVES, '');

/** A longer text is cut. */
export function textUpTo(maxLength: number): Reader<string> {
  return (value) => (typeof value === 'string' ? cutText(value, maxLength) : undefined);
}

export const readText = textUpTo(Number.POSITIVE_INFINITY);

export const readSwitch: Reader<boolean> = (value) => (value == null ? undefined : Boolean(value));

export const readNumber: Reader<number> = (value) =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;

export const readWholeNumber: Reader<number> = (value) => (Number.isSafeInteger(value) ? readNumber(value) : undefined);

export const readIdeology: Reader<Ideology> = (value) => (isIdeology(value) ? value : undefined);

/** A number beyond the limits becomes the limit. */
export function numberWithin(least: number, most: number): Reader<number> {
  return (value) => {
    const number = readNumber(value);
    return number === undefined ? undefined : Math.min(Math.max(number, least), most);
  };
}

export function oneOf<T>(options: readonly T[]): Reader<T> {
  return (value) => options.find((option) => option === value);
}

/** Unsound entries are left out. */
export function listOf<T>(read: Reader<T>): Reader<T[]> {
  return (value) => (Array.isArray(value) ? value.map(read).filter((entry) => entry !== undefined) : undefined);
}

/** Unsound and unknown fields are left out; without one of the `required` fields, the whole record is. */
export function recordOf<T extends object>(readers: FieldReaders<T>, required: (keyof T)[] = []): Reader<T> {
  const isComplete = (record: Partial<T>): record is T => required.every((key) => key in record);
  return (value) => {
    if (!isRecord(value)) return undefined;
    const record: Partial<T> = {};
    for (const key in readers) {
      const field = readers[key](value[key]);
      if (field !== undefined) record[key] = field;
    }
    return isComplete(record) ? record : undefined;
  };
}

const readFlagFields = recordOf<Partial<FlagData>>({
  firstColor: readWholeNumber,
  secondColor: readWholeNumber,
  thirdColor: readWholeNumber,
  fourthColor: readWholeNumber,
  underIconName: readText,
  iconName: readText,
  overIconName: readText,
  historicalFlagName: readText,
});

export const readFlag: Reader<FlagData> = (value) =>
  isRecord(value) ? createFlagData(readFlagFields(value)) : undefined;
