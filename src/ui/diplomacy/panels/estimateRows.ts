/*
 * Prepares an acceptance estimate for display: listFactors turns its factors into labelled,
 * ordered rows, and verdictOf sorts the overall chance into one of three tones.
 */
import { builtText } from '@/app/formatting/names';
import type { AcceptanceEstimate } from '@/app/snapshots/diplomacy';
import type { TextKey } from '@/localisation/StringTable';
import { capitalizeFirstLetter, hasEntries } from '@/simulation/foundations/values';

/** A factor of this size or less would read as 0. */
const NEGLIGIBLE = 0.005;

export interface FactorRow {
  key: string;
  label: string;
  value: number;
}

export interface Verdict {
  key: TextKey;
  tone: 'likely' | 'uncertain' | 'unlikely';
}

/** The reasons for, then the reasons against, each with the weightiest first. Relations are spelt out. */
export function listFactors({ factors, relationsBreakdown = {} }: AcceptanceEstimate): FactorRow[] {
  // The relations factor gives way to its breakdown when that has entries, so the same relations
  // are not listed twice; with an empty breakdown the factor itself stays.
  const rows = Object.entries(factors)
    .flatMap((factor) =>
      factor[0] === 'relationsFactor' && hasEntries(relationsBreakdown) ? Object.entries(relationsBreakdown) : [factor],
    )
    .filter(([, value]) => Math.abs(value) > NEGLIGIBLE)
    .map(([key, value]) => ({ key, value, label: builtText(`diplo${capitalizeFirstLetter(key)}`) ?? key }))
    .sort((a, b) => Math.abs(b.value) - Math.abs(a.value));
  return [...rows.filter(({ value }) => value > 0), ...rows.filter(({ value }) => value < 0)];
}

/**
 * Takes the unrounded chance, and each bound belongs to the better verdict: 0.75 is likely, 0.7499
 * uncertain although it rounds to 75%.
 */
export function verdictOf(acceptanceChance: number): Verdict {
  if (acceptanceChance >= 0.75) return { key: 'diploVerdictLikely', tone: 'likely' };
  if (acceptanceChance >= 0.25) return { key: 'diploVerdictUncertain', tone: 'uncertain' };
  return { key: 'diploVerdictUnlikely', tone: 'unlikely' };
}
