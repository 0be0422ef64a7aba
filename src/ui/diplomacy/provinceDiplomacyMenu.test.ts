// @vitest-environment happy-dom
import { flushPromises, type VueWrapper } from '@vue/test-utils';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { mapModes } from '@/app/mapModes';
import type { DiplomacyMenuCountry } from '@/app/snapshots/diplomacy';
import { store } from '@/app/store/store';
import type { StoreState } from '@/app/store/storeState';
import { createMenuEntries } from '@/rules/diplomacy/menuEntries';
import { statusDisplays } from '@/rules/diplomacy/statusDisplays';
import { actionTypes } from '@/simulation/orders/actions';
import {
  beginEachInGame,
  countryNamed,
  heard,
  onBus,
  press,
  pressEscape,
  show,
  tell,
  textsOf,
} from '../testing/screen';
import ProvinceDiplomacyMenu from './provinceDiplomacyMenu.vue';

const POLAND = 120;
let screen: VueWrapper;

beginEachInGame();
beforeEach(() => {
  store.commit('ownCountryData', { id: 108 });
  screen = show(ProvinceDiplomacyMenu);
});

/**
 * The ticks are null, meaning that no pact, war or peace has begun, and the changes are spread
 * after the defaults so that a test can override them, except for menuEntries. The record returned
 * is the very object that was sent, so a test can rewrite it in place.
 */
async function open(changes: Partial<DiplomacyMenuCountry> = {}) {
  const ticks = { nonAggressionPactStartTick: null, warStartTick: null, peaceSignedTick: null };
  const country = { ...countryNamed('Poland', POLAND), ...ticks, completedCasusBelli: [], ...changes };
  const record = { statusDisplays, ...country, menuEntries: createMenuEntries() } as DiplomacyMenuCountry;
  await tell('show-province-diplomacy-menu', record);
  return record;
}

/**
 * The state is changed before the counter moves, so that whatever the counter sets off already
 * finds the new values; the flush then lets the screen follow.
 */
async function tick(changes: Partial<StoreState> = {}): Promise<void> {
  Object.assign(store.state, changes);
  store.commit('incrementUiUpdateCounter');
  await flushPromises();
}

const hasPanel = () => screen.find('.diplomacy_side_panel').exists();

// Opening 109 and then Poland makes the second opening start in the diplomacy mode, yet closing
// must bring back ALLIANCE, the mode from before the first. The first Escape takes just the panel
// away, the second the window and its map mode.
it('borrows the map mode, and gives way to Escape one layer at a time', async () => {
  store.commit('mapMode', mapModes.ALLIANCE);
  await open({ id: 109 });
  await open();
  expect(store.state).toMatchObject({ mapMode: mapModes.DIPLOMACY, diplomacyMapModeCountryId: POLAND });
  await press(screen, 'Declare Embargo');
  pressEscape();
  await flushPromises();
  expect([hasPanel(), store.state.mapMode]).toEqual([false, mapModes.DIPLOMACY]);
  pressEscape();
  await flushPromises();
  expect(store.state).toMatchObject({ mapMode: mapModes.ALLIANCE, diplomacyMapModeCountryId: null });

  await open();
  // When something else changes the map mode, the window closes and must not put the old mode back
  // over the new one.
  await tick({ mapMode: mapModes.UNIT_BUILD });
  expect([screen.text(), store.state.mapMode]).toEqual(['', mapModes.UNIT_BUILD]);
});

it('moves up for a country whose buttons would lie below the screen, unless the player has placed it within reach', async () => {
  const measure = vi.spyOn(Element.prototype, 'getBoundingClientRect');
  onTestFinished(() => measure.mockRestore());
  // Makes any element measure 200 wide and so tall that a top greater than `room` would push its
  // end off the screen, then opens the window and reads where it went.
  const topFor = async (room: number) => {
    measure.mockReturnValue(new DOMRect(0, 0, 200, window.innerHeight - room));
    await open();
    return store.state.diplomacyMenuPosition.top;
  };
  // With 500 or 300 pixels to spare the usual top of 250 fits; with 100 the window has to rise to
  // 50.
  expect([await topFor(500), await topFor(300), await topFor(100)]).toEqual([250, 250, 50]);
  await screen.find('header').trigger('pointerdown', { clientX: store.state.diplomacyMenuPosition.left, clientY: 50 });
  document.dispatchEvent(new PointerEvent('pointermove', { clientX: -90, clientY: 400, bubbles: true }));
  await topFor(100);
  expect(store.state.diplomacyMenuPosition).toEqual({ top: 400, left: -90 });

  // The drag is still going on, as no pointerup was sent. This place is out of reach: reopening
  // pulls the top back, and with a width of 200 a left above -200 keeps a strip in view.
  document.dispatchEvent(new PointerEvent('pointermove', { clientX: -900, clientY: 5000, bubbles: true }));
  expect(await topFor(100)).toBeLessThan(window.innerHeight - 100);
  expect(store.state.diplomacyMenuPosition.left).toBeGreaterThan(-200);
});

it('follows the record as it is rewritten, and drops a panel whose action has gone', async () => {
  const record = await open();
  await press(screen, 'Declare WAR');
  record.countriesAtWarWith = [countryNamed('France', 108)];
  await tick();
  expect([screen.find('[aria-label="France"]').exists(), hasPanel()]).toEqual([true, true]);
  // Being at war with Poland removes the declaration of war, and the panel opened from it has to
  // go along.
  await tick({ countriesAtWarWithIdList: [POLAND] });
  expect(hasPanel()).toBe(false);
});

it('offers no action to a spectator who watches no country, or watches among others', async () => {
  const session = (isSingleplayer: boolean) => ({ isSingleplayer }) as StoreState['gameSession'];
  const hasActions = () => screen.find('.action_button').exists();
  await open();
  // A spectator with an own country keeps the actions in single-player; either a multiplayer
  // session or the lack of an own country takes them away.
  await tick({ isSpectator: true, gameSession: session(true) });
  expect(hasActions()).toBe(true);
  await tick({ gameSession: session(false) });
  expect(hasActions()).toBe(false);
  await tick({ gameSession: session(true), ownCountryData: {} });
  expect(hasActions()).toBe(false);
});

it('keeps a button shut for its cooldown, counted from tick 0 too', async () => {
  await open();
  // The action was done at tick 0, a falsy number that must still count. The cooldown lasts 6000
  // ticks, so 5999 is the last tick on which the press does nothing.
  await tick({
    ownlastDiplomaticActionTimes: new Map([[`${actionTypes.GUARANTEE}_${POLAND}`, 0]]),
    gameTickCounter: 5999,
  });
  await press(screen, 'Guarantee Independence');
  expect(hasPanel()).toBe(false);
  await tick({ gameTickCounter: 6000 });
  await press(screen, 'Guarantee Independence');
  expect(hasPanel()).toBe(true);
});

// The three alliance rows differ in who is whose puppet: either direction brings 30% down to 20%.
// A start tick of 0 is a real date, unlike the null that open() fills in.
it.each<[string, string, Partial<DiplomacyMenuCountry>, Partial<StoreState>]>([
  ['Declare WAR', '+30%', {}, { countriesAlliedWithIdList: [POLAND] }],
  ['Declare WAR', '+20%', {}, { countriesAlliedWithIdList: [POLAND], puppetMasterCountryId: POLAND }],
  ['Declare WAR', '+20%', {}, { countriesAlliedWithIdList: [POLAND], puppetCountryIdList: [POLAND] }],
  ['Declare WAR', '+35%', { peaceSignedTick: 0 }, { gameTickCounter: 9385 }],
  [
    'Declare WAR',
    '+5%',
    { nonAggressionPactStartTick: 0, completedCasusBelli: [{ casusBelliIndex: 0, endTick: -1 }] },
    { gameTickCounter: 18771 },
  ],
  ['Offer Peace', '+5%', { warStartTick: 0 }, { countriesAtWarWithIdList: [POLAND], gameTickCounter: 4692 }],
  [
    'Break Non-Aggression Pact',
    '+10%',
    { nonAggressionPactStartTick: 0 },
    { countriesNonAggressionPactWithIdList: [POLAND] },
  ],
])('warns that "%s" costs %s', async (label, penalty, country, state) => {
  await tick(state);
  await open(country);
  await press(screen, label);
  expect(screen.get('.devastation_warning').text()).toBe(`${penalty} devastation`);
});

it('spells the estimate out, and asks again when ticks have passed by the dozen', async () => {
  let acceptanceChance = 0.7499;
  onBus('get-diplomacy-evaluation', (request) => {
    // sizeFactor is below the 0.005 that a row must exceed, and the 0.9 for relations is replaced
    // by its two parts. Hence the total: 0.2 + 0.1 - 0.4 - 0.25 = -0.35.
    const factors = { base: -0.25, sizeFactor: 0.004, relationsFactor: 0.9, distanceFactor: -0.4 };
    request.result = { acceptanceChance, factors, relationsBreakdown: { randomRelationTicker: 0.1, unheardOf: 0.2 } };
  });
  await open();
  await press(screen, 'Offer Alliance');
  expect(textsOf(screen, '.factor_row')).toEqual([
    '+20unheardOf',
    '+10National sentiment',
    '-40Distance',
    '-25Base acceptance',
    '-35Total',
  ]);
  expect(screen.get('.verdict').text()).toBe('May accept (75%)');
  // 0.7499 and 0.75 both read as 75%, but the verdict goes by the unrounded chance. The handler
  // reads this variable anew at each request.
  acceptanceChance = 0.75;
  await tick({ uiUpdateCounter: 12 });
  expect(screen.get('.verdict').text()).toBe('Likely to accept (75%)');
});

it('sends only what the country has to give', async () => {
  const [gifts, volunteers] = [heard('send-resources'), heard('send-volunteers')];
  store.commit('updateOwnCountryData', { money: 5000, construction: 299, landUnitCount: 20 });
  await open({ countriesAtWarWith: [countryNamed('Germany', 109)] });
  await press(screen, 'Send Resources');
  // Each gift button is clicked, yet just two gifts come out: 5000 money yields 50 and 299
  // construction yields 100.
  for (const button of screen.findAll('.gift_button')) await button.trigger('click');
  expect(gifts.map(({ resourceType, amount }) => [resourceType, amount])).toEqual([
    ['money', 50],
    ['construction', 100],
  ]);
  await press(screen, 'Send Volunteers');
  await press(screen, 'Send Proposal');
  expect(volunteers).toEqual([{ targetCountryId: POLAND, divisionCount: 3 }]);
});

it('brings the interface back when a pick of provinces is broken off', async () => {
  const [shown, cleared] = [heard('show-game-ui'), heard('clear-transfer-province-selection')];
  const limits = { provinceIds: [], provinceNames: [], devastationPenalty: 0 };
  await open();
  await press(screen, 'Transfer Provinces');
  // With no province to give, pressing the button must leave the panel open with its explanation;
  // with two the pick starts, and Escape ends it with one event of each kind.
  await tell('transfer-provinces-updated', { ...limits, maxProvinceCount: 0 });
  await press(screen, 'Select Provinces');
  expect(screen.get('.diplomacy_side_panel').text()).toContain('Grey provinces cannot be given away');
  await tell('transfer-provinces-updated', { ...limits, maxProvinceCount: 2 });
  await press(screen, 'Select Provinces');
  pressEscape();
  await flushPromises();
  expect([shown.length, cleared.length, document.querySelector('.paint_bottom_bar')]).toEqual([1, 1, null]);
});

it("takes a mod's status row that has no list for an empty one", async () => {
  const rowOf = (id: string, countries?: unknown[]) => ({ ...statusDisplays[0], id, getCountries: () => countries });
  const rows = [rowOf('listless'), rowOf('rivals', [countryNamed('Italy', 114)])];
  // Reflect.apply lets rows with a loosely typed list past the type check of open's parameter.
  await Reflect.apply(open, null, [{ statusDisplays: rows }]);
  expect(screen.findAll('[data-status]').map((row) => row.attributes('data-status'))).toEqual(['rivals']);
});
