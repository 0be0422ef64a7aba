/*
 * Checks the drawn map in one browser session shared by all tests, both by the game's own values
 * and by the pixels of real screenshots. The order of the tests matters: the first two look at the
 * map before a country is chosen, the third starts the game, and the later ones need it started.
 * Places on the map are turned into screen points first, and the colours around these points are
 * then compared with those of the countries.
 */
import sharp from 'sharp';
import { afterAll, beforeAll, expect, inject, it } from 'vitest';
import { type Visit, visit } from './support/browser';
import { clearTheField } from './support/forces';
import { countryIds, lookAt, openWorld, screenPointOf, setGraphicsLevel, setSpeed, waitOnMap } from './support/game';

let session: Visit;

beforeAll(async () => {
  session = await visit(inject('siteUrl'));
  await openWorld(session.page);
  await clearTheField(session.page);
});

afterAll(() => session.close());

/** The colours that the player sees in a small square around a point of the screen. */
async function colorsAround({ x, y }: { x: number; y: number }, reach = 4): Promise<number[]> {
  // The point lies in the middle: a reach of 4 gives a square of 8 by 8.
  const clip = { x: x - reach, y: y - reach, width: 2 * reach, height: 2 * reach };
  const bytes = await sharp(await session.page.screenshot({ clip }))
    .removeAlpha()
    .raw()
    .toBuffer();
  // Without alpha a pixel is three bytes, read here as one number: the bytes 18, 18, 18 in
  // hexadecimal become 0x181818. Land and border colours have the same form, so they can be
  // compared directly.
  return Array.from({ length: bytes.length / 3 }, (_, pixel) => bytes.readUIntBE(3 * pixel, 3));
}

function landColorOf(countryId: number): Promise<number | undefined> {
  return session.page.evaluate(
    (id) => window.kestrovaTest.clientGame.gameProcessor.COUNTRIES.get(id)?.landColor,
    countryId,
  );
}

it('zooms about the pointer and is dragged with the middle button, across the seam too', async () => {
  const { page } = session;
  await lookAt(page, { x: 50, y: 1500 }, 0.6);
  const place = { x: 300, y: 1400 };
  const pointer = await screenPointOf(page, place);
  // A precision of -0.5 allows a difference below 10^0.5 / 2, about 1.6 pixels, which leaves room
  // for rounding.
  const at = (x: number, y: number) => ({ x: expect.closeTo(x, -0.5), y: expect.closeTo(y, -0.5) });
  await page.mouse.move(pointer.x, pointer.y);
  // One notch takes the zoom from 0.6 to 0.75. The place under the pointer has to stay where it is
  // on the screen.
  await page.mouse.wheel(0, -100);
  await page.waitForFunction(() => window.kestrovaTest.clientGame.camera.currentGameZoomScale === 0.75);
  expect(await screenPointOf(page, place)).toEqual(at(pointer.x, pointer.y));

  await page.mouse.down({ button: 'middle' });
  await page.mouse.move(pointer.x + 300, pointer.y + 40);
  await page.mouse.up({ button: 'middle' });
  expect(await screenPointOf(page, place)).toEqual(at(pointer.x + 300, pointer.y + 40));
  // Dragging to the right moves the view past the map's left edge, near which it began. The centre
  // must then come out at the far end, above 15000, and not below zero.
  const cameraX = await page.evaluate(() => window.kestrovaTest.clientGame.camera.getCameraCenter().x);
  expect(cameraX).toBeGreaterThan(15000);
});

it('paints countries in their colours, from afar and from near', async () => {
  for (const zoom of [0.5, 2]) {
    await lookAt(session.page, 'Paris', zoom);
    // One matching pixel is enough, so something drawn over part of the square does no harm.
    expect(await colorsAround(await screenPointOf(session.page, 'Paris'))).toContain(
      await landColorOf(countryIds.france),
    );
  }
});

it('starts the game with the country chosen in the picker, and the date runs', async () => {
  const { page } = session;
  await page.locator('.country_button', { hasText: 'France' }).click();
  await page.waitForFunction(() => window.kestrovaTest.store.state.gameTickCounter > 10);
  expect(await page.evaluate(() => window.kestrovaTest.store.state.ownCountryData.id)).toBe(countryIds.france);
});

it('stands still while the graphics context is lost, and then paints the land again and goes on', async () => {
  const { page } = session;
  const [tickOfLoss, tickOfReturn] = await page.evaluate(async () => {
    const { renderer, gameProcessor } = window.kestrovaTest.clientGame;
    // Asking the canvas again for the same kind of context returns the one in use, so the loss
    // hits the game's own drawing.
    const context = renderer.canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context');
    const heard = (event: string) => new Promise((resolve) => renderer.canvas.addEventListener(event, resolve));
    // Both listeners are in place before the context is dropped, so neither event can be missed.
    const [loss, restoration] = [heard('webglcontextlost'), heard('webglcontextrestored')];
    context?.loseContext();
    await loss;
    const before = gameProcessor.gameTickCounter;
    // Thirty frames give a game that was still running the time to move on. The tick is read
    // before and after them and has to be the same.
    for (let frame = 0; frame < 30; frame++) await new Promise(requestAnimationFrame);
    const after = gameProcessor.gameTickCounter;
    context?.restoreContext();
    await restoration;
    return [before, after];
  });
  expect(tickOfReturn).toBe(tickOfLoss);
  await page.waitForFunction((tick) => window.kestrovaTest.store.state.gameTickCounter > tick, tickOfReturn);
  await setSpeed(page, 0);
  await lookAt(page, 'Paris', 2);
  expect(await colorsAround(await screenPointOf(page, 'Paris'))).toContain(await landColorOf(countryIds.france));
});

it('draws the countries again only when they have changed, and then with the new border', async () => {
  const { page } = session;
  const borderColor = 0x181818;
  await setGraphicsLevel(page, 'medium');
  await lookAt(page, 'Paris', 2);
  // The handle points to the living object in the page, so jsonValue() below reads the count as it
  // is at that moment. The speed is still 0 from the test before, so nothing in the world should
  // call for a new drawing.
  const groundDrawings = await page.evaluateHandle(() => {
    const counter = { count: 0 };
    window.kestrovaTest.clientGame.ground.stage.onRender = () => counter.count++;
    return counter;
  });
  await waitOnMap(page);
  expect(await groundDrawings.jsonValue()).toEqual({ count: 0 });
  const paris = await screenPointOf(page, 'Paris');
  // A reach of 70 covers 140 by 140 pixels around Paris, wide enough to take in a new border
  // around the province.
  const borderPixels = async () => (await colorsAround(paris, 70)).filter((color) => color === borderColor).length;
  const before = await borderPixels();

  await page.evaluate(({ germany }) => {
    const world = window.kestrovaTest.clientGame.gameProcessor;
    const province = [...world.PROVINCES].find(({ name }) => name === 'Paris');
    const conqueror = world.COUNTRIES.get(germany);
    // If the province or the country is not found, nothing changes hands and the count of border
    // pixels below fails the test.
    if (province && conqueror) world.changeProvinceOwner(province, conqueror);
  }, countryIds);
  await waitOnMap(page, 0);
  // The margin of 200 pixels keeps a few stray dots of the same colour from passing for a border.
  expect(await borderPixels()).toBeGreaterThan(before + 200);
  // The session is shared, so this covers problems from the earlier tests as well.
  expect(session.problems).toEqual([]);
});
