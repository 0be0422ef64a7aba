// Walks the whole world for what must never be: an id that points at nothing, a link that is not returned,
// a number that is not finite.
import type { Battle } from '../battles/Battle';
import { engagementStates } from '../battles/BattleSide';
import type { Country } from '../countries/Country';
import type { GameProcessor } from '../GameProcessor';
import type { Province } from '../provinces/Province';
import type { Unit } from '../units/Unit';
import type { War } from '../wars/War';

/** What must hold of one thing, by the complaint that is made when it does not. */
type Checks = Record<string, boolean>;

/** One line for each fault; none in a sound world. */
export function checkWorld(game: GameProcessor): string[] {
  // Faults are gathered instead of thrown, so one broken thing does not hide the next; they come
  // out in the order of the `inspect` calls below.
  const faults: string[] = [];
  // Runs two tests on each thing: the links its own `check` asks about, then the numbers in its
  // record. Kind and id go in front, so a unit 7 missing from its province gives "unit 7: is not
  // listed in its province".
  function inspect<T extends { id: number; serialize(): unknown }>(
    kind: string,
    things: Iterable<T>,
    check: (game: GameProcessor, thing: T) => Checks,
  ): void {
    for (const thing of things) {
      // `flatMap` drops the empty array of a check that holds and keeps a complaint as one whole
      // string.
      const broken = Object.entries(check(game, thing)).flatMap(([complaint, holds]) => (holds ? [] : complaint));
      // The serialized record is scanned and not the live object, whose fields lead on to the game
      // and from there to everything else.
      const infinite = findNonFinite(thing.serialize(), 'record').map((path) => `${path} is not finite`);
      faults.push(...[...broken, ...infinite].map((fault) => `${kind} ${thing.id}: ${fault}`));
    }
  }

  inspect('country', game.COUNTRIES, checkCountry);
  inspect('fallen country', game.CAPITULATED_COUNTRIES.values(), checkFallenCountry);
  inspect('province', game.PROVINCES, checkProvince);
  inspect('unit', game.UNITS, checkUnit);
  inspect('battle', game.BATTLES, checkBattle);
  inspect('war', game.WARS, checkWar);
  return faults;
}

/**
 * Returns the dotted path of each number that is NaN or infinite: `{ morale: NaN, ids: [1,
 * Infinity] }` under "record" gives "record.morale" and "record.ids.1".
 */
function findNonFinite(value: unknown, path: string): string[] {
  if (typeof value === 'number') return Number.isFinite(value) ? [] : [path];
  // Null passes, so the scan has to come before a record is turned into JSON text, which writes
  // NaN as null.
  if (typeof value !== 'object' || value === null) return [];
  // Finite numbers are skipped before a path is built for them. `Number.isFinite` converts
  // nothing, so a string goes on to the recursive call and passes there.
  return Object.entries(value).flatMap(([key, member]) =>
    Number.isFinite(member) ? [] : findNonFinite(member, `${path}.${key}`),
  );
}

/**
 * Holds for an empty collection, so a country without wars or units passes. The spread lets sets
 * and maps in, which have no `every` of their own.
 */
const all = <T>(things: Iterable<T>, holds: (thing: T) => boolean) => [...things].every(holds);
/**
 * Compares the object and not just its id: a stale copy whose id now belongs to another object
 * counts as gone.
 */
const isLiving = (game: GameProcessor, country: Country) => game.COUNTRIES.get(country.id) === country;
const isRunning = (game: GameProcessor, battle: Battle) => game.BATTLES.get(battle.id) === battle;

/**
 * The bombing battle is a single field that may be empty, so it is wrapped to join the three sets.
 */
function battlesIn({ battleSet, airBattleSet, navalBattleSet, bombingBattle }: Province): Battle[] {
  return [...battleSet, ...airBattleSet, ...navalBattleSet, ...(bombingBattle ? [bombingBattle] : [])];
}

function checkCountry(game: GameProcessor, country: Country): Checks {
  const owns = (province: Province) => province.ownerCountry === country;
  // `theirs` picks the set in which the other country must name this one. The other must also be
  // living, so a link to a fallen country is reported as one-sided.
  const isMutual = (others: Iterable<Country>, theirs: (other: Country) => Set<Country>) =>
    all(others, (other) => isLiving(game, other) && theirs(other).has(country));
  const master = country.puppetMasterCountry;

  // Every entry is worked out even when an earlier one has failed, so lookups by id must bear a
  // missing country, hence the `?.`. Both ends of a volunteer agreement must hold the very same
  // object, not an equal one, and its count must match the units: three units serving country 103
  // under a deal that says 2 is a fault.
  return {
    'is marked as fallen': !country.isCapitulated,
    'lists a province that is not its own': all(country.provinceSet, owns),
    'lists an airport or port that is not its own': all(
      [...country.airportProvinceSet, ...country.portProvinceSet],
      owns,
    ),
    'lists a unit that is gone or not its own': all(country.unitSet, (u) => u.isAlive && u.ownerCountry === country),
    'lists a war that is over': all(country.warMap.values(), (war) => game.WARS.get(war.id) === war),
    'has a one-sided war': isMutual(country.countriesAtWarWithSet, (other) => other.countriesAtWarWithSet),
    'has a one-sided alliance': isMutual(country.countriesAlliedWithSet, (other) => other.countriesAlliedWithSet),
    'has a one-sided embargo': isMutual(country.countriesEmbargoingSet, (other) => other.countriesEmbargoingSet),
    'has a one-sided guarantee':
      isMutual(country.countriesGuaranteeingSet, (other) => other.countriesGuaranteeingThisCountrySet) &&
      isMutual(country.countriesGuaranteeingThisCountrySet, (other) => other.countriesGuaranteeingSet),
    'has a one-sided pact': all(country.nonAggressionPactMap.keys(), (id) =>
      Boolean(game.COUNTRIES.get(id)?.nonAggressionPactMap.has(country.id)),
    ),
    'has a master that does not know it': isMutual(master ? [master] : [], (other) => other.puppetCountriesSet),
    'has a puppet that does not know it': all(country.puppetCountriesSet, (puppet) => puppet.isPuppetOf(country)),
    'has a one-sided volunteer agreement':
      all(
        country.volunteersSentMap,
        ([id, deal]) => game.COUNTRIES.get(id)?.volunteersReceivedMap.get(country.id) === deal,
      ) &&
      all(
        country.volunteersReceivedMap,
        ([id, deal]) => game.COUNTRIES.get(id)?.volunteersSentMap.get(country.id) === deal,
      ),
    'miscounts its volunteers': all(
      country.volunteersSentMap,
      ([id, deal]) =>
        [...country.unitSet].filter((u) => u.volunteerForCountryId === id).length === deal.currentVolunteers,
    ),
    'holds a proposal of an unknown country': all(country.diplomaticProposalsMap.values(), (proposal) =>
      Boolean(game.resolveCountry(proposal.countryTakingActionId)),
    ),
  };
}

function checkFallenCountry(game: GameProcessor, country: Country): Checks {
  // Maps and sets both have a `size`, so one test serves them all; the master is a single field
  // and is asked about separately.
  const ties = [
    country.warMap,
    country.countriesAtWarWithSet,
    country.countriesAlliedWithSet,
    country.puppetCountriesSet,
    country.volunteersSentMap,
    country.volunteersReceivedMap,
  ];
  // Sizes are never negative, so a sum of zero means that both sets are empty.
  return {
    'is among the living': country.isCapitulated && !isLiving(game, country),
    'still has provinces or units': country.provinceSet.size + country.unitSet.size === 0,
    'still has wars or treaties': all(ties, ({ size }) => size === 0) && !country.puppetMasterCountry,
  };
}

function checkProvince(game: GameProcessor, province: Province): Checks {
  const owner = province.ownerCountry;
  // A province without an owner is sound. The unit check here and the one in `checkUnit` look at
  // the same link from its two ends, so a unit listed in two provinces is caught as well.
  return {
    'has an owner that is gone or does not list it':
      !owner || (isLiving(game, owner) && owner.provinceSet.has(province)),
    'is a core of an unknown country': all(province.coreCountryIdSet, (id) => Boolean(game.resolveCountry(id))),
    'lists a unit that is gone or elsewhere': all(province.unitSet, (u) => u.isAlive && u.currentProvince === province),
    'lists a battle that is over or elsewhere': all(
      battlesIn(province),
      (battle) => isRunning(game, battle) && battle.defendingProvince === province,
    ),
  };
}

function checkUnit(game: GameProcessor, unit: Unit): Checks {
  const { ownerCountry: owner, currentProvince: here, targetPath: path, volunteerForCountryId: hostId } = unit;
  // The route with the present province in front. After `slice(1)` the index points at the stop
  // before: for [P, Q, R], Q is checked against P and R against Q. A stationary unit leaves
  // nothing to check.
  const stops = [here, ...(path ?? [])];
  // Stationary means a null path and a null target. An empty path is a fault, because its first
  // element is undefined and equals neither null nor a province. Carrier and fighter are tested
  // from both ends, since either could be destroyed and leave the other with a dead id.
  return {
    'has an owner that is gone or does not list it': isLiving(game, owner) && owner.unitSet.has(unit),
    'is not listed in its province': here.unitSet.has(unit),
    'has a path that does not start with its target': (path ? path[0] : null) === unit.targetProvince,
    'has a path with a gap': stops.slice(1).every((stop, index) => stops[index]!.connectingProvinces.includes(stop)),
    'retreats without a path': !unit.isForcedRetreat || path !== null,
    'serves without an agreement': hostId === null || owner.volunteersSentMap.has(hostId),
    'has lost its carrier': unit.carrierId === null || unit.carrier?.carrierFighterId === unit.id,
    'has lost its fighter': unit.carrierFighterId === null || game.UNITS.get(unit.carrierFighterId)?.carrier === unit,
    'is in a battle that is over or does not list it': all(
      unit.getAllBattles(),
      (battle) => isRunning(game, battle) && battle.sides.some((side) => side.units.has(unit)),
    ),
  };
}

/**
 * The game is not needed here, but the parameter keeps the shape that `inspect` calls.
 */
function checkBattle(_game: GameProcessor, battle: Battle): Checks {
  // Only defenders are held to the battle's province; attackers are not asked where they stand.
  return {
    'is not listed in its province': battlesIn(battle.defendingProvince).includes(battle),
    'lists a unit that is gone or does not know it': all(
      [...battle.attackers.units, ...battle.defenders.units],
      (unit) => unit.isAlive && unit.getAllBattles().includes(battle),
    ),
    'has a defender that stands elsewhere': all(
      battle.defenders.units,
      (unit) => unit.currentProvince === battle.defendingProvince,
    ),
    'has a unit without exactly one engagement state': all(battle.sides, (side) => {
      const states = engagementStates.flatMap((state) => [...side[state]]);
      // Equal length and full membership together mean exactly once. For units a and b, [a, a] has
      // the right length but lacks b, and [a, b, b] is too long.
      return states.length === side.units.size && all(side.units, (unit) => states.includes(unit));
    }),
  };
}

function checkWar(game: GameProcessor, war: War): Checks {
  // Peace is asked from the attacker's side only; `checkCountry` reports a war that just one of
  // the two knows of.
  return {
    'has a party that is gone or does not list it': all(
      [war.attackingCountry, war.defendingCountry],
      (party) => isLiving(game, party) && party.warMap.get(war.id) === war,
    ),
    'is between countries at peace': war.attackingCountry.isAtWarWith(war.defendingCountry),
  };
}
