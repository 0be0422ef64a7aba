import { gameConfig } from '../config/gameConfig';
import type { Country } from '../countries/Country';
import { arraysEqual, idsOf } from '../foundations/values';
import type { GameProcessor } from '../GameProcessor';
import { detMat } from '../maths/detMat';
import type { Province } from '../provinces/Province';

export type DistanceTable = Map<number, Map<number, number>>;

/** A country's border provinces with flat coordinates. It is replaced when the border changes. */
class Outline {
  readonly xs: Float64Array;
  readonly ys: Float64Array;
  readonly top: number;
  readonly bottom: number;
  readonly distances = new WeakMap<Outline, number>();

  constructor(readonly provinces: Province[]) {
    this.xs = Float64Array.from(provinces, ({ centerPos }) => centerPos.x);
    this.ys = Float64Array.from(provinces, ({ centerPos }) => centerPos.y);
    this.top = Math.min(...this.ys);
    this.bottom = Math.max(...this.ys);
  }
}

/**
 * Keeps the table of distances between countries. Two countries are as near as the nearest members of their
 * families, a family being a country with all puppets below it. The table follows from the world alone, never from
 * earlier passes, so a player who joins later arrives at the same one.
 */
export class CountryDistances {
  private outlines = new Map<Country, Outline>();
  private puppetLinks = '';

  constructor(private readonly game: GameProcessor) {}

  update(table: DistanceTable, borders: Map<number, Province[]>, neighbourIds: Map<number, Set<number>>): void {
    const countries = [...this.game.COUNTRIES];
    const haveBordersChanged = this.refreshOutlines(countries, borders);
    const puppetLinks = countries.map((country) => `${country.id}:${idsOf(country.puppetCountriesSet)}`).join();
    if (!haveBordersChanged && puppetLinks === this.puppetLinks) return;
    this.puppetLinks = puppetLinks;

    const raw = this.measure(countries, neighbourIds);
    const distances = drawFamiliesTogether(countries, raw);
    for (const id of table.keys()) if (!this.game.COUNTRIES.get(id)) table.delete(id);
    for (const [i, country] of countries.entries()) {
      const row = table.get(country.id) ?? new Map<number, number>();
      table.set(country.id, row);
      for (let j = 0; j < countries.length; j++) {
        const distance = distances[i]![j]!;
        // Most are as they were, and storing a fraction in a map leaves garbage that is dear to collect.
        if (j !== i && row.get(countries[j]!.id) !== distance) row.set(countries[j]!.id, distance);
      }
    }
  }

  private refreshOutlines(countries: Country[], borders: Map<number, Province[]>): boolean {
    const known = this.outlines;
    this.outlines = new Map();
    for (const country of countries) {
      const border = borders.get(country.id) ?? [];
      const outline = known.get(country);
      this.outlines.set(country, outline && arraysEqual(outline.provinces, border) ? outline : new Outline(border));
    }
    return !arraysEqual([...known.values()], [...this.outlines.values()]);
  }

  /** From border to border, as rows and columns in the order of the countries. */
  private measure(countries: Country[], neighbourIds: Map<number, Set<number>>): Float64Array[] {
    const outlines = [...this.outlines.values()];
    const wrapWidth = gameConfig.isWorldWrapAround && this.game.mapWidth ? this.game.mapWidth : Infinity;
    const rows = countries.map(() => new Float64Array(countries.length));
    for (const [i, outline] of outlines.entries()) {
      const neighbours = neighbourIds.get(countries[i]!.id);
      for (let j = i + 1; j < outlines.length; j++) {
        const other = outlines[j]!;
        let distance = outline.distances.get(other);
        if (distance === undefined) {
          distance = neighbours?.has(countries[j]!.id) ? 0 : nearestApproach(outline, other, wrapWidth);
          outline.distances.set(other, distance);
        }
        rows[i]![j] = rows[j]![i] = distance;
      }
    }
    return rows;
  }
}

/** Hot: a full pass meets millions of pairs. The arithmetic is that of `calculateSquaredDistanceWithWrapAround`. */
function nearestApproach(a: Outline, b: Outline, wrapWidth: number): number {
  const { fround, abs } = Math;
  let best = Infinity;
  for (let i = 0; i < a.xs.length; i++) {
    const x = a.xs[i]!;
    const y = a.ys[i]!;
    const gap = fround(Math.max(0, b.top - y, y - b.bottom));
    if (gap * gap >= best) continue;
    for (let j = 0; j < b.xs.length; j++) {
      const across = fround(abs(x - b.xs[j]!));
      const dx = across <= wrapWidth - across ? across : fround(wrapWidth - across);
      const dy = fround(abs(y - b.ys[j]!));
      const squared = dx * dx + dy * dy;
      if (squared < best) best = squared;
    }
  }
  return detMat.sqrt(best);
}

/** The indexes of a country and of all puppets below it. Puppet links may form a ring. */
function familyOf(head: Country, countries: Country[]): number[] {
  const family = new Set([head]);
  for (const member of family) for (const puppet of member.puppetCountriesSet) family.add(puppet);
  return [...family].map((member) => countries.indexOf(member)).filter((index) => index >= 0);
}

function drawFamiliesTogether(countries: Country[], raw: Float64Array[]): Float64Array[] {
  const families = countries.map((country) => familyOf(country, countries));
  const masters = [...families.entries()].filter(([, family]) => family.length > 1);
  const distances = raw.map((row) => row.slice());
  for (const [master, family] of masters) {
    for (const [other, otherFamily] of families.entries()) {
      let nearest = Infinity;
      for (const i of family) for (const j of otherFamily) nearest = Math.min(nearest, raw[i]![j]!);
      distances[master]![other] = distances[other]![master] = nearest;
    }
  }
  for (const [, family] of masters) for (const i of family) for (const j of family) distances[i]![j] = raw[i]![j]!;
  return distances;
}
