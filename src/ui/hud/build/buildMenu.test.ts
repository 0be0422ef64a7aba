// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { globalEvents } from '@/app/bus/bus';
import type { BuildMenuTab } from '@/app/bus/events/government';
import { mapModes } from '@/app/mapModes';
import type { FormableNationRow, OwnCountryData } from '@/app/snapshots/CountryUiData';
import { store } from '@/app/store/store';
import { createPlayingClient } from '@/client/testing/testClient';
import { gameConfig } from '@/simulation/config/gameConfig';
import { createFlagData } from '@/simulation/countries/FlagData';
import { ideologies } from '@/simulation/kinds';
import { present } from '@/simulation/testing/testWorld';
import { heard, inApp, pressEscape, wordsOf } from '../../testing/screen';
import { getOwnCountry } from '../ownCountry';
import BuildMenuTooltip from './BuildMenuTooltip.vue';
import BuildMenuUi from './buildMenuUi.vue';
import { describeItem } from './tooltipContent';

/**
 * Taken once from a running game, as a full set of figures to which each test returns.
 */
const firstFigures = createPlayingClient().game.$store.state.ownCountryData;
const itemNamed = (value: string) => present(gameConfig.buildableItems.find((item) => item.value === value));

/**
 * In a replacement string, `$&` stands for the matched text. The name contains it so that the
 * confirmation shows whether names are filled in literally.
 */
const gaul: FormableNationRow = {
  id: 7,
  name: 'Gaul $&',
  baseName: 'Gaul',
  adjName: 'Gallic',
  landColor: 0x224466,
  ideology: ideologies.Democratic,
  flagData: createFlagData(),
  provincesIdList: [1, 2],
  missingProvinceIds: [],
  missingProvinceNames: [],
  formableProvincesNeeded: 0,
  puppetSizeNeeded: 0,
  ideologyMismatch: false,
  enabled: true,
};

// The store is shared by all tests here, so whatever one of them changes has to be set back before
// the next.
beforeEach(() => {
  store.commit('ownCountryData', {
    ...firstFigures,
    ideology: ideologies.Democratic,
    unitAttackModifiers: gameConfig.unitAttackModifiers,
    simpleGainableResources: gameConfig.simpleGainableResources,
    effectiveNonCorePenaltyPercent: 40,
    mobilisationProductionModifier: 1,
    goodsExportAmount: 0,
  });
  // A copy, so that changes to the items in the store do not reach the configuration.
  store.commit('buildableItems', structuredClone(gameConfig.buildableItems));
  store.commit('puppetMasterCountryId', null);
  store.commit('ownCountryDevastation', 0);
});
// Done here rather than at the end of a test, so that a failed test does not leave its fake timers
// to the next.
afterEach(() => vi.useRealTimers());

/**
 * The figures go in first, so the menu is mounted with them. The event follows the mounting,
 * because the menu can hear it only once it exists. `press` finds a button by its exact text,
 * `item` an entry by its value.
 */
async function openMenu(tab: BuildMenuTab, figures: Partial<OwnCountryData> = {}) {
  store.commit('updateOwnCountryData', figures);
  const menu = mount(BuildMenuUi, inApp());
  globalEvents.$emit('toggle-build-menu', tab);
  await flushPromises();
  const press = (text: string) =>
    present(menu.findAll('[role=button], button').find((button) => button.text() === text)).trigger('click');
  return { menu, press, item: (value: string) => menu.get(`[data-item=${value}]`) };
}

describe('the frame', () => {
  it('opens a build tab on its first item, and leaves the build mode at its key or at Escape', async () => {
    await openMenu('buildings');
    expect([store.state.mapMode, store.state.selectedBuildItemValue]).toEqual([
      mapModes.UNIT_BUILD,
      'constructionFactory',
    ]);
    // The same tab's event a second time closes the menu and gives the political map back.
    globalEvents.$emit('toggle-build-menu', 'buildings');
    expect(store.state.mapMode).toBe(mapModes.POLITICAL);
    globalEvents.$emit('toggle-build-menu', 'units');
    pressEscape();
    // Escape resets the map mode but leaves the selected item as it was.
    expect([store.state.mapMode, store.state.selectedBuildItemValue]).toEqual([mapModes.POLITICAL, 'infantry']);
  });

  it('takes the map back from a diplomacy window when an item is chosen', async () => {
    const { item } = await openMenu('units');
    // Puts the map into another mode while the menu stays open, as a diplomacy window would.
    store.commit('mapMode', mapModes.DIPLOMACY);
    await item('tank').trigger('click');
    expect(store.state.mapMode).toBe(mapModes.UNIT_BUILD);
  });

  it('opens each tab at its top, however far the last one was scrolled', async () => {
    const { menu } = await openMenu('units');
    const items = menu.get('.build_menu_items').element;
    items.scrollTop = 300;
    await menu.get('[data-tab=economic]').trigger('click');
    await flushPromises();
    // Read from the element found before the change of tab, so the container has to survive the
    // change as well as be reset.
    expect(items.scrollTop).toBe(0);
  });

  it('lists what is unlocked with its costs, and marks the one that the country cannot pay', async () => {
    // Supplies are one short of 500, while 20,000 manpower is not marked against a price shown as
    // 20K: having exactly enough suffices.
    const { menu, item } = await openMenu('units', { money: 4000, supplies: 499, manpower: 20_000 });
    expect(item('infantry').findAll('.icon_value').map(wordsOf)).toEqual(['60 days', '40', '500', '20K']);
    expect(item('infantry').findAll('.bad').map(wordsOf)).toEqual(['500']);
    expect(item('infantry').classes()).toContain('is_dimmed');
    expect(menu.find('[data-item=atomicBomb]').exists()).toBe(false);
  });

  it('has no nations tab for a puppet', async () => {
    // Set before the menu opens, as the request for the missing tab must leave the whole menu
    // closed.
    store.commit('puppetMasterCountryId', 12);
    const { menu } = await openMenu('nations');
    expect([menu.find('[data-tab=nations]').exists(), menu.vm.showingMenu]).toEqual([false, false]);
  });
});

describe('the economy', () => {
  // Figures with which each action below can be carried out. Two sit right at the limit: 13,500
  // money for a price shown as 135, and 300 construction for a sale of 300.
  const sound = { grossIncome: 1000, netIncome: 1000, marketAccess: 0.5, money: 13_500, construction: 300 };

  // Each row takes away one thing. The two loan rows cover separate rules: an income too small for
  // the payments, and no further loan allowed.
  it.each([
    ['takeLoan', 'Take a Loan +120', { netIncome: 1 }],
    ['takeLoan', 'Take a Loan +120', { maxLoanCount: 0 }],
    ['buyMilitarySupplies', 'Buy 700 135', { money: 13_499 }],
    ['sellConstructionSupplies', 'Sell 300 +65', { construction: 299 }],
  ])('previews %s as "%s" and dims it at %j', async (action, text, shortage) => {
    const { item } = await openMenu('economic', sound);
    // Direct children alone, so that spans nested inside them are not counted twice.
    expect(item(action).findAll(':scope > span').map(wordsOf).join(' ')).toBe(text);
    // Checked before the shortage too, so that the dimming afterwards can come from nothing else.
    expect(item(action).classes()).not.toContain('is_dimmed');
    store.commit('updateOwnCountryData', shortage);
    await flushPromises();
    expect(item(action).classes()).toContain('is_dimmed');
  });

  it('refreshes the hovered tooltip once for all the ticks of a frame', async () => {
    // Only the frame callback is faked. The other timers stay real, so that the waiting inside
    // `openMenu` still ends.
    vi.useFakeTimers({ toFake: ['requestAnimationFrame'] });
    const updates = heard('update-build-tooltip');
    const { item } = await openMenu('economic', sound);
    await item('printMoney').trigger('mouseenter');
    store.commit('updateOwnCountryData', { grossIncome: 2000 });
    // Three ticks before the frame runs must give one update. The expected list has a single
    // entry, and a second update would fail the match.
    for (let tick = 0; tick < 3; tick++) globalEvents.$emit('force-update-building-cost');
    vi.advanceTimersToNextFrame();
    expect(updates).toMatchObject([{ value: 'printMoney', gainMoney: 36_000 }]);
  });
});

describe('mobilisation', () => {
  // Gains are a share of the recruitable population and releases a share of the manpower: 79 of
  // 1,000,000 is 0.0079%, shown as 0.008%, and 357 of 50,000 is 0.714%.
  it.each([
    [4, '+79/day (0.008%)', '+10% devastation'],
    [3, '+50/day (0.005%)', '+5% devastation'],
    [1, 'No recruitment', '+0% devastation'],
    [0, '-357/day (0.714%)', '+0% devastation'],
  ])('projects step %i as %s at %s', async (step, rate, cost) => {
    const orders = heard('set-mobilisation-speed');
    const { menu, press } = await openMenu('mobilisation', {
      mobilisationSpeedIndex: 2,
      recruitablePopulation: 1e6,
      manpower: 50_000,
    });
    // The test environment computes no layout, so the track gets a width of 600 by hand; without
    // it a pointer position could not be turned into a step.
    menu.get('.mobilisation_track').element.getBoundingClientRect = () => new DOMRect(0, 0, 600, 10);
    // Presses 40 pixels past the step's mark: step 3 is pressed at 340 and must still come out as
    // 3.
    await menu.get('.mobilisation_slider').trigger('pointerdown', { clientX: step * 100 + 40 });
    expect(wordsOf(menu.get('.mobilisation_rates'))).toContain(`Projected rate ${rate}`);
    expect(wordsOf(menu.get('.devastation_warning'))).toBe(cost);
    await press('Issue Mobilisation Order');
    // One order in all, so moving the slider sends nothing until the button is pressed.
    expect(orders).toEqual([step]);
  });

  // A loss of 0.008% is too small to show, while 1 - 0.9875 gives 1.25%. In the first row no
  // figure is marked bad, so the first entry of the empty list is undefined.
  it.each([
    [0.99992, undefined],
    [0.9875, '-1.25%'],
  ])('shows a production of %d as the penalty %s', async (mobilisationProductionModifier, penalty) => {
    const { menu } = await openMenu('mobilisation', { mobilisationProductionModifier });
    expect(menu.findAll('.figure_row .bad').map(wordsOf)[0]).toBe(penalty);
  });
});

describe('ideology', () => {
  it('previews a reform with its cost and its bonuses, and begins it', async () => {
    // Answers the menu's question about its neighbours in place of the game. It listens before the
    // menu opens, so that the request cannot be missed.
    globalEvents.$once('request-ideology-neighbor-pressure', () =>
      globalEvents.$emit('ideology-neighbor-pressure-result', 0.5),
    );
    store.commit('ownCountryDevastation', 0.25);
    const orders = heard('begin-ideology-reform');
    const { menu, press } = await openMenu('ideology', { grossIncome: 5000 });
    // These are the bonuses shown before another ideology is pressed; the figures checked further
    // down belong to the chosen one.
    expect(menu.findAll('.ideology_modifiers .good').map(wordsOf)).toEqual(['+5%', '+10%', '+10%', '-30%', '+5%']);
    await press('Communist');
    for (const figure of ['(-7.5)', '5 months', '1 year 2 months', '+25%', '+50%', '1.75x'])
      expect(wordsOf(menu)).toContain(figure);
    await press('Begin Ideological Reform');
    expect(orders).toEqual([ideologies.Communist]);
  });

  // Both rows fit a support of nine tenths of the progress: 0.3 × 90 is 27.0, and 0.3334 × 90 is
  // 30.006, shown as 30.0%. The button becomes usable between them.
  it.each([
    [3000, '27.0%', 'true'],
    [3334, '30.0%', 'false'],
  ])(
    'at %i of 10,000 ticks has %s support for a civil war, whose button is disabled: %s',
    async (ticksElapsed, support, disabled) => {
      // A neutral pace without bonuses or running costs, so that the ticks alone decide.
      const pace = { speedMultiplier: 1, devastationBonus: 0, neighborBonus: 0, moneyCostPerTick: 0 };
      const ideologyReform = { ...pace, targetIdeology: ideologies.Fascist, ticksElapsed, totalTicks: 10_000 };
      const { menu } = await openMenu('ideology', { ideologyReform });
      expect(wordsOf(menu)).toContain(support);
      // The attribute is text, which is why the rows hold 'true' and 'false' as strings.
      expect(menu.get('.menu_button').attributes('aria-disabled')).toBe(disabled);
    },
  );
});

describe('nations', () => {
  it('proclaims a nation only when it is within reach and the player has confirmed', async () => {
    store.commit('availableFormableNations', [gaul, { ...gaul, id: 8, name: 'Rome', enabled: false }]);
    const orders = heard('form-nation');
    const { menu, press } = await openMenu('nations');
    // Rome is not enabled, so pressing it must not even ask for confirmation.
    await press('Rome');
    expect(menu.find('.notification_box').exists()).toBe(false);
    await press(gaul.name);
    expect(wordsOf(menu.get('.notification_box'))).toMatch(/proclaim Gaul \$&\?.*\+25% devastation/);
    await press('Cancel');
    await press(gaul.name);
    await press('Yes');
    // A single 7 shows that neither Rome nor the cancelled attempt sent an order.
    expect([orders, menu.find('.notification_box').exists()]).toEqual([[7], false]);
  });

  it('takes back highlight and tooltip when the hovered nation leaves its list', async () => {
    store.commit('availableFormableNations', [gaul]);
    const { menu } = await openMenu('nations');
    // Listening starts after the menu is open, so that events from its opening are not counted.
    const [lit, unlit, hidden] = [
      heard('highlight-provinces'),
      heard('unhighlight-provinces'),
      heard('hide-build-tooltip'),
    ];
    await menu.get('.nation_button').trigger('mouseenter');
    // The button goes away under the pointer and no mouseleave is triggered, so the menu has to
    // clear up by itself.
    store.commit('availableFormableNations', []);
    await flushPromises();
    expect([lit, unlit.length, hidden.length]).toEqual([[[1, 2]], 1, 1]);
  });
});

describe('the tooltip', () => {
  // The -40% is the penalty of 40 set before each test. A production of 0.874 loses 12.6%, shown
  // as -13%, while the 0.1% lost at 0.999 rounds to nothing and gets no line. With goods exported
  // at a market access of 0.5, the goods factory's 0.22 becomes 0.11.
  it.each([
    ['infantry', {}, ['100', '10', '2.5', '35']],
    ['artillery', {}, ['80', '140', '10', '10', '20']],
    ['city', {}, ['+0.05/t', '+1/t', '-40%']],
    ['city', { mobilisationProductionModifier: 0.874 }, ['+0.05/t', '+1/t', '-40%', '-13%']],
    ['city', { mobilisationProductionModifier: 0.999 }, ['+0.05/t', '+1/t', '-40%']],
    ['goodsFactory', {}, ['+1/t', '+0.22/t', '-0.1/t', '-40%']],
    ['goodsFactory', { goodsExportAmount: 3, marketAccess: 0.5 }, ['+1/t', '+0.11/t', '-0.1/t', '-40%']],
    ['nuclearPlant', {}, ['+0.005/t', '-0.5/t', '-40%']],
    ['fort', {}, ['-15%', '-0.025/t']],
  ])('tells of %s with %j', (value, figures, shown) => {
    store.commit('updateOwnCountryData', figures);
    const { unitStats, buildingEffects } = describeItem(
      itemNamed(value),
      getOwnCountry(),
      store.state.localizedStrings,
    );
    expect([...unitStats, ...buildingEffects].map((line) => line.value)).toEqual(shown);
  });

  it('has a description for everything that the menu lists', () => {
    const listed = gameConfig.buildableItems.filter(({ value }) => value !== 'carrierFighter');
    // Compared with an empty list rather than counted, so that a failure names the items without a
    // description. The country is null, so descriptions must not depend on one.
    expect(listed.filter((item) => !describeItem(item, null, store.state.localizedStrings).description)).toEqual([]);
  });

  it('lingers for the pointer to cross over, and stays while it is on the card, until a press', async () => {
    vi.useFakeTimers();
    const card = mount(BuildMenuTooltip, inApp());
    // Shows the card, asks at once for it to hide, and looks 400 ms later. Entering it at 300 ms
    // must keep it open, so the delay has to end between those two moments.
    const visit = async (crossesOver: boolean) => {
      globalEvents.$emit('show-build-tooltip', { item: itemNamed('tank'), buttonElement: document.body });
      globalEvents.$emit('hide-build-tooltip');
      await vi.advanceTimersByTimeAsync(300);
      if (crossesOver) await card.trigger('mouseenter');
      await vi.advanceTimersByTimeAsync(100);
      return card.isVisible();
    };
    expect([await visit(false), await visit(true)]).toEqual([false, true]);
    // No time is advanced after the pointer leaves the card, so here it must close without
    // lingering.
    await card.trigger('mouseleave');
    expect([card.isVisible(), await visit(true)]).toEqual([false, true]);
    // The pointer is still on the card from the last visit, which shows that a press closes it
    // even then.
    document.dispatchEvent(new PointerEvent('pointerdown'));
    await flushPromises();
    expect(card.isVisible()).toBe(false);
  });
});
