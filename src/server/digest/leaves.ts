// One difference between two worlds: how grave it is, and how it is written down.

/** From the mildest to the gravest. */
const LEAF_CLASSES = [
  'ulp',
  'f32',
  'drift',
  'order',
  'length',
  'discrete',
  'diverged',
  'value',
  'type',
  'missing',
] as const;

const MAX_ROUNDING_ULPS = 4;
const RELATIVE_TOLERANCE = 1e-6;
const FRACTION_TOLERANCE = 1e-9;
const MANTISSA_BITS = 52;
const MAX_TEXT_LENGTH = 40;
const MAX_RECORD_LENGTH = 60;
/** Characters of a list's JSON text, with room left for the count of what was cut. */
const LIST_BUDGET = 1780;
const LIST_BRACKETS = 2;
const ENTRY_QUOTES_AND_COMMA = 3;

export type LeafClass = (typeof LEAF_CLASSES)[number];

export interface Leaf {
  path: string;
  /** The path with a star for every id and index. */
  shape: string;
  cls: LeafClass;
  /** The server's value and the client's. */
  s: unknown;
  c: unknown;
  /** How many units in the last place two numbers are apart. */
  ulps: number;
}

/** Negative when `a` is the milder. */
export function compareLeaves(a: Leaf, b: Leaf): number {
  return LEAF_CLASSES.indexOf(a.cls) - LEAF_CLASSES.indexOf(b.cls) || a.ulps - b.ulps || 0;
}

function unitsInLastPlace(distance: number, magnitude: number): number {
  if (magnitude === 0 || !Number.isFinite(magnitude)) return 0;
  return distance / 2 ** (Math.floor(Math.log2(magnitude)) - MANTISSA_BITS);
}

export function classifyNumbers(a: number, b: number): Pick<Leaf, 'cls' | 'ulps'> {
  const delta = b - a;
  const magnitude = Math.max(Math.abs(a), Math.abs(b));
  const ulps = unitsInLastPlace(Math.abs(delta), magnitude);
  if (ulps <= MAX_ROUNDING_ULPS) return { cls: 'ulp', ulps };
  if (Math.abs(delta) / magnitude < RELATIVE_TOLERANCE) {
    return { cls: Math.fround(a) === a && Math.fround(b) === b ? 'f32' : 'drift', ulps };
  }
  const isWholeStep = Math.abs(delta - Math.round(delta)) < RELATIVE_TOLERANCE * Math.abs(delta);
  return { cls: isWholeStep || Math.abs((a % 1) - (b % 1)) < FRACTION_TOLERANCE ? 'discrete' : 'diverged', ulps };
}

function formatValue(value: unknown): string {
  if (value === undefined) return '(absent)';
  if (typeof value === 'string') {
    return JSON.stringify(value.slice(0, MAX_TEXT_LENGTH)) + (value.length > MAX_TEXT_LENGTH ? '~' : '');
  }
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  return text.length > MAX_RECORD_LENGTH ? `${text.slice(0, MAX_RECORD_LENGTH)}~` : text;
}

export function formatLeaf({ path, cls, s, c, ulps }: Leaf): string {
  const distance = cls === 'ulp' ? `=${Math.round(ulps)}` : '';
  const delta = typeof s === 'number' && typeof c === 'number' ? `|d=${c - s}` : '';
  return `${path}|${cls}${distance}|s=${formatValue(s)}|c=${formatValue(c)}${delta}`;
}

/** Keeps as much of both ends of the list as fits. */
export function trimList(entries: string[]): string[] {
  let spent = LIST_BRACKETS;
  let front = 0;
  let back = entries.length;
  const fits = (index: number) => {
    const cost = (entries[index]?.length ?? 0) + ENTRY_QUOTES_AND_COMMA;
    if (front === back || spent + cost > LIST_BUDGET) return false;
    spent += cost;
    return true;
  };
  for (let spentBefore = 0; spent > spentBefore; ) {
    spentBefore = spent;
    if (fits(front)) front++;
    if (fits(back - 1)) back--;
  }
  const ends = [...entries.slice(0, front), ...entries.slice(back)];
  const kept = ends.length > 0 ? ends : entries.slice(0, 1).map((entry) => entry.slice(0, LIST_BUDGET));
  return kept.length < entries.length ? [...kept, `+${entries.length - kept.length} more`] : kept;
}
