/*
 * Builds the table of mutations that the store looks up by name and calls with its state and the
 * payload. Plain fields get a setter made from their key. Settings go through persist, which
 * changes the state and then writes the same value to local storage, where the next page finds it.
 * The written-out mutations are those that touch several fields, merge into an object or must keep
 * a value out of Vue's deep reactivity. Payloads are not checked here; stored settings are checked
 * when they are loaded.
 */
import { markRaw } from 'vue';
import { getLanguage } from '@/localisation/languages';
import type { ConnectionConfig, GameSession } from '@/server/session';
import { type KeyAction, keyActions } from '../keys/keyBindings';
import { writeSetting } from './settings';
import type { NewsFilters, Settings, StoreState } from './storeState';

/**
 * Makes a mutation that replaces the whole value of one field. It neither copies nor stores the
 * value, so the caller should not go on changing what it has handed over.
 */
function set<Key extends keyof StoreState>(key: Key) {
  return (state: StoreState, value: StoreState[Key]): void => {
    state[key] = value;
  };
}

/**
 * The state comes first, and writeSetting catches its own errors. When storage is full or
 * forbidden, the setting therefore still holds until the page is left.
 */
function persist<Key extends keyof Settings>(settings: Settings, key: Key, value: Settings[Key]): void {
  settings[key] = value;
  writeSetting(key, value);
}

function setAndPersist<Key extends keyof Settings>(key: Key) {
  return (state: StoreState, value: Settings[Key]): void => persist(state, key, value);
}

/**
 * Makes a mutation for a list that only grows. An entry that is already there changes nothing and
 * causes no write.
 */
function rememberOnce(key: 'oneTimeHintsSeen' | 'singleTimeAnalytics') {
  return (state: StoreState, entry: string): void => {
    if (!state[key].includes(entry)) persist(state, key, [...state[key], entry]);
  };
}

/** Every way in which the store changes, by the name under which it is committed. */
export const mutations = {
  isLoading: set('isLoading'),
  activeRelayChannelId: set('activeRelayChannelId'),
  isGameVisible: set('isGameVisible'),
  gameState: set('gameState'),
  isSpectator: set('isSpectator'),
  isCountryReselectLocked: set('isCountryReselectLocked'),
  pingRTT: set('pingRTT'),
  fps: set('fps'),
  mapMode: set('mapMode'),
  diplomacyMapModeCountryId: set('diplomacyMapModeCountryId'),
  selectedBuildItemValue: set('selectedBuildItemValue'),
  isTouchSelectModeActive: set('isTouchSelectModeActive'),
  countriesAtWarWithIdList: set('countriesAtWarWithIdList'),
  countriesAlliedWithIdList: set('countriesAlliedWithIdList'),
  countriesNonAggressionPactWithIdList: set('countriesNonAggressionPactWithIdList'),
  countriesGuaranteeingIdList: set('countriesGuaranteeingIdList'),
  countriesEmbargoingIdList: set('countriesEmbargoingIdList'),
  countriesSendingVolunteersToIdList: set('countriesSendingVolunteersToIdList'),
  countriesReceivingVolunteersFromIdList: set('countriesReceivingVolunteersFromIdList'),
  puppetMasterCountryId: set('puppetMasterCountryId'),
  puppetCountryIdList: set('puppetCountryIdList'),
  buildableItems: set('buildableItems'),
  availableFormableNations: set('availableFormableNations'),
  availableReleasableNations: set('availableReleasableNations'),
  ownCountryData: set('ownCountryData'),
  gameTickCounter: set('gameTickCounter'),
  gameStartDateMs: set('gameStartDateMs'),
  gameSpeed: set('gameSpeed'),
  speedBeforePause: set('speedBeforePause'),
  ownlastDiplomaticActionTimes: set('ownlastDiplomaticActionTimes'),
  ownCountryDevastation: set('ownCountryDevastation'),
  buySellMarketPressure: set('buySellMarketPressure'),
  isMovingTouchSelectButton: set('isMovingTouchSelectButton'),
  resolvedGraphicsLevel: set('resolvedGraphicsLevel'),
  tutorialStep: set('tutorialStep'),
  tutorialStepCompleted: set('tutorialStepCompleted'),
  tutorialSpeedLocked: set('tutorialSpeedLocked'),
  selectedUnitIds: set('selectedUnitIds'),
  notificationSpeedControlActive: set('notificationSpeedControlActive'),
  pausedByMenu: set('pausedByMenu'),
  chatCountries: set('chatCountries'),
  modHash: set('modHash'),
  modNames: set('modNames'),
  mpPlayers: set('mpPlayers'),
  mpKickVotes: set('mpKickVotes'),
  mpCanKickInstantly: set('mpCanKickInstantly'),
  scenarioUpdateLastCheckTime: set('scenarioUpdateLastCheckTime'),
  scenarioUpdateCachedVersions: set('scenarioUpdateCachedVersions'),
  gameToken: set('gameToken'),
  user: set('user'),
  gameAuthHeaders: set('gameAuthHeaders'),
  platformSignInRequired: set('platformSignInRequired'),

  gameDisplayName: setAndPersist('gameDisplayName'),
  graphicsLevel: setAndPersist('graphicsLevel'),
  maxFps: setAndPersist('maxFps'),
  touchDragToSelect: setAndPersist('touchDragToSelect'),
  touchSelectButtonPosition: setAndPersist('touchSelectButtonPosition'),
  soundVolume: setAndPersist('soundVolume'),
  musicVolume: setAndPersist('musicVolume'),
  tutorialFinished: setAndPersist('tutorialFinished'),
  eulaAccepted: setAndPersist('eulaAccepted'),
  markOneTimeHintSeen: rememberOnce('oneTimeHintsSeen'),
  addSingleTimeAnalytics: rememberOnce('singleTimeAnalytics'),

  /** Kept raw: it carries a whole scenario document or saved world, which the simulation reads. */
  gameSession(state: StoreState, session: GameSession | null): void {
    // Null has to bypass markRaw, which needs an object to mark. As the session is raw, watchers
    // notice when it is replaced but not when something inside it changes.
    state.gameSession = session && markRaw(session);
  },

  connectionConfig(state: StoreState, config: ConnectionConfig | null): void {
    state.connectionConfig = config;
    // The channel belongs to the previous connection, and the getter currentServerId prefers it to
    // the one in the config. Without the reset, others would be given the id of the old game. A
    // new channel must therefore be committed after the config, not before it.
    state.activeRelayChannelId = null;
  },

  diplomacyMenuPosition(state: StoreState, { top, left }: StoreState['diplomacyMenuPosition']): void {
    // Changes the existing object in place, and picks out the two fields so that nothing else in
    // the payload gets into the state.
    Object.assign(state.diplomacyMenuPosition, { top, left });
  },

  battleInfoMenuPosition(state: StoreState, { top, left }: StoreState['battleInfoMenuPosition']): void {
    Object.assign(state.battleInfoMenuPosition, { top, left });
  },

  provinceCityLabels(state: StoreState, labels: StoreState['provinceCityLabels']): void {
    // Raw, so that Vue does not wrap a label for every province. A change of labels has to come as
    // a whole new table.
    state.provinceCityLabels = markRaw(labels);
  },

  flagsCssColorCache(state: StoreState, { key, value }: { key: string | number; value: string }): void {
    state.flagsCssColorCache[key] = value;
  },

  updateOwnCountryData(state: StoreState, fields: StoreState['ownCountryData']): void {
    // Merges: a field that the payload leaves out keeps its old value. To drop fields, as when the
    // country is gone, commit ownCountryData with a new object.
    Object.assign(state.ownCountryData, fields);
  },

  incrementUiUpdateCounter(state: StoreState): void {
    state.uiUpdateCounter++;
  },

  setLanguage(state: StoreState, id: string): void {
    const language = getLanguage(id);
    state.locale = language.locale;
    state.localizedStrings = markRaw(language.strings);
    // Stores the id of the language that was found rather than the one asked for, so that the
    // locale, the strings and the stored choice belong together.
    persist(state, 'languageId', language.id);
  },

  toggleNewsFilter(state: StoreState, filter: keyof NewsFilters): void {
    // The flipped entry comes after the spread and so wins over the old one. A new object is made,
    // and all the filters are stored together under one key.
    persist(state, 'newsFilters', { ...state.newsFilters, [filter]: !state.newsFilters[filter] });
  },

  /** A key serves one action: whichever had it before is left unbound. */
  updateKeyBinding(state: StoreState, { action, code }: { action: KeyAction; code: string }): void {
    // Works on a copy, so that the state changes once, from one complete set of bindings to the
    // next, and no reader sees a key bound twice or not at all.
    const bindings = { ...state.keyBindings };
    for (const other of keyActions) {
      // Clearing comes before binding. Giving an action the key that it already has clears it here
      // and sets it again below; the other way round, it would end up unbound.
      if (bindings[other] === code) bindings[other] = '';
    }
    bindings[action] = code;
    persist(state, 'keyBindings', bindings);
  },

  togglePlayerBlocked(state: StoreState, name: string): void {
    const names = state.blockedPlayerNames;
    // Blocks the name if it is not in the list and unblocks it if it is. The filter takes out
    // every copy, even if a stored list held the name twice.
    persist(
      state,
      'blockedPlayerNames',
      names.includes(name) ? names.filter((other) => other !== name) : [...names, name],
    );
  },
};
