import { type Renderer, WebGLRenderer } from 'pixi.js';
import { isDrawnInSoftware } from '@/app/device/graphicsLevel';
import { dispatchModEvent } from '@/app/mods/modEvents';
import type { ServerGame } from '@/server/game/ServerGame';
import type { ConnectionConfig } from '@/server/session';
import { connectionManager } from '@/server/transports/connectionManager';
import type { ClientTransport } from '@/server/transports/Transport';
import { gameConfig } from '@/simulation/config/gameConfig';
import { getTickTimeForSpeed } from '@/simulation/maths/time';
import type { WorldData } from '@/simulation/provinces/worldData';
import { modPresence } from '@/simulation/registries';
import { AchievementTracker } from '../achievements/AchievementTracker';
import { UiController } from '../interfaceBridge/UiController';
import { addModPictures, loadAssets, type MapAssets } from '../map/assets';
import { loadWorldData } from '../map/loadWorldData';
import { TutorialController } from '../tutorial/TutorialController';
import type { ClientGame } from './ClientGame';

/** Without a graphics card every pixel pays for each texture that its batch could hold. */
const TEXTURES_PER_BATCH_IN_SOFTWARE = 4;

export type GameFiles = [assets: MapAssets, worldData: WorldData];

/** Loading, connecting, and the window's focus. */
export class Lifecycle {
  /** Fetches pictures and map once. Called ahead of `loadGame`, it lets them arrive while the menu is being left. */
  fetchGameFiles(this: ClientGame): Promise<GameFiles> {
    this.gameFiles ??= Promise.all([loadAssets(screenResolution()), loadWorldData()]);
    return this.gameFiles;
  }

  /** Loads renderer, pictures and map once; a second call waits for the first. */
  loadGame(this: ClientGame): Promise<void> {
    this.loading ??= load(this);
    return this.loading;
  }

  onAssetsLoaded(this: ClientGame): void {
    this.createGame();
    // Left to itself, the renderer's pointer handling would replace the game's cursor with the page's.
    this.renderer.events.cursorStyles.default = () =>
      this.isScenarioEditor || this.inputManager.cursorController.restore();
    listenToWindow(this);
    pauseWhileMapIsLost(this);
    this.isLoaded = true;
    dispatchModEvent('onClientGameLoaded');
  }

  getRenderer(this: ClientGame): Renderer {
    return this.renderer;
  }

  /** Connects as soon as the game has loaded. */
  async switchServers(this: ClientGame, config: ConnectionConfig | null | undefined): Promise<void> {
    if (!config) return;
    await this.loadGame();
    this._connectionConfig = config.type;
    connectionManager.connect(
      config,
      this,
      (transport) => this.onConnected(transport),
      (closed) => this.onDisconnect(closed),
    );
  }

  onConnected(this: ClientGame, transport: ClientTransport): void {
    if (this._connectionConfig) this.networkCommunicator.sendJoinRequest(transport, this._connectionConfig);
  }

  onDisconnect(this: ClientGame, closed: { code: number; reason?: string }): void {
    this.$globalEvents.$emit('socket-disconnect', closed);
  }

  disconnectFromServer(): void {
    connectionManager.disconnect();
  }

  followServerStalls(this: ClientGame): void {
    const isStalled = this.networkCommunicator.isStartGameStateReceived && connectionManager.isStalled();
    if (isStalled === this.isServerStalled) return;
    this.isServerStalled = isStalled;
    this.$globalEvents.$emit('server-stalled', isStalled);
  }

  /** Whether the game server runs in this page, alone or for others too. */
  hasLocalServer(): boolean {
    return connectionManager.getLocalGameServer() !== null;
  }

  getLocalServerGame(): ServerGame | null {
    return connectionManager.getLocalGameServer()?.game ?? null;
  }

  /** Keys that are released while the window has no focus would otherwise stay pressed. */
  onFocusChanged(this: ClientGame, hasFocus: boolean): void {
    this.hasFocus = hasFocus;
    if (hasFocus) return;
    this.arrowKeyCamera.clearPressedKeys();
    if (!this.isScenarioEditor) this.inputManager.clearPressedKeys();
  }

  hideDebugUi(): void {
    setInterfaceVisibility('hidden');
  }

  showDebugUi(): void {
    setInterfaceVisibility('');
  }
}

async function load(game: ClientGame): Promise<void> {
  const session = game.$store.state.gameSession;
  if (!session) throw new Error('There is no game session to load.');
  game.gameSession = session;
  game.gameProcessor.isSingleplayer = session.isSingleplayer;
  game.gameProcessor.isScenarioEditor = session.isScenarioEditor ?? false;
  dispatchModEvent('onClientGameStartLoading', session);

  const renderer = await createRenderer(game.$store.state.localizedStrings.errorCreateGame);
  game.renderer = renderer;
  game.rendererParentNode.append(game.renderer.canvas);
  game.renderer.canvas.style.pointerEvents = 'all';
  game.uiController = new UiController(game);
  if (session.isTutorial) game.tutorialController = new TutorialController(game);
  game.achievementTracker = new AchievementTracker(game);

  const [assets, worldData] = await game.fetchGameFiles();
  await addModPictures(assets.sprites, renderer.gl.getParameter(renderer.gl.MAX_TEXTURE_SIZE));
  game.assets = assets;
  game.worldData = worldData;
  game.onAssetsLoaded();
}

function screenResolution(): number {
  return window.devicePixelRatio * gameConfig.resolution || gameConfig.resolution;
}

async function createRenderer(failureText: string): Promise<WebGLRenderer> {
  const hasPointerEvents = modPresence.isAnyEnabled;
  const renderer = new WebGLRenderer();
  try {
    await renderer.init({
      width: window.innerWidth,
      height: window.innerHeight,
      autoDensity: true,
      resolution: screenResolution(),
      antialias: gameConfig.resolution > 1,
      powerPreference: 'high-performance',
      backgroundColor: 0x000000,
      // The map's input listens to the canvas itself, and knows better than a walk of the scene what can be hit.
      // Only a mod may listen to a label or a sprite.
      eventFeatures: {
        move: hasPointerEvents,
        globalMove: hasPointerEvents,
        click: hasPointerEvents,
        wheel: hasPointerEvents,
      },
    });
  } catch (error) {
    throw new Error(failureText, { cause: error });
  }
  if (isDrawnInSoftware(renderer.gl)) renderer.limits.maxBatchableTextures = TEXTURES_PER_BATCH_IN_SOFTWARE;
  return renderer;
}

function listenToWindow(game: ClientGame): void {
  window.addEventListener('focus', () => game.onFocusChanged(true));
  window.addEventListener('blur', () => game.onFocusChanged(false));
  document.addEventListener('visibilitychange', () => game.onFocusChanged(!document.hidden));
  // Rather than the window's own event: the parent also gets its size when the game screen is first shown.
  new ResizeObserver(() => game.resize()).observe(game.rendererParentNode);
}

/** The browser may take the graphics card away for a while. Only a war that is fought alone can wait for it. */
function pauseWhileMapIsLost({ renderer: { canvas }, gameSession, gameProcessor }: ClientGame): void {
  if (!gameSession.isSingleplayer) return;
  canvas.addEventListener('webglcontextlost', () => connectionManager.getLocalGameServer()?.stopGameLoop());
  canvas.addEventListener('webglcontextrestored', () =>
    connectionManager.getLocalGameServer()?.setGameLoopSpeed(getTickTimeForSpeed(gameProcessor.gameSpeed)),
  );
}

function setInterfaceVisibility(visibility: 'hidden' | ''): void {
  document.getElementById('game_ui_container')?.style.setProperty('visibility', visibility);
}
