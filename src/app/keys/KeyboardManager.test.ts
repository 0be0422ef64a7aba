// @vitest-environment happy-dom
import { expect, it, onTestFinished } from 'vitest';
import { EventBus } from '../bus/bus';
import { Store } from '../store/store';
import { KeyboardManager } from './KeyboardManager';

function setUp() {
  const store = new Store();
  const bus = new EventBus();
  const manager = new KeyboardManager(store, bus);
  // The listener sits on the window that both tests share, so a manager left alive would also
  // answer the next test's keys.
  onTestFinished(() => manager.destroy());
  return { store, bus, manager };
}

/** Whether the page kept the key from the browser. */
const press = (init: KeyboardEventInit) =>
  !window.dispatchEvent(new KeyboardEvent('keydown', { cancelable: true, ...init }));

it('Escape closes the overlays from the top, and then toggles the pause menu of a game, once however long it is held', () => {
  const { store, bus, manager } = setUp();
  const closed: string[] = [];
  bus.$on('toggle-esc-menu', () => closed.push('pause menu'));
  // Pushing "a" again drops its first entry, so the stack reads b, c, a, and b, a once "c" is
  // popped. Two presses close a and then b; the third finds no overlay and no visible game, so the
  // browser keeps the key.
  for (const id of ['a', 'b', 'c', 'a']) manager.pushEscapeHandler(id, () => closed.push(id));
  manager.popEscapeHandler('c');

  expect([1, 2, 3].map(() => press({ key: 'Escape' }))).toEqual([true, true, false]);
  store.commit('isGameVisible', true);
  // The second event is the auto-repeat of a held key, which must not toggle the menu again.
  for (const repeat of [false, true]) press({ key: 'Escape', repeat });
  expect(closed).toEqual(['a', 'b', 'pause menu']);
});

it('select-all works only inside a text field', () => {
  setUp();
  expect(press({ key: 'a', ctrlKey: true })).toBe(true);
  document.body.appendChild(document.createElement('input')).focus();
  expect(press({ key: 'A', metaKey: true })).toBe(false);
});
