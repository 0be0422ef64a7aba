// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import type { DiplomacyEvaluationRequest } from '@/app/snapshots/diplomacy';
import type { RichTooltipSegment } from '@/app/snapshots/tooltips';
import { approach } from '@/rules/testing/orders';
import { actionTypes } from '@/simulation/orders/actions';
import type { EventEffect } from '@/simulation/scenario/MapConfiguration';
import { recruit, startWar } from '@/simulation/testing/testForces';
import { testCountryIds } from '@/simulation/testing/testMap';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { createPlayingClient } from '../testing/testClient';
import { previewEffects } from './effectPreviews';
import { findNavalInvasionThreats } from './navalInvasions';

/**
 * Ids, not country objects. Effects, events and requests below take these numbers, while
 * `country('A')` hands out the object for calls that need one.
 */
const { A, B, C, D } = testCountryIds;
/**
 * The id of a formable country rather than of one in play. A map entry further down ties it to C,
 * so an effect aimed at 300 has to be led to C before it can be described.
 */
const FORMED_BY_C = 300;

/** Countries are written as their letters. */
const spell = (lines: RichTooltipSegment[][] = []) =>
  lines.map((line) => line.map(({ text, country }) => text ?? `<${country.name[0]}>`).join(''));

describe('cards', () => {
  // A is the own country here. Its own offer to D deals no card, and as the array match also fixes
  // the length, a card for that offer would fail the test. Only C's attack on A's ally B deals
  // one, first aloud and then once more, silently, from `onGameStart`.
  it('are dealt for proposals to the own country, and again in silence when a game starts', () => {
    const { game, country, heard } = createPlayingClient();
    const offers = heard('diplomatic-proposal-offered');
    // The alliance has to stand before C declares war, since the expected card is the call to help
    // an ally.
    game.gameProcessor.diplomacyProcessor.addNewAlliance(country('A'), country('B'));
    approach(country('A'), 'OFFER_ALLIANCE', country('D'));
    approach(country('C'), 'DECLARE_WAR', country('B'));
    game.uiController.onGameStart();
    const call = { title: 'Ally Under Attack', textCountry1: { id: C }, textCountry2: { id: B } };
    expect(offers).toMatchObject([
      { ...call, silent: false },
      { ...call, silent: true },
    ]);
  });

  // The master comes first in `addPuppet`, so A is B's puppet. Both proposals come from B, yet
  // only the transfer of provinces reaches the interface.
  it('are dealt to a puppet only for what it can answer', () => {
    const { game, country, heard } = createPlayingClient();
    const offers = heard('diplomatic-proposal-offered');
    const { diplomacyProcessor } = game.gameProcessor;
    diplomacyProcessor.addPuppet(country('B'), country('A'));
    for (const type of [actionTypes.SEND_VOLUNTEERS, actionTypes.TRANSFER_PROVINCES] as const) {
      diplomacyProcessor.fileProposal(type, country('B'), country('A'));
    }
    expect(offers.map(({ action }) => action.type)).toEqual([actionTypes.TRANSFER_PROVINCES]);
  });

  it('name the rebels of a civil war, and tell which choice joins them', () => {
    const { game, heard, run } = createPlayingClient();
    run(500);
    const stories = heard('story-event-offered');
    const { gameEventProcessor } = game.gameProcessor;
    // The name and the ideology given here are what the card's text must show: `Reds` as written,
    // and ideology 3 as the word Communist.
    const effects = [{ type: 'startCivilWar', countryId: A, ideology: 3, supportPercentage: 40, displayName: 'Reds' }];
    gameEventProcessor.loadEvents([{ name: 'rising', effects }]);
    gameEventProcessor.fireEventByName('rising');
    // Either order of the two words will do, and the `s` flag lets them stand on different lines
    // of the description.
    expect(stories[0]?.description).toMatch(/Reds.*Communist|Communist.*Reds/s);
    // The order of the choices counts: the first keeps A, the second goes over to the rebels.
    // `<R>` is merely the first letter of the rebel country's name, as `spell` shortens names.
    expect(stories[0]?.choices.flatMap(({ effectsPreview }) => spell(effectsPreview))).toEqual([
      'Retain control of <A>',
      'Change control to <R>',
    ]);
  });

  it('preview what a choice will do, and only what it will do', () => {
    const { game, country } = createPlayingClient();
    const { diplomacyProcessor } = game.gameProcessor;
    diplomacyProcessor.addPuppet(country('A'), country('C'));
    // A and B guarantee each other, so that the reset of relations below can show that only A's
    // own guarantee is listed as ending, not the one B gives to A.
    for (const [countryTakingActionId, targetCountryId] of [
      [A, B],
      [B, A],
      [A, C],
    ] as const) {
      diplomacyProcessor.addNewGuarantee({ countryTakingActionId, targetCountryId });
    }
    game.gameProcessor.formedFormableCountryIdMap.set(FORMED_BY_C, C);
    // D is destroyed before the previews are made, and the war on D must still be described with
    // its name.
    game.gameProcessor.destroyCountry(country('D'));
    // Each case is an effect followed by the lines expected for it; an effect alone must yield no
    // line. So ending an alliance that does not exist stays unmentioned, an unknown id falls back
    // to `Country #999`, and an omitted devastation amount reads as +0%.
    const cases: [EventEffect, ...string[]][] = [
      [{ type: 'setVariable' }],
      [{ type: 'removeAlliance', targetCountryId: B }],
      [{ type: 'triggerEvent', eventName: 'unknown' }],
      [
        { type: 'resetRelationsWithCountry', targetCountryId: B },
        '<A> resets its relations with <B>',
        '<A> stops guaranteeing the independence of <B>',
      ],
      [{ type: 'removeAlliance', targetCountryId: FORMED_BY_C }],
      [{ type: 'removeGuarantee', targetCountryId: FORMED_BY_C }, '<A> stops guaranteeing the independence of <C>'],
      [{ type: 'declareWar', targetCountryId: FORMED_BY_C }, '<A> declares war on <C>'],
      [{ type: 'declareWar', targetCountryId: C }],
      [{ type: 'declareWar', targetCountryId: D }, '<A> declares war on <D>'],
      [{ type: 'declareWar', targetCountryId: 999 }, '<A> declares war on Country #999'],
      [{ type: 'addResources', resource: 'money', amount: -50 }, '<A> loses 50 Money'],
      [{ type: 'addResources', resource: 'money', amount: 0 }, '<A> gains +0 Money'],
      [{ type: 'addDevastationToCountry' }, '<A> suffers +0% devastation'],
      [{ type: 'addBuilding', buildingType: 'fort', provinceId: 1 }, '<A> adds 1x Fort to a random province'],
    ];
    for (const [effect, ...lines] of cases) {
      // A is put in as the acting country for each effect, which is why the cases leave
      // `countryId` out and the lines begin with `<A>`.
      expect(spell(previewEffects(game.uiController, [{ ...effect, countryId: A }]))).toEqual(lines);
    }
    // Of five provinces the first two are named and the remaining 5 - 2 = 3 are counted. The 3 in
    // the text is that count, not a province.
    expect(game.uiController._provinceNameList([1, 2, 3, 4, 5], 2)).toBe('1, 2, and 3 more');
  });
});

describe('the diplomacy window', () => {
  // The window is opened before the war, yet the one payload heard ends up listing A as an enemy,
  // so the object already handed out must be updated while the game runs. The second call, after B
  // is removed, must add no further payload.
  it('is kept current, and does not open again for a country that is gone', () => {
    const { game, country, heard, run } = createPlayingClient();
    const shown = heard('show-province-diplomacy-menu');
    game.uiController.showProvinceDiplomacyMenu(B);
    startWar(country('A'), country('B'));
    run(300);
    game.gameProcessor.COUNTRIES.removeById(B);
    game.uiController.showProvinceDiplomacyMenu(B);
    expect(shown).toMatchObject([{ countriesAtWarWith: [{ id: A }], warStartTick: expect.any(Number) }]);
  });

  it('gets no estimate for a human, nor for a puppet unless it is offered land', () => {
    const { game, country } = createPlayingClient();
    country('B')._isHuman = true;
    country('C').puppetMasterCountry = country('D');
    // The answer comes back through the request itself: a listener on the bus fills in `result`
    // before `$emit` returns. Without a listener the `null` would stay.
    const ask = (countryId: number, actionType: number) => {
      const request: DiplomacyEvaluationRequest = { countryId, actionType, result: null };
      game.$globalEvents.$emit('get-diplomacy-evaluation', request);
      return request.result;
    };
    expect(ask(B, actionTypes.OFFER_ALLIANCE)).toEqual({ isPlayerControlled: true });
    expect(ask(C, actionTypes.OFFER_ALLIANCE)).toEqual({ isPuppetControlled: true });
    // Rules out the puppet answer and nothing more; the estimate itself is not checked here.
    expect(ask(C, actionTypes.TRANSFER_PROVINCES)).not.toEqual({ isPuppetControlled: true });
  });
});

it('warns of enemies off the coast, and first of those who are landing', () => {
  const { a, b, c, at } = createTestWorld();
  recruit(c, 'landingCraft', at(1, 3));
  recruit(b, 'landingCraft', at(0, 3));
  // Landing craft of two other countries lie off the coast, but without a war neither counts as a
  // threat.
  expect(findNavalInvasionThreats(a).threats).toEqual([]);

  startWar(b, a);
  // This unit is still bound for another water province, which makes it yellow. The next one
  // stands at (1, 3) and heads for (1, 2), which makes it red. The red one is recruited last and
  // must still be listed first, so the order cannot come from recruitment.
  recruit(b, 'infantry', at(0, 3)).targetProvince = at(1, 3);
  recruit(b, 'infantry', at(1, 3)).targetProvince = at(1, 2);
  const { threats, threatenedProvinces } = findNavalInvasionThreats(a);
  expect(threats).toMatchObject([
    { level: 'red', waterProvinceId: at(1, 3).id },
    { level: 'yellow', waterProvinceId: at(0, 3).id },
  ]);
  expect(threatenedProvinces.size).toBe(2);
});
