// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { createLoadedClient, type TestClient } from '../../testing/testClient';

/**
 * A plain event that carries just the fields the wheel handler reads. The default pointer is the
 * same point that the zoom test watches.
 */
function turnWheel({ game }: TestClient, deltaY: number, clientX = 300, clientY = 200): void {
  game.renderer.canvas.dispatchEvent(Object.assign(new Event('wheel'), { deltaY, clientX, clientY }));
}

/**
 * One x for each finger, all at height 300. The pinch is measured from `targetTouches` alone, so
 * no other list is filled in.
 */
function touch({ game }: TestClient, type: string, ...xs: number[]): void {
  const targetTouches = xs.map((clientX) => ({ clientX, clientY: 300 }));
  game.renderer.canvas.dispatchEvent(Object.assign(new Event(type), { targetTouches }));
}

const near = ({ x, y }: { x: number; y: number }) => ({ x: expect.closeTo(x, 4), y: expect.closeTo(y, 4) });

// The expected zooms follow from the start at 0.6: one notch in gives 0.6 × 1.25 = 0.75, one out
// 0.6 × 0.825 = 0.495, and a delta of 0 changes nothing. Thirty notches run into the limits of 25
// and 0.15.
describe('zoom', () => {
  it.each([
    { notches: [-1], zoom: 0.75 },
    { notches: [1], zoom: 0.495 },
    { notches: [0], zoom: 0.6 },
    { notches: Array(30).fill(-1), zoom: 25 },
    { notches: Array(30).fill(1), zoom: 0.15 },
  ])('reaches $zoom and keeps the point under the pointer all the way', ({ notches, zoom }) => {
    const client = createLoadedClient();
    const { camera } = client.game;
    camera.setPosition(8000, 2000);
    const pointer = { x: 300, y: 200 };
    const place = camera.screenToWorldPosition(pointer);
    for (const notch of notches) {
      turnWheel(client, notch);
      // Shorter than the 200 ms of the zoom animation, so the anchor is checked in mid-flight and
      // the next notch interrupts a running animation.
      client.run(40);
      expect(camera.screenToWorldPosition(pointer)).toEqual(near(place));
    }
    // Long enough for the last animation to complete, which also clears the tween.
    client.run(300);
    expect(camera.currentGameZoomScale).toBeCloseTo(zoom, 10);
    expect(camera.zoomTween).toBeNull();
  });

  it('follows a pinch at once, about the point between the fingers', () => {
    const client = createLoadedClient();
    const { camera } = client.game;
    const place = camera.screenToWorldPosition({ x: 500, y: 300 });
    // The fingers are 100 apart around x = 500, then 200 apart around x = 600. The zoom doubles
    // from 0.6 to 1.2, and the world point that was at 500 must now be at 600.
    touch(client, 'touchstart', 450, 550);
    touch(client, 'touchmove', 500, 700);
    expect(camera.currentGameZoomScale).toBeCloseTo(1.2);
    expect(camera.screenToWorldPosition({ x: 600, y: 300 })).toEqual(near(place));
    touch(client, 'touchend', 500);
    expect([camera.touchPinching, camera.isDragging]).toEqual([false, false]);
  });
});

it('picks the same province on every copy of the world, and none beside the map', () => {
  const { game, at } = createLoadedClient();
  const { centerPos, gameProvince } = at(2, 1);
  // An x of -100 is folded back to the map width less 100, so the view sits close to the seam.
  game.camera.setPosition(-100, 1200);
  const pick = (x: number, y: number) =>
    game.camera.getProvinceFromMousePosition(game.camera.worldToScreenPosition({ x, y }));
  expect(game.camera.getCameraCenter().x).toBe(game.mapWidth - 100);
  expect(pick(centerPos.x + game.mapWidth, centerPos.y)).toBe(gameProvince);
  expect(pick(centerPos.x, centerPos.y)).toBe(gameProvince);
  // Only x wraps around; a point above the map belongs to no province.
  expect(pick(centerPos.x, -500)).toBeNull();
});

it('pans with the keys no faster diagonally than straight, and stops when the window loses the focus', () => {
  const { game, run } = createLoadedClient();
  for (const code of ['ArrowUp', 'ArrowLeft']) window.dispatchEvent(new KeyboardEvent('keydown', { code }));
  run(400);
  // Dividing by the zoom turns the speed into world units, and dividing by √2 shares it between
  // the axes, so that the diagonal is as long as a straight pan. Up and left are both negative.
  const speed = -1.25 / 0.6 / Math.SQRT2;
  expect(game.arrowKeyCamera.velocity).toEqual(near({ x: speed, y: speed }));
  expect(game.camera.getCameraCenter().y).toBeLessThan(1200);
  game.onFocusChanged(false);
  run(200);
  expect(game.arrowKeyCamera.velocity).toEqual({ x: 0, y: 0 });
});

it('flies between two views with the interface hidden, until it arrives or the player pans', () => {
  const { game, run } = createLoadedClient();
  const { camera } = game;
  const ui = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'game_ui_container' }));
  camera.cinematicPos1 = { x: 1000, y: 1000, zoom: 1 };
  camera.cinematicPos2 = { x: 3000, y: 2000, zoom: 2 };
  // With a flight of one second, the first check falls in the middle and the second after the
  // arrival.
  camera.updateCinematicSpeed(1);
  camera.startCinematicMove();
  run(500);
  expect(ui.style.visibility).toBe('hidden');
  run(1000);
  expect([camera.getCameraCenter(), camera.currentGameZoomScale]).toEqual([near({ x: 3000, y: 2000 }), 2]);
  expect(ui.style.visibility).toBe('');

  // A new start puts the view back at the first position at once, so a pan by 10 ends at 1010. The
  // long run afterwards shows that the flight does not take over again.
  camera.startCinematicMove();
  camera.panBy(10, 0);
  run(1500);
  expect(camera.getCameraCenter()).toEqual(near({ x: 1010, y: 1000 }));
  expect(ui.style.visibility).toBe('');
});
