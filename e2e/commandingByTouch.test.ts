/*
 * Plays the map with simulated fingers on a small touch window, in one long test. Each gesture is
 * a row of steps, and each step lists where the fingers are, so several fingers can move together.
 * It first checks the camera, then selection by box and by tap, and last an order drawn with one
 * finger. The camera is set back between these parts, as the later ones need known places on the
 * screen.
 */
import { expect, inject, it, onTestFinished } from 'vitest';
import { SMALL_WINDOW, visit } from './support/browser';
import { deploy, destinationsOf, labelPointOf, selectedUnitIds, startOnEmptyField } from './support/forces';
import { countryIds, lookAt, screenPointOf } from './support/game';
import { middleOf } from './support/targets';
import { fingersOn } from './support/touch';

it('pans, pinches, selects and orders by touch', async () => {
  const phone = { ...SMALL_WINDOW, hasTouch: true, isMobile: true };
  const { page, problems, close } = await visit(inject('siteUrl'), phone);
  onTestFinished(close);
  await startOnEmptyField(page);
  await lookAt(page, 'Troyes', 3);

  const { touch, gesture } = await fingersOn(page);
  const zoom = () => page.evaluate(() => window.kestrovaTest.clientGame.camera.currentGameZoomScale);

  // A thumb that rests on a panel makes no pinch of it.
  const thumb = await middleOf(page.locator('.date'));
  // The pan runs twice, first with one finger and then with a thumb already resting on the date
  // panel. Both must move the map alike.
  for (const others of [[], [thumb]]) {
    const before = await screenPointOf(page, 'Troyes');
    if (others.length > 0) await touch('touchStart', ...others);
    // As y is half of x, moving from 450 to 510 goes 60 pixels right and 30 down, which is the
    // shift expected of Troyes.
    const fingers = (x: number) => [...others, { x, y: x / 2 }];
    await gesture(fingers(450), fingers(480), fingers(510));
    expect(await screenPointOf(page, 'Troyes')).toEqual({
      x: expect.closeTo(before.x + 60),
      y: expect.closeTo(before.y + 30),
    });
  }
  // The fingers start 80 pixels apart and end 160 apart. Twice the distance doubles the zoom, from
  // 3 to 6.
  const fingersApart = (reach: number) => [-reach, reach].map((dx) => ({ x: 480 + dx, y: 270 }));
  await gesture(fingersApart(40), fingersApart(60), fingersApart(80));
  await expect.poll(zoom).toBeCloseTo(6);

  await lookAt(page, 'Troyes', 3);
  const army = await deploy(page, countryIds.france, 'Troyes', { infantry: 2 });
  const reserve = await deploy(page, countryIds.france, 'Paris', { tank: 1 });
  const { x, y } = await labelPointOf(page, reserve[0]);
  const button = await page.locator('.touch_select_button').boundingBox();
  if (button) await gesture([{ x: button.x + button.width / 2, y: button.y + button.height / 2 }]);
  await page.locator('.touch_select_button.is_active').waitFor();
  // With the select button active, one finger draws a box around the label where it would
  // otherwise pan.
  await gesture([{ x: x - 20, y: y - 40 }], [{ x: x + 10, y: y + 20 }]);
  expect(await selectedUnitIds(page)).toEqual(reserve);
  await gesture([await labelPointOf(page, army[0])]);
  expect(await selectedUnitIds(page)).toEqual(army);

  await touch('touchStart', await screenPointOf(page, 'Sedan'));
  // The finger has to rest until the game takes it for a move order. Only then does moving on to
  // Chaumont extend the front.
  await page.waitForFunction(
    () => window.kestrovaTest.clientGame.inputManager.touchControls.gesture?.state === 'moveOrder',
  );
  await touch('touchMove', await screenPointOf(page, 'Chaumont'));
  await touch('touchEnd');
  // Two units over two provinces: one goes to each.
  await expect.poll(async () => (await destinationsOf(page, army)).sort()).toEqual(['Chaumont', 'Sedan']);
  expect(problems).toEqual([]);
});
