// Short ways to put forces on the test world and order them about.

import type { Country } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import { findBuildingItem } from '../provinces/buildings';
import type { Province } from '../provinces/Province';
import type { NewUnitRecord, Unit } from '../units/Unit';
import type { War } from '../wars/War';
import { present } from './testWorld';

export function recruit(
  country: Country,
  type: string,
  province: Province,
  changes: Partial<NewUnitRecord> = {},
): Unit {
  // The spread comes first, so `changes` cannot override type, owner or province. What it leaves
  // out, such as morale, gets its default in the `Unit` constructor.
  const record = { ...changes, type, ownerCountryId: country.id, currentProvinceId: province.id };
  return present(country.gameProcessor.addNewUnit(record));
}

export function startWar(attacker: Country, defender: Country): War {
  const sides = { attackingCountryId: attacker.id, defendingCountryId: defender.id };
  return present(attacker.gameProcessor.diplomacyProcessor.addNewWar(sides));
}

/**
 * Adds one building per level, so `levels` of 3 makes three calls and 0 makes none. An unknown
 * `value` throws before anything is built.
 */
export function addBuilding(province: Province, value: string, levels = 1): void {
  const building = { currentProvinceId: province.id, itemToBuild: present(findBuildingItem(value)) };
  for (let level = 0; level < levels; level++) province.gameProcessor.addNewBuilding(building);
}

/** The owner's range takes the new base in at once. */
export function buildBase(building: 'port' | 'airport', ...provinces: Province[]): void {
  for (const province of provinces) {
    addBuilding(province, building);
    province.gameProcessor.updatePendingRanges();
  }
}

export function order(units: Unit | Unit[], target: Province): void {
  // Wrapping and flattening takes a single unit or a list alike: u and [u] both become [u].
  target.gameProcessor.onUnitMoveOrder([units].flat(), target, false);
}

/** Returns how many ticks it took, and throws when it takes too many. */
export function runUntil(game: GameProcessor, isDone: () => unknown, limit = 20000): number {
  // The condition is asked before each tick, so one that already holds returns 0 and leaves the
  // world untouched.
  for (let ticks = 0; ticks <= limit; ticks++) {
    if (isDone()) return ticks;
    game.onTick([]);
  }
  // A function in a template prints its source, so the message shows the condition that was
  // awaited.
  throw new Error(`Still waiting after ${limit} ticks for ${isDone}`);
}
