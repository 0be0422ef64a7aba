// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils';
import { describe, expect, it } from 'vitest';
import { globalEvents } from '@/app/bus/bus';
import type { NewsIcon } from '@/app/snapshots/news';
import { store } from '@/app/store/store';
import { give } from '@/rules/testing/orders';
import { gameConfig } from '@/simulation/config/gameConfig';
import { createFlagData } from '@/simulation/countries/FlagData';
import type { TechEffects } from '@/simulation/countries/Technology';
import { createTestWorld } from '@/simulation/testing/testWorld';
import { heard, inApp, pressEscape, wordsOf } from '../testing/screen';
import BuildQueueUi from './buildQueueUi.vue';
import CustomPuppetPanel from './CustomPuppetPanel.vue';
import GameOverScreen from './GameOverScreen.vue';
import { governmentDialogs } from './governmentDialogs';
import NewsMessagesUi from './news/newsMessagesUi.vue';
import { formatEffects } from './tech/techCards';

describe('technology cards', () => {
  // A unit type that borrows the looks of infantry, to check that two types with one look share an
  // icon. It is added while the tests are collected and stays in the shared configuration for the
  // rest of this file.
  const marines = { value: 'marines', visualsFromUnit: 'infantry' };
  gameConfig.buildableItems.push(Object.assign({}, gameConfig.buildableItems[0], marines));

  // A factor is worded by its distance from 1, so 1.2 gives +20% and 0.75 gives -25%. Three types
  // gain land attack in the first case, but marines and infantry share an icon, which leaves two.
  // For cost, build time and damage taken a lower factor is the good one. A unit type that is not
  // known yields no line at all.
  it.each<[TechEffects, string[]]>([
    [
      { landAttack: { infantry: 1.2, marines: 1.2, tank: 0.9, antiAir: 1.2 } },
      ['2 good +20% Land Attack', '1 bad -10% Land Attack'],
    ],
    [{ cost: { fort: 1.05 }, buildTime: { fort: 0.75 } }, ['1 bad +5% Cost', '1 good -25% Build Time']],
    [{ navalInvasionDamageMultiplier: 0.7 }, ['0 good -30% Damage Taken When Landing']],
    [{ unlockUnitType: 'nuclearPlant' }, ['Nuclear Reactor']],
    [{ unlockUnitType: 'zeppelin' }, []],
  ])('word %j', (effects, lines) => {
    // Flattens each line into one string of icon count, verdict, number and text. Lines that
    // unlock a unit have no number or verdict to show.
    const worded = formatEffects({ id: 1, nameKey: '', tier: 1, leadsToNuclear: false, effects }).map((line) =>
      line.type === 'unlockUnit'
        ? line.text
        : `${line.icons.length} ${line.isNegative ? 'bad' : 'good'} ${line.highlightedNumber} ${line.text}`,
    );
    expect(worded).toEqual(lines);
  });
});

describe('the news feed', () => {
  // The player name is there to be left out: the sentence expected below reads Italy, without Ann.
  const country = (name: string) => ({ id: 1, name, playerName: 'Ann', landColor: 0, flagData: createFlagData() });
  const report = (icon: NewsIcon, isMajorNews: boolean, message = 'did it to ') =>
    globalEvents.$emit('news-message', {
      icon,
      message,
      tick: 52,
      isMajorNews,
      countryInitiating: country('Italy'),
      countryTargeted: country('Greece'),
    });

  it('dates a sentence, puts the target where the text wants it and keeps the newest hundred', async () => {
    // Months count from zero in Date.UTC, so this is 31 August. The reports carry tick 52, which
    // already falls on the following day.
    store.commit('gameStartDateMs', Date.UTC(1939, 7, 31));
    const feed = mount(NewsMessagesUi, inApp());
    // With the report after the loop 101 messages arrive, one more than the feed keeps, so the
    // oldest has to go.
    for (let count = 0; count < 100; count++) report('peace', true);
    report('atwar', true, 'has {0} attacked');
    await flushPromises();
    // The first entry in the page is the report sent last, so the newest stands on top. Its target
    // sits at the placeholder, in the middle of the sentence.
    expect(wordsOf(feed.get('.news_entry'))).toMatch(/^Sep 1, 1939 ?Italy has Greece attacked$/);
    expect(feed.findAll('.news_entry')).toHaveLength(100);
  });

  // Icons are listed newest first, the reverse of the order of the reports. Surrender shows up in
  // each row although it is reported as minor, since it is exempt from the filters.
  it.each([
    ['majorsOnly', ['surrender', 'guaranteeing', 'embargo']],
    ['hideEmbargoes', ['surrender', 'guaranteeing', 'peace']],
    ['hideAlliances', ['surrender', 'embargo', 'peace']],
  ])('with %s shows %j, and everything again without it', async (filter, icons) => {
    const feed = mount(NewsMessagesUi, inApp());
    const shown = () => feed.findAll('.news_entry').map((entry) => entry.attributes('data-news'));
    await feed.get(`[data-filter=${filter}]`).trigger('click');
    // The reports arrive while the filter is on. All four appear once it is off again, so a filter
    // hides entries and does not discard them.
    report('peace', false);
    report('embargo', true);
    report('guaranteeing', true);
    report('surrender', false);
    await flushPromises();
    expect(shown()).toEqual(icons);
    await feed.get(`[data-filter=${filter}]`).trigger('click');
    expect(shown()).toHaveLength(4);
  });
});

describe('the build queue', () => {
  it('lets only the first building of a province advance, names a justification and cancels an order', async () => {
    const { a, b } = createTestWorld();
    // Enough of both for the orders below to be accepted.
    Object.assign(a, { money: 1e6, construction: 1e4 });
    const [here, there] = a.provinceSet;
    const itemIndex = a.buildableItems.findIndex(({ value }) => value === 'fort');
    // Two forts in one province and a third in another: the second has to wait for the first,
    // while the third can advance beside it. This gives the pattern false, true, false.
    for (const province of [here, here, there])
      give(a, 'NEW_BUILD_ORDER', { targetProvinceId: province?.id, itemIndex });
    // The justification appears in the queue's text but not among the data-item rows, of which
    // there are three.
    give(a, 'CREATE_CASUS_BELLI', { targetCountryId: b.id, casusBelliIndex: 0 });

    const cancelled = heard('stop-building-item');
    const queue = mount(BuildQueueUi, inApp());
    globalEvents.$emit('ui-buildlist-update', { country: a });
    await flushPromises();
    expect(queue.findAll('[data-item]').map((row) => row.classes('is_waiting'))).toEqual([false, true, false]);
    expect(wordsOf(queue)).toContain(`Conquest vs ${b.name}`);
    await queue.get('.is_waiting .exit_cross').trigger('click');
    // An order is cancelled by its key in the country's queue, and the waiting row is the second
    // one.
    expect(cancelled).toEqual([[...a.buildItemQueue.keys()][1]]);

    const [lit, unlit] = [heard('highlight-province'), heard('unhighlight-province')];
    await queue.get('[data-item]').trigger('mouseenter');
    // An update that keeps the hovered row must leave its province lit.
    globalEvents.$emit('ui-buildlist-update', { country: a });
    expect([lit, unlit.length]).toEqual([[here?.id], 0]);
    // The row vanishes under the pointer, where no mouseleave can be relied on. The update itself
    // has to put out the highlight, and it is checked without waiting for a redraw.
    a.buildItemQueue.clear();
    globalEvents.$emit('ui-buildlist-update', { country: a });
    expect(unlit).toHaveLength(1);
  });
});

describe('the puppet creator', () => {
  function openCreator() {
    // With three provinces owned, a puppet of three would leave its master nothing, while one of
    // two is allowed.
    store.commit('ownCountryData', { provinceCount: 3 });
    // Stands in for the map and answers the prefilled provinces with the same ids. It does so
    // once, so the tests can then send selections of their own.
    globalEvents.$once('prefill-puppet-provinces', (ids) => globalEvents.$emit('custom-puppet-provinces-updated', ids));
    const panel = mount(CustomPuppetPanel, {
      ...inApp(),
      props: { prefillData: { name: ' Gaul ', provinceIds: [4, 5] } },
    });
    // The buttons are told apart by their position: picking first, creating second.
    const [pick, create] = panel.findAll('.menu_button');
    return { panel, pick, create };
  }

  it('creates only a named puppet that leaves its master some land, and not while picking', async () => {
    const requests = heard('create-custom-puppet');
    const { panel, pick, create } = openCreator();
    // Three refusals follow in turn. The first create click comes during picking, the second after
    // picking has ended with all three provinces taken, and the third with two provinces but a
    // blank adjective.
    await pick?.trigger('click');
    await create?.trigger('click');
    globalEvents.$emit('custom-puppet-provinces-updated', [4, 5, 6]);
    await pick?.trigger('click');
    await create?.trigger('click');
    globalEvents.$emit('custom-puppet-provinces-updated', [4, 6]);
    await panel.get('[name=adjName]').setValue('  ');
    await create?.trigger('click');
    expect(requests).toEqual([]);

    // With the adjective filled in nothing stands in the way any more. The prefilled name loses
    // its outer spaces and also serves as the base name.
    await panel.get('[name=adjName]').setValue('Gallic');
    await create?.trigger('click');
    expect(requests).toMatchObject([{ name: 'Gaul', baseName: 'Gaul', adjName: 'Gallic', provinceIds: [4, 6] }]);
  });

  it('closes its flag editor first at Escape, and gives the HUD back when it is closed while picking', async () => {
    const [shown, ended] = [heard('show-game-ui'), heard('custom-puppet-preview-end')];
    const { panel, pick } = openCreator();
    // Picking is still under way when the panel is unmounted, which is the state that the last
    // check is about.
    await pick?.trigger('click');
    await panel.get('.puppet_flag').trigger('click');
    pressEscape();
    await flushPromises();
    // The first Escape is used up by the flag editor, so the panel has not yet asked to be closed.
    expect([panel.find('.flag_creator').exists(), panel.emitted('close')]).toEqual([false, undefined]);
    pressEscape();
    expect(panel.emitted('close')).toHaveLength(1);
    // The close event is just a request to the parent, so the test removes the panel itself. Each
    // of the two events must have come exactly once by then.
    panel.unmount();
    expect([shown.length, ended.length]).toEqual([1, 1]);
  });
});

describe('the defeat', () => {
  it('closes what only a government needs', () => {
    // The component brings no template of its own, so an empty render function is added to make it
    // mountable.
    const dialogs = mount({ ...governmentDialogs, render: () => null }, inApp());
    globalEvents.$emit('open-custom-puppet-panel');
    // Opened with nothing given, so the land colour falls back to 0. Both windows have to be open
    // before the defeat, or the check would prove nothing.
    globalEvents.$emit('open-ideology-reform-flag-creator', {});
    const stats = { troopsKilled: 0, troopsDied: 0, battlesWon: 0, battlesLost: 0 };
    globalEvents.$emit('player-country-destroyed', { stats, gameStartTick: 0, gameEndTick: 9 });
    expect(dialogs.vm.$data).toMatchObject({
      isGameOver: true,
      customPuppetPanelOpen: false,
      reformFlagCreatorCountry: null,
    });
  });

  // The cases sit on the edges: 51 ticks are not yet a day, and a single tick turns 11 months and
  // 30 days into a full year.
  it.each([
    [51, ['0', '0', '0']],
    [18_784, ['0', '11', '30']],
    [18_785, ['1', '0', '0']],
  ])('after %i ticks counts years, months and days as %j', (gameEndTick, figures) => {
    const screen = mount(GameOverScreen, { ...inApp(), props: { show: true, gameEndTick } });
    expect(screen.findAll('.game_over_time .game_over_figure').map(wordsOf)).toEqual(figures);
  });
});
