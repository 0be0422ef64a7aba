// A sound is an array of samples. Times are in seconds and pitches in hertz.

import { createRandom } from '@/simulation/maths/random';

export const SAMPLE_RATE = 44100;

export type Sound = Float32Array;
/** A value, or a smooth glide from one to another over the length of the sound. */
type Glide = number | readonly [from: number, to: number];

const TAU = 2 * Math.PI;
export const samplesIn = (seconds: number) => Math.round(seconds * SAMPLE_RATE);

function valueAt(glide: Glide, progress: number): number {
  return typeof glide === 'number' ? glide : glide[0] * (glide[1] / glide[0]) ** progress;
}

export function noise(seconds: number, seed = 0): Sound {
  const random = createRandom(`noise ${seconds} ${seed}`);
  return Float32Array.from({ length: samplesIn(seconds) }, () => random.quick() * 2 - 1);
}

/** A tone with as many overtones as asked for, falling off as those of a sawtooth do. */
export function tone(seconds: number, pitch: Glide | ((time: number) => number), partials = 1): Sound {
  const length = samplesIn(seconds);
  let phase = 0;
  return Float32Array.from({ length }, (_, i) => {
    phase += (TAU * (typeof pitch === 'function' ? pitch(i / SAMPLE_RATE) : valueAt(pitch, i / length))) / SAMPLE_RATE;
    let sum = 0;
    for (let n = 1; n <= partials; n++) sum += Math.sin(phase * n) / n;
    return sum;
  });
}

/** A two-pole state-variable filter. */
function filter(sound: Sound, cutoff: Glide, resonance: number, output: 'low' | 'band'): Sound {
  let [bandState, lowState] = [0, 0];
  return sound.map((sample, i) => {
    const g = Math.tan((Math.PI * valueAt(cutoff, i / sound.length)) / SAMPLE_RATE);
    const band = (bandState + g * (sample - lowState)) / (1 + g * (g + 1 / resonance));
    const low = lowState + g * band;
    bandState = 2 * band - bandState;
    lowState = 2 * low - lowState;
    return output === 'low' ? low : band;
  });
}

export const lowPass = (sound: Sound, cutoff: Glide) => filter(sound, cutoff, Math.SQRT1_2, 'low');
export const bandPass = (sound: Sound, centre: Glide, resonance = 1) => filter(sound, centre, resonance, 'band');

const shaped = (sound: Sound, gainAt: (time: number) => number) =>
  sound.map((sample, i) => sample * gainAt(i / SAMPLE_RATE));

/** Starts at once and dies away to nothing by its end. */
export function struck(sound: Sound, attack = 0.001): Sound {
  const seconds = sound.length / SAMPLE_RATE;
  return shaped(sound, (time) => Math.min(1, time / attack) * Math.exp((-4.5 * time) / seconds) * (1 - time / seconds));
}

/** Rises to its height at `peak`, a share of its length, and falls again. */
export function swelling(sound: Sound, peak = 0.4): Sound {
  const seconds = sound.length / SAMPLE_RATE;
  return shaped(
    sound,
    (time) => Math.sin((Math.PI / 2) * Math.min(time / seconds / peak, (1 - time / seconds) / (1 - peak))) ** 2,
  );
}

/** Pulses, as an engine does. */
export const throbbing = (sound: Sound, rate: number, depth: number) =>
  shaped(sound, (time) => 1 - depth * (0.5 + 0.5 * Math.sin(TAU * rate * time)));

export const peakOf = (sound: Sound) => sound.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);

/** A sound in a mix: when it starts, and how high its peak stands. */
export type Layer = readonly [start: number, level: number, sound: Sound];

export function mix(...layers: Layer[]): Sound {
  const sum = new Float32Array(Math.max(...layers.map(([start, , sound]) => samplesIn(start) + sound.length)));
  for (const [start, level, sound] of layers) {
    const [offset, gain] = [samplesIn(start), level / peakOf(sound)];
    for (let i = 0; i < sound.length; i++) sum[offset + i]! += sound[i]! * gain;
  }
  return sum;
}

/** The sound with the echoes of open country. */
export function outdoors(sound: Sound, level: number): Sound {
  const echo = lowPass(sound, 1100);
  const echoes = [0.061, 0.113, 0.179, 0.263, 0.347].map((delay, i): Layer => [delay, level * 0.66 ** i, echo]);
  return mix([0, 1, sound], ...echoes);
}

/** Lays whatever rings on past `seconds` over the beginning, so that the loop has no seam. */
export function looped(sound: Sound, seconds: number): Sound {
  const loop = new Float32Array(samplesIn(seconds));
  for (let i = 0; i < sound.length; i++) loop[i % loop.length]! += sound[i]!;
  return loop;
}

const LOUDNESS_WINDOW_SECONDS = 0.2;
/** The A-weighting: the corners below and above which the ear hears less and less, and its gain at 1 kHz undone. */
const HEARING = { lowCorners: [20.6, 20.6, 107.7, 737.9], highCorners: [12194, 12194], gain: 1.26 };
const TARGET_LOUDNESS = 0.075;
/** Leaves room for the overshoot of compression. */
const HIGHEST_PEAK = 0.8;

/** A one-pole filter. */
function gentleFilter(sound: Sound, corner: number, output: 'low' | 'high'): Sound {
  const g = Math.tan((Math.PI * corner) / SAMPLE_RATE);
  let state = 0;
  return sound.map((sample) => {
    const low = (state + g * sample) / (1 + g);
    state = 2 * low - state;
    return output === 'low' ? low : sample - low;
  });
}

function asHeard(sound: Sound): Sound {
  const thinned = HEARING.lowCorners.reduce((rest, corner) => gentleFilter(rest, corner, 'high'), sound);
  const dulled = HEARING.highCorners.reduce((rest, corner) => gentleFilter(rest, corner, 'low'), thinned);
  return dulled.map((sample) => sample * HEARING.gain);
}

/** The root mean square of the loudest moment, as the ear hears it. */
export function loudnessOf(sound: Sound): number {
  const window = samplesIn(LOUDNESS_WINDOW_SECONDS);
  const energies = asHeard(sound).map((sample) => sample ** 2);
  let [energy, highest] = [0, 0];
  for (let i = 0; i < energies.length; i++) {
    energy += energies[i]! - (energies[i - window] ?? 0);
    highest = Math.max(highest, energy);
  }
  return Math.sqrt(highest / Math.min(window, sound.length));
}

/** Brings a sound to the loudness of all others, or so many decibels beside it, as far as it can without clipping. */
export function levelled(sound: Sound, emphasis = 0): Sound {
  const target = TARGET_LOUDNESS * 10 ** (emphasis / 20);
  const gain = Math.min(target / loudnessOf(sound), HIGHEST_PEAK / peakOf(sound));
  return sound.map((sample) => sample * gain);
}
