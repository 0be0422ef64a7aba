// @vitest-environment happy-dom
import { mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { gameConfig } from '@/simulation/config/gameConfig';
import { inApp, press } from '../../testing/screen';
import ExitScreen from './ExitScreen.vue';

// Puts the real `feedbackFormUrl` getter back; `void` keeps the hook from returning a value.
afterEach(() => void vi.restoreAllMocks());

const FIRST_SLIDE = 'Scenario Editor + Downloading Player-Made Scenarios';

const open = () => mount(ExitScreen, { ...inApp(), props: { show: true } });

it('turns its slides round in both directions, and opens on the first again', async () => {
  const screen = open();
  // Finds the current slide by its `aria-hidden` value of false, as the others may stay in the
  // document.
  const slide = () => screen.get('figure[aria-hidden="false"]').text();
  // From the first slide 'Previous' wraps to the last, 'Next' wraps back, and a button with a
  // slide's name jumps straight to it.
  for (const [button, label] of [
    ['Previous', 'And More!'],
    ['Next', FIRST_SLIDE],
    ['Multiplayer', 'Multiplayer'],
  ]) {
    await screen.get(`[aria-label="${button}"]`).trigger('click');
    expect(slide()).toBe(label);
  }
  await screen.setProps({ show: false });
  expect(screen.find('figure').exists()).toBe(false);
  // The screen was closed on 'Multiplayer', so the first slide shows that the position is reset.
  await screen.setProps({ show: true });
  expect(slide()).toBe(FIRST_SLIDE);
});

it.each([
  ['', []],
  ['https://example.org/form', ['https://example.org/form']],
])('with the feedback address "%s" links to %j, and exits by its button alone', async (address, links) => {
  vi.spyOn(gameConfig, 'feedbackFormUrl', 'get').mockReturnValue(address);
  const screen = open();
  expect(screen.findAll('a').map((link) => link.attributes('href'))).toEqual(links);
  // A press and release on the screen itself must not exit, so the one event counted below comes
  // from the button.
  await screen.trigger('mousedown');
  await screen.trigger('mouseup');
  await press(screen, 'Exit Game');
  expect(screen.emitted('exit')).toHaveLength(1);
});
