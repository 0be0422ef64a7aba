/*
 * Builds the map's tree of layers once, in the constructor, and the order in which children are
 * added there is the order of drawing. Three roots share the work: a kept picture of the ground at
 * the bottom, the world-space game stage above it, and the screen-space interface stage on top.
 * Layers whose items are looked up by id are wrapped in a `LayerItemContainer`, and it is the
 * container inside that hangs in the tree. Afterwards only visibility is changed here, for the
 * layers of the running game.
 */
import { type AnimatedSprite, Container, Graphics, Mesh, MeshGeometry, Sprite, Texture, TilingSprite } from 'pixi.js';
import type { CountryContainer } from '../countries/CountryContainer';
import type { BuildingIcon } from './BuildingIcon';
import { GroundPicture } from './GroundPicture';
import { LayerItemContainer } from './LayerItemContainer';
import type { ProvinceGraphics } from './ProvinceGraphics';

/**
 * A function, so that each of the three overlays gets a mesh and a geometry of its own and shaping
 * one leaves the others alone.
 */
const overlayMask = () => new Mesh({ geometry: new MeshGeometry({}), texture: Texture.WHITE });

/** The scene graph of the map: every layer under the name that mods know it by, and the order of drawing. */
export class MapLayers {
  /** Centred on the screen and scaled with the window. */
  readonly stage = new Container({ label: 'Stage' });
  /** World space: its pivot is the world point at the screen's centre and its scale the zoom. */
  readonly gameStage = new Container({ label: 'Game_Stage', isRenderGroup: true });
  /** Screen space, in pixels from the top-left corner. */
  readonly uiStage = new Container({ label: 'UI_Stage' });
  readonly ground = new GroundPicture();

  /** Drawn only on a map that does not wrap. */
  readonly mapOutlineGraphics = new Graphics();
  readonly WATER_PROVINCE_SPRITES = new LayerItemContainer(new Container<ProvinceGraphics>());
  readonly mapShadowContainer = new Container();
  readonly mapShadow = new Sprite();
  readonly seaBorderContainer = new Container();
  /**
   * Sortable, so countries are drawn by their `zIndex` and not merely in the order they were
   * added.
   */
  readonly countriesContainer = new Container<CountryContainer>({ sortableChildren: true });

  readonly burnMarksContainer = new Container();
  readonly waterLinkGraphics = new Container();
  readonly debugGraphics = new Graphics();
  readonly provinceNameContainer = new Container();
  readonly movementArrowsContainer = new Container();
  readonly unitsContainer = new Container({ isRenderGroup: true, sortableChildren: true });
  /**
   * Wraps the very container above, so the two names share children and visibility; hiding one
   * hides the other.
   */
  readonly UNIT_SPRITES = new LayerItemContainer(this.unitsContainer);
  readonly effectsContainer = new Container<AnimatedSprite>();
  readonly BUILDING_ICONS = new LayerItemContainer(new Container<BuildingIcon>());
  readonly miscEffectsTextContainer = new Container();
  readonly countryLabelContainer = new Container();
  /**
   * Invisible from the start, or it would be drawn over the map as soon as it has a texture.
   */
  readonly atomicBombBlackScreen = new Sprite({ visible: false });
  readonly atomicBombEffectsContainer = new Container();
  readonly redOverlayMask = overlayMask();
  readonly redOverlaySprite = new TilingSprite();
  readonly blueOverlayMask = overlayMask();
  readonly blueOverlaySprite = new TilingSprite();
  readonly orangeOverlayMask = overlayMask();
  readonly orangeOverlaySprite = new TilingSprite();
  readonly DEBUG_TEXT = new LayerItemContainer(new Container());

  readonly underUnitLabelContainer = new Container();
  readonly UNIT_LABELS = new LayerItemContainer(new Container({ isRenderGroup: true, sortableChildren: true }));
  readonly BATTLE_SPRITES = new LayerItemContainer(new Container());
  readonly buildingPriceDisplayContainer = new Container();

  constructor() {
    // Only the ground's sprite joins the tree. Its own stage stays outside and is rendered into
    // the sprite's texture by `GroundPicture`; attached here, its costly filters would run in each
    // frame.
    this.stage.addChild(this.ground.sprite, this.gameStage, this.uiStage);
    this.ground.stage.addChild(
      this.mapOutlineGraphics,
      this.WATER_PROVINCE_SPRITES.container,
      this.mapShadowContainer,
      this.seaBorderContainer,
      this.countriesContainer,
    );
    // Later arguments are drawn over earlier ones. The black screen thus covers units, icons and
    // country labels, while the bomb's effects and the coloured overlays, which follow it, stay in
    // sight.
    this.gameStage.addChild(
      this.burnMarksContainer,
      this.waterLinkGraphics,
      this.debugGraphics,
      this.provinceNameContainer,
      this.movementArrowsContainer,
      this.unitsContainer,
      this.effectsContainer,
      this.BUILDING_ICONS.container,
      this.miscEffectsTextContainer,
      this.countryLabelContainer,
      this.atomicBombBlackScreen,
      this.atomicBombEffectsContainer,
      this.redOverlayMask,
      this.redOverlaySprite,
      this.blueOverlayMask,
      this.blueOverlaySprite,
      this.orangeOverlayMask,
      this.orangeOverlaySprite,
      this.DEBUG_TEXT.container,
    );
    // These lie above the whole game stage, so unit labels and battles are drawn even over the
    // black screen and the overlays.
    this.uiStage.addChild(
      this.underUnitLabelContainer,
      this.UNIT_LABELS.container,
      this.BATTLE_SPRITES.container,
      this.buildingPriceDisplayContainer,
    );
  }

  hideGameUi(): void {
    this.setGameUiShown(false);
  }

  showGameUi(): void {
    this.setGameUiShown(true);
  }

  /**
   * The list takes layers from both the game stage and the interface stage, so switching off one
   * stage would not do. Ground, province names and country labels stay as they are.
   */
  private setGameUiShown(isShown: boolean): void {
    const layers = [
      this.movementArrowsContainer,
      this.unitsContainer,
      this.effectsContainer,
      this.BUILDING_ICONS.container,
      this.UNIT_LABELS.container,
      this.BATTLE_SPRITES.container,
      this.buildingPriceDisplayContainer,
    ];
    // Hidden layers keep their children and their place in the order. Showing sets each listed
    // layer visible, including one that was hidden on its own before.
    for (const layer of layers) layer.visible = isShown;
  }
}
