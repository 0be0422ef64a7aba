import { Container, type PointData, Sprite } from 'pixi.js';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import { unitCategories } from '@/simulation/kinds';
import type { Edges } from '@/simulation/maths/geometry';
import { isLand } from '@/simulation/movement/terrain';
import type { Unit } from '@/simulation/units/Unit';
import type { ClientGame } from '../game/ClientGame';
import { Intelligence } from './intelligence';
import { FLAG_WIDTH, LABEL_HEIGHT, PLATE_WIDTH } from './LabelAtlas';
import { LabelFace } from './LabelFace';
import { LabelMotion, restingPoint } from './labelMotion';
import { MovementArrow } from './MovementArrow';
import { createModel, updateModel } from './models/spriteClasses';
import type { UnitSprite } from './models/UnitSprite';
import type { ProvinceStack } from './ProvinceStack';
import { isTurnOf, nextTurn } from './turns';
import type { UnitController } from './UnitController';

/** Screen pixels from one column and one row of a pile to the next. Miniatures share one row. */
const STACK_STEP = { x: PLATE_WIDTH + 4, y: LABEL_HEIGHT + 1 };
const MINIATURE_STACK_STEP = { x: FLAG_WIDTH / 4 + 1, y: 0 };
const MINIATURE_SCALE = 0.5;
const HIGHEST_ROW_WITH_MODEL = 2;
/** With fewer screen pixels to the world unit, a model is a speck behind its own label. */
const SMALLEST_SCALE_WITH_MODELS = 0.55;
const Z_INDEX = { foreign: 0, allied: 1, own: 2, selected: 3, hovered: 1000 };

export interface UnitLabel extends LabelMotion, Intelligence {}

/**
 * The badge of one stack of like units, drawn in screen pixels. Most labels of a world are never seen, so a label
 * makes its parts, its model and its arrow only when they first show.
 */
export class UnitLabel extends Container {
  readonly id: number;
  readonly game: ClientGame;
  /** The first unit, from which everything but the bars and the count is read. */
  readonly gameUnit: Unit;
  readonly ownerCountry: Country;
  readonly volunteerForCountryId: number | null;
  stack: ProvinceStack;

  /** The stack's point in the world, on the copy of the map where its province lies; drawing does the wrap. */
  readonly baseWorldPosition: PointData;
  /** World units by which the label stands above that point. */
  readonly labelUiOffsetWorld = 5;
  /** It rests at its province's centre or port. */
  hasArrived = true;
  isSelected = false;
  /** Off screen or in the fog, and not selected. */
  isCulled = true;
  isMiniature = false;
  screenX = 0;
  screenY = 0;

  // Kept by the province's stack.
  /** The row, counted upward. */
  stackIndex = 0;
  /** -1 for the attackers of a naval or air battle, 1 for its defenders. */
  sideStackIndex = 0;
  /** Its place in its own column, and the length of that. */
  airplaneStackIndex = 0;
  localStackCount = 1;
  /** The ground label at the bottom of the pile, for those above it. */
  firstLabelInStack: UnitLabel | undefined;
  showsModelSprite = true;
  modelSpriteSlot = 0;
  stackTypeCount = 1;

  unitSprite: UnitSprite | null = null;
  movementArrow: MovementArrow | null = null;
  face: LabelFace | null = null;
  private flag: Sprite | null = null;
  private selectionFrame: Sprite | null = null;
  private isHovered = false;
  private _needsDataRefresh = true;
  private nextRefreshFrame = 0;
  /** The position once more: reading it from the renderer's own record is slow for thousands of labels. */
  private layerX = 0;
  private layerY = 0;
  private isModelMotionless = false;

  constructor(
    readonly controller: UnitController,
    readonly unitList: readonly Unit[],
    worldPosition?: PointData | null,
  ) {
    super();
    const [first] = unitList;
    if (!first) throw new Error('A label needs a unit');
    this.id = controller.nextLabelId++;
    this.game = controller.game;
    this.gameUnit = first;
    this.ownerCountry = first.ownerCountry;
    this.volunteerForCountryId = first.volunteerForCountryId;
    this.stack = controller.stackIn(first.currentProvince);
    const home = restingPoint(first, first.currentProvince);
    const { x, y } = worldPosition ?? home;
    this.baseWorldPosition = { x, y };
    this.hasArrived = this.standsAt(home.x, home.y);
    // For the handlers of mods. The game's own input goes by `hitBox`.
    if (this.isOwn) this.eventMode = 'static';
  }

  get isOwn(): boolean {
    return this.ownerCountry === this.game.ownCountry;
  }

  /** Volunteers fly the flag of their host. */
  get flagCountry(): Country {
    return this.gameUnit.hostCountry ?? this.ownerCountry;
  }

  /** The label's place on the screen if it were alone. */
  get baseLabelScreenPosition(): PointData {
    const { x, y } = this.baseWorldPosition;
    return this.game.camera.worldToScreenPosition({ x: this.game.wrappedX(x), y: y - this.labelUiOffsetWorld });
  }

  /** What a click or a box has to touch, in screen pixels. */
  get hitBox(): Edges {
    const halfWidth = this.isMiniature ? (FLAG_WIDTH * MINIATURE_SCALE) / 2 + 1 : (FLAG_WIDTH + PLATE_WIDTH) / 2;
    const halfHeight = (LABEL_HEIGHT * this.scale.y) / 2 + 1;
    const { screenX: x, screenY: y } = this;
    return { left: x - halfWidth, right: x + halfWidth, top: y - halfHeight, bottom: y + halfHeight };
  }

  /** Runs for every label in every frame. */
  update(deltaMs: number): void {
    if (this.controller.labelsNeedDataRefresh) this._needsDataRefresh = true;
    if (!this.isSelected && !this.stack.isInView) {
      if (!this.isCulled) this.cull();
      return;
    }
    this.isCulled = false;
    this.stack.restackIfDue();
    if (this.isMiniature !== this.controller.isMicroSize) this[this.isMiniature ? 'setFullSize' : 'setMiniature']();
    const hasMoved = this.place();
    this.drawBadge();
    this.drawModel(deltaMs, hasMoved);
    if (this.isSelected) this.drawArrow(deltaMs);
  }

  onSelect(): void {
    this.setSelected(true);
  }

  onUnselect(): void {
    this.setSelected(false);
    this.removeMovementArrow();
  }

  onLabelHover(): void {
    this.setHovered(true);
  }

  onLabelUnhover(): void {
    this.setHovered(false);
  }

  setMiniature(): void {
    this.setForm(true);
  }

  setFullSize(): void {
    this.setForm(false);
  }

  refreshColors(): void {
    this.face?.refreshColors();
  }

  refreshFlag(): void {
    if (this.flag) this.flag.texture = this.controller.atlas.flag(this.flagCountry);
  }

  /** The model stays with the unit, for its next label. */
  onRemove(): void {
    this.isCulled = true;
    this.removeMovementArrow();
    this.unitSprite?.removeFromParent();
    this.destroy({ children: true });
  }

  private setSelected(isSelected: boolean): void {
    this.isSelected = isSelected;
    this.refreshSelectionFrame();
    this.refreshZIndex();
  }

  private setHovered(isHovered: boolean): void {
    this.isHovered = isHovered;
    if (!this.destroyed) this.refreshZIndex();
  }

  private cull(): void {
    this.isCulled = true;
    this.removeFromParent();
    this.hideModel();
  }

  private setForm(isMiniature: boolean): void {
    this.isMiniature = isMiniature;
    this.scale.set(isMiniature ? MINIATURE_SCALE : 1);
    if (this.flag) this.flag.x = this.flagX;
    if (this.face) this.face.visible = !isMiniature;
    this.refreshSelectionFrame();
  }

  private get flagX(): number {
    return this.isMiniature ? 0 : -PLATE_WIDTH / 2;
  }

  /**
   * Whole pixels keep the figures crisp; the origin's fraction keeps labels from jittering against each other.
   * Returns whether the label has moved within its layer.
   */
  private place(): boolean {
    const { controller: view, baseWorldPosition: point } = this;
    const step = this.isMiniature ? MINIATURE_STACK_STEP : STACK_STEP;
    const anchorX = this.game.wrappedX(point.x) * view.labelScale + view.labelOriginFractionX;
    const anchorY = (point.y - this.labelUiOffsetWorld) * view.labelScale + view.labelOriginFractionY;
    const x = Math.round(anchorX + this.sideStackIndex * step.x);
    const y = Math.round(anchorY - this.stackIndex * step.y);
    this.screenX = view.labelOriginX + x;
    this.screenY = view.labelOriginY + y;
    if (x === this.layerX && y === this.layerY) return false;
    this.layerX = x;
    this.layerY = y;
    this.position.set(x, y);
    return true;
  }

  private drawBadge(): void {
    if (this.isMiniature && this.stackIndex >= 1 && !this.isSelected) {
      this.removeFromParent();
      return;
    }
    this.flag ??= this.addChild(
      new Sprite({ texture: this.controller.atlas.flag(this.flagCountry), anchor: 0.5, x: this.flagX }),
    );
    if (!this.parent) {
      this.refreshZIndex();
      this.game.UNIT_LABELS.add(this);
    }
    const frame = this.game.ticksElapsed;
    if (this.isMiniature || !this._needsDataRefresh || frame < this.nextRefreshFrame) return;
    this.nextRefreshFrame = nextTurn(frame, this.id);
    this._needsDataRefresh = false;
    this.face ??= this.addChild(new LabelFace(this));
    this.refreshColors();
    this.face.refresh();
  }

  private refreshZIndex(): void {
    const isAllied = this.controller.isFriendlyCountry(this.ownerCountry);
    const role = this.isSelected ? 'selected' : this.isOwn ? 'own' : isAllied ? 'allied' : 'foreign';
    this.zIndex = Z_INDEX[this.isHovered ? 'hovered' : role];
  }

  private refreshSelectionFrame(): void {
    this.selectionFrame?.destroy();
    this.selectionFrame = null;
    if (!this.isSelected) return;
    const texture = this.controller.atlas.selectionFrame(FLAG_WIDTH + (this.isMiniature ? 0 : PLATE_WIDTH));
    this.selectionFrame = this.addChildAt(new Sprite({ texture, anchor: 0.5 }), 0);
  }

  /** A pile shows one model of each type, three at most. Ships in port show none. */
  private get isModelShown(): boolean {
    const { gameUnit: unit, stack } = this;
    if (this.controller.labelScale < SMALLEST_SCALE_WITH_MODELS) return false;
    if (!this.showsModelSprite || !stack.graphics.isOnScreenForLabels) return false;
    if (unit.category === unitCategories.WATER && this.hasArrived && isLand(stack.province)) return false;
    return (unit.category === unitCategories.AIR ? this.airplaneStackIndex : this.stackIndex) <= HIGHEST_ROW_WITH_MODEL;
  }

  /** Under a resting label, a model that shows no motion of its own looks up only now and then. */
  private drawModel(deltaMs: number, hasMoved: boolean): void {
    const isResting = this.isModelMotionless && this.hasArrived && !hasMoved;
    if (isResting && !isTurnOf(this.id, this.game.ticksElapsed)) return;
    if (!this.isModelShown) {
      this.hideModel();
      return;
    }
    this.unitSprite ??= this.takeOverModel();
    const model = this.unitSprite;
    if (!model.parent) this.game.UNIT_SPRITES.add(model);
    model.setShown(true);
    this.isModelMotionless = updateModel(model, deltaMs) && this.hasArrived;
  }

  private hideModel(): void {
    this.isModelMotionless = false;
    if (!this.unitSprite?.parent) return;
    this.unitSprite.removeFromParent();
    this.unitSprite.setShown(false);
  }

  private takeOverModel(): UnitSprite {
    const { modelsByUnit } = this.controller;
    const model = modelsByUnit.get(this.gameUnit) ?? createModel(this);
    modelsByUnit.set(this.gameUnit, model);
    model.setUnitLabel(this);
    return model;
  }

  private drawArrow(deltaMs: number): void {
    if (this.movementArrow && !this.movementArrow.isCurrent) this.removeMovementArrow();
    if (!this.gameUnit.targetPath?.length) return;
    if (!this.movementArrow) this.createMovementArrow();
    this.movementArrow?.update(deltaMs);
  }

  createMovementArrow(): void {
    this.movementArrow = this.game.movementArrowsContainer.addChild(new MovementArrow(this.game, this.gameUnit));
  }

  private removeMovementArrow(): void {
    this.movementArrow?.destroy();
    this.movementArrow = null;
  }
}

include(UnitLabel, LabelMotion, Intelligence);
