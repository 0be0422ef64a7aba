// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { EventBus } from '../bus/bus';
import { getTooltipPosition } from '../components/tooltipPlacement';
import { installLongPress } from './longPress';
import { installTouchHover } from './touchTooltips';

const bus = new EventBus();
let heard: string[] = [];

function touch(element: Element, type: string, clientX = 0): void {
  element.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch', isPrimary: true, clientX }));
}

function fingerDownOn(tag: string): Element {
  const element = document.body.appendChild(document.createElement(tag));
  for (const type of ['mouseenter', 'mouseleave', 'contextmenu'])
    element.addEventListener(type, () => heard.push(type));
  touch(element, 'pointerdown');
  // Coming down already makes the tooltip code hide whatever is open, which records a 'hide'.
  // Clearing the list here leaves only what follows the touch.
  heard = [];
  return element;
}

// Installed once for all tests, since nothing takes the window listeners off again. Hover goes
// first so that its hold timer is set first: timers due at the same moment run in the order they
// were set, which puts 'mouseenter' before 'contextmenu'.
beforeAll(() => {
  installTouchHover(bus);
  installLongPress();
  bus.$on('hide-tooltip', () => heard.push('hide'));
});
beforeEach(() => void vi.useFakeTimers());

// The number is how far the finger moves: 14 px still counts as resting, 15 px as straying.
it.each([
  ['a resting finger hovers and right-clicks', 'div', 14, ['mouseenter', 'contextmenu', 'mouseleave', 'hide']],
  ['a straying finger does neither', 'div', 15, []],
  ['the map has gestures of its own', 'canvas', 0, []],
])('%s', (_, tag, strayPx, expected) => {
  const element = fingerDownOn(tag);
  touch(element, 'pointermove', strayPx);
  vi.advanceTimersByTime(250);
  touch(element, 'pointerup');
  expect(heard).toEqual(expected);
});

it('a tooltip opened by a tap goes after three seconds', () => {
  touch(fingerDownOn('div'), 'pointerup');
  vi.advanceTimersByTime(2999);
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(heard).toEqual(['hide']);
});

it('tooltips stay clear of the pointer and inside the window, also after a tap', () => {
  Object.assign(window, { innerWidth: 1000, innerHeight: 800 });
  // To the right, 990 + 15 + 100 would pass the edge at 1000, so x is 990 - 15 - 100 = 875. In the
  // next case 400 - 15 - 600 is negative, and y stops at 0.
  expect(getTooltipPosition(990, 500, 100, 50, false)).toEqual({ x: 875, y: 515 });
  expect(getTooltipPosition(500, 400, 100, 600, false)).toEqual({ x: 515, y: 0 });
  touch(fingerDownOn('div'), 'pointerup');
  // After a touch the gap is 40 instead of 15: x is 100 + 40 here, and y is 600 - 100 - 40 = 460
  // below.
  expect(getTooltipPosition(100, 20, 200, 100)).toEqual({ x: 140, y: 0 });
  expect(getTooltipPosition(800, 600, 200, 100)).toEqual({ x: 600, y: 460 });
});
