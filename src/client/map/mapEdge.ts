import { Graphics, Sprite } from 'pixi.js';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { MapPoint } from '@/simulation/provinces/worldData';
import type { ClientGame } from '../game/ClientGame';
import type { Ring } from './grownShape';

/** From the widest, darkest stroke to the narrowest: the band fades away from the map. */
const BAND_STROKES = [
  { width: 200, color: 0x0d0d0d },
  { width: 156, color: 0x2a2a2e },
  { width: 112, color: 0x4a4a52 },
  { width: 66, color: 0x7a7a82 },
  { width: 28, color: 0xb8b8c0 },
];
const BAND_TINT = 0xffffe0;
/** Pieces of the outer border whose ends lie farther apart than this, in world units, are not joined. */
const WIDEST_GAP = 100;

/** Lays the coast shadow on the sea: three times over on a world that wraps, else within a framed outline. */
export function layMapShadow(game: ClientGame): void {
  const { mapShadow, mapShadowContainer } = game;
  const look = { texture: game.assets.mapShadow, scale: gameConfig.mapShadowScale, tint: gameConfig.mapShadowTint };
  mapShadowContainer.addChild(Object.assign(mapShadow, look));
  if (!gameConfig.isWorldWrapAround) {
    frameMap(game);
    return;
  }
  for (const x of [-mapShadow.width, mapShadow.width]) mapShadowContainer.addChild(new Sprite({ ...look, x }));
}

function frameMap(game: ClientGame): void {
  const { PROVINCES } = game.gameProcessor;
  const outerPieces = [...PROVINCES]
    .flatMap((province) => province.borderPolylines)
    .filter((border) => !PROVINCES.get(border.neighbor_province_id) && border.points.length > 0);
  const chains = joinIntoChains(outerPieces.map((border) => border.points));
  if (chains.length === 0) console.warn('No outer segments found for map polygon');

  for (const stroke of BAND_STROKES) {
    for (const chain of chains) game.mapOutlineGraphics.poly(chain.flat(), false);
    game.mapOutlineGraphics.stroke({ ...stroke, cap: 'round', join: 'round' });
  }
  game.mapOutlineGraphics.tint = BAND_TINT;

  const outline = chains.flat();
  if (outline.length < 3) console.warn('Not enough points to create shadow mask');
  else game.mapShadow.mask = game.mapShadowContainer.addChild(new Graphics().poly(outline.flat()).fill(0xffffff));
}

/** Strings lines together, each followed by the free one with the nearest end. */
export function joinIntoChains(lines: readonly Ring[]): Readonly<MapPoint>[][] {
  const free = new Set(lines);
  const chains: Readonly<MapPoint>[][] = [];
  for (const first of free) {
    const chain: Readonly<MapPoint>[] = [];
    for (let line: Ring | null = first; line; line = nearestLine(free, chain.at(-1)!)) {
      free.delete(line);
      chain.push(...line);
    }
    chains.push(chain);
  }
  return chains;
}

function nearestLine(lines: Iterable<Ring>, [x, y]: Readonly<MapPoint>): Ring | null {
  let nearest: Ring | null = null;
  let leastGap = Infinity;
  for (const line of lines) {
    const gap = Math.min(...[line[0]!, line.at(-1)!].map((end) => Math.hypot(end[0] - x, end[1] - y)));
    if (gap < leastGap) [nearest, leastGap] = [line, gap];
  }
  return leastGap <= WIDEST_GAP ? nearest : null;
}
