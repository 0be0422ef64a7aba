/*
 * Assembles the map view once, then keeps it fitted to the window and, on a world that wraps,
 * shows things at the copy nearest to the camera. Provinces are loaded first, because their
 * graphics, names and mountains build on them; the camera and controllers follow, and settings,
 * sizing and the frame loop come last. The methods run with the game as `this`, so the state they
 * share lives on the game object. Settings reach the scene through store watchers, which also run
 * once at the start.
 */
import type { Container } from 'pixi.js';
import { isTouchDevice } from '@/app/device/device';
import { isRichLevel, type ResolvedGraphicsLevel } from '@/app/device/graphicsLevel';
import { store } from '@/app/store/store';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { WorldMap } from '@/simulation/provinces/worldData';
import { ArmyController } from '../armies/ArmyController';
import { CountryController } from '../countries/CountryController';
import { ScenarioEditorInputManager } from '../editor/ScenarioEditorInputManager';
import { subscribeToScenarioExchange } from '../editor/scenarioExchange';
import type { ClientGame } from '../game/ClientGame';
import { watchWorld } from '../game/watchWorld';
import { Camera } from '../input/camera/Camera';
import { InputManager } from '../input/InputManager';
import { subscribeToInterfaceRequests } from '../input/interfaceRequests';
import { BattleSpriteController } from '../units/battles/BattleSpriteController';
import { UnitController } from '../units/UnitController';
import { ArrowKeyCamera } from './ArrowKeyCamera';
import { layMapShadow } from './mapEdge';
import { ProvinceGraphics } from './ProvinceGraphics';
import { ProvinceGrid } from './ProvinceGrid';
import { setupProvinceNameLabels } from './provinceNames';
import { RangeOverlays } from './RangeOverlays';
import { laySeaBorders } from './seaBorders';
import { WaterLinksDrawer } from './WaterLinksDrawer';
import { nearestCopyX } from './wrap';

/** At zoom 1 the window shows at most this many world units, and exactly so many along one of its sides. */
const DESIGN_SIZE = { width: 1920, height: 1080 };
/** In world units: a few provinces across. */
const GRID_CELL_SIZE = 250;

/** Builds the map, fits it to the window and keeps it turning east and west. */
export class Scene {
  createGame(this: ClientGame): void {
    const { worldData } = this;
    // Has to precede createProvinces, which looks up each entry of the map in PROVINCES and passes
    // over those it cannot find.
    this.gameProcessor.loadProvinces(worldData);
    // Wrapping shifts places by this width, so it is set before anything is put on the map.
    this.mapWidth = worldData.world.mapWidth;
    this.mapHeight = worldData.world.mapHeight;
    createProvinces(this, worldData.world);
    layMapShadow(this);
    laySeaBorders(this);
    // The kept picture exists only on the graphics card, and is lost with its context.
    this.renderer.canvas.addEventListener('webglcontextrestored', () => this.ground.invalidate());
    setupProvinceNameLabels(this, worldData.provinceCityLabels ?? {});
    // Follows the names, since the mountains have to keep clear of them.
    for (const graphics of this.PROVINCE_SPRITES) graphics.strewMountains();
    store.commit('provinceCityLabels', worldData.provinceCityLabels ?? {});
    this.waterLinksDrawer = new WaterLinksDrawer(this);
    this.waterLinksDrawer.drawLinks(worldData.world_water_links);
    this.rangeOverlays = new RangeOverlays(this);

    this.camera = new Camera(this);
    this.camera.resetToMapStart();
    this.arrowKeyCamera = new ArrowKeyCamera(this);
    this.countryController = new CountryController(this);
    this.unitController = new UnitController(this);
    this.battleSpritesController = new BattleSpriteController(this);
    // The editor branch refreshes the fog through the unit controller, which therefore has to
    // exist by now.
    if (this.isScenarioEditor) prepareForEditing(this);
    else this.inputManager = new InputManager(this);
    this.armyController = new ArmyController(this);
    subscribeToInterfaceRequests(this);
    this.listenToCountryChoice();
    this.listenToChat();
    this.$globalEvents.$on('request-stats-countries-data', () => this.emitStatsCountriesData());
    this.$globalEvents.$on('request-save-game', ({ existingId, callback }) =>
      this.manualSaveGame(existingId, callback),
    );

    showAiDebugNotes(this);
    // Applies the current graphics level straight away, and that reaches into the country
    // controller, so this cannot move above its creation.
    followSettings(this);
    this.resize();
    this.startFrameLoop();
  }

  applyGraphicsLevel(this: ClientGame, level: ResolvedGraphicsLevel): void {
    const isRich = isRichLevel(level);
    this.mapOutlineGraphics.visible = isRich;
    // The shadow outlasts the framed edge: it goes only at the lowest level, whereas the edge and
    // the smoothed ground need a rich one.
    this.mapShadowContainer.visible = level !== 'very_low';
    this.ground.setSmooth(isRich);
    this.countryController.applyGraphicsLevel(level);
  }

  resize(this: ClientGame): void {
    // An element without layout measures 0, in which case the window's size stands in.
    const width = this.rendererParentNode.clientWidth || window.innerWidth;
    const height = this.rendererParentNode.clientHeight || window.innerHeight;
    // The larger ratio wins, so neither side shows more than the design size. A 1600x1200 window
    // gives 0.83 and 1.11; at 1.11 it shows 1440x1080 world units.
    const scale = Math.max(width / DESIGN_SIZE.width, height / DESIGN_SIZE.height);
    this.renderer.resize(width, height);
    // Puts the stage's origin in the middle of the window, so that zooming and the camera work
    // around the centre.
    this.stage.position.set(width / 2, height / 2);
    this.stage.scale.set(scale);
    // Cancels the stage's own shift and scale, so that these two count in screen pixels from the
    // top left corner. In the 1600x1200 window x becomes -720, which the stage's scale turns into
    // -800, half the width.
    for (const screenSpace of [this.uiStage, this.ground.sprite]) {
      screenSpace.position.set(-width / 2 / scale, -height / 2 / scale);
      screenSpace.scale.set(1 / scale);
    }
  }

  addProvinceDebugText(this: ClientGame, id: number, text: Container): void {
    // A province carries one note at a time, so the old one leaves the scene before the new one is
    // filed under the same id.
    this.DEBUG_TEXT.get(id)?.removeFromParent();
    this.DEBUG_TEXT.add(Object.assign(text, { id }));
  }

  /** Where a place of the world stands for the camera. Everything that is drawn on the map asks here. */
  wrappedX(this: ClientGame, homeX: number): number {
    // The pivot is the world place at the middle of the view. On a map 1000 wide, 900 seen from
    // 100 stands at -100.
    return gameConfig.isWorldWrapAround ? nearestCopyX(homeX, this.gameStage.pivot.x, this.mapWidth) : homeX;
  }

  /** Moves the children of the plain layers to their copies in view. The culler moves the provinces. */
  wrapGameElements(this: ClientGame): void {
    const layers: Container[] = [
      this.burnMarksContainer,
      this.waterLinkGraphics,
      this.provinceNameContainer,
      this.effectsContainer,
      this.BUILDING_ICONS.container,
      this.miscEffectsTextContainer,
      this.countryLabelContainer,
      this.atomicBombEffectsContainer,
      this.DEBUG_TEXT.container,
    ];
    for (const layer of layers) {
      // Overwrites x with the copy's place. The next call can start from there, as copies differ
      // by whole map widths and lead to the same nearest one. Layers outside the scene are skipped
      // until they are back in it.
      if (layer.parent) for (const item of layer.children) item.x = this.wrappedX(item.x);
    }
  }
}

function createProvinces(game: ClientGame, world: WorldMap): void {
  const { worldmap } = game.assets;
  for (const { id, x, y, width, height } of world.provinces) {
    const province = game.gameProcessor.PROVINCES.get(id);
    if (!province) continue;
    const graphics = new ProvinceGraphics(game, province, { x, y, width, height }, worldmap.textures[`prov_${id}`]);
    game.PROVINCE_SPRITES.add(graphics);
  }
  // Takes in the finished set of graphics, so it comes after the loop.
  game.provinceGrid = new ProvinceGrid(game.PROVINCE_SPRITES, world, GRID_CELL_SIZE);
  // Now, behind the loading bars, rather than in the frame in which the player first zooms out.
  for (const page of worldmap.pages) game.renderer.texture.initSource(page.textureSource);
}

/** The author sees everything, for the life of the page. */
function prepareForEditing(game: ClientGame): void {
  // Set before the refresh below, which would otherwise still work with the fog switched on.
  gameConfig.disabledFogOfWar = true;
  game.unitController.refreshFogOfWar();
  game.scenarioEditorInputManager = new ScenarioEditorInputManager(game);
  subscribeToScenarioExchange(game);
}

function showAiDebugNotes(game: ClientGame): void {
  watchWorld(game.gameProcessor).on('onAiDebugNotes', (notes) => {
    // Notes for provinces without graphics are passed over.
    for (const [province, text] of notes) game.PROVINCE_SPRITES.get(province.id)?.setDebugText(text);
  });
}

function followSettings(game: ClientGame): void {
  // Without this the watchers would wait for the first change, and the settings in force at the
  // start would not be applied.
  const atOnce = { immediate: true };
  game.$store.watch(
    (state) => state.resolvedGraphicsLevel,
    (level) => game.applyGraphicsLevel(level),
    atOnce,
  );
  game.$store.watch(
    (state) => state.maxFps,
    (maxFps) => {
      // Zero lifts the ticker's cap, so the player's limit counts on touch devices only.
      game.ticker.maxFPS = isTouchDevice() ? maxFps : 0;
    },
    atOnce,
  );
}
