// @vitest-environment happy-dom
import { existsSync } from 'node:fs';
import { flushPromises } from '@vue/test-utils';
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { Lesson } from '@/app/snapshots/tutorial';
import { store } from '@/app/store/store';
import { getEnglishStrings } from '@/localisation/languages';
import { beginEachInGame, heard, press, show, textsOf } from '../../testing/screen';
import { anchorAt, firstAnchor, positionFrom } from './cardPlacement';
import { describeIcon, parseMessage } from './messageIcons';
import TutorialOverlay from './TutorialOverlay.vue';

beginEachInGame();
// Both settings are global, so they are put back even when a test fails halfway.
afterEach(() => {
  vi.useRealTimers();
  window.IS_MOBILE_DEVICE = false;
});

/**
 * Waits for the overlay to render the new step, so that callers can look at the card at once.
 */
async function teach(lesson: Lesson): Promise<void> {
  store.commit('tutorialStep', lesson);
  await flushPromises();
}

describe('the card', () => {
  it('offers Skip only after each step has had its time, and Done on a hint', async () => {
    // Only the timeouts are faked; the clock and the other timers stay real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const screen = show(TutorialOverlay);
    const skips = heard('tutorial:skip-step');
    const buttonsAfter = async (ms: number) => {
      await vi.advanceTimersByTimeAsync(ms);
      return textsOf(screen, '.menu_button');
    };
    await teach({ id: 'moveUnit' });
    // The waits add up, since the array is evaluated in order: nothing at 39 seconds, Skip at 40.
    expect([await buttonsAfter(39_000), await buttonsAfter(1000)]).toEqual([[], ['Skip']]);
    await press(screen, 'Skip');
    await teach({ id: 'destroyBelgium', skipDelay: 300_000 });
    // The step's own `skipDelay` replaces the usual 40 seconds, so 299 of its 300 seconds still
    // show no button.
    expect([skips.length, await buttonsAfter(299_000)]).toEqual([1, []]);

    await teach({ id: 'hint_volunteers', isOneTimeHint: true });
    expect(await buttonsAfter(60_000)).toEqual(['Done']);
    await press(screen, 'Done');
    expect(store.state).toMatchObject({ tutorialStep: null, oneTimeHintsSeen: ['hint_volunteers'] });
  });

  it('speaks to fingers, says that a clip is coming, enlarges a held one, and leaves out one that cannot be played', async () => {
    window.IS_MOBILE_DEVICE = true;
    const screen = show(TutorialOverlay);
    // Searches the whole document, so that an enlarged copy outside the mounted component is
    // counted too.
    const clips = () => [...document.querySelectorAll('video')].map((video) => video.getAttribute('src'));
    await teach({ id: 'moveUnit', video: 'mouse.mp4', videoTouch: 'finger.mp4' });
    expect(screen.text()).toMatch(/touch and hold.*Tap and hold to enlarge/s);
    const isComing = () => screen.find('.loading_spinner').exists();
    // Has to be read before the clip reports its data, because the same check is repeated
    // afterwards.
    const wasComing = isComing();
    await screen.get('video').trigger('loadeddata');
    expect([wasComing, isComing()]).toEqual([true, false]);
    await screen.get('video').trigger('pointerdown', { pointerType: 'touch' });
    // The same clip twice: the one in the card and the enlarged one.
    expect(clips()).toEqual(['finger.mp4', 'finger.mp4']);

    await screen.get('video').trigger('error');
    expect(clips()).toEqual([]);
    await teach({ id: 'moveCamera', videoTouch: 'next.mp4' });
    // A failed clip must not rule out that of the next lesson, which also starts without the
    // enlarged copy.
    expect([clips(), screen.find('.enlarge_hint').exists()]).toEqual([['next.mp4'], false]);
  });

  it('comes back on the screen when the window shrinks', async () => {
    const screen = show(TutorialOverlay);
    await teach({ id: 'moveUnit' });
    await screen.get('.tutorial_header').trigger('pointerdown', { clientX: 0, clientY: 0 });
    document.dispatchEvent(new PointerEvent('pointermove', { clientX: 5000, clientY: 0, bubbles: true }));
    await flushPromises();
    const left = () => Number.parseFloat(screen.get<HTMLElement>('.tutorial_popup').element.style.left);
    // Dragging alone may take the card beyond the window; it is the resize that brings it back.
    expect(left()).toBeGreaterThan(window.innerWidth);
    window.dispatchEvent(new Event('resize'));
    await flushPromises();
    expect(left()).toBeLessThanOrEqual(window.innerWidth);
  });

  it('on a phone rises to stay whole, and can be pushed half off the screen but no further', () => {
    const screen = { width: 800, height: 400 };
    const card = { width: 300, height: 360 };
    const draggedTo = (left: number, top: number) => positionFrom(anchorAt({ left, top }, card, screen), card, screen);
    // The margin is 8, so the lowest top is 400 - (360 + 8) = 32, which is above the anchor's top
    // of at least 74 and therefore wins.
    expect(positionFrom(firstAnchor(screen), card, screen)).toEqual({ left: 500, top: 32 });
    // Dragged to 900 and 390, the card ends 358 below the margin line at 392. The remaining 10 is
    // less than half its height, so the top stops at 400 - 180 = 220, and the left at 800 - 150 =
    // 650. In the other corner the left stops at -150 and the top at the margin.
    expect([draggedTo(900, 390), draggedTo(-400, -50)]).toEqual([
      { left: 650, top: 220 },
      { left: -150, top: 8 },
    ]);
  });
});

describe('icons in messages', () => {
  it('are cut out, while other braces stay text', () => {
    // The first icon is followed by a brace and takes no letter, the second takes a letter outside
    // ASCII. An empty name and an unclosed brace do not match the pattern.
    expect(parseMessage('{icon:a}{icon:b}Öl {0} {icon:} {icon:c')).toEqual([
      { type: 'icon', icon: 'a', text: '' },
      { type: 'icon', icon: 'b', text: 'Ö' },
      { type: 'text', text: 'l {0} {icon:} {icon:c' },
    ]);
  });

  it('all have a picture', () => {
    const segments = Object.values(getEnglishStrings()).flatMap(parseMessage);
    const urls = segments.flatMap((segment) => (segment.type === 'icon' ? describeIcon(segment.icon).url : []));
    // The urls are relative paths, so the test must run from the folder that holds the assets.
    expect(urls.filter((url) => !existsSync(url))).toEqual([]);
  });
});
