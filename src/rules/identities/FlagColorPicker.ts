/*
 * Picks flag colours in two steps, first a group and then a shade within it, both by weight. The
 * constructor blends the group weights with the taste of the ideology, and getNewColor then
 * removes each group it uses until none is left. The picker thus remembers what it dealt, so one
 * flag needs one picker of its own.
 */
import type { Draw } from '@/simulation/maths/random';
import { ownWeight, pickWeighted } from '@/simulation/maths/random';
import { unseededDraw } from '@/simulation/maths/unseeded';
import { FLAG_COLOR_GROUPS, type FlagColorGroup, IDEOLOGY_FLAG_COLOR_WEIGHTS } from './flagColors';

const IDEOLOGY_INFLUENCE = 0.8;
const CUSTOM_INFLUENCE = 0.2;
/** Above this draw, any colour at all is taken. */
const WILD_COLOR_DRAW = 0.9;

/** Deals out the colours of one flag, each from a group that it has not used yet. */
export class FlagColorPicker {
  private readonly groups: FlagColorGroup[];
  private available: FlagColorGroup[];

  constructor(
    ideology?: number,
    private readonly draw: Draw = unseededDraw,
  ) {
    const taste = IDEOLOGY_FLAG_COLOR_WEIGHTS[ideology ?? 0];
    // Democratic red weighs 0.8 * 4 + 0.2 * 10 = 5.2. An ideology without a row keeps the plain
    // group weights.
    this.groups = FLAG_COLOR_GROUPS.map((group) => ({
      ...group,
      weight: taste ? IDEOLOGY_INFLUENCE * (taste[group.name] ?? 0) + CUSTOM_INFLUENCE * group.weight : group.weight,
    }));
    this.available = this.groups;
  }

  getNewColor(): number {
    // A wild colour uses up no group.
    if (this.draw() > WILD_COLOR_DRAW) return Math.floor(0xffffff * this.draw());
    const group = this.pickColorGroup();
    const left = this.available.filter((other) => other !== group);
    // Once the last group is used, all of them are open again.
    this.available = left.length > 0 ? left : this.groups;
    return pickWeighted(group.variations, ownWeight, this.draw).color;
  }

  pickColorGroup(): FlagColorGroup {
    return pickWeighted(this.available, ownWeight, this.draw);
  }

  getColors() {
    return { groups: this.groups, variations: this.groups.flatMap((group) => group.variations) };
  }
}
