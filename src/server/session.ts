import type { Difficulty } from '@/simulation/kinds';
import type { MapConfiguration } from '@/simulation/scenario/MapConfiguration';
import type { FullGameState } from '@/simulation/state/fullState';

/** How the client reaches its game. */
export type ConnectionConfig =
  | { type: 'singleplayer' }
  | { type: 'custom_host' }
  | { type: 'relay_join'; relayUrl: string; relayChannelId: string }
  | { type: 'direct_official'; address: string; joinCode?: string };

/** What a saved game holds: the whole world, and the player's armies, which only the client reads. */
export type SavedGameState = FullGameState & { playerArmyState?: unknown };

/** Which scenario a game was started from. */
export interface ScenarioReference {
  id?: string;
  displayName?: string;
  /** The scenario's publishing identity. */
  scenarioId?: string | null;
  authorId?: string | null;
  isUserScenario?: boolean;
}

export interface HostOptions {
  isPublicGame: boolean;
  /** Countries are held per account: a player cannot switch, and gets his own back when he returns. */
  lockCountrySelection: boolean;
  allowCustomPuppets: boolean;
  serverName: string;
}

/** What is being started. A joining client begins with `isSingleplayer` alone and learns the rest from the server. */
export interface GameSession extends Partial<HostOptions> {
  isSingleplayer: boolean;
  map?: string;
  isScenarioEditor?: boolean;
  isTutorial?: boolean;
  difficulty?: Difficulty | null;
  /** The document from which a new world is built. */
  mapConfiguration?: MapConfiguration;
  scenario?: ScenarioReference;
  saveData?: SavedGameState;
  /** The country that the loaded game was played with; null for a spectator's. */
  loadedCountryId?: number | null;
  isClientHosted?: boolean;
  isHostMigration?: boolean;
  startingYear?: number | null;
}
