// The tests follow one another in one game, on a phone that also has a mouse and keys.
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, inject, it } from 'vitest';
import { PHONE, UPRIGHT_PHONE, type Visit, visit } from './support/browser';
import { clearCards, crowdTheScreen, offerTechnologies, showNews, showOffers, showStory } from './support/cards';
import { deploy, queueOrders, startOnEmptyField, startWar } from './support/forces';
import { countryIds, setSpeed } from './support/game';
import { pressButton, reload } from './support/menus';
import { stopRendering } from './support/sparingDrawing';
import { middleOf } from './support/targets';
import { fingersOn } from './support/touch';

const LANDSCAPE = PHONE.viewport;
const SHORT = { width: 640, height: 360 };
const UPRIGHT = UPRIGHT_PHONE.viewport;
/** What a browser's own bars leave of it. */
const UPRIGHT_WITH_BARS = { ...UPRIGHT, height: 664 };

/**
 * One visit for all the tests. Each has to put back what it changed, such as the size, the cards
 * and the selection, or the next one starts from a different screen.
 */
let game: Visit;
let page: Page;

beforeAll(async () => {
  game = await visit(inject('siteUrl'), PHONE);
  page = game.page;
  await startOnEmptyField(page);
  await stopRendering(page);
});
// Checked after every test, so that an error on the page is reported with the test during which it
// appeared.
afterEach(() => expect(game.problems).toEqual([]));
afterAll(() => game.close());

/** How many of the elements cannot be pressed at their middle: they are covered, or off the screen. */
const countOutOfReach = (selector: string) =>
  page.locator(selector).evaluateAll(
    (elements) =>
      elements.filter((element) => {
        const { x, y, width, height } = element.getBoundingClientRect();
        const hit = document.elementFromPoint(x + width / 2, y + height / 2);
        // A hit on the element, on something inside it or on its direct parent counts as reached.
        // Off the screen there is no hit at all, which counts as out of reach. A selector that
        // matches nothing yields 0 as well, so the tests first wait for what they are about to
        // measure.
        return !hit || !(element.contains(hit) || hit === element.parentElement);
      }).length,
  );

async function turnTo(size: typeof UPRIGHT): Promise<void> {
  await page.setViewportSize(size);
  // Waits until the page itself sees the new size, so that nothing is measured in the old layout.
  await page.waitForFunction(({ width, height }) => innerWidth === width && innerHeight === height, size);
}

async function dragWindow(heading: string, x: number, y: number): Promise<void> {
  // The pointer takes the heading at its middle, and x and y say where that point ends up, not how
  // far it travels.
  await page.locator(heading).hover();
  await page.mouse.down();
  await page.mouse.move(x, y);
  await page.mouse.up();
}

const openDiplomacy = (countryId: number = countryIds.poland) =>
  page.evaluate((id) => window.kestrovaTest.globalEvents.$emit('click-country-show-diplomacy-menu', id), countryId);

it('keeps every heading in view when five cards and the technologies arrive together, also after a turn', async () => {
  await crowdTheScreen(page);
  // Landscape comes last, so the screen is back in its usual size for what follows.
  for (const size of [UPRIGHT, LANDSCAPE]) {
    await turnTo(size);
    await expect.poll(() => countOutOfReach('.card_header, .tech_menu_title, .floating_card button:visible')).toBe(0);
  }
  // The handle holds on to this one card. A locator that asks for a folded card would stop
  // matching it as soon as it unfolds.
  const folded = await page.locator('.is_blow.is_folded').first().elementHandle();
  await folded?.tap();
  // The tap must open the card and not dismiss it, so it has to be still in the document as well
  // as unfolded.
  await expect.poll(() => folded?.evaluate((card) => card.isConnected && !card.matches('.is_folded'))).toBe(true);
  await clearCards(page);
});

it('leaves five technologies, the clock and all that commands units free, whatever arrives', async () => {
  await deploy(page, countryIds.france, 'Paris', { infantry: 4, tank: 2 });
  await setSpeed(page, 1);
  await page.locator('.army_button').first().tap();
  await page.locator('.selected_unit').first().waitFor();
  // The slots are set before the screen is crowded, so that five technologies are on offer. The
  // count below confirms it, since a missing card would not be noticed by countOutOfReach.
  await page.evaluate(() => {
    Object.assign(window.kestrovaTest.clientGame.ownCountry ?? {}, { researchSlots: 5 });
  });
  await crowdTheScreen(page);
  expect(await page.locator('.tech_card').count()).toBe(5);
  const controls = '.tech_reroll, .unit_control, .army_button, .build_tab_button, .speed_button, .resource_counter';
  await expect.poll(() => countOutOfReach(`.tech_card, ${controls}`)).toBe(0);
  await turnTo(UPRIGHT_WITH_BARS);
  // Upright, and with the browser's bars, only the first three technologies have to be in reach,
  // but still every control.
  await expect.poll(() => countOutOfReach(`.tech_card:nth-child(-n + 3), ${controls}`)).toBe(0);
  await turnTo(LANDSCAPE);
  await clearCards(page);
  // Without this the army would stay selected, and its buttons would be on the screen in the next
  // test.
  await page.evaluate(() => window.kestrovaTest.clientGame.inputManager.unselectEverything(true));
});

it("keeps cards out of the strips that a phone's camera and its bar for gestures take", async () => {
  // The page's ordinary interface has no way to set these strips, so the browser is addressed
  // through its debugging protocol.
  const screen = await page.context().newCDPSession(page);
  const insets = { top: 47, bottom: 34 };
  await screen.send('Emulation.setSafeAreaInsetsOverride', { insets });
  await turnTo(UPRIGHT);
  await crowdTheScreen(page);
  const countOutside = () =>
    page.locator('.floating_card').evaluateAll((cards, { top, bottom }) => {
      // Cards that begin below the lower edge are not in view and are left out. For the others, on
      // a screen 800 pixels high, the top must be at 47 or lower and the bottom no lower than 766.
      const boxes = cards.map((card) => card.getBoundingClientRect()).filter((box) => box.top < innerHeight);
      return boxes.filter((box) => box.top < top || box.bottom > innerHeight - bottom).length;
    }, insets);
  await expect.poll(countOutside).toBe(0);
  await clearCards(page);
  // An empty set lifts the override, which would otherwise narrow the screen for the tests that
  // follow.
  await screen.send('Emulation.setSafeAreaInsetsOverride', { insets: {} });
  await turnTo(LANDSCAPE);
});

it('keeps all else off the open build menu, and cards off the tabs that return where a tap has closed it', async () => {
  // The more types an army has, the higher it reaches, and the buttons for units above it.
  await deploy(page, countryIds.france, 'Paris', { artillery: 1, motorized: 1, antiTank: 1 });
  await setSpeed(page, 1);
  await page.locator('.army_button').first().tap();
  await page.locator('.selected_unit').first().waitFor();
  await page.locator('[data-tab=units]').tap();
  const icons = '.build_item:nth-child(-n + 5) .build_item_icon';
  for (const size of [UPRIGHT, SHORT, LANDSCAPE]) {
    await turnTo(size);
    await expect.poll(() => countOutOfReach(`.build_tab_button, ${icons}, .unit_control`)).toBe(0);
  }
  // One war for each known country gives several cards that compete for the room beside the menu.
  for (const id of Object.values(countryIds)) await showNews(page, 'DECLARE_WAR', id);
  await setSpeed(page, 0);
  await expect.poll(() => countOutOfReach('.build_menu > .exit_cross, .build_item:nth-child(-n + 3)')).toBe(0);
  await page.locator('.build_menu > .exit_cross').tap();
  // The tabs come back where the menu was. The cards, still there, must not have moved into that
  // room when it closed.
  await expect.poll(() => countOutOfReach('.build_tab_button')).toBe(0);
  await clearCards(page);
  await page.evaluate(() => window.kestrovaTest.clientGame.inputManager.unselectEverything(true));
});

it('moves no card away from under a finger', async () => {
  await showStory(page, 2);
  const story = page.locator('.story_event_container');
  const { touch } = await fingersOn(page);
  const place = () => story.boundingBox();
  const before = await place();
  // The finger goes down inside the story, 50 to the right and 80 below its corner, and stays
  // there while the other cards arrive.
  await touch('touchStart', { x: (before?.x ?? 0) + 50, y: (before?.y ?? 0) + 80 });
  await offerTechnologies(page);
  await page.locator('.tech_menu').waitFor();
  // Every new card has all of them arranged at once.
  await showNews(page, 'GUARANTEE');
  await page.locator('.is_news').waitFor();
  // The technologies and the news are already on the screen, so there was reason to move the
  // story. It must stand exactly where it was as long as the finger is down.
  expect(await place()).toEqual(before);
  await touch('touchEnd');
  // The move was only put off: once the finger is lifted, the story makes room.
  await expect.poll(place).not.toEqual(before);
  await clearCards(page);
  await setSpeed(page, 0);
});

it('leaves the browser no swipe that it would take for "Back", and scrolls the statistics sideways', async () => {
  const { touch } = await fingersOn(page);
  /** Whether the browser has taken the finger. */
  async function isTaken(selector: string, dx: number, dy = 0): Promise<boolean> {
    const { x, y } = await middleOf(page.locator(selector));
    // The listeners have to be in place before the finger goes down. They listen in the capture
    // phase, so that a handler further down cannot keep the event from them.
    const end = await page.evaluateHandle(() => {
      const seen: string[] = [];
      for (const type of ['pointerup', 'pointercancel'])
        window.addEventListener(type, () => seen.push(type), { capture: true, once: true });
      return seen;
    });
    // The moves are sent without waiting for the answer to the one before, as a real swipe does
    // not wait for the page either.
    await Promise.all([
      touch('touchStart', { x, y }),
      touch('touchMove', { x: x + dx / 2, y: y + dy / 2 }),
      touch('touchMove', { x: x + dx, y: y + dy }),
    ]);
    await touch('touchEnd');
    // The handle refers to the array inside the page, so the wait sees it grow.
    await page.waitForFunction(({ length }) => length, end);
    // A browser that takes over a finger for its own scrolling cancels the pointer. If the page
    // keeps the finger, lifting it gives an ordinary pointerup.
    return end.evaluate(([first]) => first === 'pointercancel');
  }
  await turnTo(UPRIGHT);
  await showStory(page, 2);
  await page.locator('.story_text').waitFor();
  expect(await isTaken('.story_text', 150)).toBe(false);
  await clearCards(page);
  // A finger that the browser has taken on its way up can still turn right.
  expect(await isTaken('.army_strip', 0, -150)).toBe(false);
  await page.locator('.stats_button_game').tap();
  // At their left end the statistics cannot scroll any further to the right, so that swipe must
  // stay with the page. The opposite one has to be taken, as it scrolls them.
  expect(await isTaken('.stats_scroll', 150)).toBe(false);
  expect(await isTaken('.stats_scroll', -150)).toBe(true);
  await page.locator('.stats_exit').tap();
  await turnTo(LANDSCAPE);
});

it('ends a tap with the notice that it dismisses, and keeps a story and its choices in sight', async () => {
  await showNews(page, 'DECLARE_WAR');
  await setSpeed(page, 0);
  const clicked = await page.evaluateHandle(() => {
    const wereOnCard: boolean[] = [];
    // Notes whether the click still landed on the card. If the notice went away too early, the
    // click would fall on whatever lies beneath it.
    const note = ({ target }: Event) => wereOnCard.push(target instanceof Element && !!target.closest('.is_news'));
    window.addEventListener('click', note, { capture: true, once: true });
    return wereOnCard;
  });
  await page.locator('.is_news').tap();
  await page.locator('.is_news').waitFor({ state: 'detached' });
  await expect.poll(() => clicked.jsonValue()).toEqual([true]);

  // With ten choices there is not room for everything, but the text and the first choice must be
  // in sight. The last choice is then pressed to show that it can be reached.
  await showStory(page, 10);
  await setSpeed(page, 0);
  await expect.poll(() => countOutOfReach('.story_text, .story_choice:first-child')).toBe(0);
  await pressButton(page, 'Follow plan 10');

  // The height of the content less the height shown: 300 in a box of 260 leaves 40 to scroll, and
  // 0 means that all of it is visible.
  const hiddenPx = (selector: string) =>
    page.locator(selector).evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight);
  await showStory(page, 2);
  await expect.poll(() => hiddenPx('.story_text')).toBe(0);
  await pressButton(page, 'Follow plan 1');

  await page.evaluate(() => {
    const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
    const events = gameProcessor.gameEventProcessor;
    // The event is found by its four choices, which makes it a good measure of whether that many
    // fit without scrolling. Events without choices count as having none.
    const nextCampaign = events.registeredEvents.find(({ choices = [] }) => choices.length === 4);
    if (nextCampaign && ownCountry) events._queueStoryEvent(ownCountry, nextCampaign);
  });
  await expect.poll(() => hiddenPx('.story_choices')).toBe(0);
  await pressButton(page, 'Hold what we have.');
});

it("gives each cross of the build queue the taps near it, and none of its row's or its neighbour's", async () => {
  await queueOrders(page, 'Paris', ['infantry', 'artillery']);
  await setSpeed(page, 1);
  await page.locator('.queue_cancel').nth(1).waitFor();
  await setSpeed(page, 0);
  const takers = await page
    .locator('.queue_row')
    .first()
    .evaluate((row) => {
      const cross = row.querySelector('.queue_cancel');
      const { left = 0, bottom = 0, top = 0 } = cross?.getBoundingClientRect() ?? {};
      // The first point lies 3 pixels left of the cross and the second 2 below it, both outside
      // its box yet meant for it. The third is 40 to the left, where the row itself is.
      const points = [
        [left - 3, top + 5],
        [left + 5, bottom + 2],
        [left - 40, top + 5],
      ] as const;
      // A hit is compared with the cross of this very row, since the point below could just as
      // well fall to the neighbour's.
      return points
        .map(([x, y]) => document.elementFromPoint(x, y)?.closest('.queue_cancel'))
        .map((hit) => hit && hit === cross);
    });
  expect(takers.map(Boolean)).toEqual([true, true, false]);
  // Null says that there was an element at that point with no cross around it. The neighbour's
  // cross would have given false, and a point off the screen undefined.
  expect(takers[2]).toBeNull();
});

it("keeps a country's window on the screen when a war lengthens it", async () => {
  // The window is opened before the war begins, so that it has to grow while it is already in its
  // place.
  await openDiplomacy(countryIds.belgium);
  await page.locator('.diplomacy_header').waitFor();
  await startWar(page, countryIds.poland, countryIds.belgium);
  await setSpeed(page, 1);
  // The row for Poland is the sign that the war has reached the window. Measured earlier, the
  // window would still have its old length.
  await page.locator('.diplomacy_row [aria-label="Poland"]').first().waitFor();
  await setSpeed(page, 0);
  const bottom = () =>
    page.locator('.diplomacy_container_wrapper').evaluate((shown) => shown.getBoundingClientRect().bottom);
  await expect.poll(bottom).toBeLessThanOrEqual(LANDSCAPE.height);
});

it("keeps cards off the panel beside a country's window", async () => {
  await openDiplomacy();
  await pressButton(page, 'Send Resources');
  await page.locator('.side_panel_exit').waitFor();
  await showStory(page, 2);
  // The card has to be there before anything is measured, or the panel would be free simply
  // because nothing had come.
  await page.locator('.floating_card').waitFor();
  await expect.poll(() => countOutOfReach('.side_panel_exit, .diplomacy_side_panel .menu_button')).toBe(0);
  await clearCards(page);
});

it("shows an offer that comes while technologies wait above a country's window", async () => {
  await turnTo(UPRIGHT_WITH_BARS);
  await openDiplomacy();
  await offerTechnologies(page);
  await page.locator('.tech_menu').waitFor();
  // The technologies are already waiting when the offer comes, and the window is open beneath
  // both. This order is the case being tested.
  await showOffers(page, [countryIds.belgium]);
  await page.locator('.proposal_container').waitFor();
  await expect.poll(() => countOutOfReach('.proposal_container .card_header')).toBe(0);
  await page.locator('.diplomacy_exit').tap();
  await clearCards(page);
  await setSpeed(page, 0);
  await turnTo(LANDSCAPE);
});

it('leaves the focus on no button that was pressed, and brings a window back after a turn', async () => {
  await openDiplomacy();
  await pressButton(page, 'Send Resources');
  await page.locator('.diplomacy_side_panel button').last().click();
  // The body is the active element when nothing else has the focus. A button that kept it would be
  // pressed again by the next Space or Enter.
  expect(await page.evaluate(() => document.activeElement?.tagName)).toBe('BODY');

  await dragWindow('.diplomacy_header', 700, 60);
  await page.setViewportSize(UPRIGHT);
  // The window was dragged away from its first place in landscape. After the turn its cross and
  // its names have to be in reach without another drag.
  await expect.poll(() => countOutOfReach('.diplomacy_exit, .diplomacy_names')).toBe(0);
  await page.locator('.diplomacy_exit').click();
  await page.setViewportSize(LANDSCAPE);
});

it('shows the whole of a hint that was moved when the phone is turned, and leaves it in its place when it is turned back', async () => {
  await page.evaluate(() =>
    window.kestrovaTest.store.commit('tutorialStep', { id: 'hint_volunteers', isOneTimeHint: true }),
  );
  await dragWindow('.tutorial_header', 200, 150);
  const edges = () =>
    page.locator('.tutorial_popup').evaluate((card) => {
      const { left, right } = card.getBoundingClientRect();
      return { left, right };
    });
  const moved = await edges();
  await turnTo(UPRIGHT);
  // Upright, the hint takes up the whole width, from 0 to the right edge.
  await expect.poll(edges).toEqual({ left: 0, right: UPRIGHT.width });
  await turnTo(LANDSCAPE);
  // The same edges as before the turn: fitting the hint to the narrow screen must not overwrite
  // the place where it was put.
  await expect.poll(edges).toEqual(moved);
  await pressButton(page, 'Done');
});

it('lets no panel cover a select button that was moved, also after a turn', async () => {
  // The middle of the news panel is the worst place for the button, as the panel would cover it
  // there.
  const middleOfNews = async () => {
    const { x = 0, y = 0, width = 0, height = 0 } = (await page.locator('.news_wrapper').boundingBox()) ?? {};
    return { x: x + width / 2, y: y + height / 2 };
  };
  const whatIsTouched = () =>
    page.locator('.touch_select_button').evaluate((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      // The canvas at the middle of the button means that no panel lies over it and the touch goes
      // to the map.
      return document.elementFromPoint(x + width / 2, y + height / 2)?.tagName;
    });
  const { gesture } = await fingersOn(page);
  await page.evaluate(() => window.kestrovaTest.store.commit('isMovingTouchSelectButton', true));
  await gesture([{ x: 420, y: 200 }], [await middleOfNews()]);
  // The button is no longer being moved once the finger has let it go. Only then does its place
  // count.
  await page.waitForFunction(() => !window.kestrovaTest.store.state.isMovingTouchSelectButton);
  expect(await whatIsTouched()).toBe('CANVAS');

  await turnTo(UPRIGHT);
  const { x, y } = await middleOfNews();
  // The place is kept as a share of the screen, so 200 on a screen 400 wide is 0.5. With isUpright
  // false it counts as chosen in landscape, although it is the middle of the news as the phone now
  // stands.
  const movedInLandscape = { x: x / UPRIGHT.width, y: y / UPRIGHT.height, isUpright: false };
  await page.evaluate(
    (place) => window.kestrovaTest.store.commit('touchSelectButtonPosition', place),
    movedInLandscape,
  );
  expect(await whatIsTouched()).toBe('CANVAS');
  await turnTo(LANDSCAPE);
});

it('makes the rows of a list as high as the field that opens it', async () => {
  await page.keyboard.press('f');
  // Rounded to whole pixels, so that fractions from scaling do not make equal heights differ.
  const heightOf = (selector: string) =>
    page.locator(selector).evaluate((element) => Math.round(element.getBoundingClientRect().height));
  const field = await heightOf('.game_select');
  expect(await heightOf('.game_select_option >> nth=0')).toBe(field);
  await page.keyboard.press('f');
  await page.locator('.province_search_menu').waitFor({ state: 'detached' });
});

it("rests the game's keys behind the pause menu and its detours", async () => {
  // Null stands for the pause menu alone, and the other two are opened from within it.
  for (const detour of [null, 'Settings', 'Save Game']) {
    await page.evaluate(() => window.kestrovaTest.globalEvents.$emit('open-esc-menu'));
    if (detour) await page.locator('.esc_menu_wrapper').getByRole('button', { name: detour }).click();
    await page.locator('.overlay_backdrop').waitFor();
    await page.keyboard.press('f');
    expect(await page.locator('.province_search_menu').count()).toBe(0);
    // A detour may need more than one Escape, so the key is pressed until no backdrop is left.
    while (await page.locator('.overlay_backdrop').count()) await page.keyboard.press('Escape');
  }
  // The same key must work again now. Otherwise the checks above would also pass with a key that
  // does nothing at all.
  await page.keyboard.press('f');
  await page.locator('.game_select_dropdown').waitFor();
  await page.locator('.province_search_menu .panel_title').click();
  await page.locator('.game_select_dropdown').waitFor({ state: 'detached' });
});

it('shows errors in the middle of the screen, in letters that can be read, and keeps them off the date panel', async () => {
  await page.evaluate(() => window.kestrovaTest.clientGame.onTicksFailing(new Error('Out of memory')));
  const notice = await page.locator('.top_notifications').evaluate((shown) => {
    const { left, right } = shown.getBoundingClientRect();
    // The size in the style does not include the zoom of the surrounding elements. 16 pixels at a
    // zoom of 0.6 are 9.6 on the screen, just above the limit of 8.
    const letterPx = shown.currentCSSZoom * Number.parseFloat(getComputedStyle(shown).fontSize);
    return { middle: (left + right) / 2, letterPx };
  });
  expect(notice.middle).toBeCloseTo(LANDSCAPE.width / 2, 0);
  expect(notice.letterPx).toBeGreaterThan(8);
  await turnTo(SHORT);
  expect(await countOutOfReach('.pause_button, .speed_button')).toBe(0);
  await turnTo(LANDSCAPE);
});

it('takes pasted text into the chat as if it were typed', async () => {
  await page.evaluate(() => {
    const { store, clientGame } = window.kestrovaTest;
    // The session is marked as multiplayer, and the chat line is used after that. The rest of the
    // session stays as it was.
    store.commit('gameSession', { ...clientGame.gameSession, isSingleplayer: false });
  });
  const line = page.locator('.chat_input');
  await line.focus();
  await line.evaluate((input) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', 'a long line\n'.repeat(20));
    // The event is made by hand with its own clipboard data, so the test does not depend on the
    // system's clipboard or on leave to read it.
    input.dispatchEvent(new ClipboardEvent('paste', { clipboardData }));
  });
  // Twenty copies are far too long for the field. It has to scroll along to the end of the text,
  // as it would under typing.
  await expect.poll(() => line.evaluate((input) => input.scrollLeft)).toBeGreaterThan(0);
  // A single undo removes the whole paste, so the text must have gone in as one step that the
  // browser can take back.
  await page.keyboard.press('Control+z');
  expect(await line.textContent()).toBe('');
});

it('covers no button of the main menu with an error', async () => {
  // Ends the game that all the tests above share, so this test has to remain the last.
  await reload(page);
  const hiddenButtons = () => countOutOfReach('.start_page .entry');
  // The buttons must be free before the error appears, so that one found covered afterwards is
  // covered by the notice.
  await expect.poll(hiddenButtons).toBe(0);
  await page.evaluate(() => window.kestrovaTest.clientGame.onTicksFailing(new Error('Out of memory')));
  await page.locator('.top_notifications').waitFor();
  expect(await hiddenButtons()).toBe(0);
});
