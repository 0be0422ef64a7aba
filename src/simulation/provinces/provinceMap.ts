/*
 * Turns the raw world data into linked provinces and measures distances between map points.
 * Loading runs in stages that build on each other: provinces, then neighbours, straits, terrain,
 * coasts, and last the indices and the pathfinder. Each stage finds provinces by id in the
 * collection filled by the first, so entries left out there drop out of all later ones. With
 * wrap-around off, only a fixed window of the map is kept and distances are plain.
 */
import { gameConfig } from '../config/gameConfig';
import { IdCollection } from '../foundations/IdCollection';
import { findByIds } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { detMat } from '../maths/detMat';
import { rectangleContains } from '../maths/geometry';
import { Pathfinder } from '../movement/Pathfinder';
import { distanceBetween } from '../movement/terrain';
import { findWaterProvinceBetweenTwoLandProvinces } from '../movement/waterLinks';
import { BITS_PER_MASK_WORD } from '../ranges/ProvinceRange';
import { Province } from './Province';
import type { WorldData } from './worldData';

/** The part of the map that is played when the world does not wrap around. */
const FLAT_WORLD_WINDOW = { x: 5600, y: 0, width: 4400, height: 3200 };

/** The provinces, their graph, and distances on a map whose east and west edges meet. */
export class ProvinceMap {
  /** Builds every province. Runs once, before a scenario or a saved state is loaded. */
  loadProvinces(this: GameProcessor, data: WorldData): void {
    createProvinces(this, data);
    connectNeighbours(this, data);
    for (const [from, to] of data.world_water_links) linkAcrossStrait(this, from, to);
    markTerrain(this, data.world_mountains, 'isMountains', 'Mountain');
    markTerrain(this, data.world_impassable_terrain, 'isImpassable', 'Impassable');
    for (const province of this.PROVINCES) {
      // Must follow the marking of terrain: `isPassableWater` reads `isImpassable`, and impassable
      // water makes no coast and takes no port.
      if (province.connectingProvinces.some((neighbour) => neighbour.isPassableWater)) province.setCoastalProvince();
    }
    indexProvinces(this);
    this.pathfinder = new Pathfinder(this);
  }

  /** The provinces with these ids, in their order; ids that name none are skipped. */
  findProvinces(this: GameProcessor, ids: Iterable<number> | undefined): Province[] {
    return findByIds(this.PROVINCES, ids);
  }

  /** Records one direction of a neighbourhood. */
  createConnectionBetweenProvinces(from: Province, to: Province): void {
    // A province is never its own neighbour. Repeats are not caught here: a second call for the
    // same pair would list the neighbour twice, while its distance is merely overwritten.
    if (from === to) return;
    from.connectingProvinces.push(to);
    from.connectingProvincesDistances.set(to.id, distanceBetween(from, to));
  }

  calculateDistanceWithWrapAround(this: GameProcessor, x1: number, y1: number, x2: number, y2: number): number {
    return detMat.sqrt(this.calculateSquaredDistanceWithWrapAround(x1, y1, x2, y2));
  }

  calculateSquaredDistanceWithWrapAround(this: GameProcessor, x1: number, y1: number, x2: number, y2: number): number {
    // While the width is still 0, the way round would come out negative, so the plain distance is
    // used.
    if (!gameConfig.isWorldWrapAround || !this.mapWidth) return (x1 - x2) * (x1 - x2) + (y1 - y2) * (y1 - y2);
    const direct = detMat.abs(x1 - x2);
    // The shorter way round wins: on a map 1000 wide, x = 10 and x = 980 are 970 apart directly
    // but 30 over the seam. North and south do not meet, so y has no such choice.
    const dx = detMat.min(direct, this.mapWidth - direct);
    const dy = detMat.abs(y1 - y2);
    return dx * dx + dy * dy;
  }
}

function createProvinces(game: GameProcessor, { world, provinceCityLabels }: WorldData): void {
  const wraps = gameConfig.isWorldWrapAround;
  const bounds = wraps ? { x: 0, y: 0, width: world.mapWidth, height: world.mapHeight } : FLAT_WORLD_WINDOW;
  // Set before any neighbours are connected, because wrapped distances depend on the width.
  game.mapWidth = bounds.width;
  game.mapHeight = bounds.height;
  game.PROVINCES = new IdCollection<Province>();
  for (const entry of world.provinces) {
    const province = new Province(game, entry, provinceCityLabels?.[entry.id]?.name);
    // In the flat window, provinces outside it or at the end of the map are never added, and later
    // lookups of their ids find nothing.
    if (wraps || (rectangleContains(province, bounds) && !province.isBorderingEndOfMap)) game.PROVINCES.add(province);
  }
}

function connectNeighbours(game: GameProcessor, { world }: WorldData): void {
  for (const entry of world.provinces) {
    const province = game.PROVINCES.get(entry.id);
    if (!province) continue;
    for (const neighbour of game.findProvinces(entry.connectingProvinceIds)) {
      game.createConnectionBetweenProvinces(province, neighbour);
    }
  }
  // A second pass, once every listed neighbour is in place. Adding the way back during the first
  // would duplicate it whenever the other entry, read later, names this province too. The list
  // being walked does not grow, as a province never neighbours itself.
  for (const province of game.PROVINCES) {
    for (const neighbour of province.connectingProvinces) {
      if (!neighbour.connectingProvinces.includes(province)) game.createConnectionBetweenProvinces(neighbour, province);
    }
  }
}

function linkAcrossStrait(game: GameProcessor, fromId: number, toId: number): void {
  const from = game.PROVINCES.get(fromId);
  const to = game.PROVINCES.get(toId);
  if (!from || !to) {
    warnOfGap('Provinces for link not found');
    return;
  }
  // Looked up before anything is written, so a link that fails leaves both shores as they were.
  const water = findWaterProvinceBetweenTwoLandProvinces(from, to);
  if (!water) {
    warnOfGap(`Water province not found for water link between provinces ${fromId} and ${toId}`);
    return;
  }
  // The shores become ordinary neighbours in both directions; `waterLinkMap` is what tells that
  // the step crosses water.
  game.createConnectionBetweenProvinces(from, to);
  game.createConnectionBetweenProvinces(to, from);
  from.waterLinkMap.set(to, water);
  to.waterLinkMap.set(from, water);
  // Without this flag, code that tests it first would never look at the links just made.
  from.hasStraits = to.hasStraits = true;
  water.linksLandProvinces = [from, to];
}

function markTerrain(game: GameProcessor, ids: number[], flag: 'isMountains' | 'isImpassable', label: string): void {
  for (const id of ids) {
    const province = game.PROVINCES.get(id);
    if (province) province[flag] = true;
    else warnOfGap(`${label} province not found: ${id}`);
  }
}

function indexProvinces(game: GameProcessor): void {
  game.provincesByIndex = [...game.PROVINCES];
  for (const [index, province] of game.provincesByIndex.entries()) province.index = index;
  // Rounded up, so that the last provinces get a word even if they fill only part of it.
  game.provinceMaskWordCount = Math.ceil(game.provincesByIndex.length / BITS_PER_MASK_WORD);
  game.provinceRangeScratchMask = new Uint32Array(game.provinceMaskWordCount);
  // Masks name provinces by index, so any cached under an earlier numbering would point at the
  // wrong ones.
  game.navalPortRangeMaskCache.clear();
  game.airportRangeMaskCache.clear();
}

/** A window on the map lacks most provinces by design; only the whole world is expected to be complete. */
function warnOfGap(message: string): void {
  if (gameConfig.isWorldWrapAround) console.warn(message);
}
