// A whole client on the small test map, with a real server and scene graph but nothing that draws.
// Tests that use it need the happy-dom environment.
import { CanvasTextMetrics, DOMAdapter, Rectangle, type Renderer, Spritesheet, Texture, TextureSource } from 'pixi.js';
import { type BusEventName, type BusEvents, EventBus } from '@/app/bus/bus';
import { Store } from '@/app/store/store';
import { LocalGameServer } from '@/server/LocalGameServer';
import type { GameSession } from '@/server/session';
import { ManualEnvironment } from '@/server/testing/ManualEnvironment';
import { LocalHostTransport } from '@/server/transports/localTransports';
import { createTestMap, createTestScenario, provinceAt, testCountryIds } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { ClientGame } from '../game/ClientGame';
import { UiController } from '../interfaceBridge/UiController';
import { Atlas, type MapAssets } from '../map/assets';

const FRAME_MS = 20;

/** The page's stand-in has no canvas: every letter is taken to be 50 pixels wide, and drawing does nothing. */
function fakeCanvases(): void {
  const measureText = (text: string) => ({
    width: 50 * text.length,
    actualBoundingBoxLeft: 0,
    actualBoundingBoxRight: 50 * text.length,
    actualBoundingBoxAscent: 60,
    actualBoundingBoxDescent: 20,
  });
  const context = new Proxy({ measureText }, { get: (own, name) => Reflect.get(own, name) ?? (() => {}) });
  const createCanvas = (width = 1, height = 1) =>
    Object.assign(document.createElement('canvas'), {
      width,
      height,
      getContext: (kind: string) => (kind === '2d' ? context : null),
    });
  Object.assign(DOMAdapter.get(), { createCanvas, getCanvasRenderingContext2D: () => Object });
  Object.defineProperty(CanvasTextMetrics, '_context', { value: context, configurable: true });
}

function createBlindRenderer(): Renderer {
  const doNothing = () => {};
  const renderer = {
    screen: new Rectangle(0, 0, 1920, 1080),
    canvas: document.createElement('canvas'),
    resolution: 1,
    texture: { initSource: doNothing },
    events: { cursorStyles: {} },
    resize: doNothing,
    render: doNothing,
  };
  return renderer as unknown as Renderer;
}

function createBlankAssets(): MapAssets {
  const blank = new Texture({ source: new TextureSource({ width: 3950, height: 1750 }) });
  const atlas = () => new Atlas(new Spritesheet(blank, { frames: {}, meta: { scale: 1 } }));
  const pictures = { mapShadow: blank, tilingStripes: blank, unitProgress: blank, sandTexture: blank };
  return { ...pictures, sprites: atlas(), worldmap: atlas() };
}

function lookAtCountries({ camera }: ClientGame): void {
  camera.zoomAtScreenPoint(camera.screenCenter, 0.6);
  camera.setPosition(1280, 1200);
}

/** A client that has its map and is not connected. Its window is 1920 by 1080, and its camera is over the countries. */
export function createLoadedClient(session: Partial<GameSession> = {}, map = createTestMap(), bus = new EventBus()) {
  fakeCanvases();
  globalThis.reportError = (error) => {
    throw error;
  };
  Object.assign(window, { innerWidth: 1920, innerHeight: 1080 });
  const game = new ClientGame(null, new Store(), bus, document.createElement('div'));
  game.gameSession = { isSingleplayer: true, mapConfiguration: createTestScenario(), ...session };
  game.gameProcessor.isSingleplayer = game.gameSession.isSingleplayer;
  game.gameProcessor.isScenarioEditor = game.isScenarioEditor;
  game.renderer = createBlindRenderer();
  game.assets = createBlankAssets();
  game.uiController = new UiController(game);
  game.worldData = map;
  game.createGame();
  game.ticker.stop();
  lookAtCountries(game);

  const environment = new ManualEnvironment();
  return {
    game,
    environment,
    /** Lets the server's and the client's frames run. On a busy machine a frame alone would leave messages waiting. */
    run(ms = FRAME_MS): void {
      for (let passed = 0; passed < ms; passed += FRAME_MS) {
        environment.frame(FRAME_MS);
        while (game._pendingNetworkMessages.length > 0) game.processBufferedNetworkMessages();
        game.ticker.update(game.ticker.lastTime + FRAME_MS);
      }
    },
    /** The first arguments of a bus event from now on. */
    heard<Name extends BusEventName>(event: Name): BusEvents[Name][0][] {
      const payloads: BusEvents[Name][0][] = [];
      game.$globalEvents.$on(event, (...args) => payloads.push(args[0]));
      return payloads;
    },
    country: (letter: keyof typeof testCountryIds) =>
      present(game.gameProcessor.resolveCountry(testCountryIds[letter])),
    at: (column: number, row: number) => present(game.PROVINCE_SPRITES.get(provinceAt(column, row))),
  };
}

export type TestClient = ReturnType<typeof createLoadedClient>;

/** Joins a single-player server, up to the choice of a country. */
export function connectAlone({ game, environment, run }: TestClient): void {
  const server = new LocalGameServer(game, { isMultiplayer: false, environment });
  const transport = new LocalHostTransport(server, game);
  server.transports.push(transport);
  game.networkCommunicator.sendJoinRequest(transport.clientTransport, 'singleplayer');
  run();
}

/** A running single-player game as the given country. */
export function createPlayingClient(
  letter: keyof typeof testCountryIds = 'A',
  session: Partial<GameSession> = {},
  map = createTestMap(),
) {
  const client = createLoadedClient(session, map);
  connectAlone(client);
  client.game.$globalEvents.$emit('button-country-selected', testCountryIds[letter]);
  client.run();
  lookAtCountries(client.game);
  client.run();
  return client;
}
