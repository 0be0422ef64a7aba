import { Rectangle } from 'pixi.js';
import { DropShadowFilter } from 'pixi-filters/drop-shadow';
import { isRichLevel } from '@/app/device/graphicsLevel';
import { playEffect, sound } from '@/app/sound/sound';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { include } from '@/simulation/foundations/include';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { ClientGame } from '../game/ClientGame';
import { watchWorld } from '../game/watchWorld';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import { showFinalStand } from './finalStand';
import { LabelAtlas } from './LabelAtlas';
import type { UnitSprite } from './models/UnitSprite';
import { ProvinceStack } from './ProvinceStack';
import { Regrouping } from './regrouping';
import { SelectionCommands } from './selectionCommands';
import type { UnitLabel } from './UnitLabel';
import { Visibility } from './visibility';

/** Offset and blur are in screen pixels at zoom 1. */
const MODEL_SHADOW = { alpha: 0.6, offset: 0.5, blur: 0.25 };
const FIRST_LABEL_ID = 100;

export interface UnitController extends Regrouping, Visibility, SelectionCommands {}

/**
 * Keeps every unit on the map as a member of exactly one label. The world's events only leave marks; the work is
 * done once a frame, however many ticks fell into it.
 */
export class UnitController {
  readonly allLabels = new Set<UnitLabel>();
  readonly labelsByUnit = new Map<Unit, UnitLabel>();
  /** A unit's model outlives its labels, so that it keeps its pose when stacks are regrouped. */
  readonly modelsByUnit = new Map<Unit, UnitSprite>();
  /** Their provinces are regrouped in the next frame. Every unit without a label is among them. */
  readonly unitsNeedingRegroup = new Set<Unit>();
  readonly finalStandLabels = new Set<UnitLabel>();
  nextLabelId = FIRST_LABEL_ID;

  /** Where the player can see foreign units. */
  readonly visibleProvinces = new Set<Province>();
  readonly provincesNeedingVisibilityUpdate = new Set<Province>();

  /** Labels are shown as small flags. */
  isMicroSize = false;
  labelsNeedDataRefresh = true;
  readonly atlas: LabelAtlas;

  /** Screen pixels per world unit. */
  labelScale = 1;
  /** The world's origin on the screen: the whole pixels move the layer, so that a pan need not move every label. */
  labelOriginX = 0;
  labelOriginY = 0;
  labelOriginFractionX = 0;
  labelOriginFractionY = 0;

  private readonly stacks = new Map<Province, ProvinceStack>();
  private readonly shadowFilter = new DropShadowFilter({ alpha: MODEL_SHADOW.alpha, quality: 1 });
  /** The own country that fog and selection were made for. */
  private viewer: Country | null = null;

  constructor(readonly game: ClientGame) {
    this.atlas = new LabelAtlas(game);
    this.shadowFilter.resolution = 'inherit';
    this.shadowFilter.enabled = false;
    game.unitsContainer.filters = [this.shadowFilter];
    this.subscribeToUnits();
    this.subscribeToSight();
  }

  update(deltaMs: number): void {
    if (this.viewer !== this.game.ownCountry) this.onOwnCountryChanged();
    // Battle markers go by the labels' size, and a spectator without a country sees those too.
    this.followCamera();
    if (!this.viewer) return;
    // Before the step, so that those who stay do not start off with those who leave; after it, for those who arrive.
    this.regroupMarkedUnits();
    for (const label of this.allLabels) label.updateWorldPosition(deltaMs);
    this.regroupMarkedUnits();
    this.processVisibilityUpdates();

    for (const label of this.allLabels) label.update(deltaMs);
    this.labelsNeedDataRefresh = false;
  }

  /** Of those that take rows in the province's stack, which a land battle does not. */
  getProvinceBattleCount({ navalBattleSet, airBattleSet, bombingBattle }: Province): number {
    return navalBattleSet.size + airBattleSet.size + (bombingBattle ? 1 : 0);
  }

  labelOf(unit: Unit | null | undefined): UnitLabel | undefined {
    return unit ? this.labelsByUnit.get(unit) : undefined;
  }

  /** Each label once, in the order of the units. */
  labelsOf(units: Iterable<Unit | null | undefined>): UnitLabel[] {
    return [...new Set([...units].flatMap((unit) => this.labelOf(unit) ?? []))];
  }

  stackIn(province: Province): ProvinceStack {
    const known = this.stacks.get(province);
    if (known) return known;
    const graphics = this.game.PROVINCE_SPRITES.get(province.id);
    if (!graphics) throw new Error(`Province ${province.id} is not on the map`);
    const stack = new ProvinceStack(this, graphics);
    this.stacks.set(province, stack);
    return stack;
  }

  restackProvince({ gameProvince }: ProvinceGraphics): void {
    this.stackIn(gameProvince).restack();
  }

  /** Labels also do this by themselves as ticks pass. */
  refreshCountryLabelColors(country: Country): void {
    for (const label of this.allLabels) {
      if (label.ownerCountry === country) label.refreshColors();
    }
  }

  refreshCountryUnitFlags(country: Country): void {
    for (const label of this.allLabels) {
      if (label.flagCountry === country) label.refreshFlag();
    }
  }

  /** What can be seen and selected, and the order within every stack, depend on whose eyes look. */
  private onOwnCountryChanged(): void {
    this.viewer = this.game.ownCountry;
    for (const label of this.allLabels) this.removeLabel(label);
    this.markUnitsForRegroup(this.game.gameProcessor.UNITS);
    this.refreshFogOfWar();
  }

  private followCamera(): void {
    const { apparentZoom, currentGameZoomScale } = this.game.camera;
    const threshold = gameConfig.zoomUnitLabelMicroSizeThreshold;
    if (apparentZoom !== threshold) this.isMicroSize = apparentZoom < threshold;
    this.updateLabelScreenTransform();
    this.updateShadow(currentGameZoomScale);
  }

  private updateLabelScreenTransform(): void {
    const { camera, UNIT_LABELS } = this.game;
    const origin = camera.worldToScreenPosition({ x: 0, y: 0 });
    this.labelScale = camera.pixelsPerWorldUnit;
    this.labelOriginX = Math.round(origin.x);
    this.labelOriginY = Math.round(origin.y);
    this.labelOriginFractionX = origin.x - this.labelOriginX;
    this.labelOriginFractionY = origin.y - this.labelOriginY;
    UNIT_LABELS.container.position.set(this.labelOriginX, this.labelOriginY);
  }

  private updateShadow(zoom: number): void {
    const { shadowFilter, game } = this;
    const level = game.$store.state.resolvedGraphicsLevel;
    shadowFilter.enabled = game.UNIT_SPRITES.getCount() > 0 && isRichLevel(level);
    shadowFilter.offset = { x: MODEL_SHADOW.offset * zoom, y: MODEL_SHADOW.offset * zoom };
    shadowFilter.blur = MODEL_SHADOW.blur * zoom;
    // Spares the renderer measuring every model to learn how much it has to filter.
    const { x, y, width, height } = game.camera.getVisibleWorldRect();
    game.unitsContainer.filterArea = new Rectangle(x, y, width, height);
  }

  private subscribeToUnits(): void {
    const { game } = this;
    const events = watchWorld(game.gameProcessor);
    const mark = ({ unit }: { unit: Unit }) => this.unitsNeedingRegroup.add(unit);
    events.on('onUnitCreate', mark);
    events.on('onUnitVolunteerStatusChanged', mark);
    events.on('onUnitsTransferred', ({ units }) => this.markUnitsForRegroup(units));
    events.on('onCivilWarStarted', ({ rebelCountry }) => this.markUnitsForRegroup(rebelCountry.unitSet));
    events.on('onUnitRemove', ({ unit }) => this.forgetUnit(unit));
    events.on('onBattleOver', ({ attackingProvince, defendingProvince }) => {
      this.markUnitsForRegroup(attackingProvince.unitSet);
      this.markUnitsForRegroup(defendingProvince.unitSet);
    });
    events.on('onUnitPathSet', ({ unit }) => {
      mark({ unit });
      if (game.inputManager.consumePlayerIssuedMove(unit.id)) playEffect(sound.getUnitMoveOrderSound(unit.category));
    });
    events.on('onUnitMoveCancelled', (unit) => {
      mark({ unit });
      game.inputManager.playerIssuedMoveUnitIds.delete(unit.id);
    });
    events.on('onUnitFinalStand', (unit) => showFinalStand(this, unit));
    events.on('onCountryFormed', ({ country }) => this.refreshCountryUnitFlags(country));
    events.on('onCountryIdeologyChanged', ({ country, flagChanged }) => {
      if (flagChanged) this.refreshCountryUnitFlags(country);
    });
    events.on('onTickFinished', () => {
      this.labelsNeedDataRefresh = true;
    });
  }

  private forgetUnit(unit: Unit): void {
    this.removeFromLabel(unit);
    this.unitsNeedingRegroup.delete(unit);
    this.modelsByUnit.get(unit)?.destroy({ children: true });
    this.modelsByUnit.delete(unit);
  }
}

include(UnitController, Regrouping, Visibility, SelectionCommands);
