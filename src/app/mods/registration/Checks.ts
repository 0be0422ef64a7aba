import { isRecord } from '@/simulation/foundations/values';
import { isRegistrationLocked, resolveModPath } from './window';

export type Definition = Record<string, unknown>;

export const isGiven = (value: unknown) => value !== undefined && value !== null;
export const isName = (value: unknown): value is string => typeof value === 'string' && value !== '';
/** Nothing but a finite number can be saved, or compared between two worlds. */
export const isNumber = (value: unknown): value is number => Number.isFinite(value);
export const fieldsOf = (definition: unknown): Definition => (isRecord(definition) ? definition : {});

/** The base class itself is no subclass. */
export function isSubclass<Base extends { prototype: object }>(value: unknown, base: Base): value is Base {
  return typeof value === 'function' && Object.prototype.isPrototypeOf.call(base.prototype, value.prototype);
}

/** A field that is set to undefined keeps its default. */
export function givenFields(fields: Definition): Definition {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
}

/** The checks of one call to an entry of the global. The first is always whether registration is still open. */
export class Checks {
  private readonly tooLate: string;

  constructor(
    private readonly entry: string,
    subject: string,
  ) {
    this.tooLate = `${subject} must be registered at the top of main.js, while the mods are loading`;
    if (isRegistrationLocked()) this.refuse(this.tooLate);
  }

  refuse(reason: string): never {
    throw new TypeError(`Kestrova.${this.entry}: ${reason}`);
  }

  /** A field with a fallback may be left out. */
  number(definition: Definition, field: string, fallback?: number): number {
    const value = definition[field] ?? fallback;
    return isNumber(value) ? value : this.refuse(`${field} must be a number`);
  }

  iconUrl({ icon }: Definition): string {
    if (typeof icon !== 'string') this.refuse('icon must be the path of an image in the mod folder');
    return resolveModPath(icon) ?? this.refuse(this.tooLate);
  }
}
