/*
 * Draws a schedule of upheavals at the start of a game and carries out each entry once its tick
 * has come. The draw ranks countries by size, picks some from the largest ten and some from the
 * rest, and gives each a new ideology, a month and a peaceful or violent course. Each tick then
 * takes the due entries off the list and hands them to the game as a change of ideology or a civil
 * war. The schedule is part of the saved state, so a loaded game goes on with it and needs no new
 * draw.
 */
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { type Ideology, ideologies } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import type { SeededRandom } from '@/simulation/maths/random';
import { pickWeighted } from '@/simulation/maths/random';
import { monthsToTicks } from '@/simulation/maths/time';

export interface ScheduledCivilWar {
  countryId: number;
  ideology: Ideology;
  /**
   * The entry is due from this tick on, not just at it.
   */
  triggerTick: number;
  /** A plain change of ideology, without a war. */
  peaceful: boolean;
}

export interface RandomCivilWarsState {
  enabled: boolean;
  scheduledCivilWars: ScheduledCivilWar[];
}

const MAJOR_COUNTRY_COUNT = 10;
/** Among the major countries, and again among the minor ones. */
const LEAST_PICKS = 5;
const MAJOR_PICK_SPREAD = 2;
/**
 * With 100 candidates the spread is 15, so 5 to 19 minor countries are wanted.
 */
const MINOR_PICK_SPREAD_PER_COUNTRY = 0.15;
const EARLIEST_MONTH = 3;
const MONTH_SPREAD = 48;
const PEACEFUL_CHANCE = 0.5;
/**
 * The rebels' share of the region that is split: of 10 provinces, round(5.4) = 5.
 */
const REBEL_SUPPORT = 0.54;
const LEAST_PROVINCES = 3;

/** Upheavals drawn once, when a scenario that asks for them is loaded. They favour the ideologies that hold little. */
export class RandomCivilWarsProcessor {
  enabled = false;
  scheduledCivilWars: ScheduledCivilWar[] = [];

  constructor(readonly gameProcessor: GameProcessor) {}

  initialize(): void {
    if (!this.enabled) return;
    const { random } = this.gameProcessor;
    const weights = this.weighIdeologies();
    // There is one weight for each ideology, zero or not, so reduce has a first element and needs
    // no start value.
    const totalWeight = [...weights.values()].reduce((sum, weight) => sum + weight);
    // Without a single owned province all weights are zero and there is nothing to choose by.
    if (totalWeight === 0) return;

    for (const country of this.pickCountries()) {
      // Ideology, month and course are drawn in this order for each country. The generator is
      // seeded, so another order gives another schedule from the same seed.
      const ideology = this.pickWeightedIdeology(weights, totalWeight, random, country.ideology);
      if (!ideology) continue;
      const triggerTick = monthsToTicks(EARLIEST_MONTH + detMat.floor(MONTH_SPREAD * random.quick()));
      const peaceful = random.quick() < PEACEFUL_CHANCE;
      this.scheduledCivilWars.push({ countryId: country.id, ideology, triggerTick, peaceful });
    }
  }

  /** Any but the current one. */
  pickWeightedIdeology(
    weights: Map<Ideology, number>,
    totalWeight: number,
    random: SeededRandom,
    current: Ideology,
  ): Ideology | undefined {
    // The weights beyond the current ideology's add up to nothing, so no other could be drawn.
    if (totalWeight <= (weights.get(current) ?? 0)) return undefined;
    const others = [...weights].filter(([ideology]) => ideology !== current);
    return pickWeighted(others, ([, weight]) => weight, random.quick)[0];
  }

  processTick(tick: number): void {
    if (!this.enabled) return;
    const schedule = this.scheduledCivilWars;
    // Runs backwards because splice shifts the later entries down; a forward loop would skip the
    // one after each removal.
    for (let i = schedule.length - 1; i >= 0; i--) {
      const entry = schedule[i]!;
      if (tick < entry.triggerTick) continue;
      // Removed before it is carried out, whatever comes of it, which is why a spared country is
      // not tried again.
      schedule.splice(i, 1);
      this.carryOut(entry);
    }
  }

  serialize(): RandomCivilWarsState {
    return { enabled: this.enabled, scheduledCivilWars: [...this.scheduledCivilWars] };
  }

  deserialize(state?: Partial<RandomCivilWarsState> | null): void {
    // Without a saved state the present values stay. A state that lacks a field gives false or an
    // empty list.
    if (!state) return;
    this.enabled = Boolean(state.enabled);
    this.scheduledCivilWars = [...(state.scheduledCivilWars ?? [])];
  }

  /** An ideology weighs as much as the land that the other three hold. */
  private weighIdeologies(): Map<Ideology, number> {
    // One element for each owned province, so a country counts as often as it has provinces; the
    // empty array drops unowned land. With 60 of 100 provinces Democratic, that ideology weighs
    // 40.
    const owners = [...this.gameProcessor.PROVINCES].flatMap((province) => province.ownerCountry ?? []);
    return new Map(
      Object.values(ideologies).map((ideology) => [
        ideology,
        owners.filter((owner) => owner.ideology !== ideology).length,
      ]),
    );
  }

  private pickCountries(): Country[] {
    const { random, COUNTRIES } = this.gameProcessor;
    const candidates = [...COUNTRIES]
      .filter((country) => country.provinceSet.size > 0)
      .sort((a, b) => b.provinceSet.size - a.provinceSet.size);
    const majorCount = LEAST_PICKS + detMat.floor(MAJOR_PICK_SPREAD * random.quick());
    // Below seven candidates this rounds down to 0, and the minor count is then exactly
    // LEAST_PICKS.
    const minorSpread = detMat.floor(MINOR_PICK_SPREAD_PER_COUNTRY * candidates.length);
    const minorCount = LEAST_PICKS + detMat.floor(random.quick() * minorSpread);
    return [
      ...drawFrom(candidates.slice(0, MAJOR_COUNTRY_COUNT), majorCount, random),
      ...drawFrom(candidates.slice(MAJOR_COUNTRY_COUNT), minorCount, random),
    ];
  }

  /** A country that does not qualify on the day is spared for good. */
  private carryOut({ countryId, ideology, peaceful }: ScheduledCivilWar): void {
    const game = this.gameProcessor;
    const country = game.COUNTRIES.get(countryId);
    // Checked on the day, not when drawn, since any of this may have changed in between. A violent
    // entry may still end peacefully: startCivilWarFromEvent only changes the ideology when no
    // core blob of two or more provinces is left.
    if (!country || country.isHuman || country.ideology === ideology) return;
    if (country.provinceSet.size < LEAST_PROVINCES || country.isAtWar) return;
    if (peaceful) game.changeCountryIdeology(country, ideology);
    else game.startCivilWarFromEvent(country, ideology, REBEL_SUPPORT);
  }
}

/**
 * Draws without replacement, so no country comes twice. It empties the pool it is given, hence the
 * slices at the call, and returns fewer than count when the pool runs out.
 */
function drawFrom(pool: Country[], count: number, random: SeededRandom): Country[] {
  const drawn: Country[] = [];
  while (drawn.length < count && pool.length > 0) {
    drawn.push(...pool.splice(detMat.floor(random.quick() * pool.length), 1));
  }
  return drawn;
}
