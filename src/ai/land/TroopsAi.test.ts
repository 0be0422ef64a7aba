/*
 * Places small armies in a test world, hands a country to its AI commander and checks where the
 * units are sent. Each test builds its own world, so nothing carries over from one to the next.
 * Owners, ports, units and wars are set up around takeCommand; after that a game tick, a call of
 * command or a single method of the commander yields the result to compare. Some tests fix the
 * random draws before commanding, as their expected values depend on them.
 */
import { expect, test } from 'vitest';
import { countOf } from '@/simulation/foundations/collections';
import { idsOf } from '@/simulation/foundations/values';
import { buildBase, recruit, runUntil, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, present } from '@/simulation/testing/testWorld';
import { fixDraws, recruitMany, takeCommand, takeDestinations } from '../testing/commanders';

test('an army in the rear mans the whole front, attacks and wins ground', () => {
  const { game, a, b, at } = createTestWorld();
  a.supplies = a.manpower = a.money = 1e6;
  // The whole army starts behind the front in one province, so any unit found at the front was
  // assigned there by the commander. Nine units over three provinces must come out as three each.
  const army = recruitMany(9, a, 'infantry', at(0, 0));
  const front = [at(1, 0), at(1, 1), at(1, 2)];
  for (const row of [0, 1, 2]) recruit(b, 'infantry', at(2, row));
  startWar(a, b);
  takeCommand(a);

  game.onTick([]);
  expect(front.map((province) => countOf(army, (unit) => unit.aiAssignedProvince === province))).toEqual([3, 3, 3]);
  runUntil(game, () => a.provinceSet.size > 6);
  expect(a.gameplayStats.battlesWon).toBeGreaterThan(0);
});

test('an equal neighbour is nine times the threat at war, and an ally a tenth', () => {
  const { game, a, b, c, at } = createTestWorld();
  recruit(a, 'infantry', at(0, 0));
  recruit(b, 'infantry', at(2, 0));
  recruit(c, 'infantry', at(5, 0));
  const { troopsAi } = takeCommand(b);
  fixDraws(game, 0.5);
  // Commands anew on every call, because the scores are worked out then; reading the map alone
  // would show the state before the war.
  const threats = () => {
    troopsAi.command();
    return Object.fromEntries(troopsAi.neighbourThreatScoreMap);
  };
  expect(threats()).toEqual({ coastline: 1, [a.id]: 5, [c.id]: 5 });
  startWar(a, b);
  b.countriesAlliedWithSet.add(c);
  // Both neighbours scored 5 in peace, so war makes 5 * 9 = 45 and the alliance 5 / 10 = 0.5.
  expect(threats()).toEqual({ coastline: 1, [a.id]: 45, [c.id]: 0.5 });
});

// Small cuts are ignored so that units do not wander back and forth, but the limit is no plain
// percentage: 1 of 20 is ignored, while 4 of 100, a smaller share, is carried out. An increase is
// followed even when it is a single unit.
test.each([
  { assigned: 20, wanted: 19, settled: 20 },
  { assigned: 20, wanted: 17, settled: 17 },
  { assigned: 100, wanted: 96, settled: 96 },
  { assigned: 20, wanted: 21, settled: 21 },
])('a blob with $assigned units that wants $wanted gets $settled', ({ assigned, wanted, settled }) => {
  const { a, at } = createTestWorld();
  // The units are assigned by hand, since settleBlobTroopCounts compares the wish with the present
  // assignments and command never runs here.
  for (const unit of recruitMany(assigned, a, 'infantry', at(0, 0))) unit.aiAssignedProvince = at(0, 0);
  const { troopsAi } = takeCommand(a);
  const blob = present(troopsAi.blobOf(at(0, 0)));
  expect(troopsAi.settleBlobTroopCounts(new Map([[blob, wanted]])).get(blob)).toBe(settled);
});

test('troops are shipped to a bare island, a quarter of the army at a time and never over dangerous water', () => {
  const sentToIsland = (isSeaDangerous: boolean) => {
    const { game, a, at } = createTestWorld();
    for (const island of [at(1, 4), at(2, 4)]) game.changeProvinceOwner(island, a);
    // The cities make the island worth holding, so that it asks for more troops than the crossing
    // may bring.
    for (let level = 0; level < 50; level++) at(1, 4).addBuilding('city');
    buildBase('port', at(1, 2), at(1, 4), at(2, 4));
    const army = recruitMany(8, a, 'infantry', at(0, 0));
    const { troopsAi } = takeCommand(a);
    // Losing a unit on this water is what marks it as dangerous, so the recruit is made only to be
    // destroyed.
    if (isSeaDangerous) game.destroyUnit(recruit(a, 'infantry', at(1, 3)));
    troopsAi.command();
    // Holds in both cases: the island is still where new troops are wanted, even when none may be
    // shipped there.
    expect(troopsAi.predictNextTroopBlob()?.has(at(1, 4))).toBe(true);
    // Compares blobs rather than provinces, as the island has two provinces and either will do.
    // Two of the eight units are the quarter that may leave at once.
    return countOf(army, (unit) => troopsAi.blobOf(unit.aiAssignedProvince) === troopsAi.blobOf(at(1, 4)));
  };
  expect(sentToIsland(false)).toBe(2);
  expect(sentToIsland(true)).toBe(0);
});

test('a strong fort keeps its garrison, unless the neighbour is a dwarf', () => {
  const { game, a, b, c, at } = createTestWorld();
  const fort = at(3, 1);
  fort.buildings.fort = 3;
  // The army starts beside the fort, not in it, so the fort is manned only if the commander
  // assigns someone.
  const army = recruitMany(3, b, 'infantry', at(3, 0));
  startWar(a, b);
  const { troopsAi } = takeCommand(b);
  fixDraws(game, 0.5);
  const isManned = (neighbourPower: number) => {
    b.stats.countryPowerScore = 50;
    c.stats.countryPowerScore = neighbourPower;
    troopsAi.command();
    return army.some((unit) => unit.aiAssignedProvince === fort);
  };
  // The limit lies at a fifth of the country's own power score of 50: a neighbour with 10 still
  // ties down a garrison, one with 9 does not.
  expect([isManned(10), isManned(9)]).toEqual([true, false]);
});

test('the same volunteers stay bound for their host’s front, and reserved units get no orders', () => {
  const { game, a, b, c, at } = createTestWorld();
  const reserved = recruit(a, 'infantry', at(0, 0), { aiReservedNavalInvasion: true });
  const army = recruitMany(20, a, 'infantry', at(0, 0));
  recruit(a, 'infantry', at(2, 0), { volunteerForCountryId: b.id });
  startWar(b, c);
  a.volunteersSentMap.set(b.id, {
    senderCountryId: a.id,
    receiverCountryId: b.id,
    divisionCount: 3,
    currentVolunteers: 1,
  });
  const { troopsAi } = takeCommand(a);

  troopsAi.command();
  const destinations = takeDestinations(game);
  // Three volunteers were promised and one is already with the host, so two of the army join it on
  // the way to the host's front.
  expect(countOf(destinations.values(), (province) => province === at(3, 1))).toBe(3);
  expect(destinations.has(reserved)).toBe(false);

  // The freed unit was recruited before the others, yet the second command must keep the two
  // already chosen instead of picking again.
  reserved.aiReservedNavalInvasion = false;
  troopsAi.command();
  expect(troopsAi.serialize().designatedVolunteerUnitIdsMapArray).toEqual([[b.id, idsOf(army.slice(0, 2))]]);
});

test.each([
  ['go on to their host, past the enemy’s coast', true],
  ['are called home when it has no port left', false],
])('volunteers at sea %s', (_, hasHostPort) => {
  const { game, a, c, d, at } = createTestWorld();
  // Puts an enemy coast beside the volunteer's water, a tempting landing that it has to pass by.
  game.changeProvinceOwner(at(2, 4), c);
  buildBase('port', at(1, 2), ...(hasHostPort ? [at(1, 4)] : []));
  startWar(c, d);
  a.volunteersSentMap.set(d.id, {
    senderCountryId: a.id,
    receiverCountryId: d.id,
    divisionCount: 1,
    currentVolunteers: 0,
  });
  const volunteer = recruit(a, 'infantry', at(2, 3));
  const { troopsAi } = takeCommand(a);
  // The boldest draw, off an undefended coast of the enemy.
  fixDraws(game, 0);
  // Bound by hand, as the test is about a volunteer who is already under way when the command is
  // given.
  troopsAi.designatedVolunteerUnitIdsMap.set(d.id, new Set([volunteer.id]));
  troopsAi.command();
  expect(takeDestinations(game).get(volunteer)?.ownerCountry).toBe(hasHostPort ? d : a);
});

test('the army is ready for a planned war once the troops for that front have come', () => {
  const { game, a, b, at } = createTestWorld();
  game.changeProvinceOwner(at(1, 4), a);
  buildBase('port', at(1, 2), at(1, 4));
  const army = recruitMany(4, a, 'infantry', at(1, 4));
  const { troopsAi, diplomacyAi } = takeCommand(a);
  const isReady = () => {
    troopsAi.command();
    return troopsAi.troopsReadyForNextInvasion;
  };
  expect(isReady()).toBe(false);
  diplomacyAi.setInvasionTarget(b.id);
  expect(isReady()).toBe(false);
  // Replaces the army by one of the same size on the mainland, so that its position is all that
  // changes between the last two checks. Four units on the island do not count as ready, though
  // ports connect it with the mainland.
  for (const unit of army) game.destroyUnit(unit);
  recruitMany(4, a, 'infantry', at(0, 0));
  expect(isReady()).toBe(true);
});
