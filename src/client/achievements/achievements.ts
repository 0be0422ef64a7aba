/*
 * Holds the achievements as a table of data, each with a check that judges the player's country in
 * the current world. An entry is tried either when one of its events occurs, with that event's
 * payload, or at a regular interval of ticks without one. The checks keep no progress of their
 * own; only the count of conquerable provinces is remembered between calls.
 */
import type { Country } from '@/simulation/countries/Country';
import type { SimulationEvents } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { ClientGame } from '../game/ClientGame';

/** The same in both built-in scenarios. */
const LUXEMBOURG_ID = 118;
const SHARE_OF_A_CONQUERED_WORLD = 0.9;

export interface AchievementContext {
  game: ClientGame;
  gameProcessor: GameProcessor;
  ownCountry: Country;
}

/** The world's events that an achievement may wait for. */
export type AchievementEvent = 'onCountryFormed';

/** Checked at each of its `events`, or without a payload every `pollTicks` ticks. */
export interface AchievementDefinition {
  /** As the platform knows it. */
  id: string;
  name: string;
  description: string;
  events?: AchievementEvent[];
  pollTicks?: number;
  check(payload: SimulationEvents[AchievementEvent] | undefined, context: AchievementContext): boolean;
}

/**
 * Keyed by the province collection, so another world gets its own count and a discarded one can be
 * freed. A count is never refreshed: it relies on `isOwnable` and `isImpassable` staying as they
 * are.
 */
const conquerableCounts = new WeakMap<object, number>();

function countConquerableProvinces({ PROVINCES }: GameProcessor): number {
  const count =
    conquerableCounts.get(PROVINCES) ??
    [...PROVINCES].filter(({ isOwnable, isImpassable }) => isOwnable && !isImpassable).length;
  conquerableCounts.set(PROVINCES, count);
  return count;
}

export const ACHIEVEMENTS: readonly AchievementDefinition[] = [
  {
    id: 'FORM_ROMAN_EMPIRE',
    name: 'Senatus Populusque Romanus',
    description: 'Proclaim the Roman Empire.',
    events: ['onCountryFormed'],
    // Without a payload the comparison fails, and so it does when another country forms the
    // empire.
    check: (formed, { ownCountry }) => formed?.country === ownCountry && formed.formable.nameKey === 'roman_empire',
  },
  {
    id: 'WORLD_CONQUEST_LUXEMBOURG',
    name: 'The Impossible',
    description: 'Conquer the world as Luxembourg.',
    pollTicks: 100,
    // The cheap id test comes first, so no other country causes a count. The share is rounded up:
    // of 1001 provinces, 900.9 becomes 901.
    check: (_, { ownCountry, gameProcessor }) =>
      ownCountry.id === LUXEMBOURG_ID &&
      ownCountry.provinceSet.size >= Math.ceil(SHARE_OF_A_CONQUERED_WORLD * countConquerableProvinces(gameProcessor)),
  },
];
