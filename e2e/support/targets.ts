// Finds on the screen what a player would aim at. It only reads the page.
import type { Locator, Page } from 'playwright-core';

export interface Point {
  x: number;
  y: number;
}

/** A province by its name, the own stack of a unit type, or the marker of a battle that can be opened. */
export type MapTarget = string | { stack: string } | { battle: true };

/** A point is one of the screen. */
export type Target = Locator | MapTarget | Point;

export const isOnMap = (target: Target): target is MapTarget =>
  typeof target === 'string' || 'stack' in target || 'battle' in target;

/** Waits until the element rests and nothing lies over it. */
export async function middleOf(locator: Locator): Promise<Point> {
  await locator.scrollIntoViewIfNeeded();
  const found = await locator.page().waitForFunction(
    (element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      const middle = { x: x + width / 2, y: y + height / 2 };
      // The select button lets the finger through to the map, which knows where it lies.
      const letsThrough = getComputedStyle(element).pointerEvents === 'none';
      return (letsThrough || element.contains(document.elementFromPoint(middle.x, middle.y))) && middle;
    },
    await locator.elementHandle(),
  );
  return (await found.jsonValue()) || { x: 0, y: 0 };
}

/** `isFree` says that a press there reaches the target, and no panel, label or edge of the screen. */
export function findOnMap(page: Page, target: MapTarget): Promise<Point & { isFree: boolean }> {
  return page.evaluate((wanted) => {
    const { camera, inputManager, unitController, battleSpritesController, gameProcessor } =
      window.kestrovaTest.clientGame;
    const steps = [0, 8, -8, 16, -16, 24, -24, 36, -36];
    const offsets = steps.flatMap((dx) => steps.map((dy) => ({ dx, dy })));
    offsets.sort((a, b) => Math.hypot(a.dx, a.dy) - Math.hypot(b.dx, b.dy));

    const province = [...gameProcessor.PROVINCES].find(({ name }) => name === wanted);
    const [thing] =
      typeof wanted === 'string'
        ? []
        : 'stack' in wanted
          ? [...unitController.allLabels]
              .filter((label) => label.isOwn && label.gameUnit.type === wanted.stack)
              .sort((a, b) => b.unitList.length - a.unitList.length)
          : [...battleSpritesController.markers.values()].filter((marker) => marker.isKnownToPlayer());
    const place = thing && ('screenX' in thing ? { x: thing.screenX, y: thing.screenY } : { x: thing.x, y: thing.y });
    const middle = province ? camera.worldToScreenPosition(province.centerPos) : place;
    if (!middle) throw new Error(`Nothing on the map is ${JSON.stringify(wanted)}`);

    const free = offsets
      .map(({ dx, dy }) => ({ x: middle.x + dx, y: middle.y + dy }))
      .find(
        (point) =>
          inputManager.findTargetAt(point) === thing &&
          (!province || camera.getProvinceFromMousePosition(point) === province) &&
          // A browser gives a finger that only grazes a button to the button.
          offsets
            .slice(0, 25)
            .every(({ dx, dy }) => document.elementFromPoint(point.x + dx, point.y + dy) instanceof HTMLCanvasElement),
      );
    return { ...(free ?? middle), isFree: free !== undefined };
  }, target);
}
