/*
 * Checks what wars do to land and countries, with a new world for each case. The first group
 * follows who receives a conquered province, the next the momentum of a war and the winning of a
 * civil war, and the last the fall and return of a country, up to a long random war replayed from
 * one seed. `checkWorld` lists inconsistencies, so an empty list is expected after the upheavals;
 * the closing test breaks a world on purpose to show that it finds some.
 */
import { describe, expect, it, vi } from 'vitest';
import type { Country } from '../countries/Country';
import { hashTexts } from '../maths/hash';
import { createRandom, pickRandom } from '../maths/random';
import { checkWorld } from '../testing/checkWorld';
import { buildBase, order, recruit, runUntil, startWar } from '../testing/testForces';
import { createTestWorld, present, runTicks } from '../testing/testWorld';

type World = ReturnType<typeof createTestWorld>;

/**
 * Works on a copy, since each change removes a province from the victim's set. Losing the last one
 * makes the victim capitulate.
 */
function conquer(conqueror: Country, victim: Country): void {
  for (const province of [...victim.provinceSet]) conqueror.gameProcessor.changeProvinceOwner(province, conqueror);
}

describe('a province that Arland takes from Borvia', () => {
  const ally = ({ game, a, c }: World) => game.diplomacyProcessor.addNewAlliance(a, c, true);
  const subdue = ({ game, a, c }: World) => game.diplomacyProcessor.addPuppet(a, c, true);
  // The arguments are master, then puppet, so this is `subdue` the other way round.
  const serve = ({ game, a, c }: World) => game.diplomacyProcessor.addPuppet(c, a, true);
  const claimFor = (key: 'a' | 'c') => (world: World) => world.at(3, 1).coreCountryIdSet.add(world[key].id);

  // A row gives the title, the preparations, the column the unit starts in, the expected owner and
  // the expected devastation. In the fifth row the ally's core outranks the start in column 1, and
  // being a core lowers the devastation from 0.1 to 0.05.
  it.each<[string, ((world: World) => void)[], number, 'a' | 'c', number]>([
    ['is its own', [], 1, 'a', 0.1],
    ['suffers less as its core', [claimFor('a')], 1, 'a', 0.05],
    ['goes to the ally it advanced from', [ally], 5, 'c', 0.1],
    ['does not go to the puppet it advanced from', [subdue], 5, 'a', 0.1],
    ['goes to the ally whose core it is', [ally, claimFor('c')], 1, 'c', 0.05],
    ['goes to its master', [serve], 1, 'c', 0.1],
    ['stays with it as a puppet when it is its core', [serve, claimFor('a')], 1, 'a', 0.05],
  ])('%s', (_, preparations, fromColumn, newOwner, devastation) => {
    const world = createTestWorld();
    const { game, a, b, c, at } = world;
    startWar(a, b);
    // An ally with a core gets the land only if it is at war with the holder, so the third country
    // needs this war too.
    startWar(c, b);
    for (const prepare of preparations) prepare(world);
    game.onUnitOccupyProvince(recruit(a, 'infantry', at(fromColumn, 1)), at(3, 1));
    // `Math.fround` rounds 0.1 to the nearest 32-bit float, about 0.1000000015, to match the
    // stored value.
    expect([at(3, 1).ownerCountry?.name, at(3, 1).devastation]).toEqual([
      world[newOwner].name,
      Math.fround(devastation),
    ]);
  });

  it('brings its bases along and clears the losers out; given to its owner, it changes nothing', () => {
    const { game, a, b, at } = createTestWorld();
    buildBase('airport', at(3, 0));
    buildBase('port', at(3, 0));
    const [ours, theirs] = [recruit(a, 'fighter', at(0, 0)), recruit(b, 'infantry', at(3, 0))];
    game.changeProvinceOwner(at(3, 0), a);
    expect([ours.airportProvince, theirs.isForcedRetreat]).toEqual([at(3, 0), true]);
    expect([a.portProvinceSet.size, b.portProvinceSet.size, at(3, 0).manpower]).toEqual([1, 0, 0]);

    // Registered only now, so the real change above is not counted; both calls below must return
    // before the event.
    const onChange = vi.fn();
    game.events.on('onProvinceChangeOwnership', onChange);
    game.changeProvinceOwner(at(0, 0), a);
    game.changeProvinceOwner(at(6, 4), a);
    expect(onChange).not.toHaveBeenCalled();
  });
});

describe('a war', () => {
  it('gains momentum only from provinces that pass between its two parties, and loses it with time', () => {
    const { game, a, b, c, at } = createTestWorld();
    const war = startWar(a, b);
    // Two provinces won and one lost give 0.15 + 0.15 - 0.15 = 0.15; the one that goes to a third
    // country adds nothing. After 1000 ticks about 0.1357 is left.
    game.changeProvinceOwner(at(2, 0), a);
    game.changeProvinceOwner(at(2, 1), a);
    game.changeProvinceOwner(at(0, 0), b);
    game.changeProvinceOwner(at(3, 0), c);
    runTicks(game, 1000);
    expect(war.warMomentum).toBeCloseTo(0.15 * 0.9999 ** 1000, 6);
  });

  it("within a country is won by holding the rebels' cores for six months without a break", () => {
    const { game, a, b, at } = createTestWorld();
    const war = startWar(b, a);
    war.isCivilWar = true;
    runTicks(game, 1000);
    for (const province of [at(2, 0), at(2, 1)]) game.changeProvinceOwner(province, a);
    // Waits for a check to see the gap. Without that, the core could return between two checks and
    // the old run would go on.
    runUntil(game, () => war.civilWarDominantCountryId === null);
    // One of the two cores is enough to reach the threshold again, and the wait starts over.
    game.changeProvinceOwner(at(2, 0), b);
    runUntil(game, () => a.isCapitulated);
    expect([game.gameTickCounter, b.provinceSet.size, checkWorld(game)]).toEqual([1080 + 9300, 12, []]);
  });
});

describe('a country that falls', () => {
  it('leaves nothing behind, and returns with its friends and enemies when an ally frees its land', () => {
    const { game, a, b, c, d, at } = createTestWorld();
    const diplomacy = game.diplomacyProcessor;
    buildBase('airport', at(2, 0), at(1, 0));
    buildBase('port', at(3, 2));
    diplomacy.addPuppet(b, d, true);
    diplomacy.addNewAlliance(b, c, true);
    diplomacy.addNonAggressionPact(b, d, true);
    startWar(a, b);
    startWar(a, c);
    diplomacy.addVolunteerAgreement(b, c, 1);
    diplomacy.addVolunteerAgreement(d, b, 1);
    order(recruit(b, 'tank', at(3, 1)), at(5, 1));
    order(recruit(d, 'tank', at(2, 1)), at(2, 0));
    // Both tanks must be serving a host, so that the fall also has volunteers to clear up.
    runUntil(game, () => [b, d].every(({ unitSet }) => [...unitSet].every((unit) => unit.hostCountry)));
    recruit(a, 'infantry', at(1, 2));
    recruit(a, 'warship', at(1, 3));
    recruit(b, 'aircraftCarrier', at(1, 3));
    recruit(b, 'bomber', at(1, 0));
    order(recruit(b, 'infantry', at(2, 2)), at(1, 2));
    runTicks(game, 20);
    expect(game.BATTLES.getCount()).toBe(4);

    conquer(a, b);
    expect([b.isCapitulated, c.volunteersReceivedMap.size, d.puppetMasterCountry]).toEqual([true, 0, null]);
    expect(checkWorld(game)).toEqual([]);

    // A former ally walks in: `reviveFallenAlly` finds the fallen country by its core and restores
    // it, with its old war, before the land changes hands.
    order(recruit(c, 'tank', at(5, 1)), at(3, 1));
    runUntil(game, () => !b.isCapitulated);
    expect([at(3, 1).ownerCountry === b, b.isAlliedWith(c), b.isAtWarWith(a)]).toEqual([true, true, true]);
    expect([...game.COUNTRIES].at(-1)?.name).toBe(b.name);
    expect(checkWorld(game)).toEqual([]);
  });

  /** Both sides send every idle unit somewhere at random; Arland is the better led. */
  function fightToTheEnd(seed: string) {
    // One seed feeds the world and the draws, so equal seeds replay the same war.
    const { game, a, b, at } = createTestWorld({}, seed);
    const draw = createRandom(seed).quick;
    const types = ['infantry', 'tank', 'artillery', 'infantry', 'antiAir', 'fighter', 'bomber', 'warship', 'motorized'];
    buildBase('airport', at(0, 1), at(3, 1));
    buildBase('port', at(0, 2), at(3, 2));
    a.isHuman = true;
    b.isHuman = true;
    for (let i = 0; i < 50; i++) {
      const type = present(types[i % types.length]);
      // Warships start in row 2, where the ports are; the rest go round rows 0, 1 and 2.
      const row = type === 'warship' ? 2 : i % 3;
      recruit(a, type, at(0, row));
      recruit(b, type, at(3, row), { manpower: type === 'infantry' ? 5000 : null });
    }
    startWar(a, b);

    const faults = new Set<string>();
    const kindsFought = new Set<string>();
    game.events.on('onBattleStarted', (battle) => kindsFought.add(battle.getBattleType()));
    // The tick limit ends a stalemate, which then shows as no fallen country.
    while (!a.isCapitulated && !b.isCapitulated && game.gameTickCounter < 100000) {
      for (const unit of [...game.UNITS].filter((each) => each.isStationary && each.getMoraleFraction() > 0.1)) {
        const enemy = unit.ownerCountry === a ? b : a;
        const targets = unit.type === 'warship' ? [at(1, 3), at(2, 3)] : [...enemy.provinceSet];
        order(unit, present(pickRandom(targets, draw)));
      }
      runTicks(game, 100);
      for (const fault of checkWorld(game)) faults.add(fault);
    }
    const world = [game.COUNTRIES, game.PROVINCES, game.UNITS].flatMap((things) => [...things.items.values()]);
    const hash = hashTexts(world.map((thing) => JSON.stringify(thing)));
    return { fallen: game.CAPITULATED_COUNTRIES.size, faults: [...faults], kinds: kindsFought.size, hash };
  }

  it('after a war of fifty units a side falls the same way every time', () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const outcome = fightToTheEnd('war');
    expect(outcome).toMatchObject({ fallen: 1, faults: [], kinds: 4 });
    expect(fightToTheEnd('war')).toEqual(outcome);
    // A different hash for another seed shows that the hash does react to how the war went.
    expect(fightToTheEnd('another war').hash).not.toBe(outcome.hash);
  });
});

it('the check of the world notices lost things and numbers that are not finite', () => {
  const { game, a, at } = createTestWorld();
  const unit = recruit(a, 'infantry', at(0, 0));
  // Taken only out of the game's list, while its country and its province still hold it; hence two
  // of the three faults.
  game.UNITS.remove(unit);
  a.money = Number.NaN;
  expect(checkWorld(game)).toEqual([
    `country ${a.id}: lists a unit that is gone or not its own`,
    `country ${a.id}: record.money is not finite`,
    `province ${at(0, 0).id}: lists a unit that is gone or elsewhere`,
  ]);
});
