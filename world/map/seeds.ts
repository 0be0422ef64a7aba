import { groupBy, sumOf } from '@/simulation/foundations/collections';
import { bestOf } from '../lists';
import type { Density } from './density';
import { distance } from './geometry';
import type { Point } from './projection';
import { type Piece, samplePoints } from './raster';

interface Sample {
  point: Point;
  weight: number;
}

const SAMPLES_PER_SEED = 400;
const RELAXING_ROUNDS = 8;

/** Spreads `count` points over a piece, so that each has about the same share of its density around it. */
export function placeSeeds(piece: Piece, count: number, density: Density): Point[] {
  const step = Math.ceil(Math.sqrt(piece.area / (count * SAMPLES_PER_SEED)) / 2);
  const samples = samplePoints(piece.runs, step).map((point) => ({ point, weight: density(point) }));
  let seeds = halve(samples, count).map(middleOf);
  for (let round = 0; round < RELAXING_ROUNDS; round++) {
    const current = seeds;
    seeds = [...groupBy(samples, ({ point }) => nearestSeed(current, point).index).values()].map(middleOf);
  }
  return seeds;
}

/** The nearest seed, and how much farther away the second nearest is. */
export function nearestSeed(seeds: Point[], [x, y]: Point): { index: number; lead: number } {
  let index = 0;
  let nearest = Infinity;
  let second = Infinity;
  for (let i = 0; i < seeds.length; i++) {
    const dx = seeds[i]![0] - x;
    const dy = seeds[i]![1] - y;
    const squared = dx * dx + dy * dy;
    if (squared >= second) continue;
    second = Math.max(squared, nearest);
    if (squared >= nearest) continue;
    nearest = squared;
    index = i;
  }
  return { index, lead: Math.sqrt(second) - Math.sqrt(nearest) };
}

/** Splits the samples across their long axis, again and again, into `count` groups of equal weight. */
function halve(samples: Sample[], count: number): Sample[][] {
  if (count === 1 || samples.length < 2) return [samples];
  const [dx, dy] = longAxisOf(samples);
  const sorted = samples.toSorted((a, b) => (a.point[0] - b.point[0]) * dx + (a.point[1] - b.point[1]) * dy);
  const firstCount = Math.floor(count / 2);
  let missing = (sumOf(samples, (sample) => sample.weight) * firstCount) / count;
  let cut = 0;
  while (missing > 0 && cut < sorted.length - 1) missing -= sorted[cut++]!.weight;
  return [...halve(sorted.slice(0, cut), firstCount), ...halve(sorted.slice(cut), count - firstCount)];
}

function longAxisOf(samples: Sample[]): Point {
  const [cx, cy] = centroidOf(samples);
  const shear = sumOf(samples, ({ point: [x, y], weight }) => weight * (x - cx) * (y - cy));
  const stretch = sumOf(samples, ({ point: [x, y], weight }) => weight * ((x - cx) ** 2 - (y - cy) ** 2));
  const angle = Math.atan2(2 * shear, stretch) / 2;
  return [Math.cos(angle), Math.sin(angle)];
}

/** Relaxed cells follow the root of the weight, so the weight counts squared. */
function centroidOf(samples: Sample[]): Point {
  const total = sumOf(samples, ({ weight }) => weight ** 2);
  const meanOf = (axis: 0 | 1) => sumOf(samples, ({ point, weight }) => point[axis] * weight ** 2) / total;
  return [meanOf(0), meanOf(1)];
}

/** The sample nearest to the centroid: the centroid itself may lie ashore, or in a bay. */
function middleOf(samples: Sample[]): Point {
  const centroid = centroidOf(samples);
  return bestOf(samples, ({ point }) => -distance(point, centroid))?.point ?? centroid;
}
