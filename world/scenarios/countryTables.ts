/*
 * Looks up nations and ideologies and reads the country tables. The nations table is read once,
 * when the module loads, and `idOf` goes through `nation`, so an unknown key meets the same check
 * in both. The country tables are read anew on each call.
 */
import { type Ideology, ideologies } from '@/simulation/kinds';
import { required } from '../lists';
import { readTable } from '../tables';

const NATIONS = new Map(readTable('nations', ['id', 'key', 'name', 'colour']).map((row) => [row.key, row]));
const FIGURES = ['population', 'economy', 'industry', 'aggressiveness'] as const;

export function nation(key: string) {
  return required(NATIONS.get(key), `the nation ${key}`);
}

export function idOf(key: string): number {
  return Number(nation(key).id);
}

export function readCountries1936() {
  return readTable('countries1936', ['key', 'name', 'ideology', 'flag', ...FIGURES, 'homeland', 'possessions']);
}

export function readCountriesModern() {
  return readTable('countriesModern', ['key', 'ideology', ...FIGURES, 'territory']);
}

/**
 * The name must match a key of `ideologies` exactly, capitals included.
 */
export function parseIdeology(name: string): Ideology {
  return required(Object.entries(ideologies).find(([known]) => known === name)?.[1], `the ideology ${name}`);
}
