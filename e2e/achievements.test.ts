// What the desktop shell's bridge hears of a game: achievements, presence and lobbies.
import type { Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { TINY_WINDOW } from './support/browser';
import { chooseCountry, countryIds, setSpeed, startGame } from './support/game';
import { loadNewestSave, reload, saveThroughMenu } from './support/menus';
import { visitWithMods } from './support/mods';
import { hostGame } from './support/together';

/**
 * The literal types make the record below demand a list for each of these names.
 */
const HEARD = ['steamUnlockAchievement', 'steamRichPresence', 'startSteamLobby'] as const;

async function openWithRecordingBridge() {
  const heard: Record<(typeof HEARD)[number], unknown[][]> = {
    steamUnlockAchievement: [],
    steamRichPresence: [],
    startSteamLobby: [],
  };
  // Each call is stored as its whole argument list, so [['FORM_ROMAN_EMPIRE']] means one call with
  // one argument, and a second call would show as a second entry.
  const { page, close } = await visitWithMods(inject('siteUrl'), [], TINY_WINDOW, {
    ...Object.fromEntries(HEARD.map((name) => [name, (...args: unknown[]) => void heard[name].push(args)])),
    // The bridge answers no every time, so it never tells the game that an achievement is there
    // already.
    steamIsAchievementUnlocked: () => false,
  });
  onTestFinished(close);
  return { page, heard };
}

/** Gives the own country the land and the ideology, and has it send the order. */
async function proclaimRome(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { clientGame, globalEvents } = window.kestrovaTest;
    const { gameProcessor: world, ownCountry } = clientGame;
    const rome = world.formableCountries.find(({ nameKey }) => nameKey === 'roman_empire');
    // An error thrown inside the page rejects evaluate, so a world without Rome fails here and not
    // in a later wait.
    if (!rome || !ownCountry) throw new Error('Rome cannot be proclaimed here');
    for (const province of world.findProvinces(rome.coreProvinceIdList))
      world.changeProvinceOwner(province, ownCountry);
    globalEvents.$emit('form-nation', rome.id);
  });
  await setSpeed(page, 5);
  // The order is only sent above. The new nameKey of the own country tells that it was carried
  // out.
  await page.waitForFunction(() => window.kestrovaTest.clientGame.ownCountry?.nameKey === 'roman_empire');
}

it('the Roman Empire unlocks once in a loaded game, and friends see each new year', async () => {
  const { page, heard } = await openWithRecordingBridge();
  await startGame(page, countryIds.italy);
  await saveThroughMenu(page);
  await reload(page);
  await loadNewestSave(page);
  await chooseCountry(page, countryIds.italy);

  await proclaimRome(page);
  await expect.poll(() => heard.steamUnlockAchievement).toEqual([['FORM_ROMAN_EMPIRE']]);

  // A presence call has two arguments here, a token and an object. The year is compared as text,
  // and other fields of the object are ignored.
  const presenceIn = (year: string) => [
    expect.stringMatching(/^#Singleplayer[1-4]$/),
    expect.objectContaining({ year }),
  ];
  expect(heard.steamRichPresence.at(-1)).toEqual(presenceIn('1936'));
  await page.evaluate(() => {
    // Only the start date moves. The ticks already played stay, so the game's date lands at the
    // start of 1937 or shortly after.
    window.kestrovaTest.clientGame.gameProcessor.startDateMs = Date.UTC(1937, 0, 1);
  });
  await expect.poll(() => heard.steamRichPresence.at(-1)).toEqual(presenceIn('1937'));
  // A game played alone must not have asked for a lobby at any point.
  expect(heard.startSteamLobby).toEqual([]);
});

it('a hosted game opens one lobby, and unlocks nothing', async () => {
  const { page, heard } = await openWithRecordingBridge();
  await hostGame(page, 'Rome together');
  await expect.poll(() => heard.steamRichPresence).toContainEqual(['#InMultiplayerLobby']);
  await chooseCountry(page, countryIds.italy);
  await proclaimRome(page);
  await expect.poll(() => heard.steamRichPresence.at(-1)?.[0]).toMatch(/^#Multiplayer[1-3]$/);
  // The single inner list proves one call, although the game went on from the lobby into play.
  expect(heard.startSteamLobby).toEqual([[{ type: 'custom_host', relayChannelId: expect.any(String) }]]);
  // The country did become Rome in proclaimRome, so the list is not empty merely because the
  // nation failed to form.
  expect(heard.steamUnlockAchievement).toEqual([]);
});
