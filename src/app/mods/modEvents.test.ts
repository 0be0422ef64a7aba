/*
 * Dispatches twice to a handler that throws and one that removes itself, and checks who was
 * called.
 */
import { expect, it, vi } from 'vitest';
import { dispatchModEvent, off, on } from './modEvents';

it('calls a handler as often as it was listed when the dispatch began, whatever its neighbours do', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const frames: number[] = [];
  const leaver = (ms: number) => {
    frames.push(ms);
    off('onClientFrame', leaver);
  };
  on('onClientFrame', () => JSON.parse('{'));
  on('onClientFrame', leaver);
  on('onClientFrame', leaver);
  dispatchModEvent('onClientFrame', 16);
  dispatchModEvent('onClientFrame', 17);

  // Each of the two calls with 16 removes one entry of the leaver, so 17 finds none left.
  expect(frames).toEqual([16, 16]);
  expect(error).toHaveBeenCalledTimes(2);
  expect(() => on('onClientFrame', 5)).toThrow(TypeError);
});
