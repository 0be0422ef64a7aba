/*
 * Plays out small wars on a test world to check how battles end, where beaten or exiled units go,
 * and what peace, new wars and lost provinces do to fights under way. The tests place units by
 * column and row, give orders, let the game tick until something happens and then compare the
 * state. Recruiting, changing owners and diplomacy act at once, while marches and rounds need
 * ticks, so the order of the set-up lines and the exact number of ticks matter.
 */
import { describe, expect, it, vi } from 'vitest';
import { checkWorld } from '../testing/checkWorld';
import { buildBase, order, recruit, runUntil, startWar } from '../testing/testForces';
import { createTestWorld, present, runTicks } from '../testing/testWorld';
import type { Unit } from '../units/Unit';

/**
 * For tests that begin with a and b at war. Those that need alliances or shared provinces first
 * take the peaceful world and start their wars later.
 */
function createWar() {
  const world = createTestWorld();
  startWar(world.a, world.b);
  return world;
}

describe('a land battle', () => {
  it('that is won drives the defenders out, and the attackers march in a tick later', () => {
    const { game, a, b, at } = createWar();
    const attacker = recruit(a, 'tank', at(1, 0));
    const defender = recruit(b, 'infantry', at(2, 0), { morale: 5 });
    order(attacker, at(2, 0));
    runUntil(game, () => defender.isForcedRetreat);
    // The loss counts although the defender is already fleeing, because the beaten countries are
    // listed before the retreat empties the battle.
    expect([a.gameplayStats.battlesWon, b.gameplayStats.battlesLost]).toEqual([1, 1]);
    runTicks(game, 1);
    // One tick clears the emptied battle away. The attacker has made no progress yet, since it may
    // march on only after that.
    expect([game.BATTLES.getCount(), attacker.travelProgress]).toEqual([0, 0]);

    runUntil(game, () => attacker.isStationary && defender.isStationary);
    expect([at(2, 0).ownerCountry, defender.currentProvince.ownerCountry]).toEqual([a, b]);
    expect(a.gameplayStats.troopsKilled).toBe(b.gameplayStats.troopsDied);
  });

  it('that is lost leaves the attackers standing where they were', () => {
    const { game, a, b, at } = createWar();
    const attacker = recruit(a, 'infantry', at(1, 0), { morale: 5 });
    recruit(b, 'infantry', at(2, 0));
    order(attacker, at(2, 0));
    runUntil(game, () => b.gameplayStats.battlesWon === 1);
    // The attackers fought from their own province, so losing only cancels their move; they are
    // not made to retreat.
    expect(attacker).toMatchObject({ isStationary: true, isForcedRetreat: false, isMoraleBrokenInBattle: false });
    expect([attacker.currentProvince, game.BATTLES.getCount()]).toEqual([at(1, 0), 0]);
  });

  it('is fought to the death by an encircled defender', () => {
    const { game, a, b, at } = createWar();
    // With (1, 0) in a's hands already, this takes the last friendly neighbours from (2, 0). The
    // beaten defender has no fallback, and on its own land it makes a final stand instead of
    // perishing.
    for (const province of [at(3, 0), at(2, 1)]) game.changeProvinceOwner(province, a);
    const defender = recruit(b, 'infantry', at(2, 0), { morale: 5 });
    const attackers = [recruit(a, 'tank', at(1, 0)), recruit(a, 'tank', at(1, 0))];
    let lastSeen: Unit[] = [];
    game.events.on('onBattleEnding', (battle) => (lastSeen = [...battle.attackers.units]));
    order(attackers, at(2, 0));
    runUntil(game, () => defender.isFinalStand);
    // The final stand has to put the unit back among the engaged. Left as disengaged, it would
    // count as beaten again in the next round.
    expect([...defender.defendingBattleSet].map((battle) => battle.getUnitEngagementState(defender))).toEqual([
      'engaged',
    ]);
    runUntil(game, () => at(2, 0).ownerCountry === a);
    expect([defender.isAlive, lastSeen]).toEqual([false, attackers]);
  });

  it('is won by whoever is left, even if he was breaking off', () => {
    const { game, a, b, at } = createWar();
    const attacker = recruit(a, 'infantry', at(1, 0));
    const defender = recruit(b, 'infantry', at(2, 0));
    order(attacker, at(2, 0));
    runTicks(game, 1);
    const battle = present(attacker.attackingBattle);
    // Makes breaking off certain, so that the defender is on his way out when the attacker dies.
    battle.getDisengageChance = () => 1;
    battle.setUnitDisengaging(defender);
    attacker.killManpower(attacker.manpower);
    runUntil(game, () => game.BATTLES.getCount() === 0);
    // A battle with an empty side is passed over before anyone is judged beaten, so the defender
    // neither flees nor takes a loss.
    expect([attacker.isAlive, defender.isForcedRetreat, b.gameplayStats.battlesLost]).toEqual([false, false, 0]);
  });

  it('takes in latecomers on both sides, and pins the defenders', () => {
    const { game, a, b, at } = createWar();
    const [first, second] = [recruit(a, 'infantry', at(1, 0)), recruit(a, 'infantry', at(1, 0))];
    order(first, at(2, 0));
    runTicks(game, 10);
    const defender = recruit(b, 'infantry', at(2, 0));
    order(second, at(2, 0));
    // `runUntil` returns the number of ticks it ran, which pins down the length of the march as
    // well.
    expect(runUntil(game, () => second.attackingBattle)).toBe(11);
    // No tick passes here: the tank is in the battle as soon as it is placed, and in no other.
    expect(recruit(b, 'tank', at(2, 0)).defendingBattleSet).toEqual(new Set([first.attackingBattle]));

    const speedTowards = (column: number) => {
      order(defender, at(column, 0));
      return game.getUnitMovementSpeed(defender);
    };
    // The two orders are given in turn, and the second replaces the first. Towards the attackers'
    // province the defender cannot move at all, while the way to the rear stays open.
    expect([speedTowards(1), speedTowards(3)]).toEqual([0, 10]);
  });
});

describe('a retreat', () => {
  it('takes a beaten fleet to its nearest port and a beaten wing to its nearest airport', () => {
    const { game, a, b, at } = createWar();
    buildBase('port', at(0, 2), at(1, 2), at(3, 2));
    buildBase('airport', at(0, 0), at(1, 1), at(3, 0));
    recruit(b, 'warship', at(3, 3));
    recruit(b, 'fighter', at(2, 1));
    const beaten = [recruit(a, 'warship', at(3, 3), { morale: 1 }), recruit(a, 'fighter', at(2, 1), { morale: 1 })];
    // The losses are counted while the beaten units are still travelling, so the test also waits
    // for them to arrive. It takes two, one for the sea and one for the air.
    runUntil(game, () => a.gameplayStats.battlesLost >= 2 && beaten.every((unit) => unit.isStationary));
    expect(beaten.map((unit) => unit.currentProvince)).toEqual([at(1, 2), at(1, 1)]);
  });

  it.each([
    ['brings a ship to port when its range is lost', true],
    ['spares a ship without a port, which takes orders back into its range', false],
  ])('%s', (_, hasPort) => {
    const { game, a, c, at } = createTestWorld();
    // Shrinks a's own range so far that (5, 3) is open to the ship only through the alliance with
    // c.
    a.navalRangeModifier = 0.01;
    if (hasPort) buildBase('port', at(0, 2));
    game.diplomacyProcessor.addNewAlliance(a, c);
    const ship = recruit(a, 'warship', at(5, 3));
    runTicks(game, 1);
    game.diplomacyProcessor.removeAlliance(a, c);
    runTicks(game, 10);
    // With a port the ship is still an exile and under way after ten ticks. Without one its exile
    // has ended on the spot, and it waits for orders.
    expect([ship.isExiled, ship.isStationary]).toEqual([hasPort, !hasPort]);
    if (!hasPort) order(ship, at(1, 3));
    runUntil(game, () => ship.isStationary);
    expect([ship.currentProvince, ship.isExiled]).toEqual([hasPort ? at(0, 2) : at(1, 3), false]);
  });

  it('takes an exile home through neutral land, and ends at the border', () => {
    const { game, a, b, at } = createTestWorld();
    game.diplomacyProcessor.addNewAlliance(a, b, true);
    const guest = recruit(a, 'infantry', at(3, 0));
    game.diplomacyProcessor.removeAlliance(a, b, true);
    expect(guest.isExiled).toBe(true);
    runUntil(game, () => guest.isStationary);
    // The way leads through b's land, which is neutral now, and stops at the first friendly
    // province: from (3, 0) over (2, 0) to (1, 0).
    expect([guest.currentProvince, guest.isExiled]).toEqual([at(1, 0), false]);
  });

  it('takes a player’s exile a long way round the enemy, who would not let it pass', () => {
    const { game, a, b, c, d, at } = createTestWorld();
    a.isHuman = true;
    for (const country of [a, b]) startWar(country, c);
    // Column 2 becomes a wall of enemy land between the exile and home. What remains is the sea
    // between the two ports, and then d's neutral provinces.
    for (const province of [at(2, 0), at(2, 1), at(2, 2)]) game.changeProvinceOwner(province, c);
    for (const province of [at(0, 1), at(1, 1), at(0, 2), at(1, 2)]) game.changeProvinceOwner(province, d);
    buildBase('port', at(1, 2), at(3, 2));
    const exile = recruit(a, 'infantry', at(3, 0), { isExiled: true });
    // Ends on death as well, so that a failed journey shows up in the expectation below.
    runUntil(game, () => !exile.isExiled || !exile.isAlive);
    expect([exile.isAlive, exile.currentProvince]).toEqual([true, at(1, 0)]);
  });

  it('whose way is lost leaves encircled troops holding their own province', () => {
    const { game, a, b, at } = createWar();
    game.changeProvinceOwner(at(2, 1), a);
    const unit = recruit(b, 'infantry', at(2, 0));
    game.unitForceRetreat(unit);
    expect(unit.targetProvince).toBe(at(3, 0));
    // The only way out falls while the unit is still marching there. It has not left (2, 0), which
    // is its own country's, so it stands there instead of being destroyed.
    game.changeProvinceOwner(at(3, 0), a);
    runTicks(game, 100);
    expect(unit).toMatchObject({ isAlive: true, isFinalStand: true, isStationary: true, currentProvince: at(2, 0) });
  });

  it('takes troops home from land that was given away, even across an embargo', () => {
    const { game, b, c, at } = createTestWorld();
    game.diplomacyProcessor.addNewEmbargo(b, c);
    const unit = recruit(b, 'infantry', at(3, 0));
    // The unit's own province goes last. By then the neighbours given away are c's too, and the
    // way home crosses land of a country under embargo.
    for (const province of [at(2, 0), at(2, 1), at(3, 1), at(3, 0)]) game.changeProvinceOwner(province, c);
    runUntil(game, () => unit.isStationary);
    expect([unit.isAlive, unit.isExiled, unit.currentProvince.ownerCountry]).toEqual([true, false, b]);
  });

  it('takes exiles past an island without a port, by land and from the sea beside it', () => {
    const { game, d, at } = createTestWorld();
    game.changeProvinceOwner(at(0, 2), d);
    buildBase('port', at(0, 2));
    const exiles = [at(5, 2), at(2, 3)].map((province) => recruit(d, 'infantry', province, { isExiled: true }));
    runUntil(game, () => exiles.every((unit) => !unit.isExiled || !unit.isAlive));
    // A province counts as home only if the exile can take the steps that lead there, so the
    // search goes past land it cannot enter and finds the port.
    expect(exiles.map((unit) => unit.currentProvince)).toEqual([at(0, 2), at(0, 2)]);
  });

  it('destroys a unit cut off abroad, and one that tries in five ticks running', () => {
    const { game, a, at } = createWar();
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const cutOff = recruit(a, 'infantry', at(3, 0));
    const stuck = recruit(a, 'infantry', at(0, 0));
    const alive = Array.from({ length: 5 }, () => {
      runTicks(game, 1);
      // Two calls in one tick count as one attempt, so the count runs 1, 2, 3, 4, 5 and the unit
      // dies on the fifth. If both counted, it would be gone by the third tick.
      game.unitForceRetreat(stuck);
      game.unitForceRetreat(stuck);
      return stuck.isAlive;
    });
    expect([cutOff.isAlive, alive]).toEqual([false, [true, true, true, true, false]]);
  });
});

it('an atomic bomb falls in its fifth round and halves everything on the ground', () => {
  const { game, a, b, at } = createWar();
  buildBase('airport', at(1, 0));
  const victim = recruit(b, 'tank', at(2, 0));
  // Keeps the tank from shooting the bomb down before it falls.
  victim.attackModifiers.airAttack = 0;
  const bomb = recruit(a, 'atomicBomb', at(2, 0));
  // Rounds are 18 ticks apart and the first comes in tick 1, so the fifth falls four intervals
  // later, in tick 73.
  expect(runUntil(game, () => !bomb.isAlive)).toBe(4 * 18 + 1);
  expect(at(2, 0).devastation).toBeCloseTo(0.5, 2);
  expect(victim.strengthFraction).toBeCloseTo(0.5, 1);
  runTicks(game, 1);
  expect([game.BATTLES.getCount(), a.getAtomicBombCount()]).toEqual([0, 0]);
});

it('a latecomer to an attack meets his own enemies too, and marches on once the others have lost it', () => {
  const { game, a, b, c, d, at } = createWar();
  // c is allied with both a and b, so of the two defenders only d is his enemy.
  for (const [host, guest] of [
    [a, c],
    [b, c],
    [b, d],
  ] as const) {
    game.diplomacyProcessor.addNewAlliance(host, guest, true);
  }
  startWar(c, d);
  const attacker = recruit(a, 'infantry', at(1, 0), { morale: 5 });
  const latecomer = recruit(c, 'infantry', at(1, 0));
  recruit(b, 'infantry', at(2, 0));
  const enemy = recruit(d, 'infantry', at(2, 0));
  order([attacker, latecomer], at(2, 0));
  runTicks(game, 1);
  expect([latecomer.attackingBattle, ...enemy.defendingBattleSet]).toEqual(Array(2).fill(attacker.attackingBattle));

  // Without d the latecomer has no quarrel left in this battle. The attacker's low morale then
  // decides it for b, and c may enter the province as b's ally.
  game.destroyUnit(enemy);
  runUntil(game, () => latecomer.currentProvince === at(2, 0));
  expect(b.gameplayStats.battlesWon).toBe(1);
});

it('a raid on ships ends when the last enemy has sailed on', () => {
  const { game, a, b, at } = createWar();
  buildBase('airport', at(1, 2));
  buildBase('port', at(1, 2), at(3, 2));
  recruit(a, 'bomber', at(1, 3));
  const enemy = recruit(b, 'landingCraft', at(1, 3));
  recruit(a, 'warship', at(1, 3));
  // The defenders include a's own warship: a raid at sea takes in the ships below whatever their
  // side. The raid must still end once b's craft has left, although that warship stays behind.
  expect(at(1, 3).bombingBattle?.defenders.units.size).toBe(2);
  order(enemy, at(3, 3));
  runUntil(game, () => enemy.currentProvince !== at(1, 3));
  runTicks(game, 1);
  expect(at(1, 3).bombingBattle).toBeNull();
});

it('a raid goes on over an empty province until the peace', () => {
  const { game, a, b, at } = createWar();
  buildBase('airport', at(1, 0));
  recruit(a, 'bomber', at(2, 0));
  runTicks(game, 200);
  // Over land a raid needs only its attackers, so it is not cleared away for want of defenders.
  expect([game.BATTLES.getCount(), at(2, 0).devastation > 0]).toEqual([1, true]);
  game.diplomacyProcessor.signPeace(a, b);
  runTicks(game, 1);
  expect(at(2, 0).bombingBattle).toBeNull();
});

it('an enemy of both sides, who could join neither, fights whoever is left when they make peace', () => {
  const { game, a, b, c, at } = createWar();
  for (const country of [a, b]) startWar(country, c);
  const ships = [a, b, c].map((country) => recruit(country, 'warship', at(3, 3)));
  runTicks(game, 20);
  // The third ship is an enemy of both sides and can join neither. It gets its fight when the
  // first battle is removed and the units beside it look for a new one.
  expect(ships.map((ship) => ship.isFighting())).toEqual([true, true, false]);
  game.diplomacyProcessor.signPeace(a, b);
  runTicks(game, 20);
  expect(ships.map((ship) => ship.isFighting())).toEqual([true, true, true]);
});

it('the end of a battle on the ground does not set back a wing that is leaving the one above it', () => {
  const { game, a, b, at } = createWar();
  buildBase('airport', at(1, 0), at(3, 0));
  const wing = recruit(a, 'fighter', at(2, 0));
  const attacker = recruit(a, 'infantry', at(1, 0));
  for (const type of ['fighter', 'infantry']) recruit(b, type, at(2, 0));
  order(attacker, at(2, 0));
  order(wing, at(1, 0));
  runTicks(game, 5);
  const progress = wing.travelProgress;
  game.destroyUnit(attacker);
  runTicks(game, 1);
  // Had the wing been sent into a new fight by the end of the ground battle, its progress would
  // have started again.
  expect([wing.isFighting(), wing.travelProgress > progress]).toEqual([true, true]);
});

it('peace in mid-battle parts the two countries, and leaves an ally fighting', () => {
  const { game, a, b, c, at } = createWar();
  buildBase('airport', at(1, 0), at(3, 0));
  game.diplomacyProcessor.addNewAlliance(b, c, true);
  startWar(a, c);
  const attacker = recruit(a, 'infantry', at(1, 0));
  const [, ally] = [b, c].map((country) => recruit(country, 'infantry', at(2, 0)));
  for (const country of [a, b]) {
    recruit(country, 'fighter', at(2, 1));
    recruit(country, 'warship', at(3, 3));
  }
  order(attacker, at(2, 0));
  runTicks(game, 20);
  // The infantry give the land battle and the warships the naval one. The fighters account for
  // both the air battle and the raid.
  expect([...game.BATTLES].map((battle) => battle.getBattleType()).sort()).toEqual(['air', 'bombing', 'land', 'naval']);

  game.diplomacyProcessor.signPeace(a, b);
  runTicks(game, 1);
  // Of the four battles only the one on land survives, and b's infantry has dropped out of it.
  expect([...game.BATTLES].map(({ attackers, defenders }) => [...attackers.units, ...defenders.units])).toEqual([
    [attacker, ally],
  ]);
  game.destroyUnit(present(ally));
  runTicks(game, 2);
  // The attacker wins but does not march in, because the province belongs to b, with whom a is now
  // at peace.
  expect([attacker.isStationary, attacker.currentProvince, checkWorld(game)]).toEqual([true, at(1, 0), []]);
});

// A tie goes to the hosts: one against one, the guest breaks out and pays a fifth of its strength.
// Two guests outnumber one host, who then pays the same and loses the province.
it.each([
  { guests: 1, hosts: 0, isTaken: true, strengths: [1] },
  { guests: 1, hosts: 1, isTaken: false, strengths: [0.8, 1] },
  { guests: 2, hosts: 1, isTaken: true, strengths: [1, 1, 0.8] },
])('when war finds $guests divisions among $hosts of the enemy, the weaker break out', (expected) => {
  const { game, a, b, at } = createTestWorld();
  const troops = [...Array(expected.guests).fill(a), ...Array(expected.hosts).fill(b)].map((country) =>
    recruit(country, 'infantry', at(2, 0)),
  );
  startWar(a, b);
  expect(at(2, 0).ownerCountry).toBe(expected.isTaken ? a : b);
  // 0.8 has no exact binary form, so the expected values are rounded to single precision to
  // compare equal.
  expect(troops.map((unit) => unit.strengthFraction)).toEqual(expected.strengths.map(Math.fround));
  expect(checkWorld(game)).toEqual([]);
});

it('gives no province to a country that a break-out has just toppled', () => {
  const { game, a, b, c, at } = createTestWorld();
  // Leaves b with a single province, so that losing (3, 1) topples it.
  for (const province of [...b.provinceSet]) if (province !== at(3, 1)) game.changeProvinceOwner(province, a);
  startWar(c, a);
  recruit(a, 'infantry', at(3, 0));
  // A country's wars end with its fall, but those of its volunteers' host go on.
  for (let i = 0; i < 2; i++) recruit(b, 'infantry', at(3, 0)).volunteerForCountryId = c.id;
  startWar(a, b);
  expect(b.isCapitulated).toBe(true);
  // b's two divisions outnumber a's one and would have won the province, but b has fallen by then,
  // so it stays with a.
  expect(at(3, 0).ownerCountry).toBe(a);
  expect(checkWorld(game)).toEqual([]);
});
