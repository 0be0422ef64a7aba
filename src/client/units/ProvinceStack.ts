import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import type { ProvinceGraphics } from '../map/ProvinceGraphics';
import { isLanding, standsInBattleLine } from './labelMotion';
import { nextTurn } from './turns';
import type { UnitController } from './UnitController';
import type { UnitLabel } from './UnitLabel';

/** Puts every foreign label above the own ones, whatever its type. */
const FOREIGN_PRIORITY = 1_000_000;

/**
 * The labels of one province and their order. Labels at the same point pile up: ground units first, then the two
 * sides of naval and air battles next to each other, and free aircraft on top.
 */
export class ProvinceStack {
  readonly province: Province;
  readonly labelSet = new Set<UnitLabel>();
  /** A label has moved, and may have left or joined a pile. */
  hasMovement = false;
  /** A label has come or gone. */
  private stackDirty = false;
  private hadBattle = false;
  private nextCheckFrame = 0;

  constructor(
    private readonly controller: UnitController,
    readonly graphics: ProvinceGraphics,
  ) {
    this.province = graphics.gameProvince;
  }

  get isInView(): boolean {
    return this.graphics.isOnScreenForLabels && this.graphics.fogOfWarVisible;
  }

  add(label: UnitLabel): void {
    this.labelSet.add(label);
    this.onProvinceLabelSetChanged(label);
  }

  remove(label: UnitLabel): void {
    this.labelSet.delete(label);
    this.onProvinceLabelSetChanged(label);
  }

  /** Asked by labels about to be drawn, so that provinces out of view cost nothing. */
  restackIfDue(): void {
    const { province } = this;
    const frame = this.controller.game.ticksElapsed;
    if (!this.stackDirty && frame < this.nextCheckFrame) return;
    const hasBattle = this.controller.getProvinceBattleCount(province) > 0;
    const mayHaveShifted = this.hasMovement && this.labelSet.size > 1;
    if (this.stackDirty || mayHaveShifted || hasBattle || this.hadBattle)
      this.controller.restackProvince(this.graphics);
    this.nextCheckFrame = nextTurn(frame, province.index);
    this.stackDirty = false;
    this.hasMovement = false;
    this.hadBattle = hasBattle;
  }

  restack(): void {
    const piles = this.groupByAnchor();
    if (piles.length === this.labelSet.size && this.controller.getProvinceBattleCount(this.province) === 0) {
      // The usual case, of stacks that pass each other: every label stands alone.
      for (const pile of piles) placeColumn(pile, 0, 0);
      return;
    }
    // The sides of a battle meet at the province's centre, so the pile there has the last word on their rows.
    const { x, y } = this.province.centerPos;
    const isCentral = (pile: UnitLabel[]) => Number(pile[0]?.standsAt(x, y));
    for (const pile of piles.sort((a, b) => isCentral(a) - isCentral(b))) this.restackPile(pile);
  }

  private onProvinceLabelSetChanged(label: UnitLabel): void {
    this.stackDirty = true;
    if (this.controller.isFriendlyCountry(label.ownerCountry)) this.controller.markSightAround(this.province);
  }

  private groupByAnchor(): UnitLabel[][] {
    const piles: UnitLabel[][] = [];
    for (const label of this.labelSet) {
      const { x, y } = label.baseWorldPosition;
      const pile = piles.find(([first]) => first?.standsAt(x, y));
      if (pile) pile.push(label);
      else piles.push([label]);
    }
    return piles;
  }

  private restackPile(pile: UnitLabel[]): void {
    const { province } = this;
    const free = pile.filter(({ gameUnit }) => !standsInBattleLine(gameUnit));
    free.sort((a, b) => this.priorityOf(a) - this.priorityOf(b));
    const ground = free.filter(({ gameUnit }) => gameUnit.category !== unitCategories.AIR);
    const aircraft = free.filter(({ gameUnit }) => gameUnit.category === unitCategories.AIR);

    let row = placeColumn(ground, 0, 0);
    for (const [index, label] of ground.entries()) label.firstLabelInStack = index > 0 ? ground[0] : undefined;
    for (const battle of province.navalBattleSet) row = this.placeSides(battle.sides, row);
    if (province.bombingBattle) row += gameConfig.bombingBattleStackModifier;
    for (const battle of province.airBattleSet) row = this.placeSides(battle.sides, row);
    placeColumn(aircraft, row, 0);
  }

  /** Attackers on the left, defenders on the right. */
  private placeSides([attackers, defenders]: [{ units: Set<Unit> }, { units: Set<Unit> }], row: number): number {
    const inLine = (units: Set<Unit>) => this.controller.labelsOf([...units].filter((unit) => !isLanding(unit)));
    return Math.max(placeColumn(inLine(attackers.units), row, -1), placeColumn(inLine(defenders.units), row, 1));
  }

  private priorityOf(label: UnitLabel): number {
    const item = gameConfig.buildableItems.find(({ value }) => value === label.gameUnit.type);
    return (label.isOwn ? 0 : FOREIGN_PRIORITY) + (item?.type === 'unit' ? item.labelStackPriority : 0);
  }
}

/** The first label of each type shows a model. Returns the next free row. */
function placeColumn(labels: UnitLabel[], firstRow: number, side: number): number {
  const types: string[] = [];
  for (const [index, label] of labels.entries()) {
    label.stackIndex = firstRow + index;
    label.sideStackIndex = side;
    label.airplaneStackIndex = index;
    label.localStackCount = labels.length;
    label.firstLabelInStack = undefined;
    label.showsModelSprite = !types.includes(label.gameUnit.type);
    label.modelSpriteSlot = label.showsModelSprite ? types.push(label.gameUnit.type) - 1 : 0;
  }
  for (const label of labels) label.stackTypeCount = types.length;
  return firstRow + labels.length;
}
