/*
 * Keeps the armies of each category and a map from unit id to army id, and turns both into plain
 * data for listeners and saves. An army entry holds no units itself: membership is in the map, and
 * counts are tallied from the units handed in. The calls build on each other, as createArmy
 * returns the id that assign takes, and getArmyUnitCounts yields the map by which
 * removeEmptyArmies decides.
 */
import {
  type ArmyAssignments,
  type ArmyEntry,
  type ArmyPanelUnit,
  armyIdOf,
  type RestorableArmyState,
  type SerializedArmy,
  type SerializedArmyState,
} from '@/app/snapshots/armies';
import { type UnitCategory, unitCategories } from '@/simulation/kinds';
import { type ArmySection, armySections } from './armySections';

const { LAND, AIR, WATER } = unitCategories;

export type UnitCounts = [type: string, count: number][];

const serializeArmy = ({ id, name, assignedCountry, attackMode, useAlliedTerritory }: ArmyEntry): SerializedArmy => ({
  id,
  name,
  assignedCountryId: assignedCountry?.id ?? null,
  attackMode,
  useAlliedTerritory,
});

/** The player's order of battle: which armies there are, and which unit serves in which. */
export class ArmyRoster {
  readonly armiesByCategory: Record<UnitCategory, ArmyEntry[]> = { [LAND]: [], [AIR]: [], [WATER]: [] };
  /** These only grow, so that no id is used twice. */
  readonly nextIdByCategory: Record<UnitCategory, number> = { [LAND]: 1, [AIR]: 1, [WATER]: 1 };
  unitArmyAssignments = new Map<number, string>();

  /** Returns the new army's id. */
  createArmy({ category, idPrefix }: ArmySection, namePrefix: string, useAlliedTerritory: boolean): string {
    // Takes the number first and then moves the counter on: the first land army becomes
    // land_army_1 and leaves 2 for the next.
    const number = this.nextIdByCategory[category]++;
    const id = `${idPrefix}${number}`;
    const name = `${namePrefix} ${number}`;
    this.armiesByCategory[category].push({ id, name, assignedCountry: null, attackMode: 'pause', useAlliedTerritory });
    return id;
  }

  assign(units: readonly ArmyPanelUnit[], armyId: string): void {
    // A later entry replaces the earlier one, so a unit serves in one army at most.
    for (const { id } of units) this.unitArmyAssignments.set(id, armyId);
  }

  /** By the id of an army or of the reserves, the most numerous type first. Those without units are missing. */
  getArmyUnitCounts(units: readonly ArmyPanelUnit[]): Map<string, UnitCounts> {
    const tallies = new Map<string, Map<string, number>>();
    for (const unit of units) {
      const armyId = armyIdOf(unit, this.unitArmyAssignments);
      const tally = tallies.get(armyId) ?? new Map<string, number>();
      tallies.set(armyId, tally.set(unit.type, (tally.get(unit.type) ?? 0) + 1));
    }
    // The sort is stable, so types with equal counts stay in the order in which they were first
    // met.
    return new Map(Array.from(tallies, ([armyId, tally]) => [armyId, [...tally].sort((a, b) => b[1] - a[1])]));
  }

  removeEmptyArmies(counts: ReadonlyMap<string, UnitCounts>): void {
    // An army without units has no key in the counts. They must therefore come from the full list
    // of units, tallied after the latest assignments, or armies in use would be dropped.
    const hasUnits = ({ id }: ArmyEntry) => counts.has(id);
    for (const { category } of armySections) {
      const armies = this.armiesByCategory[category];
      if (!armies.every(hasUnits)) this.armiesByCategory[category] = armies.filter(hasUnits);
    }
  }

  toAssignments(): ArmyAssignments {
    const listed = (category: UnitCategory) => this.armiesByCategory[category].map(serializeArmy);
    // The map is copied, so that later assignments don't change what a receiver already holds.
    return {
      armies: listed(LAND).map(({ name: _, ...army }) => army),
      airArmies: listed(AIR).map(({ id, assignedCountryId }) => ({ id, assignedCountryId })),
      unitAssignments: new Map(this.unitArmyAssignments),
    };
  }

  serializeArmyState(): SerializedArmyState {
    return {
      armies: Object.fromEntries(
        armySections.map(({ category }) => [category, this.armiesByCategory[category].map(serializeArmy)]),
      ),
      nextIdByCategory: { ...this.nextIdByCategory },
      unitAssignments: [...this.unitArmyAssignments],
    };
  }

  /**
   * Parts left out count as empty: an empty object clears armies and assignments, but leaves the
   * counters as they are.
   */
  restore({ armies = {}, nextIdByCategory = {}, unitAssignments = [] }: Partial<RestorableArmyState>): void {
    for (const { category, idPrefix } of armySections) {
      const restored = armies[category] ?? [];
      // The number after each army's last one: land_army_4 gives 5, and an id without a readable
      // number gives 1.
      const pastLastNumber = restored.map(({ id }) => 1 + (Number(id.slice(idPrefix.length)) || 0));
      this.armiesByCategory[category] = restored.map(
        ({ id, name, assignedCountry, attackMode, useAlliedTerritory }) => ({
          id,
          name,
          assignedCountry: assignedCountry ?? null,
          attackMode: attackMode || 'pause',
          useAlliedTerritory: Boolean(useAlliedTerritory),
        }),
      );
      // A saved counter that is 0 or missing gives way to the current one, and restored ids can
      // still raise it: 0 saved, 1 current and land_army_4 make 5.
      this.nextIdByCategory[category] = Math.max(
        nextIdByCategory[category] || this.nextIdByCategory[category],
        ...pastLastNumber,
      );
    }
    // A unit whose army is missing would be on no button at all.
    const ids = armySections.flatMap(({ category }) => this.armiesByCategory[category].map(({ id }) => id));
    this.unitArmyAssignments = new Map(unitAssignments.filter(([, armyId]) => ids.includes(armyId)));
  }
}
