/*
 * Fulfils both storage interfaces by passing each call on to the desktop bridge. Saves cross it as
 * metadata and bytes, but a scenario crosses it as JSON text, written on the way out and parsed
 * again when it is loaded.
 */
import type { DesktopSaves, DesktopScenarios } from '../shells/desktopBridge';
import type { StorageBackends } from './backends';

export function createDesktopStorage(bridge: DesktopSaves & DesktopScenarios): StorageBackends {
  return {
    saves: {
      listSaves: () => bridge.listSaves(),
      save: (saveName, metadata, bytes) => bridge.saveGame(saveName, metadata, bytes),
      load: (saveName) => bridge.loadGame(saveName),
      deleteSave: (saveName) => bridge.deleteSave(saveName),
    },
    scenarios: {
      list: () => bridge.listScenarios(),
      save: (saveName, record) => bridge.saveScenario(saveName, JSON.stringify(record)),
      load: async (saveName) => JSON.parse(await bridge.loadScenario(saveName)),
      delete: (saveName) => bridge.deleteScenario(saveName),
    },
  };
}
