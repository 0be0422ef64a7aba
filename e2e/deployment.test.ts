// A deployment that has set every address: updates, analytics and crash reports. And one that has set none.

import { execFileSync } from 'node:child_process';
import { createPrivateKey, generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, inject, it, onTestFinished } from 'vitest';
import { createTestFolder } from '@/app/storage/testing/folderShells';
import { gameVersion } from '@/simulation/version';
import { IN_MEMORY, OnlineServices } from '../services/OnlineServices';
import { openSite } from '../services/site/openSite';
import { TINY_WINDOW, visit } from './support/browser';
import { chooseCountry, countryIds, setSpeed, startGame } from './support/game';
import { pressButton, reload, waitForMenu } from './support/menus';
import { APP_KEY, Publisher } from './support/Publisher';
import { StandInPhone } from './support/StandInPhone';
import { BUILD_PATIENCE_MS, buildTestPage } from './support/testSite';
import { hostGame, joinFromLobby } from './support/together';

const folder = mkdtempSync(join(tmpdir(), 'kestrova-deployment-'));
/**
 * The build that the phones carry, the newer one offered to them, and the key that signs the
 * offer.
 */
const [installed, offered, keyFile] = [join(folder, 'installed'), join(folder, 'offered'), join(folder, 'private.key')];
const publisher = new Publisher();

/**
 * Runs the release script and returns what it prints, without npm's own lines. A failing script
 * throws with its error output in the message, which the check for missing sounds relies on.
 */
const release = (args: string[], settings = {}) =>
  execFileSync('npm', ['run', '--silent', 'release', '--', ...args], {
    encoding: 'utf8',
    env: { ...process.env, ...settings },
  });
const readOffered = (file: string) => readFileSync(join(offered, file), 'utf8');
const offeredId = (): string => JSON.parse(readOffered('manifest.json')).buildId;
const runningId = (page: Page) => page.locator('meta[name="release"]').getAttribute('content');

// The key pair comes first, because its public half goes into the settings of both builds. The
// offered build is signed last, when its files are final, as the manifest vouches for their
// contents.
beforeAll(async () => {
  const publicKey = release(['--new-key', keyFile]).trim().replace('VITE_UPDATE_PUBLIC_KEY=', '');
  const settings = await publisher.open(offered, publicKey);
  await buildTestPage(installed, { settings });
  await buildTestPage(offered, { settings });
  const sign = () => release(['--key', keyFile, '--page', offered, '--min-native', '1.9'], settings);
  const sounds = join(offered, 'assets/sounds');
  // With the sounds moved away, signing must refuse. They are put back before the signing that
  // counts.
  renameSync(sounds, `${folder}/sounds`);
  expect(sign).toThrow('without all of the sounds');
  renameSync(`${folder}/sounds`, sounds);
  sign();
}, 2 * BUILD_PATIENCE_MS);
beforeEach(() => publisher.reset());
afterAll(async () => {
  await publisher.close();
  rmSync(folder, { recursive: true });
});

async function openBrowser() {
  // The page starts blank, so that a test can attach a phone or listeners before the game loads.
  const { page, close } = await visit('about:blank', TINY_WINDOW);
  onTestFinished(close);
  return page;
}

/** A phone with the older build, whose shell is too old for the update until the test says otherwise. */
async function buyPhone() {
  // Each phone has its own storage folder, and the site serves whatever pages that phone currently
  // runs. Port 0 lets the system pick a free one, which is read back for the address.
  const phone = new StandInPhone(installed, createTestFolder());
  const online = new OnlineServices(IN_MEMORY);
  const site = await openSite({ host: '127.0.0.1', port: 0, online, pages: phone.pages });
  onTestFinished(site.close);
  return { phone, url: `http://127.0.0.1:${site.port}/` };
}

async function startApp(phone: StandInPhone, url: string): Promise<Page> {
  const page = await openBrowser();
  // The shell has to be in place before the page loads, because the game looks for an update as it
  // starts.
  await phone.attachTo(page);
  await page.goto(url);
  await waitForMenu(page);
  return page;
}

/**
 * Replaces manifest and signature together. With a foreign key the signature check fails; with the
 * real key an altered manifest passes it and meets the check that follows.
 */
function offerSigned(manifest: string, key: KeyObject): void {
  publisher.forgeries.set('manifest.json', manifest);
  // Ed25519 takes no separate digest, hence the null.
  publisher.forgeries.set('manifest.json.sig', sign(null, Buffer.from(manifest), key).toString('base64'));
}

/**
 * Gives text in either case, 'saved' or the error, so a failed save can be compared instead of
 * rejecting.
 */
const saveGame = (page: Page) =>
  page.evaluate(() => {
    const { saveManager, clientGame, store } = window.kestrovaTest;
    const state = clientGame.gameProcessor.serializeFullGameState();
    return saveManager.saveGame(state, clientGame.gameProcessor, store).then(() => 'saved', String);
  });

it('a phone keeps its build until a genuine newer one is offered, and then runs that', async () => {
  const { phone, url } = await buyPhone();
  const page = await startApp(phone, url);
  const oldId = await runningId(page);
  const logged: string[] = [];
  page.on(
    'console',
    (line) => line.text().startsWith('[updater] Starting without an update:') && logged.push(line.text()),
  );

  // The offer asks for at least 1.9. As version numbers 1.10 is newer, though as text it sorts
  // lower, so the shell is no longer the obstacle.
  phone.nativeVersion = '1.10';
  // A build that has failed on this phone before is not downloaded again, and passing it over
  // counts neither as an error nor as a report.
  phone.failedBuild = offeredId();
  await reload(page);
  expect(phone.calls).not.toContain('download');
  expect([logged, publisher.crashes]).toEqual([[], []]);
  phone.failedBuild = null;

  const manifest = readOffered('manifest.json');
  // Without its first byte the signature has 63 of the 64 bytes that Ed25519 needs.
  const cutSignature = Buffer.from(readOffered('manifest.json.sig'), 'base64').subarray(1).toString('base64');
  const ownKey = createPrivateKey(readFileSync(keyFile));
  const { forgeries } = publisher;
  // The cases go through the checks in turn: the signature, the form of the manifest, the digest
  // of a file that gained one space, and last a request that never gets an answer.
  const attacks: [forge: () => unknown, failure: RegExp][] = [
    [() => forgeries.set('manifest.json', manifest.replace('"1.9"', '"1.8"')), /signature verification/],
    [() => offerSigned(manifest, generateKeyPairSync('ed25519').privateKey), /signature verification/],
    [() => forgeries.set('manifest.json.sig', cutSignature), /signature verification/],
    [() => offerSigned(manifest.replace('"index.html"', '"a/../../index.html"'), ownKey), /is malformed/],
    [() => forgeries.set('index.html', `${readOffered('index.html')} `), /index.html has another digest/],
    [() => forgeries.set('manifest.json', new Promise(() => {})), /timed out/],
  ];
  for (const [forge, failure] of attacks) {
    // Clears the previous forgery and its report, so that each case has exactly one fault and one
    // report.
    publisher.reset();
    forge();
    await reload(page);
    await expect.poll(() => publisher.crashMessages).toEqual([expect.stringMatching(failure)]);
    // Reading with splice also empties the log for the next case.
    expect(logged.splice(0)).toEqual([expect.stringMatching(failure)]);
    // After each refusal the phone still runs its old build, and the report names that build.
    expect([await runningId(page), publisher.crashes[0]?.body.release]).toEqual([oldId, oldId]);
  }

  // Without forgeries the same offer is now accepted, which shows that the refusals came from the
  // changes alone.
  publisher.reset();
  await reload(page);
  expect(phone.progressTexts.at(-1)).toBe('Updating... 42%');
  expect(await runningId(page)).toBe(offeredId());
  expect(offeredId()).not.toBe(oldId);

  // Emptied in place, so that only calls of the next start count. That start confirms the new
  // build and has nothing left to download.
  phone.calls.length = 0;
  await reload(page);
  expect(phone.calls).toContain('notifyAppReady');
  expect(phone.calls).not.toContain('download');
  expect(publisher.crashes).toEqual([]);
});

it('a game on a phone delivers its events and its failed save, and answers the back button', async () => {
  const { phone, url } = await buyPhone();
  const page = await startApp(phone, url);
  await pressButton(page, 'Settings');
  await page.locator('.settings_container').waitFor();
  await phone.pressBack(page);
  await page.locator('.settings_container').waitFor({ state: 'detached' });
  // The first press only closed the settings. The app is minimized by the next one, when nothing
  // is open.
  expect(phone.calls).not.toContain('minimizeApp');
  await phone.pressBack(page);
  await expect.poll(() => phone.calls).toContain('minimizeApp');

  await startGame(page);
  // The first list is sent for each game, the second only once for a player. The names are sorted,
  // as they may arrive in any order.
  const everyTime = ['Game:CountrySelected', 'GameStart:NORMAL:France'];
  const once = ['GameOpen', 'NewPlayer', 'OncePerPlayer:GameStart:NORMAL:France'];
  await expect.poll(() => publisher.eventNames.toSorted()).toEqual([...everyTime, ...once].sort());
  const selection = publisher.events.find(({ body }) => body.eventName === 'Game:CountrySelected');
  expect(selection?.headers).toMatchObject({ 'app-key': APP_KEY, 'content-type': 'application/json' });
  expect(selection?.body).toMatchObject({
    timestamp: expect.stringMatching(/^\d{4}-.*Z$/),
    sessionId: expect.stringMatching(/^\d{18}$/),
    systemProps: { locale: 'en-US', isDebug: false, appVersion: gameVersion },
    props: { name: 'France' },
  });

  // The first press opens the game menu and the second closes it again.
  for (const state of ['visible', 'hidden'] as const) {
    await phone.pressBack(page);
    await page.getByText('Game Menu').waitFor({ state });
  }

  for (const failure of ['ENOSPC: no space left', 'The disk is broken']) {
    phone.diskFailure = failure;
    expect(await saveGame(page)).toContain(failure);
  }
  // Both failures reached whoever asked for the save, but only the broken disk is reported. A full
  // one is the player's to solve.
  await expect.poll(() => publisher.crashMessages).toEqual(['The disk is broken']);

  publisher.reset();
  // The same player returns, so the names in 'once' must not come a second time.
  await reload(page);
  await startGame(page);
  await page.evaluate(() => {
    const { gameProcessor: world, ownCountry } = window.kestrovaTest.clientGame;
    const [other] = [...world.COUNTRIES].filter((country) => country !== ownCountry);
    const land = [...world.PROVINCES].filter(({ isOwnable }) => isOwnable);
    if (!ownCountry || !other) throw new Error('The world is empty');
    // Leaving two provinces is enough to count as a loss. The list is copied first, because the
    // country's own set shrinks as provinces change hands.
    for (const province of [...ownCountry.provinceSet].slice(2)) world.changeProvinceOwner(province, other);
    // Half of all ownable land is above the 40 percent that the second milestone asks for.
    for (const province of land.slice(0, land.length / 2)) world.changeProvinceOwner(province, ownCountry);
  });
  const milestones = ['GameLost:NORMAL:France', 'Game:Occupied40Percent:NORMAL:France'];
  // Both milestones are new to this player, so each comes with its OncePerPlayer twin.
  const expected = [...everyTime, ...milestones, ...milestones.map((name) => `OncePerPlayer:${name}`)];
  await expect.poll(() => publisher.eventNames.toSorted()).toEqual(expected.sort());
});

it('a guest whose world differs at the join delivers one report, without his token', async () => {
  const { url } = await buyPhone();
  const [host, guest] = await Promise.all([openBrowser(), openBrowser()]);
  await Promise.all([host.goto(url), guest.goto(url)]);
  await hostGame(host, 'Differing');
  await chooseCountry(host, countryIds.france);

  await waitForMenu(guest);
  await guest.evaluate((id) => {
    const game = window.kestrovaTest.clientGame;
    const compare = game.onFullGameStateCompare;
    // Wraps the comparison at the join: one country gets 70,000 more money just before, so the
    // worlds differ. Comparing twice shows that a lasting difference is reported once.
    game.onFullGameStateCompare = (...args) => {
      const country = game.gameProcessor.COUNTRIES.get(id);
      if (country) country.money += 70_000;
      compare.apply(game, args);
      compare.apply(game, args);
    };
  }, countryIds.poland);
  await joinFromLobby(guest, 'Differing');
  await guest.evaluate(() => {
    // Three equal errors must also end as one report, with the guest's token replaced by
    // [withheld].
    for (let frame = 0; frame < 3; frame++)
      reportError(new Error(`Refused: ${window.kestrovaTest.store.state.gameToken}`));
  });
  await expect.poll(() => publisher.crashMessages.toSorted()).toEqual(['Desync detected', 'Refused: [withheld]']);
  // The report carries the host's game id, and its desyncSeed names the field that was changed.
  expect(publisher.crashes.find(({ body }) => body.message === 'Desync detected')?.body.tags).toEqual({
    gameId: await host.evaluate(() => window.kestrovaTest.clientGame.gameProcessor.gameId),
    desyncClass: expect.any(String),
    desyncSeed: expect.stringContaining('money'),
    desyncSource: 'join',
  });
  expect(publisher.events).toEqual([]);
});

// Loads, plays, fails and saves, so that whatever would send something gets its occasion, and then
// looks at where the requests went.
it.each(['browser', 'phone'])('with nothing set, a game in a %s asks no other address', async (device) => {
  const url = inject('siteUrl');
  const phone = new StandInPhone(installed, createTestFolder());
  const page = device === 'phone' ? await startApp(phone, url) : await openBrowser();
  const origins = new Set<string>();
  // Listens before the page is loaded, so its first requests count. Addresses with data: carry
  // their content themselves and reach no server.
  page.on('request', (request) => request.url().startsWith('data:') || origins.add(new URL(request.url()).origin));
  await page.goto(url);
  await startGame(page);
  await page.evaluate(() => reportError(new Error('Nobody is told')));
  await setSpeed(page, 5);
  expect(await saveGame(page)).toBe('saved');
  expect([...origins]).toEqual([new URL(url).origin]);
  // The phone is not even asked which build it runs, so the updater never set to work.
  expect(phone.calls).not.toContain('current');
});
