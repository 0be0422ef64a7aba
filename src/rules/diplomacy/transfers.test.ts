/*
 * Checks what one country can hand to another: resources, which move as soon as the order is
 * given, and provinces, which wait for the receiver's answer. That gap lets the tests change the
 * world between offer and acceptance. They set `gameTickCounter` directly instead of running
 * ticks, so nothing else moves in the meantime.
 */
import { describe, expect, it } from 'vitest';
import type { Country } from '@/simulation/countries/Country';
import type { Province } from '@/simulation/provinces/Province';
import { startWar } from '@/simulation/testing/testForces';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { answer, give } from '../testing/orders';

describe('gifts', () => {
  it('move whole or not at all, and are remembered for six months', () => {
    const { game, a, b } = createTestWorld();
    Object.assign(a, { money: 999, construction: 30 });
    Object.assign(b, { money: 0, construction: 0 });
    const send = (tick: number, resourceType: number, amount: number) => {
      game.gameTickCounter = tick;
      give(a, 'SEND_RESOURCES', { targetCountryId: b.id, resourceType, amount });
    };
    // Three of the six gifts go through. Those of 20 and 10 use up the 30 construction, and the
    // first of type 0 moves 500 money. The second would need 500 again but finds 499, so nothing
    // moves. The gift of type 3 and the negative one change nothing either.
    send(0, 2, 20);
    send(1, 0, 5);
    send(2, 0, 5);
    send(2, 3, 1);
    send(2, 2, -5);
    send(9258, 2, 10);
    expect([a.money, b.money, a.construction, b.construction]).toEqual([499, 500, 0, 30]);
    // The first two gifts share one entry, 10 for the construction and 5 for the money, dated by
    // the later. The last gift, 10 construction, counts 5 in an entry of its own.
    expect(b.diplomaticActionHistory.get(a.id)?.resourcesSent).toEqual([
      [1, 15],
      [9258, 5],
    ]);
  });
});

describe('ceding provinces', () => {
  const offer = (giver: Country, receiver: Country, provinces: Province[]) =>
    give(giver, 'TRANSFER_PROVINCES', { targetCountryId: receiver.id, provinceIds: provinces.map(({ id }) => id) });

  /** Arland holds four provinces of Borvia's: with ten in all it may give two at a time. */
  function createConqueror() {
    const world = createTestWorld();
    const { game, a, at } = world;
    const conquests = [at(2, 0), at(2, 1), at(2, 2), at(3, 0)] as const;
    for (const province of conquests) game.changeProvinceOwner(province, a);
    return { ...world, conquests };
  }

  it('gives the first that may go, at the price of devastation at home', () => {
    const { a, c, at, conquests } = createConqueror();
    // The first two cannot go: one is a core of a, the other is still b's. `conquests[0]` is named
    // twice but counts once, so the limit of two also lets `conquests[1]` through.
    offer(a, c, [at(0, 0), at(3, 2), conquests[0], ...conquests]);
    answer(c, true);
    expect(conquests.map((province) => province.ownerCountry?.id)).toEqual([c.id, c.id, a.id, a.id]);
    // The devastation falls on the giver's remaining land, 0.02 for each of the two provinces
    // ceded. The ceded land itself has none.
    expect([at(0, 0).devastation, conquests[0].devastation]).toEqual([expect.closeTo(0.04, 5), 0]);
  });

  // Both offers are valid when made, but the transfer to c starts a cooldown that covers every
  // receiver, so d's acceptance moves nothing.
  it('checks an offer again when it is accepted', () => {
    const { game, a, b, c, d, conquests } = createConqueror();
    offer(a, c, [conquests[0]]);
    offer(a, d, [conquests[1]]);
    answer(c, true);
    answer(d, true);
    expect(conquests[1].ownerCountry?.id).toBe(a.id);

    game.gameTickCounter += 4628;
    offer(a, d, [conquests[1]]);
    // The province is a core of b, so once a and b are at war it cannot go to d, who is not in
    // that war.
    startWar(b, a);
    answer(d, true);
    expect(conquests[1].ownerCountry?.id).toBe(a.id);
  });

  it('never takes the last province', () => {
    const { game, a, d, at } = createTestWorld();
    game.changeProvinceOwner(at(1, 4), a);
    // The core is wiped from both the province and the country, so the rule against ceding
    // homeland cannot be what stops the offer. What remains is that this is d's last province, and
    // the offer is not even filed.
    at(2, 4).coreCountryIdSet.clear();
    d.coreProvinceSet.clear();
    offer(d, a, [at(2, 4)]);
    expect(a.diplomaticProposalsMap.size).toBe(0);
  });
});
