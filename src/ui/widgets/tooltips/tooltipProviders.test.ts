// @vitest-environment happy-dom
import type { VueWrapper } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { h } from 'vue';
import { show, textsOf } from '../../testing/screen';
import ExampleComponent from '../routerPages/ExampleComponent.vue';
import ResourceCounterTooltip from './resourceCounterTooltip.vue';

const [PLAIN, SUPPLIES, MANUAL] = ['.box:nth-child(1)', '.box:nth-child(2)', '.box:nth-child(3)'];

let screen: VueWrapper;

// The fake clock must be in place before the components mount, or timers they start then would run
// on the real one. The bare `p` is a place outside the boxes.
beforeEach(() => {
  vi.useFakeTimers();
  screen = show(ExampleComponent, ResourceCounterTooltip, { render: () => h('p') });
});
afterEach(() => void vi.useRealTimers());

/** The title that shows after the pointer has done these things and rested. */
async function titleAfter(selector: string, events: string[], restMs = 100): Promise<string | undefined> {
  for (const event of events) await screen.get(selector).trigger(event);
  // The asynchronous form also lets promises settle between timers, so the title is read after the
  // screen has followed.
  await vi.advanceTimersByTimeAsync(restMs);
  return textsOf(screen, '.tooltip_title')[0];
}

it('shows what a component offers once the pointer rests, until it leaves the element', async () => {
  // Each move starts the rest anew: 60 ms, a move and 60 ms more show nothing, though 120 ms have
  // passed. The last 40 ms complete 100 ms without a move.
  expect(await titleAfter(PLAIN, ['mouseover', 'mousemove'], 60)).toBeUndefined();
  expect(await titleAfter(PLAIN, ['mousemove'], 60)).toBeUndefined();
  expect(await titleAfter(PLAIN, [], 40)).toBe('Automatic Tooltip');
  expect(await titleAfter(SUPPLIES, ['mouseover', 'mousemove'])).toBe('Supplies');
  // The pointer goes from the box to a picture inside it, which does not count as leaving, so the
  // values stay. The `mouseout` below names no such target and hides the tooltip.
  await screen.get(SUPPLIES).trigger('mouseout', { relatedTarget: screen.get(`${SUPPLIES} img`).element });
  expect(textsOf(screen, '.tooltip_item_value')).toEqual(['750', '+25']);
  expect(await titleAfter(SUPPLIES, ['mouseout'])).toBeUndefined();
  expect(await titleAfter(SUPPLIES, ['mouseover', 'mousemove'])).toBe('Supplies');
  // Here no `mouseout` is sent from the box; a move over another element is enough to hide the
  // tooltip.
  expect(await titleAfter('p', ['mousemove'])).toBeUndefined();
});

it('leaves a requested tooltip alone until its sender hides it', async () => {
  // The closing `mouseout` would hide an automatic tooltip, but this one stays until `mouseleave`.
  // The last step shows that automatic tooltips work again afterwards.
  expect(await titleAfter(MANUAL, ['mousemove', 'mouseenter', 'mousemove', 'mouseout'])).toBe('Manual Tooltip');
  expect(await titleAfter(MANUAL, ['mouseleave'])).toBeUndefined();
  expect(await titleAfter(PLAIN, ['mouseover', 'mousemove'])).toBe('Automatic Tooltip');
});
