// Stages cards in a running game. They are only shown: the world knows nothing of them.
import type { Page } from 'playwright-core';
import { type ActionName, actionTypes } from '@/simulation/orders/actions';
import { countryIds, setSpeed } from './game';

/**
 * Ends in a space, so that repeated copies join as separate sentences.
 */
const STORY = 'The general staff has met through the night, and the papers speak of nothing else. ';

export function showNews(page: Page, kind: ActionName, countryId: number = countryIds.germany): Promise<void> {
  // The function runs in the page and sees none of this module's imports, so the action's type is
  // looked up here and passed in.
  return page.evaluate(
    ({ actionType, countryId }) => {
      const { clientGame, globalEvents, store } = window.kestrovaTest;
      const sender = clientGame.gameProcessor.COUNTRIES.get(countryId);
      if (!sender) throw new Error(`There is no country ${countryId}`);
      const country = clientGame.uiController.getFullCountryUiData(sender);
      const { notificationFallbackTitle: title, chatGameEnded: message } = store.state.localizedStrings;
      globalEvents.$emit('diplomatic-notification', { country, textCountry1: country, title, message, actionType });
    },
    { actionType: actionTypes[kind], countryId },
  );
}

export function showOffers(page: Page, senders: number[]): Promise<void> {
  return page.evaluate(
    ({ type, senders }) => {
      const { clientGame, globalEvents, store } = window.kestrovaTest;
      const { diplomacyOfferAlliance: title, chatGameEnded: message } = store.state.localizedStrings;
      const startTick = store.state.gameTickCounter;
      // An id without a country is skipped, where showNews would throw.
      for (const sender of senders.flatMap((id) => clientGame.gameProcessor.COUNTRIES.get(id) ?? [])) {
        const country = clientGame.uiController.getFullCountryUiData(sender);
        // Country 7's offer gets the id -7, so offers from different senders stay apart, while a
        // second from the same one repeats its id.
        const action = { id: -sender.id, type, countryTakingActionId: sender.id, targetCountryId: 0, tickReceived: 0 };
        const texts = { title, message, textCountry1: country, textCountry2: null };
        globalEvents.$emit('diplomatic-proposal-offered', { ...texts, country, action, startTick, silent: false });
      }
    },
    { type: actionTypes.OFFER_ALLIANCE, senders },
  );
}

export function showStory(page: Page, choiceCount: number): Promise<void> {
  // With a choiceCount of 2 the labels are Follow plan 1 and Follow plan 2 and the event's id is
  // -2, so stories with equally many choices share an id.
  const choices = Array.from({ length: choiceCount }, (_, index) => ({ label: `Follow plan ${index + 1}` }));
  return page.evaluate((story) => window.kestrovaTest.globalEvents.$emit('story-event-offered', story), {
    storyEventId: -choiceCount,
    title: 'A Night of Decisions',
    description: STORY.repeat(4),
    choices,
  });
}

export function offerTechnologies(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
    // Unlike the staged cards, this works on the player's real country in the world, and does
    // nothing while there is none.
    if (ownCountry) gameProcessor.techProcessor.rollTechsForNewSelection(ownCountry);
  });
}

/** Five cards and the choice of a technology, all at once. Returns with the game paused. */
export async function crowdTheScreen(page: Page): Promise<void> {
  await showNews(page, 'DECLARE_WAR');
  await showNews(page, 'GUARANTEE', countryIds.usa);
  await showStory(page, 2);
  await showOffers(page, [countryIds.poland, countryIds.belgium]);
  await offerTechnologies(page);
  // The pause comes last, once the choice of technologies is on the screen.
  await page.locator('.tech_menu').waitFor();
  await setSpeed(page, 0);
}

/** Declines, dismisses or answers every card. */
export async function clearCards(page: Page): Promise<void> {
  // Playwright calls this again until it returns true. Each pass handles the first card left, and
  // only a pass that finds none ends the wait.
  await page.waitForFunction(() => {
    window.kestrovaTest.globalEvents.$emit('hide-new-tech-select');
    // One at a time: on a small screen, each that is unfolded folds another.
    const card = document.querySelector('.floating_card');
    card?.dispatchEvent(new MouseEvent('contextmenu'));
    // A card without such a button gets only the right click.
    card?.querySelector<HTMLElement>('button:last-child')?.click();
    return !card;
  });
}
