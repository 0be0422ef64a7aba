// @vitest-environment happy-dom
import { enableAutoUnmount, mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { globalEvents } from '@/app/bus/bus';
import { appGlobals } from '@/app/components/globals';
import { store } from '@/app/store/store';
import { createTestWorld } from '@/simulation/testing/testWorld';
import AiDebugWindow from './AiDebugWindow.vue';
import CursorHint from './CursorHint.vue';
import ProvinceInfoTooltip from './provinceInfoTooltip.vue';
import UnitControls from './UnitControls.vue';

const options = { global: { plugins: [appGlobals] } };

// These tests talk to components through the shared globalEvents. Unmounting after each test keeps
// a component of one test from reacting to the events of the next.
enableAutoUnmount(afterEach);
afterEach(() => vi.useRealTimers());

// One selected unit can only be halted, while two can also be split or reduced to one. The
// expected lists follow the order of the buttons on screen, because the buttons are clicked in
// that order.
it.each([
  [[[1]], ['halt']],
  [
    [[1], [2]],
    ['split', 'select-one', 'halt'],
  ],
])('the unit controls for %j offer %j', async (unitIds, expected) => {
  store.commit('selectedUnitIds', unitIds);
  const asked: string[] = [];
  const stop = globalEvents.$onEach({
    'unit-control-split': () => asked.push('split'),
    'unit-control-select-one': () => asked.push('select-one'),
    'unit-control-halt': () => asked.push('halt'),
  });
  for (const button of mount(UnitControls, options).findAll('button')) await button.trigger('click');
  // Takes the three listeners off the shared bus, which outlives this test.
  stop();
  expect(asked).toEqual(expected);
});

it('the province card shows supply only within sight, and a shortage in red', async () => {
  const card = mount(ProvinceInfoTooltip, options);
  // Supply of 10 against a demand of 12.5 leaves a shortage of 2.5, and a devastation of 0.125
  // reads as 12.5%.
  const figures = { lastTotalResupplyScore: 10, totalResupplyDemand: 12.5, devastation: 0.125 };
  const province = Object.assign(createTestWorld().at(0, 0), figures);
  const show = (isProvinceVisible: boolean) => {
    const event = { x: 0, y: 0, pointerType: 'mouse' };
    globalEvents.$emit('show-province-info-menu', { province, event, isProvinceVisible });
    // Returned so that the caller can wait until Vue has drawn the card.
    return nextTick();
  };
  await show(true);
  expect([card.get('.supply').text(), card.get('.is_short').text()]).toEqual(['-2.5/10.0', '-2.5']);
  await show(false);
  // Matching the whole text, not a part of it, shows that the supply figures are gone and
  // devastation is left alone.
  expect(card.get('.figures').text()).toBe('12.5%');
});

it('a second cursor hint replaces the first and stays for its own time', async () => {
  // Has to come before the hints are shown, or their timers would run on the real clock.
  vi.useFakeTimers();
  const hint = mount(CursorHint, options);
  globalEvents.$emit('show-cursor-hint', { text: 'First', mouseX: 0, mouseY: 0, duration: 1000 });
  globalEvents.$emit('show-cursor-hint', { text: 'Second', mouseX: 0, mouseY: 0 });
  // The first hint would have ended after 1000 ms. The second names no duration and gets 3000 ms:
  // it still stands at 2999 and is gone one millisecond later.
  await vi.advanceTimersByTimeAsync(2999);
  expect(hint.text()).toBe('Second');
  await vi.advanceTimersByTimeAsync(1);
  expect(hint.find('.cursor_hint').exists()).toBe(false);
});

it("the window on the computer's economy lists the ten best actions of the latest ranking", async () => {
  const panel = mount(AiDebugWindow, options);
  const rank = async (count: number) => {
    const factors = [{ name: 'Need', value: 80 }];
    // Scores fall from 50 by one per place, so the list arrives with the best action first and
    // twelve entries exceed the limit of ten by two.
    const ranking = Array.from({ length: count }, (_, place) => ({
      action: { description: `Build ${place}` },
      score: 50 - place,
      fatigue: 90,
      factors,
    }));
    globalEvents.$emit('ai-debug-text', ranking);
    await nextTick();
    return panel.findAll('.ai_debug_action').map((row) => row.text());
  };
  expect(await rank(12)).toHaveLength(10);
  // A single row after the twelve shows that a new ranking replaces the old one and does not add
  // to it.
  expect(await rank(1)).toEqual([expect.stringMatching(/Build 0\s*90%\s*50\s*Need: 80/)]);
  await rank(0);
  expect(panel.find('.ai_debug_window').exists()).toBe(false);
});
