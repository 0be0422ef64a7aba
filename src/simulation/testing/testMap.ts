// A small world in the format of the real one.
import { ideologies, provinceTypes } from '../kinds';
import type { BorderPolyline, MapPoint, Rgb, WorldData, WorldMapProvince } from '../provinces/worldData';
import type { MapConfiguration, ScenarioCountry } from '../scenario/MapConfiguration';

/** A letter is a country's land, "~" and "=" are the two seas, "#" is impassable. */
// biome-ignore format: the rows are the map
const GRID = [
  'AABB~CC',
  'AABB~CC', // A strait joins (3, 1) and (5, 1).
  'AABB~CC', // (2, 2) is mountains.
  '=======',
  '=DD===#',
];
/**
 * With the margin, cell (0, 0) starts at (1000, 1000), and the 7 by 5 grid reaches to (1560,
 * 1400).
 */
const CELL_SIZE = 80;
const MARGIN = 1000;

export const testCountryIds = { A: 101, B: 102, C: 103, D: 104 } as const;

/**
 * Unique to each cell and built from the same numbers as its id: (3, 1) has the colour [3, 1, 1]
 * and the id 3 + 256 + 65536 = 65795.
 */
const colorAt = (column: number, row: number): Rgb => [column, row, 1];

/** The id of the province in a cell, counted from the top left. */
export const provinceAt = (column: number, row: number) => column + 256 * row + 65536;

const cells = GRID.flatMap((line, row) => [...line].map((mark, column) => ({ mark, column, row })));
/**
 * "#" counts as land here; `createTestMap` makes it impassable by listing its id.
 */
const isWater = (mark: string) => mark === '~' || mark === '=';

function makeProvince({ mark, column, row }: (typeof cells)[number]): WorldMapProvince {
  // Takes steps of whole cells from the top left: `corner(1, 0)` of cell (2, 1) is (1240, 1080).
  const corner = (right: number, down: number): MapPoint => [
    MARGIN + (column + right) * CELL_SIZE,
    MARGIN + (row + down) * CELL_SIZE,
  ];
  const outline = [corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)];
  // Up, right, down, left: the same order as the edges of `outline`, because the index of a side
  // also picks its two corners. Changing one order alone would give neighbours the wrong border.
  const sides = [
    [column, row - 1],
    [column + 1, row],
    [column, row + 1],
    [column - 1, row],
  ] as const;
  const borderPolylines = sides.flatMap(([x, y], side): BorderPolyline[] => {
    const points = [outline[side]!, outline[(side + 1) % 4]!];
    // Beyond the grid the lookup is undefined and no border is made. Cell (0, 0) therefore has
    // two, which marks it as lying at the end of the map.
    return GRID[y]?.[x] ? [{ neighbor_color: colorAt(x, y), points, neighbor_province_id: provinceAt(x, y) }] : [];
  });
  const [x, y] = corner(0, 0);
  return {
    id: provinceAt(column, row),
    x,
    y,
    width: CELL_SIZE,
    height: CELL_SIZE,
    latitude: 0,
    longitude: 0,
    color: colorAt(column, row),
    contourPolygons: [outline],
    provinceType: isWater(mark) ? provinceTypes.WATER : provinceTypes.LAND,
    isBorderingEndOfMap: borderPolylines.length < 4,
    borderPolylines,
    connectingProvinceIds: borderPolylines.flatMap((border) => border.neighbor_province_id ?? []),
  };
}

export function createTestMap(): WorldData {
  // The sort is stable and leaves `cells` as it was: land comes first, then water, each in reading
  // order.
  const landFirst = cells.toSorted((a, b) => Number(isWater(a.mark)) - Number(isWater(b.mark)));
  // Strait, mountains and impassable cell are given by coordinates, so a change to `GRID` has to
  // be followed here by hand. The strait is not among the `connectingProvinceIds`, which come from
  // shared borders alone.
  return {
    world: { mapWidth: 15800, mapHeight: 7000, provinces: landFirst.map(makeProvince) },
    world_water_links: [[provinceAt(3, 1), provinceAt(5, 1)]],
    world_mountains: [provinceAt(2, 2)],
    world_impassable_terrain: [provinceAt(6, 4)],
  };
}

type Letter = keyof typeof testCountryIds;

function makeCountry(
  letter: Letter,
  name: string,
  landColor: string,
  ideology: ScenarioCountry['ideology'],
): ScenarioCountry {
  const provincesIdList = cells.filter(({ mark }) => mark === letter).map(({ column, row }) => provinceAt(column, row));
  // Strength grows with land: A has 6 cells and so a population of 18 and an economy of 12, while
  // D with 2 cells has 6 and 4.
  const size = provincesIdList.length;
  return {
    id: testCountryIds[letter],
    name,
    landColor,
    ideology,
    population: 3 * size,
    economy: 2 * size,
    militaryIndustry: 2 * size,
    provincesIdList,
    coreProvinceIdList: [...provincesIdList],
  };
}

/**
 * `changes` replaces whole fields, so passing `countries` drops all four of these.
 */
export function createTestScenario(changes: Partial<MapConfiguration> = {}): MapConfiguration {
  return {
    displayName: 'Test world',
    startingYear: 1936,
    startingMonth: 7,
    startingDay: 17,
    countries: [
      makeCountry('A', 'Arland', '#4578b8', ideologies.Democratic),
      makeCountry('B', 'Borvia', '#777066', ideologies.Fascist),
      makeCountry('C', 'Cassia', '#ba4444', ideologies.Communist),
      makeCountry('D', 'Dunmore', '#47a147', ideologies.Authoritarian),
    ],
    ...changes,
  };
}
