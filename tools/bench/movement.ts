/*
 * Measures what moving units cost in a crowded world at war. The world is warmed up first, and
 * each tick then refills the units, orders idle ones to move and runs the simulation. Stopwatches
 * from steps.ts give the time of the steps, while a wrapper around the pathfinder collects the
 * time of each search. Both fill up as the ticks run, so they are read only after the last one.
 */
import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { unitCategories } from '@/simulation/kinds';
import { createRandom, type Draw, pickRandom } from '@/simulation/maths/random';
import { isWater } from '@/simulation/movement/terrain';
import type { Province } from '@/simulation/provinces/Province';
import type { Unit } from '@/simulation/units/Unit';
import { resetSteps, timeSteps } from './steps';

const UNIT_COUNT = 5000;
const MOVING_SHARE = 1 / 3;
const MOST_ORDERS_A_TICK = 40;
const WAR_COUNT = 10;
/** Long enough for idle troops to be dug in, as in a game under way. */
const WARM_UP_TICKS = 1200;
const TICKS = 3000;

/** 5,000 units, a third of them kept on the move, and a few wars to keep borders and ranges changing. */
export function benchMovement(game: GameProcessor): void {
  // The seed is a fixed text, so that runs do not differ by their draws.
  const draw = createRandom('movement').quick;
  // A player's searches are neither capped nor remembered, so they are the dearer ones.
  for (const country of game.COUNTRIES) country.isHuman = true;
  startBorderWars(game);
  game.pathfinder._stats.failedPathLogs = Number.POSITIVE_INFINITY;

  // Taken once, before any unit is added, so the mix of types and places stays that of the
  // scenario's start however many units are added later.
  const copies = [...game.UNITS].filter((unit) => !unit.isCarrierBased);
  const tick = () => {
    // Refilling comes first, so that new units can get an order in the same tick.
    reinforce(game, copies, draw);
    const moving = keepMoving(game, draw);
    game.onTick([]);
    return moving;
  };
  const steps = timeSteps(game);
  for (let i = 0; i < WARM_UP_TICKS; i++) tick();

  resetSteps(steps);
  // Fitted after the warm-up, so that the searches made while the world settles stay out of the
  // list.
  const routeMs = timeRouteSearches(game);
  const moving = Array.from({ length: TICKS }, tick).reduce((sum, count) => sum + count) / TICKS;
  const perTick = (step: string) => ((steps.get(step)?.totalMs ?? 0) / TICKS).toFixed(3);
  const quantile = (share: number) => routeMs.toSorted((a, b) => a - b)[Math.floor(share * routeMs.length)]?.toFixed(3);

  console.log(`\nmovement, ${game.UNITS.getCount()} units, ${Math.round(moving)} of them moving, ${TICKS} ticks`);
  console.log(
    `  movement ${perTick('movement')}, ranges ${perTick('ranges')}, battles ${perTick('battles')} ms a tick`,
  );
  console.log(`  ${routeMs.length} route searches: median ${quantile(0.5)} ms, 99 of 100 under ${quantile(0.99)} ms`);
}

function startBorderWars(game: GameProcessor): void {
  // Sorting works on a copy, which leaves the game's own collection of countries in its order.
  const largest = [...game.COUNTRIES].sort((a, b) => b.provinceSet.size - a.provinceSet.size).slice(0, WAR_COUNT);
  for (const country of largest) {
    // The victim is the owner of the first province across the border that belongs to somebody and
    // not to an ally. A country without such a neighbour starts no war.
    const victim = borderOf(country).find(({ ownerCountry }) => ownerCountry && !ownerCountry.isAlliedWith(country));
    if (!victim?.ownerCountry) continue;
    game.diplomacyProcessor.addNewWar({ attackingCountryId: country.id, defendingCountryId: victim.ownerCountry.id });
  }
}

function borderOf(country: Country): Province[] {
  // A province that touches several of the country's own appears several times, which does no harm
  // to a search for the first match.
  const neighbours = [...country.provinceSet].flatMap((province) => province.connectingProvinces);
  return neighbours.filter((province) => province.ownerCountry !== country);
}

/** Fills the world up with more of what the scenario started with. */
function reinforce(game: GameProcessor, models: Unit[], draw: Draw): void {
  while (game.UNITS.getCount() < UNIT_COUNT) {
    const model = pickRandom(models, draw);
    // A model that has died is passed over and another is drawn.
    if (!model?.isAlive) continue;
    const { type, ownerCountry, currentProvince } = model;
    game.addNewUnit({ type, ownerCountryId: ownerCountry.id, currentProvinceId: currentProvince.id });
  }
}

/** Returns how many units were moving. */
function keepMoving(game: GameProcessor, draw: Draw): number {
  const idle = [...game.UNITS].filter((unit) => unit.isStationary);
  const moving = game.UNITS.getCount() - idle.length;
  // Tops up to a third of 5,000, about 1,667, without flooding a tick: at 1,000 moving units 40
  // orders are tried, at 1,650 only 17, and above the target none.
  for (let orders = Math.min(MOST_ORDERS_A_TICK, UNIT_COUNT * MOVING_SHARE - moving); orders > 0; orders--) {
    const unit = pickRandom(idle, draw);
    const target = unit && pickRandom(listDestinations(unit), draw);
    if (target) game.onUnitMoveOrder([unit], target, false);
  }
  // Counted before this tick's orders were given.
  return moving;
}

function listDestinations({ category, ownerCountry: owner }: Unit): Province[] {
  if (category === unitCategories.AIR) return [...owner.provincesWithinAircraftRangeSet];
  if (category === unitCategories.WATER) return [...owner.provincesWithinNavalRangeSet].filter(isWater);
  // Ground troops may be sent anywhere in their own country or an enemy's, whatever the distance,
  // which gives long routes too.
  return [owner, ...owner.countriesAtWarWithSet].flatMap((country) => [...country.provinceSet]);
}

/** Only the calls that had to search count: a step to a neighbour would flatter the median. */
function timeRouteSearches({ pathfinder }: GameProcessor): number[] {
  const times: number[] = [];
  const findPath = pathfinder.findPath.bind(pathfinder);
  pathfinder.findPath = (...args) => {
    const searches = pathfinder._stats.aStarCalls;
    const start = performance.now();
    const path = findPath(...args);
    // The pathfinder's own counter tells whether this call searched; if it has not risen, the time
    // is thrown away.
    if (pathfinder._stats.aStarCalls > searches) times.push(performance.now() - start);
    return path;
  };
  return times;
}
