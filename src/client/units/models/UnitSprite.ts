import { type AnimatedSprite, Container, type PointData, Sprite } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import { isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { ClientGame } from '../../game/ClientGame';
import type { ProvinceGraphics } from '../../map/ProvinceGraphics';
import { shortestStepX } from '../../map/wrap';
import type { UnitLabel } from '../UnitLabel';
import { createAnimation, isGamePaused } from './effects';

export const MODEL_SCALE = 0.04;
const MODELS = 'modelSprites/';
const AIR_BATTLE_SIDE_OFFSET = 20;
const WATER_SPACING = 1.25;
const WAKE = { frames: 'waterWakeAnimation/waterWake', animationSpeed: 0.25, alpha: 0.7, rotation: Math.PI / 2 };

const CENTRE = { x: 0, y: 0 };
const TRIANGLE_HEIGHT = Math.sqrt(3) / 2;
/** Places for one, two and three models, with neighbours 1 apart and the front towards +x. */
const FORMATIONS: PointData[][] = [
  [CENTRE],
  [
    { x: 0, y: -0.5 },
    { x: 0, y: 0.5 },
  ],
  [
    { x: TRIANGLE_HEIGHT / 3, y: 0.5 },
    { x: TRIANGLE_HEIGHT / 3, y: -0.5 },
    { x: (-2 * TRIANGLE_HEIGHT) / 3, y: 0 },
  ],
];
export const LARGEST_FORMATION = FORMATIONS.length;

/** In multiples of the spacing. */
export function formationSlot(modelCount: number, slot: number): PointData {
  return FORMATIONS[Math.min(modelCount, LARGEST_FORMATION) - 1]?.[slot] ?? CENTRE;
}

/**
 * The small picture of a unit under its label, in world space and facing +x. The types' classes override the steps
 * of `update`. It is updated only while it is shown.
 */
export class UnitSprite extends Container {
  readonly id: number;
  /** World units by which the model stands below its stack's point, and so clear of the label. */
  readonly yOffsetFromCenterPosition = 6;
  /** The owner's model for the type. */
  readonly modelName: string;
  /** The picture, with the guns, flashes and propellers that are placed in its pixels. */
  readonly modelSprite: Sprite;
  /** Stands in for the model at sea. */
  transportShipSprite: Sprite | null = null;
  waterWake: AnimatedSprite | null = null;
  wakeScale: PointData = { x: 0.13, y: 0.15 };
  /** The model's turn within the formation, in radians. */
  modelRotation = 0;
  isShown = true;

  constructor(
    readonly game: ClientGame,
    readonly gameUnit: Unit,
    public unitLabel: UnitLabel,
  ) {
    super();
    this.id = gameUnit.id;
    this.modelName = gameUnit.ownerCountry.unitModelSprites[gameUnit.type] ?? '';
    this.modelSprite = this.addChild(this.createMount(this.modelName, MODEL_SCALE));
    this.standAtLabel();
  }

  update(deltaMs: number): void {
    this.updatePosition(deltaMs);
    this.updateFacing(deltaMs);
    this.updateTransportShip(deltaMs);
    this.updateAnimation(deltaMs);
    this.updateBattlePlacement(deltaMs);
  }

  /** The model's frame in the sprite sheet. */
  get modelTextureName(): string {
    return MODELS + this.modelName;
  }

  isGamePaused(): boolean {
    return isGamePaused(this.game);
  }

  /** Nothing about it moves for as long as its unit does nothing new. */
  get isMotionless(): boolean {
    return false;
  }

  setUnitLabel(label: UnitLabel): void {
    this.unitLabel = label;
  }

  setShown(isShown: boolean): void {
    if (isShown === this.isShown) return;
    this.isShown = isShown;
    this.onVisibilityChanged(isShown);
  }

  onVisibilityChanged(_isShown: boolean): void {}

  onProvinceChanged(_previous: ProvinceGraphics, _current: ProvinceGraphics): void {}

  /** The province that its first attacker comes from. */
  protected get threatenedFrom(): Province | undefined {
    const { defendingBattleSet: battles } = this.gameUnit;
    return battles.size > 0 ? battles.values().next().value?.attackingProvince : undefined;
  }

  protected createPart(name: string, scale = MODEL_SCALE): Sprite {
    return new Sprite({ texture: this.game.assets.sprites.frame(MODELS + name), anchor: 0.5, scale });
  }

  /** A part that carries others. */
  protected createMount(name: string, scale: number): Sprite {
    return Object.assign(this.createPart(name, scale), { allowChildren: true });
  }

  protected standAtLabel(offsetX = 0): void {
    const { x, y } = this.unitLabel.baseWorldPosition;
    this.position.set(this.game.wrappedX(x) + offsetX, y + this.yOffsetFromCenterPosition);
  }

  protected updatePosition(_deltaMs: number): void {
    this.standAtLabel();
    const slot = formationSlot(this.unitLabel.stackTypeCount, this.unitLabel.modelSpriteSlot);
    const spacing = gameConfig.unitSpriteStackSpacing * (isWater(this.gameUnit.currentProvince) ? WATER_SPACING : 1);
    this.modelSprite.position.set(slot.x * spacing, slot.y * spacing);
  }

  /** A pile faces as its bottom stack does: towards its goal or its attacker, or else as it did before. */
  protected updateFacing(_deltaMs: number): void {
    const leader = this.unitLabel.firstLabelInStack?.unitSprite;
    const target = (this.gameUnit.targetProvince ?? this.threatenedFrom)?.centerPos;
    if (leader) this.rotation = leader.rotation;
    else if (target) this.rotation = Math.atan2(target.y - this.y, shortestStepX(this.x, target.x, this.game.mapWidth));
    this.modelSprite.rotation = this.modelRotation;
  }

  protected updateBattlePlacement(_deltaMs: number): void {
    const { gameUnit: unit } = this;
    if (!unit.airBattle || unit.category === unitCategories.AIR) return;
    const side = unit.airBattle.attackingUnitSet.has(unit) ? -1 : 1;
    this.standAtLabel(side * AIR_BATTLE_SIDE_OFFSET);
    this.rotation = (-side * Math.PI) / 2;
  }

  protected updateTransportShip(_deltaMs: number): void {
    const { currentProvince, ownerCountry } = this.gameUnit;
    const isAtSea = isWater(currentProvince);
    this.modelSprite.visible = !isAtSea;
    if (!isAtSea) {
      this.transportShipSprite?.destroy();
      this.transportShipSprite = null;
      return;
    }
    this.transportShipSprite ??= this.addChild(this.createPart(ownerCountry.unitModelSprites.transport_ship ?? ''));
    this.transportShipSprite.position.copyFrom(this.modelSprite.position);
    this.transportShipSprite.rotation = this.modelRotation;
  }

  /** A wake follows whatever sails undisturbed. */
  protected updateAnimation(_deltaMs: number): void {
    const { gameUnit: unit } = this;
    if (unit.isStationary || !isWater(unit.currentProvince) || unit.isFighting()) {
      this.waterWake?.destroy();
      this.waterWake = null;
      return;
    }
    this.waterWake ??= this.addChildAt(createAnimation(this.game, { ...WAKE, scale: this.wakeScale }), 0);
    this.waterWake.position.copyFrom(this.modelSprite.position);
    this.waterWake.update(this.game.ticker);
  }
}

export type ModelArguments = ConstructorParameters<typeof UnitSprite>;
