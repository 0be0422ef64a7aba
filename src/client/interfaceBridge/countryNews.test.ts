// @vitest-environment happy-dom

import { describe, expect, it } from 'vitest';
import { answer, approach, give } from '@/rules/testing/orders';
import { ideologies } from '@/simulation/kinds';
import { actionTypes } from '@/simulation/orders/actions';
import { startWar } from '@/simulation/testing/testForces';
import { createTestScenario, provinceAt } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { createPlayingClient } from '../testing/testClient';

/** Arland and the two nearest provinces of Borvia: seven of its eight are needed to proclaim it. */
const UNION = {
  id: 200,
  name: 'Union',
  landColor: '#112233',
  ideology: ideologies.Democratic,
  provincesIdList: [0, 1]
    .flatMap((row) => [0, 1, 2].map((column) => provinceAt(column, row)))
    .concat(provinceAt(0, 2), provinceAt(1, 2)),
};

/**
 * Starts a game as country A on the test map with the union offered, lets it run, and hands back
 * the four countries plus what the tests watch. The tests read `state` after later orders and
 * runs, so they count on the store keeping the same state object throughout.
 */
function playArland() {
  const client = createPlayingClient('A', { mapConfiguration: createTestScenario({ formableCountries: [UNION] }) });
  client.run(500);
  const { game, country, heard } = client;
  const [a, b, c, d] = [country('A'), country('B'), country('C'), country('D')];
  const { gameProcessor: world, uiController: ui } = game;
  return {
    ...client,
    a,
    b,
    c,
    d,
    world,
    ui,
    state: game.$store.state,
    news: heard('news-message'),
    cards: heard('diplomatic-notification'),
  };
}

describe('country records', () => {
  // No time runs between these orders and the first two checks, so the relation lists have to be
  // current as soon as an order has been carried out. C's guarantee of D must leave the own list
  // empty, since A is no party to it.
  it('keep the own figures and relations current', () => {
    const { a, b, c, d, state, run } = playArland();
    startWar(b, a);
    approach(a, 'DECLARE_EMBARGO', c);
    approach(c, 'GUARANTEE', d);
    expect([state.countriesAtWarWithIdList, state.countriesGuaranteeingIdList]).toEqual([[b.id], []]);
    expect(state.countriesEmbargoingIdList).toContain(c.id);
    give(a, 'TAKE_LOAN');
    // Money and loans are read only after a further run, unlike the relation lists above.
    run(200);
    // The 37 is the rounded share that non-core provinces lose: any kept share just above 0.625
    // and up to 0.635 gives it.
    expect(state.ownCountryData).toMatchObject({
      money: a.money,
      loans: [expect.anything()],
      effectiveNonCorePenaltyPercent: 37,
    });
  });

  // The name is looked up by name key and ideology together, so the key is set before the ideology
  // changes. Nothing runs before the check: the record must be right by the time
  // `changeCountryIdeology` returns.
  it('follow the new name and flag of a reformed country', () => {
    const { a, world, state } = playArland();
    a.nameKey = 'russia';
    world.changeCountryIdeology(a, ideologies.Communist, { firstColor: 0xcc0000 });
    expect(state.ownCountryData).toMatchObject({
      name: state.localizedStrings.country_russia_communist,
      flagData: { firstColor: 0xcc0000 },
    });
  });

  // B acts while the player still leads A, so the own table stays empty at first. Switching to B
  // has to fill it from what B did earlier, under keys made of the action type, an underscore and
  // the other country's id.
  it('show the diplomatic cooldowns that a country already has when the player takes it over', () => {
    const { game, b, c, state } = playArland();
    approach(b, 'DECLARE_EMBARGO', c);
    expect(state.ownlastDiplomaticActionTimes.size).toBe(0);
    game.setOwnCountry(b.id);
    expect([...state.ownlastDiplomaticActionTimes.keys()]).toContain(`${actionTypes.DECLARE_EMBARGO}_${c.id}`);
  });

  // The two halves of a return differ: the guarantee is listed again, while a size of 0 shows that
  // no cooldown towards D is left.
  it('take back the guarantee of a country that has fallen and returned, and may deal with it anew', () => {
    const { a, d, world, state } = playArland();
    approach(a, 'GUARANTEE', d);
    world.destroyCountry(d);
    world.restoreCountry(d);
    expect([state.countriesGuaranteeingIdList, state.ownlastDiplomaticActionTimes.size]).toEqual([[d.id], 0]);
  });

  // C sends volunteers to both A and D, but the player leads A and so may learn only of the first
  // agreement.
  it('tell of volunteers only where the own country takes part', () => {
    const { a, b, c, d, ui } = playArland();
    for (const receiver of [a, d]) {
      const agreement = {
        senderCountryId: c.id,
        receiverCountryId: receiver.id,
        divisionCount: 1,
        currentVolunteers: 0,
      };
      // Both sides are filled by hand because the records read the sender's table for one list and
      // the receiver's table for the other.
      c.volunteersSentMap.set(receiver.id, agreement);
      receiver.volunteersReceivedMap.set(c.id, agreement);
    }
    const senders = (country: typeof a) =>
      ui.getFullCountryUiData(country).countriesReceivingVolunteersFrom.map(({ id }) => id);
    // `toMatchObject` also compares the length of an array, so D showing up beside A would fail
    // here.
    expect(ui.getFullCountryUiData(c).countriesSendingVolunteersTo).toMatchObject([{ id: a.id }]);
    // D does receive volunteers from C, yet its list is empty because neither of the two is the
    // own country. B's is empty because it has no agreement at all.
    expect([a, b, d].map(senders)).toEqual([[c.id], [], []]);
  });

  // Arland holds six of the union's eight provinces and needs seven, so one is still to be won and
  // the row is disabled.
  it('offer a nation once enough of it is conquered, and no more once it is proclaimed', () => {
    const { a, world, state, run } = playArland();
    expect(state.availableFormableNations).toMatchObject([
      { name: 'Union', formableProvincesNeeded: 1, enabled: false },
    ]);
    // With this province Arland reaches seven. The eighth stays listed as missing, but no longer
    // stands in the way of proclaiming.
    world.changeProvinceOwner(present(world.PROVINCES.get(provinceAt(2, 0))), a);
    run(200);
    expect(state.availableFormableNations).toMatchObject([{ missingProvinceIds: [provinceAt(2, 1)], enabled: true }]);
    give(a, 'FORM_NATION', { formableId: UNION.id });
    run(200);
    expect([state.availableFormableNations, state.ownCountryData.name]).toEqual([[], 'Union']);
  });
});

describe('news', () => {
  // Giving all countries the same rank of -1 takes great powers out of the matter: the guarantee
  // between C and D is then minor, and the embargo is major because Borvia is a neighbour. The
  // silent embargo names the own country and would be major, so its absence shows that silence
  // wins.
  it('is major only when it touches a great power, the own country or a neighbour, and never tells of a silent change', () => {
    const { a, b, c, d, world, news } = playArland();
    world.globalAi.getCountryPowerRank = () => -1;
    approach(c, 'GUARANTEE', d);
    approach(d, 'DECLARE_EMBARGO', b);
    world.events.emit('onAddEmbargo', { country: c, otherCountry: a, isSilent: true });
    expect(
      news.map((item) => [item.icon, item.countryInitiating?.id, item.countryTargeted?.id, item.isMajorNews]),
    ).toEqual([
      ['guaranteeing', c.id, d.id, false],
      ['embargo', d.id, b.id, true],
    ]);
  });

  // The events are emitted by hand at chosen ticks, so D itself never falls. The fall at -1 is not
  // told and the one at 10 is. The return at 3094 comes 3084 ticks later and is still too early,
  // while 3095 is just late enough. A fall therefore holds back a return as well, and an item that
  // was held back does not start the wait again.
  it('tells of a fall or a return once in two months, and not of a nation that began without land', () => {
    const { d, world, news } = playArland();
    const at = (tick: number, event: 'onDestroyCountry' | 'onCountryRestored') => {
      world.gameTickCounter = tick;
      world.events.emit(event, d);
    };
    at(-1, 'onDestroyCountry');
    at(10, 'onDestroyCountry');
    at(3094, 'onCountryRestored');
    at(3095, 'onCountryRestored');
    expect(news.map(({ icon, tick }) => [icon, tick])).toEqual([
      ['surrender', 10],
      ['liberated', 3095],
    ]);
  });
});

describe('notification cards', () => {
  it.each([
    [true, 'Alliance Accepted'],
    [false, 'Alliance Declined'],
  ])('bring the answer %s to an offer', (isAccepted, title) => {
    // C is marked human and its reply is then given by the test through `answer`, once for each
    // outcome.
    const { a, c, cards } = playArland();
    c.isHuman = true;
    approach(a, 'OFFER_ALLIANCE', c);
    answer(c, isAccepted);
    expect(cards).toMatchObject([{ title, isAccepted, textCountry1: { id: c.id } }]);
  });

  // The war between C and D and the alliance between B and D both leave A out. Just one card may
  // remain, that of B's attack on A.
  it('come for a war on the own country, and for no war or deal of others', () => {
    const { a, b, c, d, cards } = playArland();
    startWar(c, d);
    d.isHuman = true;
    approach(b, 'OFFER_ALLIANCE', d);
    answer(d, true);
    startWar(b, a);
    expect(cards).toMatchObject([
      { title: 'War Declaration', actionType: actionTypes.DECLARE_WAR, country: { id: b.id } },
    ]);
  });

  // The same kind of event is sent twice with the roles swapped, so the wording can depend only on
  // which side the own country is on.
  it('word a finished justification from the side of whoever reads it', () => {
    const { a, b, world, cards } = playArland();
    world.events.emit('onCasusBelliFinished', {
      country: a,
      targetCountry: b,
      item: { casusBelliIndex: 0, targetCountryId: b.id },
    });
    world.events.emit('onCasusBelliFinished', {
      country: b,
      targetCountry: a,
      item: { casusBelliIndex: 0, targetCountryId: a.id },
    });
    // A country's name may stand before or after the message, and a card can lack either one,
    // hence the empty fallbacks.
    expect(
      cards.map((card) => `${card.textCountry1?.name ?? ''}${card.message}${card.textCountry2?.name ?? ''}`),
    ).toEqual([
      'Conquest War Justification completed for Borvia',
      'Borvia has completed a Conquest war justification against your country!',
    ]);
  });
});
