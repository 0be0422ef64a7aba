// Boils the differences between two worlds down to a short report. A divergence tends to begin as a tiny numeric
// difference and grow, so the mildest differences come first.
import { isRecord } from '@/simulation/foundations/values';
import { classifyNumbers, compareLeaves, formatLeaf, type Leaf, type LeafClass, trimList } from './leaves';

/**
 * Counts pairs of values, containers included, not differences.
 */
const MAX_VISITED_NODES = 2_000_000;
const MAX_REORDERED_LIST_LENGTH = 4000;
const MAX_SUMMARY_LENGTH = 1800;
const MAX_SEED_SHAPE_LENGTH = 180;
/**
 * The first 8 shapes fill the seeds; the ninth and later go to the samples.
 */
const SEED_COUNT = 8;

export interface DigestContext {
  version?: string;
  src?: 'join' | 'runtime';
  joinTick?: number | null;
  sinceJoin?: number | null;
  speed?: number;
  hashPhase?: number;
  hashInterval?: number;
}

export interface DesyncSummary extends DigestContext {
  v: 3;
  tick: unknown;
  srvTick: unknown;
  tickMismatch: boolean;
  gameId: unknown;
  leaves: number;
  budgetHit: boolean;
  shapes: number;
  seedClass: LeafClass | 'none';
  seedShape: string;
  byClass: Record<string, number>;
  /** Leaves and distinct entities under each top-level key. Left out when they would make the summary too long. */
  byKey?: Record<string, number>;
  entities?: Record<string, number>;
}

export interface DesyncDigest {
  summary: DesyncSummary;
  seeds: string[];
  paths: string[];
  samples: string[];
  worst: string[];
}

/** All differences at paths that are the same but for their ids and indexes. */
interface Shape {
  count: number;
  example: Leaf;
  worst: Leaf;
  /** Client minus server, for as long as that is the same at every leaf. */
  constantDelta: number | null;
}

/**
 * typeof gives 'object' for null and for lists too, so without this null against [] would not be
 * told apart as a type difference.
 */
const kindOf = (value: unknown) => (value === null ? 'null' : Array.isArray(value) ? 'array' : typeof value);

const isPlain = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value);

function isReordering(a: unknown[], b: unknown[]): boolean {
  // Longer lists are never sorted; they are compared index by index instead.
  if (a.length !== b.length || a.length > MAX_REORDERED_LIST_LENGTH) return false;
  // Equal text means the same order, so there is nothing to report as reordered. Lists holding
  // objects or null are refused, since only plain values are compared by sorting.
  if (!a.every(isPlain) || !b.every(isPlain) || JSON.stringify(a) === JSON.stringify(b)) return false;
  return JSON.stringify(a.toSorted()) === JSON.stringify(b.toSorted());
}

function countIn(counts: Map<string, number>, key: string): void {
  counts.set(key, (counts.get(key) ?? 0) + 1);
}

/**
 * The counters only grow and nothing resets them, so each comparison needs its own instance.
 */
class Comparison {
  readonly shapes = new Map<string, Shape>();
  readonly byClass = new Map<string, number>();
  readonly byKey = new Map<string, number>();
  readonly entities = new Map<string, Set<string>>();
  leafCount = 0;
  budgetHit = false;
  private visitedNodes = 0;

  walk(s: unknown, c: unknown, path: string, shape: string): void {
    // The count keeps rising past the limit, so once the flag is set it stays set, and every later
    // call returns before it records anything.
    this.budgetHit = this.visitedNodes++ > MAX_VISITED_NODES;
    if (this.budgetHit || s === c) return;
    const leaf = { path, shape, s, c, ulps: 0 };
    // Must come before the check of kinds, which would otherwise report an absent value as a
    // change of type.
    if (s === undefined || c === undefined) this.record({ ...leaf, cls: 'missing' });
    else if (kindOf(s) !== kindOf(c)) this.record({ ...leaf, cls: 'type', s: kindOf(s), c: kindOf(c) });
    else if (Array.isArray(s) && Array.isArray(c)) this.walkLists(s, c, path, shape);
    else if (isRecord(s) && isRecord(c)) this.walkRecords(s, c, path, shape);
    else if (typeof s === 'number' && typeof c === 'number') this.record({ ...leaf, ...classifyNumbers(s, c) });
    else this.record({ ...leaf, cls: 'value' });
  }

  private walkLists(s: unknown[], c: unknown[], path: string, shape: string): void {
    const lengths = { s: s.length, c: c.length, ulps: 0 };
    // A reordered list is one leaf carrying the two lengths. [1, 2, 3] against [3, 2, 1] would
    // otherwise give two leaves, at [0] and [2].
    if (isReordering(s, c)) {
      this.record({ path, shape, cls: 'order', ...lengths });
      return;
    }
    if (s.length !== c.length) {
      this.record({ path: `${path}.length`, shape: `${shape}.length`, cls: 'length', ...lengths });
    }
    // Only the indexes that both lists have are compared; the surplus is told by the length leaf
    // alone.
    for (let i = 0; i < Math.min(s.length, c.length); i++) this.walk(s[i], c[i], `${path}[${i}]`, `${shape}[*]`);
  }

  private walkRecords(s: Record<string, unknown>, c: Record<string, unknown>, path: string, shape: string): void {
    const dot = path ? '.' : '';
    // The union of both key sets, so that a key found on one side only is visited and recorded as
    // missing.
    for (const key of new Set([...Object.keys(s), ...Object.keys(c)])) {
      // Keys made of digits count as ids: countries.12.money and countries.40.money keep their own
      // paths but share the shape countries.*.money.
      this.walk(s[key], c[key], path + dot + key, shape + dot + (/^\d+$/.test(key) ? '*' : key));
    }
  }

  private record(leaf: Leaf): void {
    this.leafCount++;
    countIn(this.byClass, leaf.cls);
    // Splits off the top-level key and, after a dot, the next part: countries.12.money gives
    // countries and 12. In units[0].morale a bracket follows the key, so list elements add no
    // entity.
    const [, key = '?', entity] = /^([^.[]+)(?:\.([^.[]+))?/.exec(leaf.path) ?? [];
    countIn(this.byKey, key);
    if (entity) this.entities.set(key, (this.entities.get(key) ?? new Set<string>()).add(entity));

    const delta = typeof leaf.s === 'number' && typeof leaf.c === 'number' ? leaf.c - leaf.s : null;
    const shape = this.shapes.get(leaf.shape) ?? { count: 0, example: leaf, worst: leaf, constantDelta: delta };
    this.shapes.set(leaf.shape, shape);
    shape.count++;
    // Strict comparisons, so among equally grave leaves the first one found stays as both example
    // and worst.
    if (compareLeaves(leaf, shape.example) < 0) shape.example = leaf;
    if (compareLeaves(shape.worst, leaf) < 0) shape.worst = leaf;
    // Once null it stays null, because no later delta can bring a number back. Money going from 1
    // to 6 and from 2 to 7 keeps 5; a third leaf with any other delta would clear it.
    if (delta !== shape.constantDelta) shape.constantDelta = null;
  }
}

function formatShape({ example, count, constantDelta }: Shape): string {
  // A single leaf trivially has a constant delta, so it is written only from two leaves on.
  const allDeltas = count > 1 && constantDelta !== null ? `|allD=${constantDelta}` : '';
  // The class is that of the mildest leaf, while the count covers all leaves of the shape, graver
  // ones too.
  return `${example.cls}|${count}|${example.shape}${allDeltas}`;
}

export function diffGameStates(
  serverState: Record<string, unknown>,
  clientState: Record<string, unknown>,
  context: DigestContext = {},
): DesyncDigest {
  const found = new Comparison();
  found.walk(serverState, clientState, '', '');
  // Between equally mild shapes the one with more leaves goes first. The seed class and shape
  // below are read from the first entry, so they depend on this order.
  const shapes = [...found.shapes.values()].sort((a, b) => compareLeaves(a.example, b.example) || b.count - a.count);
  const examples = shapes.map(({ example }) => formatLeaf(example));

  const brief: DesyncSummary = {
    v: 3,
    tick: clientState.gameTickCounter,
    srvTick: serverState.gameTickCounter,
    tickMismatch: clientState.gameTickCounter !== serverState.gameTickCounter,
    gameId: clientState.gameId,
    ...context,
    leaves: found.leafCount,
    budgetHit: found.budgetHit,
    shapes: shapes.length,
    seedClass: shapes[0]?.example.cls ?? 'none',
    seedShape: shapes[0]?.example.shape.slice(0, MAX_SEED_SHAPE_LENGTH) ?? 'none',
    byClass: Object.fromEntries(found.byClass),
  };
  const full = {
    ...brief,
    byKey: Object.fromEntries(found.byKey),
    entities: Object.fromEntries([...found.entities].map(([key, ids]) => [key, ids.size])),
  };
  // The worst list skips shapes whose worst leaf is the very object already used as the example,
  // as with a single leaf, because that one is offered to the seeds or samples.
  return {
    summary: JSON.stringify(full).length > MAX_SUMMARY_LENGTH ? brief : full,
    seeds: trimList(examples.slice(0, SEED_COUNT)),
    paths: trimList(shapes.map(formatShape)),
    samples: trimList(examples.slice(SEED_COUNT)),
    worst: trimList(shapes.filter(({ worst, example }) => worst !== example).map(({ worst }) => formatLeaf(worst))),
  };
}
