/*
 * Checks the sound manager against a fake player that makes no noise. Its set holds the instances
 * still sounding, and the tests read from it what was started, cut off or faded.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type SoundInstance, SoundManager } from './SoundManager';

function setUp() {
  const playing = new Set<SoundInstance>();
  const sound = new SoundManager();
  sound.attach({
    play(_name, volume, speed) {
      const instance: SoundInstance = { volume, speed, paused: false, stop: () => playing.delete(instance) };
      playing.add(instance);
      return instance;
    },
    playMusic: () => undefined,
    // A set keeps insertion order, so the oldest comes first, which is the one the manager stops.
    instancesOf: () => [...playing],
    stopAllEffects: () => playing.clear(),
    setMuted() {},
  });
  return { sound, playing };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('plays an effect once a frame, but does not wait for a frame that never comes', () => {
  const { sound, playing } = setUp();
  sound.onTick();
  for (let click = 0; click < 10; click++) sound.playEffect('clickButton');
  expect(playing.size).toBe(1);
  // Beyond the 300 ms window, so the next call closes it and the repeated name passes.
  vi.advanceTimersByTime(350);
  expect(sound.playEffect('clickButton')).toBeDefined();
});

it('makes room for a tenth instance, and is silent without the focus', () => {
  const { sound, playing } = setUp();
  const instances = Array.from({ length: 10 }, () => sound.playEffect('buildUnit'));
  // Without `onTick` no window is open and repeats pass; the tenth call finds nine, more than 8,
  // and stops the oldest.
  expect([...playing]).toEqual(instances.slice(1));
  sound.setFocused(false);
  sound.playEffect('buildUnit');
  expect(playing.size).toBe(0);
});

it('fades an effect with its distance from the view', () => {
  const { sound } = setUp();
  sound.setListenerView(100, 100);
  expect(sound.playEffectCustomSpeed('nukeExplosion', 100, 100)?.volume).toBe(0.3);
  // 800 pixels away: 400 / 800 halves 0.3.
  expect(sound.playEffectCustomSpeed('nukeExplosion', 100, 900)?.volume).toBe(0.15);
});

it('fades the noise of a battle in as the camera closes on it, and out again', () => {
  const { sound, playing } = setUp();
  const volumesAfter = (frames: number, zoom: number, x: number) => {
    sound.setListenerView(0, 0, zoom, 1000, 800);
    for (let frame = 0; frame < frames; frame++) sound.updateBattleSounds([{ x, y: 400 }]);
    return [...playing].map(({ volume }) => Number(volume.toFixed(3)));
  };
  expect(volumesAfter(10, 0.1, 500)).toEqual([]);
  // Ten frames at 0.002 each.
  expect(volumesAfter(10, 4, 500)).toEqual([0.02]);
  expect(volumesAfter(200, 4, 500)).toEqual([0.3]);
  // A marker on the screen's edge gives a target of 0, so 0.3 is gone after about 150 frames and
  // the loop stops.
  expect(volumesAfter(200, 4, 1000)).toEqual([]);
});
