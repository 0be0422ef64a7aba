import { type Renderer, Ticker } from 'pixi.js';
import type { EventBus } from '@/app/bus/bus';
import { type MapMode, mapModes } from '@/app/mapModes';
import { attachClientGame } from '@/app/mods/modEvents';
import type { Store } from '@/app/store/store';
import type { ConnectedPlayerData, ServerGameState } from '@/server/protocol/messages';
import type { ConnectionConfig, GameSession } from '@/server/session';
import type { Country } from '@/simulation/countries/Country';
import { IdCollection } from '@/simulation/foundations/IdCollection';
import { include } from '@/simulation/foundations/include';
import { GameProcessor } from '@/simulation/GameProcessor';
import type { WorldData } from '@/simulation/provinces/worldData';
import type { AchievementTracker } from '../achievements/AchievementTracker';
import type { ArmyController } from '../armies/ArmyController';
import type { CountryController } from '../countries/CountryController';
import { CountryOutlineFilter } from '../countries/CountryOutlineFilter';
import type { ScenarioEditorInputManager } from '../editor/ScenarioEditorInputManager';
import type { Camera } from '../input/camera/Camera';
import type { InputManager } from '../input/InputManager';
import type { UiController } from '../interfaceBridge/UiController';
import { Animations } from '../map/Animations';
import type { ArrowKeyCamera } from '../map/ArrowKeyCamera';
import type { MapAssets } from '../map/assets';
import { MapLayers } from '../map/MapLayers';
import { ProvinceCuller } from '../map/ProvinceCuller';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import type { ProvinceGrid } from '../map/ProvinceGrid';
import type { RangeOverlays } from '../map/RangeOverlays';
import { Scene } from '../map/scene';
import type { WaterLinksDrawer } from '../map/WaterLinksDrawer';
import type { TutorialController } from '../tutorial/TutorialController';
import type { BattleSpriteController } from '../units/battles/BattleSpriteController';
import type { UnitController } from '../units/UnitController';
import { Chat } from './chat';
import { CountryChoice } from './countryChoice';
import { Divergence } from './divergence';
import { FrameRateMeter } from './FrameRateMeter';
import { FrameLoop } from './frameLoop';
import { HostMigration } from './hostMigration';
import { Joining } from './joining';
import { type GameFiles, Lifecycle } from './lifecycle';
import { NetworkCommunicator } from './NetworkCommunicator';
import { PlatformPresence } from './platformPresence';
import { Players } from './players';
import { createAutosaveState, Saves } from './saves';
import { ServerTicks } from './serverTicks';
import { Statistics } from './statistics';

export interface ClientGame
  extends Lifecycle,
    Scene,
    FrameLoop,
    ServerTicks,
    Divergence,
    HostMigration,
    PlatformPresence,
    Joining,
    CountryChoice,
    Players,
    Chat,
    Statistics,
    Saves {}

/**
 * One running game on the player's machine: its copy of the world, the connection to the server, the map and its
 * controllers. Nothing is ever torn down, because leaving a game reloads the page.
 */
export class ClientGame extends MapLayers {
  /** Shared with the game server when that runs in this page. */
  readonly gameProcessor = new GameProcessor();
  readonly networkCommunicator: NetworkCommunicator = new NetworkCommunicator(this);
  /** Received messages that change the world or the player list, waiting for the next frame. */
  readonly _pendingNetworkMessages: (() => void)[] = [];
  _connectionConfig: ConnectionConfig['type'] | null = null;
  isServerStalled = false;

  gameFiles: Promise<GameFiles> | null = null;
  /** Settles when the map exists; null before loading has begun. */
  loading: Promise<void> | null = null;
  isLoaded = false;
  hasFocus = true;

  // These exist once the game has loaded.
  declare gameSession: GameSession;
  declare renderer: Renderer;
  declare assets: MapAssets;
  declare worldData: WorldData;
  declare provinceGrid: ProvinceGrid<ProvinceGraphics>;
  declare camera: Camera;
  declare arrowKeyCamera: ArrowKeyCamera;
  declare waterLinksDrawer: WaterLinksDrawer;
  declare rangeOverlays: RangeOverlays;
  declare countryController: CountryController;
  declare unitController: UnitController;
  declare battleSpritesController: BattleSpriteController;
  /** Not in the scenario editor, which has an input of its own and no units. */
  declare inputManager: InputManager;
  declare armyController: ArmyController;
  declare uiController: UiController;
  declare achievementTracker: AchievementTracker;
  /** Null in every game but the tutorial. */
  tutorialController: TutorialController | null = null;

  scenarioEditorInputManager: ScenarioEditorInputManager | null = null;
  /** What the editor's input is doing, for the colours of the map. */
  editorPaintMode = false;
  editorPaintCountryId: number | null = null;
  editorProvinceSelectionMode = false;
  editorProvinceSelectionIds: Set<number> | null = null;
  /** The countries that stand in for the edited scenario's formable nations. */
  readonly editorFormableCountryIds = new Set<number>();

  mapWidth = 0;
  mapHeight = 0;
  /** The drawing of every province, in the world's order, wherever it hangs in the scene. */
  readonly PROVINCE_SPRITES = new IdCollection<ProvinceGraphics>();
  readonly provinceCuller: ProvinceCuller = new ProvinceCuller(this);
  readonly provinceOutlineFilter = new CountryOutlineFilter({ color: 0xfcfaaf, thickness: 6, quality: 0.4 });

  readonly ticker = new Ticker();
  /** The clock of everything that moves on the map: the sum of all frames' durations, in ms. */
  timeElapsed = 0;
  /** Frames drawn. */
  ticksElapsed = 0;
  readonly animations: Animations = new Animations(this);
  readonly frameRateMeter = new FrameRateMeter();
  /** Server ticks that were applied since the interface last heard of them. */
  unshownTickCount = 0;
  /** The world's tick counter as the interface knew it before the latest ticks. */
  previousShownTick = -1;

  /** The country that this client plays or watches. */
  ownCountryId: number | null = null;
  ownCountry: Country | null = null;
  ownSocketId: number | null = null;
  isHost = false;
  isSpectator = false;
  /** The next click on the map chooses the country to watch. */
  spectatorPickMode = false;
  /** The store's `gameState` follows this only once the player has a country or is a spectator. */
  serverGameState: ServerGameState = 'select_country';
  /** The session's age in ms as last learned, negative during the countdown, and the local time of learning it. */
  serverElapsedTime = 0;
  serverElapsedTimeSetAt = 0;
  /** True while the world is being rebuilt from a start state or a save. */
  isReconstructingGameState = false;

  /** Both by socket id. */
  readonly connectedPlayerMap = new Map<number, ConnectedPlayerData>();
  readonly disconnectedPlayerMap = new Map<number, ConnectedPlayerData>();
  _countryIdsWithPlayers = new Set<number>();
  /** Stands for the list of countries that the chat box was last given. */
  _chatCountriesSignature = '';
  /** Countries that the server holds for players who left, and the one that this client may take back. */
  reservedCountryIds = new Set<number>();
  reselectCountryId: number | null = null;
  /** What the country picker offers; null until the start state has arrived. */
  _selectableCountriesConfig: { countryIds: number[]; recommended: boolean } | null = null;

  /** Never cleared: a world that has diverged does not find back. */
  isDesynced = false;
  hasSentDesyncReport = false;
  joinedAtTick: number | null = null;
  lastDesyncChatMessageTime = 0;
  sentStateCompareRequestTime = 0;

  /** What the desktop shell was last told. */
  _steamLobbyChannelId: string | null = null;
  _steamPresenceYear: string | null = null;

  readonly _autosaveState = createAutosaveState();

  constructor(
    readonly gameUI: unknown,
    readonly $store: Store,
    readonly $globalEvents: EventBus,
    readonly rendererParentNode: HTMLElement,
  ) {
    super();
    attachClientGame(this);
  }

  get mapMode(): MapMode {
    return this.$store.getters.currentMapMode;
  }

  get isScenarioEditor(): boolean {
    return this.gameSession.isScenarioEditor === true;
  }

  isPoliticalMapMode(): boolean {
    return this.mapMode === mapModes.POLITICAL || this.mapMode === mapModes.DIPLOMACY;
  }

  /** Alone, a spectator may give orders for the country that he watches; among others he may not. */
  get isWatchOnlySpectator(): boolean {
    return this.isSpectator && !this.gameSession.isSingleplayer;
  }
}

include(
  ClientGame,
  Lifecycle,
  Scene,
  FrameLoop,
  ServerTicks,
  Divergence,
  HostMigration,
  PlatformPresence,
  Joining,
  CountryChoice,
  Players,
  Chat,
  Statistics,
  Saves,
);
