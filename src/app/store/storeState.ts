import { markRaw } from 'vue';
import { getLanguage, LANGUAGES, type LanguageEntry } from '@/localisation/languages';
import type { StringTable } from '@/localisation/StringTable';
import type { ConnectionConfig, GameSession } from '@/server/session';
import type { BuildableItem } from '@/simulation/config/buildableItems';
import {
  type GraphicsLevel,
  graphicsLevels,
  type MaxFps,
  maxFpsOptions,
  type ResolvedGraphicsLevel,
} from '../device/graphicsLevel';
import { defaultKeyBindings, type KeyBindings } from '../keys/keyBindings';
import { type MapMode, mapModes } from '../mapModes';
import type { FormableNationRow, OwnCountryData } from '../snapshots/CountryUiData';
import type { ChatCountryEntry, KickVoteEntry, PlayerListEntry } from '../snapshots/players';
import type { Lesson } from '../snapshots/tutorial';
import {
  DEFAULT_VOLUME,
  loadChoice,
  loadFlag,
  loadFraction,
  loadPosition,
  loadRecord,
  loadStartingLanguageId,
  loadText,
  loadTextList,
} from './settings';

export interface NewsFilters {
  majorsOnly: boolean;
  hideEmbargoes: boolean;
  hideAlliances: boolean;
}

/** Fractions of the button's container, which hold for as long as the screen is held in the same way. */
export interface ButtonPosition {
  x: number;
  y: number;
  isUpright: boolean;
}

/** Read from local storage when the page starts, and written back by the mutations that change them. */
export interface Settings {
  languageId: string;
  gameDisplayName: string;
  graphicsLevel: GraphicsLevel;
  maxFps: MaxFps;
  /** A touch drag selects units instead of panning. */
  touchDragToSelect: boolean;
  /** Null is the standard place. */
  touchSelectButtonPosition: ButtonPosition | null;
  soundVolume: number;
  musicVolume: number;
  keyBindings: KeyBindings;
  newsFilters: NewsFilters;
  tutorialFinished: boolean;
  eulaAccepted: boolean;
  blockedPlayerNames: string[];
  oneTimeHintsSeen: string[];
  singleTimeAnalytics: string[];
}

interface AccountState {
  gameToken: string | null;
  user: { id: string; name: string } | null;
  /** Request headers that authenticate matchmaker calls. */
  gameAuthHeaders: Record<string, string>;
  platformSignInRequired: boolean;
  modHash: string | null;
  modNames: string[];
  scenarioUpdateLastCheckTime: number;
  scenarioUpdateCachedVersions: Record<string, number>;
}

interface SessionState {
  gameSession: GameSession | null;
  /** The client game connects when this is set. */
  connectionConfig: ConnectionConfig | null;
  activeRelayChannelId: string | null;
  gameState: 'select_country' | 'game_started';
  /** 0 (paused) to 5. */
  gameSpeed: number;
  speedBeforePause: number;
  /** An open notification card is slowing or pausing the game. */
  notificationSpeedControlActive: boolean;
  /** The pause menu has stopped the game and will start it again. */
  pausedByMenu: boolean;
  gameTickCounter: number;
  gameStartDateMs: number | null;
  /** Raised after every applied tick: read it to have a computed value follow live game objects. */
  uiUpdateCounter: number;
  isSpectator: boolean;
  /** The server holds a country for this returning player, who may take no other. */
  isCountryReselectLocked: boolean;
  pingRTT: number;
  fps: string | number;
  chatCountries: ChatCountryEntry[];
  mpPlayers: PlayerListEntry[];
  mpKickVotes: KickVoteEntry[];
  mpCanKickInstantly: boolean;
}

/** The country that the player leads or watches. */
interface OwnCountryState {
  /** Empty while there is no such country. */
  ownCountryData: Partial<OwnCountryData>;
  countriesAtWarWithIdList: number[];
  countriesAlliedWithIdList: number[];
  countriesNonAggressionPactWithIdList: number[];
  countriesGuaranteeingIdList: number[];
  countriesEmbargoingIdList: number[];
  countriesSendingVolunteersToIdList: number[];
  countriesReceivingVolunteersFromIdList: number[];
  puppetMasterCountryId: number | null;
  puppetCountryIdList: number[];
  /** Tick of the last action, by action type and target. */
  ownlastDiplomaticActionTimes: Map<string, number>;
  ownCountryDevastation: number;
  buySellMarketPressure: Record<string, number>;
  buildableItems: BuildableItem[];
  availableFormableNations: FormableNationRow[];
  availableReleasableNations: FormableNationRow[];
}

interface InterfaceState {
  locale: string;
  localizedStrings: StringTable;
  availableLanguages: LanguageEntry[];
  /** A game is being started; menu buttons are disabled meanwhile. */
  isLoading: boolean;
  isGameVisible: boolean;
  resolvedGraphicsLevel: ResolvedGraphicsLevel;
  mapMode: MapMode;
  diplomacyMapModeCountryId: number | null;
  selectedBuildItemValue: string;
  /** One list of unit ids for each selected unit label. */
  selectedUnitIds: number[][];
  isTouchSelectModeActive: boolean;
  isMovingTouchSelectButton: boolean;
  /** A `top` of null centres the window when it first opens. */
  diplomacyMenuPosition: { top: number | null; left: number };
  battleInfoMenuPosition: { top: number; left: number };
  flagsCssColorCache: Record<string, string>;
  /** Of the loaded map, by province id. */
  provinceCityLabels: Record<string, { name: string }>;
  tutorialStep: Lesson | null;
  tutorialStepCompleted: boolean;
  tutorialSpeedLocked: boolean;
}

export interface StoreState extends Settings, AccountState, SessionState, OwnCountryState, InterfaceState {}

function loadSettings(): Settings {
  return {
    languageId: getLanguage(loadStartingLanguageId()).id,
    gameDisplayName: loadText('gameDisplayName'),
    graphicsLevel: loadChoice('graphicsLevel', graphicsLevels, 'auto'),
    maxFps: loadChoice('maxFps', maxFpsOptions, 60),
    touchDragToSelect: loadFlag('touchDragToSelect'),
    touchSelectButtonPosition: loadPosition('touchSelectButtonPosition'),
    soundVolume: loadFraction('soundVolume', DEFAULT_VOLUME),
    musicVolume: loadFraction('musicVolume', DEFAULT_VOLUME),
    keyBindings: loadRecord('keyBindings', defaultKeyBindings),
    newsFilters: loadRecord('newsFilters', { majorsOnly: false, hideEmbargoes: false, hideAlliances: false }),
    tutorialFinished: loadFlag('tutorialFinished'),
    eulaAccepted: loadFlag('eulaAccepted'),
    blockedPlayerNames: loadTextList('blockedPlayerNames'),
    oneTimeHintsSeen: loadTextList('oneTimeHintsSeen'),
    singleTimeAnalytics: loadTextList('singleTimeAnalytics'),
  };
}

export function createInitialState(): StoreState {
  const settings = loadSettings();
  const language = getLanguage(settings.languageId);
  const { innerWidth = 0, innerHeight = 0 } = globalThis;
  return {
    ...settings,

    gameToken: null,
    user: null,
    gameAuthHeaders: {},
    platformSignInRequired: false,
    modHash: null,
    modNames: [],
    scenarioUpdateLastCheckTime: 0,
    scenarioUpdateCachedVersions: {},

    gameSession: null,
    connectionConfig: null,
    activeRelayChannelId: null,
    gameState: 'select_country',
    gameSpeed: 1,
    speedBeforePause: 1,
    notificationSpeedControlActive: false,
    pausedByMenu: false,
    gameTickCounter: 0,
    gameStartDateMs: null,
    uiUpdateCounter: 0,
    isSpectator: false,
    isCountryReselectLocked: false,
    pingRTT: 0,
    fps: 0,
    chatCountries: [],
    mpPlayers: [],
    mpKickVotes: [],
    mpCanKickInstantly: false,

    ownCountryData: {},
    countriesAtWarWithIdList: [],
    countriesAlliedWithIdList: [],
    countriesNonAggressionPactWithIdList: [],
    countriesGuaranteeingIdList: [],
    countriesEmbargoingIdList: [],
    countriesSendingVolunteersToIdList: [],
    countriesReceivingVolunteersFromIdList: [],
    puppetMasterCountryId: null,
    puppetCountryIdList: [],
    ownlastDiplomaticActionTimes: new Map(),
    ownCountryDevastation: 0,
    buySellMarketPressure: { construction: 0, supplies: 0 },
    buildableItems: [],
    availableFormableNations: [],
    availableReleasableNations: [],

    locale: language.locale,
    localizedStrings: markRaw(language.strings),
    availableLanguages: markRaw(LANGUAGES),
    isLoading: false,
    isGameVisible: false,
    resolvedGraphicsLevel: 'medium',
    mapMode: mapModes.POLITICAL,
    diplomacyMapModeCountryId: null,
    selectedBuildItemValue: 'infantry',
    selectedUnitIds: [],
    isTouchSelectModeActive: false,
    isMovingTouchSelectButton: false,
    diplomacyMenuPosition: { top: null, left: innerWidth / 6 },
    battleInfoMenuPosition: { top: innerHeight / 2 - 250, left: innerWidth / 2 - 350 },
    flagsCssColorCache: {},
    provinceCityLabels: {},
    tutorialStep: null,
    tutorialStepCompleted: false,
    tutorialSpeedLocked: false,
  };
}
