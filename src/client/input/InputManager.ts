import { Graphics } from 'pixi.js';
import { mapModes } from '@/app/mapModes';
import { include } from '@/simulation/foundations/include';
import { unitCategories } from '@/simulation/kinds';
import type { Unit } from '@/simulation/units/Unit';
import type { ClientGame } from '../game/ClientGame';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import { OneTimeHints } from '../tutorial/hints';
import type { UnitLabel } from '../units/UnitLabel';
import { Building } from './building/building';
import { DemolishHelper } from './building/DemolishHelper';
import { drawCarrierLinks } from './commanding/carrierLinks';
import { DragSelector } from './commanding/DragSelector';
import { MoveOrders } from './commanding/moveOrders';
import { SlidingProvinceSelector } from './commanding/SlidingProvinceSelector';
import { Selection } from './commanding/selection';
import { Keyboard } from './keyboard';
import type { MapPainter } from './painting/MapPainter';
import { createPuppetPainter, createTransferPainter, ProvincePainting } from './painting/provincePainters';
import { CursorController } from './pointer/CursorController';
import { Hover } from './pointer/hover';
import type { MapPointer } from './pointer/mapPointer';
import { PointerDispatch } from './pointer/pointerDispatch';
import { TouchControls } from './touch/TouchControls';

export interface InputManager
  extends PointerDispatch,
    Selection,
    MoveOrders,
    Building,
    Hover,
    Keyboard,
    OneTimeHints,
    ProvincePainting {}

/** Decides what each press, move and key on the map means. It changes nothing in the world: it sends orders. */
export class InputManager {
  /** Own labels, in the order in which they were selected. The list is replaced, never changed. */
  selectedUnitLabels: readonly UnitLabel[] = [];
  /** Those for which the selection has sounded already. */
  previouslySelectedUnitIds = new Set<number>();
  /** While a change of the selection is under way, the interface is not told of each of its steps. */
  isChangingSelection = false;
  lastClickedLabel: UnitLabel | null = null;
  lastLabelClickTime = 0;
  /** Units that the player has just ordered, each with the time until which its answer may sound. */
  readonly playerIssuedMoveUnitIds = new Map<number, number>();
  /** By hint id: when the player has lately run into what a hint that he has seen explains. */
  readonly hintTriggerTimes = new Map<string, number[]>();

  /** Where the mouse rests; null while it is not over the map. */
  mouse: MapPointer | null = null;
  /** The button of the press on the map that has not been released. */
  pressedButton: number | null = null;
  readonly keysPressed = new Set<string>();
  isArmyCountrySelectionMode = false;

  hoveredLabel: UnitLabel | null = null;
  /** The province that a click would build in. */
  highlightedProvince: ProvinceGraphics | null = null;
  uiHighlightedProvince: ProvinceGraphics | null = null;
  uiHighlightedProvinces: ProvinceGraphics[] = [];
  /** The pointer that the province card is shown for. */
  lastProvinceInfoMouseEvent: MapPointer | null = null;
  showProvinceInfoTimeout: ReturnType<typeof setTimeout> | undefined;

  readonly cursorController: CursorController;
  readonly dragSelector: DragSelector;
  readonly slidingProvinceSelector: SlidingProvinceSelector;
  readonly demolishHelper: DemolishHelper;
  readonly puppetMapPainter: MapPainter;
  readonly transferProvincesMapPainter: MapPainter;
  readonly touchControls: TouchControls;
  readonly carrierLinkGraphics = new Graphics();

  constructor(readonly game: ClientGame) {
    this.cursorController = new CursorController(game.renderer.canvas);
    this.dragSelector = new DragSelector(game);
    this.slidingProvinceSelector = new SlidingProvinceSelector(game);
    this.demolishHelper = new DemolishHelper(game);
    this.puppetMapPainter = createPuppetPainter(this);
    this.transferProvincesMapPainter = createTransferPainter(this);
    this.touchControls = new TouchControls(game);
    game.underUnitLabelContainer.addChild(this.carrierLinkGraphics);

    this.listenToPointer();
    this.listenToKeys();
    this.listenToSelectionRequests();
    this.listenToHighlightRequests();
  }

  get activePainter(): MapPainter | undefined {
    return [this.puppetMapPainter, this.transferProvincesMapPainter].find((painter) => painter.active);
  }

  get isBuildMode(): boolean {
    return this.game.mapMode === mapModes.UNIT_BUILD;
  }

  get isChoosingCountry(): boolean {
    return this.game.$store.state.gameState === 'select_country';
  }

  get isShowingPlaneRange(): boolean {
    return this.showsRangeOf((unit) => unit.category === unitCategories.AIR && unit.type !== 'carrierFighter');
  }

  get isShowingNavalRange(): boolean {
    return this.showsRangeOf((unit) => unit.category === unitCategories.WATER);
  }

  get isShowingCarrierFighterRange(): boolean {
    return this.showsRangeOf((unit) => unit.type === 'carrierFighter');
  }

  /** Runs after the labels have been placed: the map moves under a resting mouse too. */
  update(): void {
    this.dragSelector.update();
    this.slidingProvinceSelector.update();
    this.updateProvinceHighlight();
    this.game.countryController.updateBuildProvinceItemPrice();
    this.drawCarrierLinks();
  }

  drawCarrierLinks(): void {
    drawCarrierLinks(this.carrierLinkGraphics, this.game);
  }

  /** For mods, which may wrap it to take the speed out of the player's hands. */
  isSpeedLocked(): boolean {
    return false;
  }

  /** Runs once in every frame into which server ticks fell. */
  onServerTick(): void {
    if (this.lastProvinceInfoMouseEvent) this.updateProvinceInfoMenu(this.lastProvinceInfoMouseEvent);
    if (this.selectedUnitLabels.length > 0) this.emitSelectedUnitsData();
  }

  private showsRangeOf(hasRange: (unit: Unit) => boolean): boolean {
    return this.game.isPoliticalMapMode() && this.selectedUnitLabels.some((label) => hasRange(label.gameUnit));
  }
}

include(
  InputManager,
  PointerDispatch,
  Selection,
  MoveOrders,
  Building,
  Hover,
  Keyboard,
  OneTimeHints,
  ProvincePainting,
);
