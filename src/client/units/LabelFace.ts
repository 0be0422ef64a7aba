/*
 * Draws the plate side of a unit label and keeps it in step with the units behind it. `refresh`
 * updates the bars, the count and the indicators, while `refreshColors` separately picks the
 * plate, which has no picture until that has run once. Plate and count are single sprites whose
 * textures come from the shared atlas. The loss bar, the indicators and the bombing bar are made
 * only when first needed, and the last two are destroyed once they no longer apply.
 */
import { Container, Sprite, type SpriteOptions } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import { unitCategories } from '@/simulation/kinds';
import type { Unit } from '@/simulation/units/Unit';
import { AtomicBombUnit } from '@/simulation/units/unitTypes';
import { isLackingSupply, type Relation } from './intelligence';
import { FLAG_WIDTH } from './LabelAtlas';
import { ICON_TINTS, TINTS } from './labelTints';
import type { UnitLabel } from './UnitLabel';

/**
 * Measured from the middle of the whole label: flag and plate span -40 to 40, the flag ends at -8,
 * and the plate's middle is at 16.
 */
const PLATE_X = FLAG_WIDTH / 2;
/**
 * Anchored at the left edge, so scaling stretches a bar away from its `x` and a negative scale
 * turns it to the left.
 */
const BAR = { anchor: { x: 0, y: 0.5 }, y: -8, roundPixels: true };
const MORALE_TINT = 0x22ff22;
const LOSS_TINT = 0xff4400;
const ENTRENCHMENT_TOLERANCE = 0.0001;

const INDICATORS = {
  supply: { scale: 0.2, x: 20, y: 6 },
  entrenchment: { scale: 0.25, x: 41, y: 1.5, angle: 90, tint: 0xbbbbbb },
  retreat: { scale: 0.2, x: -7, y: -5 },
  bombing: { x: -10, y: 5, roundPixels: true },
} satisfies Record<string, Partial<SpriteOptions>>;

type Indicator = keyof typeof INDICATORS;

/** All of a full-sized label but its flag: the plate with count and type, the bars and the indicators. */
export class LabelFace extends Container {
  readonly base = new Sprite({ anchor: 0.5, x: PLATE_X });
  readonly moraleBar: Sprite;
  /** Shows the strength that is lost, from the right; made at the first loss. */
  strengthBar: Sprite | null = null;
  countText = '';
  readonly indicators: Partial<Record<Indicator, Sprite>> = {};
  private readonly countSprite = new Sprite({ anchor: 0.5, x: 7 });
  private bombingProgressBar: Sprite | null = null;
  private relation: Relation | null = null;

  constructor(private readonly unitLabel: UnitLabel) {
    super();
    this.moraleBar = this.createBar(-1, MORALE_TINT);
    this.addChild(this.base, this.moraleBar, this.countSprite);
  }

  /** Runs for every label in view as ticks pass, so it touches only what has changed. */
  refresh(): void {
    this.refreshBars();
    this.updateCountTexts();
    this.refreshIndicators();
    this.refreshBombing();
  }

  refreshColors(): void {
    const { gameUnit, controller } = this.unitLabel;
    const relation = this.unitLabel.getRelation();
    // Starts as null, so the first call gets through; later ones cost nothing until the relation
    // changes.
    if (relation === this.relation) return;
    this.relation = relation;
    const { plate, icon } = TINTS[relation];
    // A tint set for the unit's category wins over the icon tint of the relation.
    this.base.texture = controller.atlas.plate(gameUnit.type, plate, ICON_TINTS[gameUnit.category] ?? icon);
  }

  /** `end` is -1 for a bar that grows from the left end of the plate, 1 for one from the right. */
  private createBar(end: number, tint: number): Sprite {
    const texture = this.unitLabel.game.assets.unitProgress;
    // With a texture 40 wide, the left end is at 16 - 20 = -4 and the right end at 36.
    return new Sprite({ ...BAR, texture, tint, x: PLATE_X + (end * texture.width) / 2 });
  }

  private refreshBars(): void {
    const { unitList, game } = this.unitLabel;
    let strength = 0;
    let morale = 0;
    for (const unit of unitList) {
      strength += unit.strengthFraction;
      morale += unit.getMoraleFraction();
    }
    const pixels = game.assets.unitProgress.width;
    // Takes the average over the stack, which must not be empty, and rounds it to whole pixels. On
    // a 40 pixel bar 0.66 becomes 26 / 40 = 0.65, and 0.99 becomes 1, so a tiny loss does not
    // show.
    const inWholePixels = (sum: number) => Math.round((sum / unitList.length) * pixels) / pixels;
    this.moraleBar.scale.x = inWholePixels(morale);
    const loss = 1 - inWholePixels(strength);
    if (loss > 0)
      this.strengthBar ??= this.addChildAt(this.createBar(1, LOSS_TINT), this.getChildIndex(this.moraleBar));
    // Also runs when the loss is back to 0, which shrinks an existing bar to nothing. The minus
    // sign makes it grow leftwards.
    if (this.strengthBar) this.strengthBar.scale.x = -loss;
  }

  private updateCountTexts(): void {
    const { unitLabel: label } = this;
    const text = label.isCountKnown() ? label.getCountText() : label.getFuzzyCountText();
    if (text === this.countText) return;
    this.countText = text;
    this.countSprite.texture = label.controller.atlas.figure(text);
  }

  private refreshIndicators(): void {
    const { gameUnit: unit, controller, ownerCountry } = this.unitLabel;
    // Shortages are shown for friendly countries only.
    const isShort = isLackingSupply(unit) && controller.isFriendlyCountry(ownerCountry);
    const shortage = unit.proportionResuppliedLastTick < 0.5 ? 'lackOfSupplyHigh' : 'lackOfSupplyMedium';
    const isDugIn = isFullyEntrenched(unit);
    this.showIndicator('supply', isShort && shortage);
    this.showIndicator('entrenchment', isDugIn && 'barbedWire');
    // Gives way to the barbed wire when the unit is fully entrenched.
    this.showIndicator('retreat', unit.isForcedRetreat && !isDugIn && 'cross');
  }

  private refreshBombing(): void {
    const { gameUnit: unit, airplaneStackIndex, hasArrived, game } = this.unitLabel;
    if (unit.category !== unitCategories.AIR) return;
    const isAtomic = unit instanceof AtomicBombUnit;
    // In a column of aircraft only the first label shows the raid, but every atomic bomb shows its
    // own.
    const isBombing = unit.bombingBattle !== null && hasArrived && (isAtomic || airplaneStackIndex === 0);
    const icon = this.showIndicator('bombing', isBombing && (isAtomic ? 'nuclearBombingIcon' : 'bombingIcon'));
    if (!icon) {
      this.bombingProgressBar?.destroy();
      this.bombingProgressBar = null;
      return;
    }
    // Replaces the position in `BAR`. Turned by 90 degrees, the bar starts 4 pixels above the
    // icon's middle and grows downwards.
    const place = { x: icon.x, y: icon.y - 4, angle: 90 };
    this.bombingProgressBar ??= this.addChild(
      new Sprite({ ...BAR, ...place, texture: game.assets.unitProgress, tint: MORALE_TINT }),
    );
    // A full bar is a quarter of the texture's length.
    this.bombingProgressBar.scale.x = bombingProgress(this.unitLabel) / 4;
  }

  private showIndicator(name: Indicator, frame: string | false): Sprite | undefined {
    const shown = this.indicators[name];
    if (!frame) {
      shown?.destroy();
      // The destroyed sprite must be forgotten, or the next showing would reuse it.
      if (shown) this.indicators[name] = undefined;
      return undefined;
    }
    const sprite = shown ?? this.addChild(new Sprite({ anchor: 0.5, ...INDICATORS[name] }));
    sprite.texture = this.unitLabel.game.assets.sprites.frame(frame);
    this.indicators[name] = sprite;
    return sprite;
  }
}

function isFullyEntrenched({ entrenchment, attackModifiers: { maxEntrenchment } }: Unit): boolean {
  // Units that cannot entrench have a maximum of 0 and would otherwise count as dug in at 0. The
  // tolerance absorbs rounding in the fractions.
  return maxEntrenchment !== 0 && Math.abs(entrenchment - maxEntrenchment) < ENTRENCHMENT_TOLERANCE;
}

/** From 0 to 1, until the next bombs fall. */
function bombingProgress({ unitList, gameUnit: { bombingBattle: raid } }: UnitLabel): number {
  const countdowns = unitList
    .filter((unit) => unit instanceof AtomicBombUnit)
    .map((bomb) => bomb.bombingTicksToDroppingNuke);
  const { ticksToAtomicBombing } = gameConfig;
  // The bomb closest to falling sets the progress: with 10 ticks in all and bombs at 8 and 4, it
  // is 1 - 4 / 10 = 0.6. Including the total in the minimum keeps a longer countdown from going
  // below 0.
  if (countdowns.length > 0) return 1 - Math.min(ticksToAtomicBombing, ...countdowns) / ticksToAtomicBombing;
  return raid ? raid.bombingTicker / raid.ticksToBombing : 0;
}
