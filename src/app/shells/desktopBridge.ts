import type { GameAddress } from '@/server/protocol/lobby';
import type { ConnectionConfig } from '@/server/session';
import type { SaveMetadata } from '../storage/SaveMetadata';
import type { LauncherBridge } from './launcherBridge';

export interface DesktopSaves {
  /** A full disk rejects with a message that contains "ENOSPC". */
  saveGame(saveName: string, metadata: SaveMetadata, bytes: Uint8Array): Promise<void>;
  listSaves(): Promise<unknown[]>;
  loadGame(saveName: string): Promise<Uint8Array>;
  deleteSave(saveName: string): Promise<void>;
}

export interface DesktopScenarios {
  saveScenario(saveName: string, json: string): Promise<void>;
  loadScenario(saveName: string): Promise<string>;
  /** The stored records, each with its `saveName`. */
  listScenarios(): Promise<unknown[]>;
  deleteScenario(saveName: string): Promise<void>;
}

export interface EnabledMod {
  name: string;
  /** Of its `main.js`, and the base of its pictures' paths. */
  scriptUrl: string;
}

/** What the desktop shell offers its pages. Optional operations are called only where the shell has them. */
export interface DesktopBridge extends DesktopSaves, DesktopScenarios, LauncherBridge {
  getAuth(): Promise<{ user?: { id: string; name: string } | null; gameToken?: string }>;
  login(): Promise<{ user: { id: string; name: string }; gameToken?: string }>;
  /** In load order. */
  getEnabledModsScriptUrls?(): Promise<EnabledMod[]>;
  /** Equal for two players exactly when they run the same mods in the same versions; null without mods. */
  getModHash?(): Promise<string | null>;
  /** With their versions, for players whose hash differs. They are only shown. */
  getModNames?(): Promise<string[]>;
  onDevToolsOpened?(listener: () => void): void;
  requestQuit?(): void;
  openWorkshopPage?(): void;
  markContentCorrupt?(): Promise<void>;
  onSteamJoinGame?(listener: (request: GameAddress) => void): void;
  steamGetPendingJoin?(): Promise<GameAddress | null>;
  startSteamLobby?(connection: ConnectionConfig & { relayChannelId?: string }): void;
  steamRichPresence?(key: string, tokens?: { year: string; nation: string }): void;
  stopSteamLobby?(): void;
  isSteamOverlayEnabled?(): Promise<boolean>;
  steamOpenInviteDialog?(): void;
  steamIsAchievementUnlocked?(id: string): Promise<boolean>;
  steamUnlockAchievement?(id: string): Promise<void>;
}

declare global {
  interface Window {
    desktopBridge?: DesktopBridge;
  }
}

/** Absent in a browser and on phones. */
export function getDesktopBridge(): DesktopBridge | undefined {
  return globalThis.window?.desktopBridge;
}
