/*
 * Follows divisions lent by a to b, from the offer through their service to their recall. The
 * tests start from `offerVolunteers`, which leaves an unanswered offer with b, then let b accept
 * and place units with `arrive`. What counts is the country that a unit serves, the number serving
 * under the agreement, and the battles that it is in. Battles need ticks to run before they can be
 * checked.
 */
import { describe, expect, it } from 'vitest';
import { ideologies, unitCategories } from '@/simulation/kinds';
import type { Province } from '@/simulation/provinces/Province';
import { checkWorld } from '@/simulation/testing/checkWorld';
import { order, recruit, startWar } from '@/simulation/testing/testForces';
import { createTestWorld, present, runTicks, type TestWorld } from '@/simulation/testing/testWorld';
import type { Unit } from '@/simulation/units/Unit';
import { answer, approach, give } from '../testing/orders';
import { describeRelations } from '../testing/relations';

/** Borvia is at war with Cassia; Arland, next door, has the divisions. */
function offerVolunteers(divisions: number, divisionCount: number) {
  const world = createTestWorld();
  const { a, b, c, at } = world;
  // The war has to come first, because nothing can be lent to a country at peace. The divisions
  // have to exist before the order too, as their number limits the offer.
  startWar(c, b);
  const units = Array.from({ length: divisions }, () => recruit(a, 'infantry', at(1, 0)));
  give(a, 'SEND_VOLUNTEERS', { targetCountryId: b.id, divisionCount });
  return { ...world, units };
}

/**
 * Puts a unit into a province without marching it there. Both provinces' unit sets and the unit's
 * own reference must agree, and the status is updated last because it reads the owner of the new
 * province.
 */
function arrive(unit: Unit, province: Province): void {
  unit.currentProvince.unitSet.delete(unit);
  unit.currentProvince = province;
  province.unitSet.add(unit);
  unit.gameProcessor.diplomacyProcessor.updateUnitVolunteerStatus(unit);
}

describe('volunteers', () => {
  // Seven divisions allow 1 volunteer and forty allow 4, so 10 asked for become 4 while 2 stay 2.
  // Undefined means that no offer was made.
  it.each([
    [6, 1, undefined],
    [7, 3, 1],
    [40, 0, undefined],
    [40, 2, 2],
    [40, 10, 4],
  ])('of %i divisions, %i asked for are offered as %s', (divisions, asked, offered) => {
    const { b } = offerVolunteers(divisions, asked);
    expect([...b.diplomaticProposalsMap.values()][0]?.divisionCount).toBe(offered);
  });

  it.each<[string, (world: TestWorld) => void]>([
    ['an enemy', ({ a, b }) => startWar(a, b)],
    ['at peace', ({ game, b, c }) => game.diplomacyProcessor.signPeace(b, c)],
  ])('are not agreed with a country that has meanwhile become %s', (_, change) => {
    const world = offerVolunteers(7, 1);
    // The offer was valid when made, so the conditions have to be checked again on acceptance.
    change(world);
    answer(world.b, true);
    expect(describeRelations(world.game)).not.toContain('volunteers');
  });

  it('serve from their arrival until they leave, no more at once than agreed', () => {
    const { a, b, at, units } = offerVolunteers(7, 1);
    const [first, second] = [present(units[0]), present(units[1])];
    answer(b, true);
    arrive(first, at(2, 0));
    arrive(second, at(2, 0));
    // The agreement has one place and the first arrival takes it. The second stands on the same
    // land without serving.
    expect([first.volunteerForCountryId, second.volunteerForCountryId]).toEqual([b.id, null]);
    // Back home the first frees the place, which the second takes on its next arrival. Merely
    // standing in b's land would not have given it the place.
    arrive(first, at(1, 0));
    arrive(second, at(3, 0));
    expect([first.volunteerForCountryId, second.volunteerForCountryId]).toEqual([null, b.id]);
    expect(b.volunteersReceivedMap.get(a.id)?.currentVolunteers).toBe(1);
  });

  it('stop serving, and free their place, when a civil war takes them to the rebels', () => {
    const { game, a, b, at, units } = offerVolunteers(7, 1);
    const volunteer = present(units[0]);
    answer(b, true);
    arrive(volunteer, at(2, 0));
    // The unit changes owner, so its place must be freed under the agreement of the old one.
    game.startCivilWarFromEvent(a, ideologies.Communist, 0.9);
    expect([volunteer.ownerCountry === a, volunteer.volunteerForCountryId]).toEqual([false, null]);
    expect(checkWorld(game)).toEqual([]);
  });

  it("fight the receiver's enemies and those who serve them", () => {
    const { game, b, c, d, at, units } = offerVolunteers(7, 1);
    const volunteer = present(units[0]);
    answer(b, true);
    arrive(volunteer, at(2, 0));
    // The gap in the pattern skips an ordinary unit of d, which must not be found. The other unit
    // of d counts as an enemy only because it is marked as serving c.
    const [enemy, , foreignVolunteer] = [c, d, d].map((owner) => recruit(owner, 'infantry', at(5, 0)));
    present(foreignVolunteer).volunteerForCountryId = c.id;
    // Belongs to an enemy, but the land mask leaves it out.
    recruit(c, 'fighter', at(5, 0));
    const found = game.diplomacyProcessor.getEnemyUnitsForVolunteerUnit(volunteer, at(5, 0), unitCategories.LAND);
    expect(found.map(({ id }) => id)).toEqual([enemy?.id, foreignVolunteer?.id]);
  });

  it.each([
    ['leave the battle', false],
    ['fight on when their own country is at war too', true],
  ])('recalled from an ally in mid-battle %s', (_, isAtWar) => {
    const { game, a, b, c, at, units } = offerVolunteers(7, 1);
    const volunteer = present(units[0]);
    answer(b, true);
    // On an ally's land a recalled unit is not exiled, so the outcome depends only on whether its
    // own country is at war with c.
    game.diplomacyProcessor.addNewAlliance(a, b, true);
    game.changeProvinceOwner(at(3, 0), c);
    if (isAtWar) startWar(c, a);
    arrive(volunteer, at(2, 0));
    order(recruit(c, 'infantry', at(3, 0)), at(2, 0));
    runTicks(game, 20);
    expect(volunteer.isFighting()).toBe(true);
    approach(a, 'REMOVE_VOLUNTEERS', b);
    expect([volunteer.isFighting(), volunteer.currentProvince]).toEqual([isAtWar, at(2, 0)]);
  });

  it('who attack alone meet the reinforcements of the province too', () => {
    const { b, c, at, game, units } = offerVolunteers(7, 1);
    const volunteer = present(units[0]);
    answer(b, true);
    game.changeProvinceOwner(at(3, 0), c);
    arrive(volunteer, at(2, 0));
    recruit(c, 'infantry', at(3, 0));
    order(volunteer, at(3, 0));
    runTicks(game, 20);
    // Its country is not at war with a, the owner of the attacker, and must still be put into the
    // battle as a defender.
    const reinforcement = recruit(c, 'infantry', at(3, 0));
    expect([...reinforcement.defendingBattleSet]).toEqual([present(volunteer.attackingBattle)]);
  });

  it("at sea are fair game for their own country's enemies, even those at peace with their host", () => {
    const { game, a, b, d, at, units } = offerVolunteers(7, 1);
    const volunteer = present(units[0]);
    answer(b, true);
    arrive(volunteer, at(2, 0));
    // Here d fights a but not b, the country that the unit serves.
    startWar(d, a);
    recruit(d, 'warship', at(3, 3));
    arrive(volunteer, at(3, 3));
    // Called by hand, since `arrive` does not look for battles.
    game.checkIfUnitEntersNavalBattle(volunteer);
    runTicks(game, 20);
    expect(d.gameplayStats.troopsKilled).toBeGreaterThan(0);
  });

  it.each<[string, (world: TestWorld) => void]>([
    ['the sender recalls them', ({ a, b }) => approach(a, 'REMOVE_VOLUNTEERS', b)],
    ['the receiver sends them away', ({ a, b }) => approach(b, 'REMOVE_VOLUNTEERS', a)],
    ["the receiver's last war ends", ({ game, b, c }) => game.diplomacyProcessor.signPeace(b, c)],
  ])('go home as exiles when %s', (_, end) => {
    const world = offerVolunteers(7, 1);
    const volunteer = present(world.units[0]);
    answer(world.b, true);
    arrive(volunteer, world.at(2, 0));
    end(world);
    // With the agreement gone, b is no friend of a, so a unit standing on its land is exiled and
    // sent into retreat.
    expect([volunteer.volunteerForCountryId, volunteer.isExiled, volunteer.isForcedRetreat]).toEqual([
      null,
      true,
      true,
    ]);
    expect(describeRelations(world.game)).not.toContain('volunteers');
  });
});
