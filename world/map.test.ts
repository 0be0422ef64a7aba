// These judge the committed files, so they need neither the maker nor its sources.
import { describe, expect, it } from 'vitest';
import { isPointInPolygon } from '@/client/map/labelGeometry';
import { sumOf } from '@/simulation/foundations/collections';
import { provinceTypes } from '@/simulation/kinds';
import { calculateProvinceCenterPos } from '@/simulation/maths/geometry';
import type { Province } from '@/simulation/provinces/Province';
import type { MapPoint, WorldMapProvince } from '@/simulation/provinces/worldData';
import { readBuiltInMap } from '@/simulation/testing/builtInWorld';
import { createEmptyWorld, present } from '@/simulation/testing/testWorld';
import { signedArea } from './map/geometry';

const data = readBuiltInMap();
const { provinces, mapWidth } = data.world;
const game = createEmptyWorld(data);
const passable = [...game.PROVINCES].filter((province) => !province.isImpassable);
const byId = new Map(provinces.map((province) => [province.id, province]));

/**
 * Searches passable provinces only, so naming a waste here finds nothing.
 */
const named = (name: string) => present(passable.find((province) => province.name === name));
const namesOf = (list: { id: number }[]) => list.map(({ id }) => game.PROVINCES.get(id)?.name);
const isLand = (province: WorldMapProvince) => province.provinceType === provinceTypes.LAND;

describe('the shapes', () => {
  it('have one id each, which is their colour, with land listed before water', () => {
    expect(byId.size).toBe(provinces.length);
    // The id packs the colour with red in the lowest byte: [216, 222, 167] gives 216 + 256 * 222 +
    // 65536 * 167 = 11001560, the id of the Suez Canal.
    expect(provinces.filter(({ id, color: [r, g, b] }) => id !== r + 256 * g + 65536 * b)).toEqual([]);
    // The last land province must come before the first water one, so a single land province
    // listed late is enough to fail.
    expect(provinces.findLastIndex(isLand)).toBeLessThan(provinces.findIndex((province) => !isLand(province)));
  });

  it('share every border with their neighbour point for point, also across the seam', () => {
    // The modulo makes x = mapWidth and x = 0 the same place, so two provinces that meet at the
    // seam can be compared although one lies at each edge of the map.
    const course = (points: MapPoint[]) => points.map(([x, y]) => `${x % mapWidth},${y}`).join(' ');
    const unshared = provinces.filter(({ id, borderPolylines }) =>
      borderPolylines.some(({ neighbor_province_id: neighbourId, points }) => {
        // The neighbour walks the shared border the other way round, so its line is reversed
        // before comparing. A border with no known neighbour may only run along the top or bottom
        // edge, where y is 0 or mapHeight.
        const twins = byId.get(neighbourId ?? 0)?.borderPolylines.filter((line) => line.neighbor_province_id === id);
        if (!twins) return points.some(([, y]) => y % data.world.mapHeight !== 0);
        return !twins.some((twin) => course(twin.points.toReversed()) === course(points));
      }),
    );
    expect(namesOf(unshared)).toEqual([]);
  });

  it('list as neighbours exactly those that they border, and are listed back', () => {
    for (const { id, borderPolylines, connectingProvinceIds } of provinces) {
      // Borders on the edge of the map have no neighbour and drop out here. Sets are compared
      // because two provinces can share several separate borders.
      const bordered = borderPolylines.map((line) => line.neighbor_province_id ?? 0).filter((other) => byId.has(other));
      expect(new Set(connectingProvinceIds)).toEqual(new Set(bordered));
      for (const other of connectingProvinceIds) expect(byId.get(other)?.connectingProvinceIds).toContain(id);
    }
  });

  it('hide no enclave: the rings of a land province enclose just what its borders do', () => {
    // Closing a line through the origin gives the area swept by that line alone. Added up over all
    // borders, this is the area of the province less its holes. An enclave adds borders but leaves
    // no hole in the rings, so the two sums differ.
    const sweep = (points: MapPoint[]) => signedArea([[0, 0], ...points]);
    const hiding = provinces
      .filter(isLand)
      .filter(
        (land) => sumOf(land.contourPolygons, signedArea) !== sumOf(land.borderPolylines, (line) => sweep(line.points)),
      );
    expect(namesOf(hiding)).toEqual([]);
  });

  it('store the centre that the game would compute, where a click finds them', () => {
    // Takes the first match in list order, which is why land has to come before water.
    const provinceAt = (point: MapPoint) =>
      provinces.find(({ x, y, width, height, contourPolygons }) => {
        const isInBox = point[0] >= x && point[0] <= x + width && point[1] >= y && point[1] <= y + height;
        return isInBox && contourPolygons.some((ring) => isPointInPolygon(point, ring));
      });
    for (const { id, centerPos, approxRadius, name, isRiverCanal } of passable) {
      const { x, y, width, height, contourPolygons } = present(byId.get(id));
      const computed = calculateProvinceCenterPos(x + width / 2, y + height / 2, contourPolygons);
      expect(byId.get(id), name).toMatchObject(computed);
      // Canals must still store the computed centre, but are excused from the click and size
      // checks.
      if (isRiverCanal) continue;
      expect(provinceAt([centerPos.x, centerPos.y])?.id, name).toBe(id);
      expect(approxRadius, name).toBeGreaterThan(4);
    }
  });
});

describe('the world that the game loads from them', () => {
  it('lets an army reach every passable province, putting to sea only where a port can stand', () => {
    // Provinces of the same type connect freely. Between land and water, the ownable side must
    // have the other as its port water, in whichever direction the step goes.
    const canStep = (from: Province, to: Province) =>
      from.type === to.type || (from.isOwnable ? from.portWaterProvince === to : to.portWaterProvince === from);
    // A Set's loop also visits members added while it runs, so this floods outwards from Paris
    // until no new province turns up.
    const reached = new Set([named('Paris')]);
    for (const from of reached) {
      for (const to of from.connectingProvinces) if (!to.isImpassable && canStep(from, to)) reached.add(to);
    }
    expect(namesOf(passable.filter((province) => !reached.has(province)))).toEqual([]);
  });

  it('names all passable land in the letters of the map font, and none twice', () => {
    const names = passable.filter((province) => province.isOwnable).map((province) => province.name);
    // An accented letter or a digit fails the pattern. The indexOf test catches the second use of
    // a name, since it finds the first one at a lower index.
    expect(names.filter((name, index) => !/^[A-Z][A-Za-z' .-]+$/.test(name) || names.indexOf(name) < index)).toEqual(
      [],
    );
  });

  it('leaves no waste to be known by its number', () => {
    // Looks at all provinces, not just the passable ones, so that impassable land is covered as
    // well.
    expect(namesOf([...game.PROVINCES].filter(({ isOwnable, name }) => isOwnable && /\d/.test(name)))).toEqual([]);
  });

  it('crosses all eleven straits, and the two canals by their own provinces', () => {
    // A link with no crossing gives undefined and is not counted. The order of the links matters
    // below, where Suez is expected before Panama.
    const crossed = data.world_water_links.map(([from, to]) =>
      game.PROVINCES.get(from)?.waterLinkMap.get(present(game.PROVINCES.get(to))),
    );
    expect(crossed.filter(Boolean)).toHaveLength(11);
    expect(crossed.filter((water) => water?.isRiverCanal).map((water) => [water?.id, water?.name])).toEqual([
      [11001560, 'Suez Canal'],
      [11189725, 'Panama Canal'],
    ]);
  });

  it('has mountains and plains where players expect them', () => {
    const high = ['Innsbruck', 'Huesca', 'Brasov', 'Vladikavkaz', 'Bergen', 'Kathmandu', 'Denver', 'Cusco'];
    const low = ['Paris', 'Berlin', 'Warsaw', 'Milan', 'Moscow', 'Shanghai', 'Chicago'];
    // The filter keeps the order of the combined list, so this fails both when a high place is
    // flat and when a low one is mountainous.
    expect([...high, ...low].filter((name) => named(name).isMountains)).toEqual(high);
  });
});
