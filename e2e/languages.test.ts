/*
 * Checks that the player meets his own language everywhere: in the menu, in news and dates, on the
 * map and in the launcher. Browsers are opened with a chosen locale, and what they show is
 * compared with the built-in language tables, so the tests hold no translations of their own.
 * Events are set off directly in the page's game through window.kestrovaTest. Two players with
 * different languages must still end up with the same world.
 */
import type { Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { languageFilePath } from '@/localisation/languageFiles';
import { getLanguage, LANGUAGES } from '@/localisation/languages';
import { splitText } from '@/localisation/placeholders';
import { SMALL_WINDOW, visit } from './support/browser';
import { chooseCountry, countryIds, setSpeed, startGame, waitForPlainMenu } from './support/game';
import { pressButton, reload } from './support/menus';
import { expectOneWorld, hostGame, joinFromLobby, reachTick, tickOf } from './support/together';

async function arriveWith(locale: string, url = inject('siteUrl')) {
  const visited = await visit(url, { locale, ...SMALL_WINDOW });
  onTestFinished(visited.close);
  return visited;
}

const story = (page: Page, title: string) => page.locator('.story_event_container', { hasText: title });

it('greets a German device in German, and plays in Japanese once that is picked', async () => {
  // The device reports a regional locale, and plain German has to be found for it.
  const { page, problems } = await arriveWith('de-AT');
  await page.getByRole('button', { name: getLanguage('de').strings.singleplayerButton }).waitFor();
  await waitForPlainMenu(page);
  await page.locator('.language_button').click();
  await pressButton(page, '日本語');
  await reload(page);

  const japanese = getLanguage('ja').strings;
  await page.getByRole('button', { name: japanese.singleplayerButton }).waitFor();
  await startGame(page);
  await page.evaluate(({ germany, france }) => {
    const { gameProcessor, ownCountry } = window.kestrovaTest.clientGame;
    gameProcessor.diplomacyProcessor.addNewWar({ attackingCountryId: germany, defendingCountryId: france });
    // Japanese counts large numbers in 万, which is 10,000, so 1,230,000 makes 123 of them and the
    // sign awaited below has to appear.
    Object.assign(ownCountry ?? {}, { manpower: 1_230_000 });
  }, countryIds);
  const news = page.locator('.news_entry', { hasText: japanese.country_france_name });
  // The sentence has a gap for a name, so just the fixed text after the gap can be looked for.
  await news
    .filter({ hasText: splitText(japanese.newsDeclaredWar).after })
    .first()
    .waitFor();
  await page.locator('.proposal_container', { hasText: japanese.notifMsgWarDeclared }).waitFor();
  expect(await page.locator('.historical_time_container .date').innerText()).toMatch(/^1936年\d+月\d+日$/);
  await setSpeed(page, 1);
  await page.locator('[data-resource=manpower]', { hasText: '万' }).waitFor();
  // The names on the map are drawn and not part of the document, so the label's text is read from
  // the game.
  const nameOnMap = () =>
    page.evaluate(
      (id) => window.kestrovaTest.clientGame.countryController.COUNTRY_CONTAINERS.get(id)?.labels[0]?.text,
      countryIds.france,
    );
  await expect.poll(nameOnMap).toBe(japanese.country_france_name);
  expect(problems).toEqual([]);
});

it('shows two players of one game the same event, each in his own language', async () => {
  const [host, guest] = await Promise.all([arriveWith('pl-PL'), arriveWith('zh-CN')]);
  await Promise.all([waitForPlainMenu(host.page), waitForPlainMenu(guest.page)]);
  await hostGame(host.page, 'Babel');
  await joinFromLobby(guest.page, 'Babel');
  await Promise.all([chooseCountry(host.page, countryIds.poland), chooseCountry(guest.page, countryIds.france)]);
  await expectOneWorld(host.page, guest.page);

  // The worlds stand still, so the news breaks in both at the same tick.
  for (const [{ page }, id] of [
    [host, 'pl'],
    [guest, 'zh'],
  ] as const) {
    // Each page fires the event in its own copy of the world. Both have to do so at the same tick,
    // before the speed is raised, or the comparison at the end would find two different worlds. If
    // the event is not found nothing is fired, and the wait for the story fails.
    await page.evaluate(() => {
      const events = window.kestrovaTest.clientGame.gameProcessor.gameEventProcessor;
      const news = events.registeredEvents.find(({ name }) => name === 'anschluss_accepted_news');
      if (news) events._fireEvent(news);
    });
    await story(page, getLanguage(id).strings.event_anschluss_accepted_news_title).waitFor();
  }
  await setSpeed(host.page, 5);
  await reachTick(guest.page, (await tickOf(host.page)) + 100);
  await expectOneWorld(host.page, guest.page);
  expect([...host.problems, ...guest.problems]).toEqual([]);
});

it("gives the launcher one language's file, equal to the built-in table, or else the English one", async () => {
  const { page } = await arriveWith('en-US', 'about:blank');
  // Stands in for the shell with the two calls given here. An init script runs before the page's
  // own scripts at each load, so it also holds after the reloads in openIn; that is why the visit
  // begins on a blank page.
  await page.addInitScript('desktopBridge = { getInstalledMods: async () => [], getWorkshopTags: async () => [] }');
  await page.goto(`${inject('siteUrl')}launcher.html`);
  const fetched: string[] = [];
  // Notes the part of the address from "languages/" on. Other requests match nothing and add
  // nothing.
  page.on('request', (request) => fetched.push(...(/languages\/.*/.exec(request.url()) ?? [])));
  async function openIn(id: string) {
    await page.locator('.play').waitFor();
    // Written in the stored form: de becomes "de" in quotes, then %22de%22, then base64. encodeURI
    // leaves plain ASCII, which btoa can take.
    await page.evaluate((text) => localStorage.setItem('sg_1_languageId', btoa(encodeURI(text))), JSON.stringify(id));
    // Emptied just before the reload, so that it holds what this one load asks for.
    fetched.length = 0;
    await page.reload();
    await page.locator('.play').waitFor();
    return page.evaluate(() => {
      // Runs the factories of the loaded files with a module object of its own and takes what they
      // leave in exports. If no file was loaded, the table stays undefined.
      const module = { exports: undefined };
      for (const [, factories] of kestrovaLoadedFiles ?? [])
        for (const factory of Object.values(factories)) factory?.(module);
      return { language: document.documentElement.lang, table: module.exports };
    });
  }

  for (const { id, strings } of LANGUAGES) {
    expect(await openIn(id)).toEqual({ language: id, table: strings });
    expect(await page.locator('.play').textContent()).toBe(strings.launcherPlayButton);
    expect(fetched).toEqual([languageFilePath(id)]);
  }
  await page.route(`**/${languageFilePath('uk')}`, (route) => route.abort());
  expect((await openIn('uk')).language).toBe('en');
  // Requests are noted when they are sent, so the dropped one is listed too, ahead of the English
  // file that replaces it.
  expect(fetched).toEqual([languageFilePath('uk'), languageFilePath('en')]);
});
