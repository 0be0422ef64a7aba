/*
 * Checks how map data becomes a graph of provinces, and how a province's damage, buildings and
 * previewed gains behave. The map tests edit the raw data first and build a world from it
 * afterwards, because links, coasts and ports are worked out once, at loading. The others start
 * from a ready test world and change its provinces directly.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { createTestMap, provinceAt } from '../testing/testMap';
import { createEmptyWorld, createTestWorld, present } from '../testing/testWorld';
import { calculateBuildingLevelChangeGains } from './buildings';
import type { MapPoint, WorldData } from './worldData';

// Puts the real `console.warn` back, so that one test's silenced copy does not hide warnings in
// the next.
afterEach(() => vi.restoreAllMocks());

/**
 * Returns the entry itself and not a copy, so edits to it reach the world built from the same map.
 */
const entryOf = (map: WorldData, id: number) => present(map.world.provinces.find((entry) => entry.id === id));

describe('the map', () => {
  it('joins the shores of a strait through the water between them', () => {
    const { at } = createTestWorld();
    expect(at(3, 1).connectingProvincesDistances.get(at(5, 1).id)).toBe(160);
    expect(at(5, 1).waterLinkMap.get(at(3, 1))).toBe(at(4, 1));
    expect(at(4, 1).linksLandProvinces?.map(({ id }) => id)).toEqual([at(3, 1).id, at(5, 1).id]);
  });

  it('makes a one-sided neighbourhood mutual, and measures it over the seam', () => {
    const map = createTestMap();
    // Only this side names the other; the distance is then read from the far side, which proves
    // that the way back was added.
    Object.assign(entryOf(map, provinceAt(0, 0)), { centerPos: { x: 10, y: 0 } }).connectingProvinceIds.push(
      provinceAt(6, 0),
    );
    // Across the seam the two centres lie 30 apart in x and 40 in y, which gives 50. Measured
    // directly, x alone would differ by 15770.
    entryOf(map, provinceAt(6, 0)).centerPos = { x: 15_780, y: 40 };
    const east = createEmptyWorld(map).PROVINCES.get(provinceAt(6, 0));
    expect(east?.connectingProvincesDistances.get(provinceAt(0, 0))).toBe(50);
  });

  it('puts a port at half the length of the longest border with passable water', () => {
    const map = createTestMap();
    const border = (water: number, ...points: MapPoint[]) => ({
      neighbor_color: entryOf(map, water).color,
      neighbor_province_id: water,
      points,
    });
    map.world_impassable_terrain.push(provinceAt(4, 0));
    // The 500 border is longest but its water is impassable, and 99 loses to 10 + 10 + 80 = 100.
    // Half of that is 50: 20 are used up on reaching (20, 0), and the other 30 lead down to (20,
    // 30).
    entryOf(map, provinceAt(3, 2)).borderPolylines = [
      border(provinceAt(3, 3), [0, 0], [0, 99]),
      border(provinceAt(4, 0), [0, 0], [500, 0]),
      border(provinceAt(4, 2), [0, 0], [10, 0], [20, 0], [20, 80]),
    ];
    const { PROVINCES } = createEmptyWorld(map);
    const port = present(PROVINCES.get(provinceAt(3, 2)));
    expect([port.portPosition, port.portWaterProvince?.id]).toEqual([{ x: 20, y: 30 }, provinceAt(4, 2)]);
    expect(PROVINCES.get(provinceAt(3, 0))?.isCoastalProvince).toBe(false);
  });

  it('warns of data that names nothing, and loads all the same', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const links: [number, number][] = [
      [1, 2],
      [provinceAt(0, 0), provinceAt(6, 0)],
    ];
    const game = createEmptyWorld({ ...createTestMap(), world_water_links: links, world_mountains: [1] });
    // The order is that of loading: links before mountains. The first link fails on its ids, the
    // second because no water joins its two existing ends.
    expect(warn.mock.calls.flat()).toEqual([
      'Provinces for link not found',
      'Water province not found for water link between provinces 65536 and 65542',
      'Mountain province not found: 1',
    ]);
    // 35 provinces need more bits than one mask word has, so there are two.
    expect([game.provincesByIndex.length, game.provinceMaskWordCount]).toEqual([35, 2]);
  });
});

describe('a province', () => {
  it('keeps its devastation between 0 and 1', () => {
    const province = createTestWorld().at(0, 0);
    province.onBombed(50);
    expect(province.devastation).toBe(0.5);
    province.addDevastation(0.7);
    // 0.5 + 0.7 would be 1.2, and the removal of 3 below would give -2; both stop at the limit.
    expect(province.devastation).toBe(1);
    province.removeDevastation(3);
    expect(province.devastation).toBe(0);
  });

  it('forgets a building with its last level', () => {
    const province = createTestWorld().at(0, 0);
    province.addBuilding('fort');
    // The calls run from left to right: the first takes the only level and deletes the key, the
    // second finds none.
    expect([province.removeBuilding('fort'), province.removeBuilding('fort')]).toEqual([true, false]);
    expect(Object.keys(province.serialize().buildings)).toEqual([]);
  });
});

it('previews less from a factory on foreign, damaged land', () => {
  const { b, at } = createTestWorld();
  expect(calculateBuildingLevelChangeGains(b, at(2, 0), 'researchLab', 0, 1)).toEqual({ science: 100, upkeep: -10 });
  at(0, 0).addDevastation(0.5);
  // Output drops to 30 per cent of the case above but upkeep only to 45, since devastation cuts
  // output in full and upkeep through a modifier of its own.
  expect(calculateBuildingLevelChangeGains(b, at(0, 0), 'researchLab', 0, 1)).toEqual({ science: 30, upkeep: -4.5 });
});
