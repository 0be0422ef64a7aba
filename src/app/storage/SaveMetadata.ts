import type { FlagData } from '@/simulation/countries/FlagData';
import { isRecord } from '@/simulation/foundations/values';
import type { Difficulty } from '@/simulation/kinds';

/** What the save list knows of a saved game without unpacking it. */
export interface SaveMetadata {
  /** The key in every backend. */
  saveName: string;
  title: string;
  /** In ms since 1970. */
  savedAt: number;
  scenarioMap: string;
  scenarioDisplayName: string;
  scenarioDifficulty: Difficulty | null;
  scenarioId: string | null;
  scenarioAuthorId: string | null;
  scenarioIsUserScenario: boolean;
  ownCountryName: string;
  /** Null for a spectator's save. */
  ownCountryId: number | null;
  ownCountryFlag: { flagData: FlagData } | null;
  /** The date in the game, as ISO 8601 text in UTC. */
  gameDate: string;
  gameTick: number;
  gameId: string;
  version: string;
  modHash: string | null;
  /** Only on autosaves: the interval, such as "6mo", or "last" for one that ended a game. */
  autosaveType?: string;
  /** Only on autosaves: the run of the client game that made it. */
  autosaveSessionId?: string;
  /** Added by the listing, never stored. */
  isIncompatible?: boolean;
}

export type SaveOutcome =
  { success: true; metadata: SaveMetadata } | { success: false; error: string; isOutOfSpace: boolean };

/** Lenient on purpose: whatever has a name is listed, so that the player can try to load it, or delete it. */
export function isSaveMetadata(value: unknown): value is SaveMetadata {
  return isRecord(value) && typeof value.saveName === 'string';
}
