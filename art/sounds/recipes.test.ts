/*
 * Renders every sound once when the module loads and checks the samples themselves for peak,
 * length, loudness and clean ends. The battle loops get a further check at the point where they
 * repeat.
 */
import { expect, it } from 'vitest';
import { battleLoopNames } from '@/app/assets/soundNames';
import { soundMakers } from './recipes';
import { loudnessOf, peakOf, SAMPLE_RATE, type Sound, samplesIn, tone } from './synth';

const SECONDS_ALLOWED: [names: RegExp, least: number, most: number][] = [
  [/click/i, 0.04, 0.12],
  [/Order|Select|^build/, 0.1, 1],
  [/^onWarDeclared/, 2.8, 3.2],
  [/^nukeExplosion/, 7.5, 8.5],
  [/^battleLoop/, 10, 20],
];

const sounds = new Map<string, Sound>(soundMakers.map(([name, make]) => [name, make()]));
const stepAtSeam = (sound: Sound) => Math.abs(sound[0]! - sound.at(-1)!);

it.each([...sounds])('%s is audible, unclipped, of a fitting length and without a click at its ends', (name, sound) => {
  // The first pattern that fits decides; a name that fits none, such as scienceButton, must last
  // 0.1 to 3 seconds.
  const [, least, most] = SECONDS_ALLOWED.find(([names]) => names.test(name)) ?? [name, 0.1, 3];
  expect(peakOf(sound)).toBeGreaterThan(0.15);
  expect(peakOf(sound)).toBeLessThan(0.9);
  expect(sound.length / SAMPLE_RATE).toBeGreaterThanOrEqual(least);
  expect(sound.length / SAMPLE_RATE).toBeLessThanOrEqual(most);
  expect(stepAtSeam(sound)).toBeLessThan(0.02);
});

it('levels the sounds as the ear hears them, the deep ones too, but for the few that are meant to stand out', () => {
  const decibels = (sound: Sound) => 20 * Math.log10(loudnessOf(sound));
  // First checks the measure itself: A-weighting puts 100 Hz about 19.1 decibels below 1000 Hz.
  expect(decibels(tone(1, 100)) - decibels(tone(1, 1000))).toBeCloseTo(-19.1, 0);
  const meant = new Map([
    ['nukeExplosion', 7],
    ['onWarDeclared', 4],
    ['waterUnitMoveOrder', -4],
  ]);
  // With the intended offsets taken off, the levels should coincide, so a change of emphasis in
  // the recipes has to be repeated here.
  const levels = [...sounds].map(([name, sound]) => decibels(sound) - (meant.get(name) ?? 0));
  expect(Math.max(...levels) - Math.min(...levels)).toBeLessThan(2);
});

it.each(battleLoopNames)('%s does not fall silent where it repeats', (name) => {
  const loop = sounds.get(name) ?? new Float32Array();
  const moment = samplesIn(0.05);
  // Takes the quieter of the first and last 50 milliseconds, so one loud end cannot hide a silent
  // one.
  expect(Math.min(peakOf(loop.subarray(0, moment)), peakOf(loop.subarray(-moment)))).toBeGreaterThan(0.01);
});
