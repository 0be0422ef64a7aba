// The real desktop shell, without a window, on folders of its own.
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, readdirSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, inject, it, onTestFinished } from 'vitest';
import { createTestFolder } from '@/app/storage/testing/folderShells';
import { present } from '@/simulation/testing/testWorld';
import { openShell } from '../desktop/shell';
import { writeMod } from '../desktop/testing/writeMod';
import { FileShelf } from '../services/site/FileShelf';
import { prepareForTest, SMALL_WINDOW } from './support/browser';
import { build, grant } from './support/buildMenu';
import { chooseCountry, countryIds, setSpeed, startGame, waitForPlainMenu } from './support/game';
import { loadNewestSave, pressButton, reload, saveThroughMenu } from './support/menus';
import { SAMPLE_MOD } from './support/mods';
import { BUILD_PATIENCE_MS } from './support/testSite';
import { expectOneWorld, hostGame, joinFromLobby, reachTick, tickOf } from './support/together';

/**
 * Must be contained in the name that the sample's row shows, because rowOf finds a row by this
 * text.
 */
const SAMPLE_NAME = 'Oil and Armour';

/** One player's installation. It keeps its port from one start to the next. */
function install(friendsAddress?: URL) {
  // The two folders are only named here and not made. The test with the unwritable data folder
  // relies on that: it puts a file at the data path before the first start.
  const root = createTestFolder();
  const folders = { dataFolder: join(root, 'data'), modsFolder: join(root, 'mods') };
  // Port 0 lets the system pick a free one at the first start, and start() then keeps the number
  // it got. Browser storage belongs to an origin, port included, so a new port at the second start
  // would begin with empty storage.
  let port = 0;
  return {
    ...folders,
    copySampleIn: () => cpSync(SAMPLE_MOD, join(folders.modsFolder, 'sample'), { recursive: true }),
    async start() {
      const shell = await openShell({
        ...folders,
        port,
        friendsAddress,
        openPage: async () => new FileShelf(inject('pageFolder')),
        isHeadless: true,
      });
      // Registered before the steps below, so a failure in one of them still ends the shell. The
      // first test leaves through Exit, so quit also runs on a shell that has already ended.
      onTestFinished(shell.quit);
      port = Number(new URL(shell.origin).port);
      await shell.page.setViewportSize(SMALL_WINDOW.viewport);
      return { ...shell, problems: await prepareForTest(shell.page) };
    },
  };
}

/**
 * Looks at the name inside the row and not at the row's whole text, so a row that merely mentions
 * another mod, as in a warning about dependencies, is not taken for it.
 */
const rowOf = (page: Page, name: string) => page.locator('.mod_row', { has: page.locator('.name', { hasText: name }) });

/**
 * The list is refreshed first because tests put mods into the folder while the page is open. There
 * is one click and then a wait for the wanted label, so the mod has to stand in the other state
 * beforehand, or the wait runs out.
 */
async function switchMod(page: Page, name: string, to: 'Enabled' | 'Disabled'): Promise<void> {
  await page.locator('.refresh').click();
  await rowOf(page, name).locator('.switch').click();
  await rowOf(page, name).locator('.switch', { hasText: to }).waitFor();
}

async function play(page: Page): Promise<void> {
  await pressButton(page, 'Play');
  await waitForPlainMenu(page);
}

async function openDevTools(page: Page): Promise<void> {
  // Two sessions are needed: the one on the page tells its target id, and the one on the whole
  // browser takes the command that opens the tools for that id.
  const { targetInfo } = await (await page.context().newCDPSession(page)).send('Target.getTargetInfo');
  const browser = present(await page.context().browser()?.newBrowserCDPSession());
  await browser.send('Target.openDevTools', { targetId: targetInfo.targetId });
}

/**
 * Finds processes by the folder in their command line. The doubled w keeps ps from cutting long
 * lines, which could lose the folder. The ps call does not name the folder itself, so it is not
 * counted.
 */
const processesUsing = (folder: string) =>
  execFileSync('ps', ['-eww', '-o', 'args'], { encoding: 'utf8' })
    .split('\n')
    .filter((line) => line.includes(folder));

it('plays a mod that was copied in, and finds mod, setting and save again at the next start', async () => {
  const player = install();
  const first = await player.start();
  await first.page.getByText('No mods installed').waitFor();
  player.copySampleIn();
  // The script throws as soon as it runs, while its dependency is never installed. The mod can
  // still be switched to Enabled; its row then has to carry the warning.
  writeMod(player.modsFolder, 'needy', { dependencies: ['absent'] }, 'throw new Error("Must not run")');
  for (const name of [SAMPLE_NAME, 'Mod needy']) await switchMod(first.page, name, 'Enabled');
  await rowOf(first.page, 'Mod needy').getByText('Will not run without: absent').waitFor();
  await play(first.page);

  await openDevTools(first.page);
  await first.page.waitForFunction(() => Reflect.get(window, 'Kestrova').gameConfig.aiDebug);
  await startGame(first.page);
  await grant(first.page, { money: 100_000, construction: 2000, supplies: 5000 });
  await build(first.page, 'units', 'armouredCar', 'Paris');
  await saveThroughMenu(first.page);
  await reload(first.page);
  expect(first.problems).toEqual([]);
  // Shows that the search does find the running shell. Without this, the empty list expected after
  // the exit would prove nothing.
  expect(processesUsing(player.dataFolder)).not.toEqual([]);
  // The click can end the page before its own answer comes back, and dispatchEvent then rejects.
  // That rejection is expected, so the catch turns it into waiting for the shell's end.
  await first.page
    .getByRole('button', { name: 'Exit' })
    .dispatchEvent('click')
    .catch(() => first.ended);
  await first.ended;
  await expect.poll(() => processesUsing(player.dataFolder)).toEqual([]);
  expect(readdirSync(join(player.dataFolder, 'saves'))).toHaveLength(1);

  // Same folders and same port as before. No mod is switched here before Play, so the modded mark
  // depends on the choice kept from the first start.
  const { page, origin, problems } = await player.start();
  await pressButton(page, 'Play');
  await page.locator('.modded').waitFor();
  expect(await page.evaluate(() => window.kestrovaTest.store.state.graphicsLevel)).toBe('very_low');
  await loadNewestSave(page);
  await chooseCountry(page, countryIds.france);
  // The armoured car ordered in Paris before saving has to be back in the queue. Being in the
  // document is enough, since the row may lie in a panel that is not shown.
  await page.locator('.queue_row[data-item=armouredCar]').waitFor({ state: 'attached' });

  await page.goto(`${origin}/launcher.html`);
  // The save was made with the sample enabled. Loading it without the sample has to bring up the
  // notice about changed mods.
  await switchMod(page, SAMPLE_NAME, 'Disabled');
  await play(page);
  await pressButton(page, 'Load Game');
  await page.locator('.save_row').first().click();
  await page.getByText('Mods Changed').waitFor();
  expect(problems).toEqual([]);
});

it('two shells with the same mods meet at a friend, and part when a version differs', async () => {
  const orderMod = 'Kestrova.registerActionType({ schema: {}, processAction() {} });';
  // Both shells are given the test site as the friend's address, so the game that one hosts there
  // can appear in the other's lobby.
  const [anna, boris] = [install(new URL(inject('siteUrl'))), install(new URL(inject('siteUrl')))];
  const [host, guest] = await Promise.all([anna.start(), boris.start()]);
  const steps = (player: typeof anna, page: Page) => [
    async () => {
      player.copySampleIn();
      await switchMod(page, SAMPLE_NAME, 'Enabled');
    },
    async () => {
      writeMod(player.modsFolder, 'wave', {}, orderMod);
      await switchMod(page, 'Mod wave', 'Enabled');
    },
  ];
  // Anna gets the sample and then wave, Boris wave and then the sample. They must still count as
  // having the same mods, so the order of installing may not matter. The steps run one after
  // another.
  for (const step of [...steps(anna, host.page), ...steps(boris, guest.page).reverse()]) await step();
  await Promise.all([play(host.page), play(guest.page)]);

  await hostGame(host.page, 'Two shells');
  await joinFromLobby(guest.page, 'Two shells');
  await Promise.all([chooseCountry(host.page, countryIds.france), chooseCountry(guest.page, countryIds.germany)]);
  await setSpeed(host.page, 5);
  // The target is counted from the host's present tick: with the host at 40, the guest has to
  // reach 140 before the two worlds are compared.
  await reachTick(guest.page, (await tickOf(host.page)) + 100);
  await expectOneWorld(host.page, guest.page);
  expect([...host.problems, ...guest.problems]).toEqual([]);

  // The script stays the same and just the version changes, so the version alone has to part the
  // two. Anna still runs the earlier one, which is the "Mod wave 1" that Boris is shown.
  writeMod(boris.modsFolder, 'wave', { version: '2' }, orderMod);
  await reload(guest.page);
  await pressButton(guest.page, 'Multiplayer');
  await guest.page.locator('.lobby_card', { hasText: 'Two shells' }).getByText('Different mods').click();
  await guest.page.getByText('Mod wave 1').waitFor();
});

it('plays a single-player game when nothing can be written to its data folder', async () => {
  const player = install();
  // No folder can be made where a file lies.
  writeFileSync(player.dataFolder, '');
  const { page } = await player.start();
  await play(page);
  await startGame(page);
  await setSpeed(page, 5);
  await reachTick(page, 10);
});

it('asks before its window closes', async () => {
  const { page } = await install().start();
  await play(page);
  // With runBeforeUnload the page asks its own handler instead of closing at once, and close()
  // does not wait for the outcome. The wait for the dialog starts first so that the question
  // cannot slip by.
  const [question] = await Promise.all([page.waitForEvent('dialog'), page.close({ runBeforeUnload: true })]);
  expect(question.type()).toBe('beforeunload');
  await question.dismiss();
  expect(page.isClosed()).toBe(false);
});

it('gives a foreign page nothing, and answers under no other name', async () => {
  const player = install();
  player.copySampleIn();
  const { page, origin } = await player.start();
  const script = `${origin}/mods/sample/main.js`;
  // Sends the Host and Origin headers exactly as given. resume() throws the body away, which frees
  // the connection, and hands back the answer for its status.
  const statusOf = (headers: Record<string, string>) =>
    new Promise((resolve) => get(script, { headers }, (answer) => resolve(answer.resume().statusCode)));
  const strangers: Record<string, string>[] = [{ host: 'evil.example' }, { origin: 'http://evil.example' }];
  // The request without extra headers has to succeed. This shows that the script is there, so the
  // two refusals come from the foreign host and the foreign origin.
  expect(await Promise.all([{}, ...strangers].map(statusOf))).toEqual([200, 403, 403]);
  expect((await fetch(`${inject('siteUrl')}${SAMPLE_MOD}/main.js`)).status).toBe(404);

  // Runs inside the page, so it can use nothing from this test's scope. If callShell is absent,
  // the whole chain gives undefined, and a refused call gives undefined too; a call that goes
  // through gives "answered".
  const tryBridge = async () => {
    const call = Reflect.get(window, 'callShell');
    return [
      typeof window.desktopBridge,
      await call?.('', 'listSaves', []).then(
        () => 'answered',
        () => undefined,
      ),
    ];
  };
  const foreignUrl = `${inject('siteUrl')}notfound.html`;
  const [opened] = await Promise.all([page.waitForEvent('popup'), page.evaluate((url) => void open(url), foreignUrl)]);
  const [frame] = await Promise.all([
    page.waitForEvent('framenavigated', (navigated) => navigated.url() === foreignUrl),
    page.evaluate((src) => document.body.append(Object.assign(document.createElement('iframe'), { src })), foreignUrl),
  ]);
  // A popup and a frame are windows of their own within the same browser, so each is tried
  // separately. Below, the shell's own window goes to the foreign page as well.
  for (const stranger of [opened, frame]) expect(await stranger.evaluate(tryBridge)).toEqual(['undefined', undefined]);

  await page.goto(foreignUrl);
  expect(await page.evaluate(tryBridge)).toEqual(['undefined', undefined]);
  // addScriptTag rejects when the script fails to load. The same address answered 200 above, so it
  // is the foreign page that makes the difference.
  await expect(page.addScriptTag({ url: script })).rejects.toThrow();
});

it('starts from its command, stops at a taken port or data folder, and leaves nothing behind', {
  timeout: 600_000,
}, async () => {
  // Takes just the two folders and never calls start(): here the shell runs as a process of its
  // own, through its command line.
  const { dataFolder, modsFolder } = install();
  function run(port: string, data = dataFolder) {
    const args = ['--import', 'tsx', 'desktop/main.ts', '--headless', '--data', data, '--mods', modsFolder];
    const child = spawn(process.execPath, [...args, '--port', port], {
      env: { ...process.env, NODE_ENV: 'production' },
    });
    onTestFinished(() => void child.kill());
    const said = { output: '', errors: '' };
    child.stdout.on('data', (text) => {
      said.output += text;
    });
    child.stderr.on('data', (text) => {
      said.errors += text;
    });
    // "close" comes after both output streams have ended, so what was said is complete once this
    // resolves. Its first value is the exit code. Listening from the start means an early exit is
    // not missed.
    return { child, said, exit: once(child, 'close') };
  }

  const shell = run('0');
  await expect.poll(() => shell.said.output, { timeout: BUILD_PATIENCE_MS }).toContain('Kestrova is open');
  // Takes the digits between a colon and a full stop, so ":4321." gives "4321".
  const port = /:(\d+)\./.exec(shell.said.output)?.[1] ?? '';
  // Each second start clashes in one point alone: the first has the taken port but a fresh data
  // folder, the other has the same data folder but any free port.
  for (const [second, complaint] of [
    [run(port, install().dataFolder), /^Port \d+ is taken/],
    [run('0'), /^Another window of Kestrova is open/],
  ] as const) {
    expect([(await second.exit)[0], second.said.errors]).toEqual([1, expect.stringMatching(complaint)]);
  }
  shell.child.kill();
  // A process that a signal simply ends has no exit code, so 0 means that the shell caught the
  // signal and shut down by itself, without a word on its error stream.
  expect([(await shell.exit)[0], shell.said.errors]).toEqual([0, '']);
  await expect.poll(() => processesUsing(dataFolder)).toEqual([]);
});
