/*
 * Synthesises every sound effect and battle loop from tones and filtered noise. Small building
 * blocks, such as knocks, chimes and horns, are layered by `mix`, where a layer gives its start in
 * seconds, its level and its sound. Recipes are functions, so nothing is computed until one is
 * called. Their own loudness matters little, since the exported makers level each result at the
 * end; within a recipe, levels just set the balance between layers.
 */
import type { BattleLoopName, EffectName } from '@/app/assets/soundNames';
import { createRandom } from '@/simulation/maths/random';
import {
  bandPass,
  type Layer,
  levelled,
  looped,
  lowPass,
  mix,
  noise,
  outdoors,
  type Sound,
  struck,
  swelling,
  throbbing,
  tone,
} from './synth';

/**
 * The pitch also serves as the seed of the noise, so ticks of different pitch do not share the
 * same noise.
 */
const tick = (pitch: number, seconds = 0.03) => struck(bandPass(noise(seconds, pitch), pitch, 2.5));
/**
 * The tone slides down to 0.55 of its pitch, for example from 420 to 231, which makes it a blow
 * and not a note.
 */
const thump = (pitch: number, seconds: number) => struck(tone(seconds, [pitch, pitch * 0.55]));
/**
 * The tick gives the blow its hard edge: for knock(420, 0.05) it lies at 2100 and lasts 0.025
 * seconds.
 */
const knock = (pitch: number, seconds = 0.08) =>
  mix([0, 1, thump(pitch, seconds)], [0, 0.6, tick(pitch * 5, seconds / 2)]);

/** Struck metal: its overtones are out of tune, and the higher die sooner. */
const metal = (pitch: number, seconds: number) =>
  mix(
    ...[1, 2.02, 2.76, 4.1].map(
      (ratio, i): Layer => [0, 0.45 ** i, struck(tone(seconds / (1 + i * 0.6), pitch * ratio))],
    ),
  );

const chime = (pitch: number, seconds: number) =>
  mix([0, 1, struck(tone(seconds, pitch), 0.004)], [0, 0.18, struck(tone(seconds / 3, pitch * 3))]);
/**
 * The second tone is 0.4 percent sharp, so the two drift against each other and beat slowly, about
 * 1.6 times a second at 392. The filter follows the pitch, so high and low horns keep a similar
 * colour.
 */
const horn = (pitch: number, seconds: number) =>
  swelling(lowPass(mix([0, 1, tone(seconds, pitch, 12)], [0, 0.5, tone(seconds, pitch * 1.004, 12)]), pitch * 4), 0.18);
const footstep = (seed: number) =>
  mix([0, 1, thump(130, 0.09)], [0.005, 0.7, struck(bandPass(noise(0.13, seed), 1100, 0.7), 0.008)]);
const engine = (seconds: number, pitch: [number, number]) =>
  swelling(throbbing(lowPass(tone(seconds, pitch, 16), 900), 27, 0.55));
const wash = (seconds: number) => swelling(bandPass(noise(seconds), [500, 1300], 0.6));
const rustle = (seconds: number, pitch: number) =>
  swelling(throbbing(bandPass(noise(seconds), [pitch, pitch * 1.5], 0.8), 43, 0.6), 0.3);
/**
 * The filter closes from `brightness` down to 70, so the blast opens with a crack and ends as a
 * rumble. The thump adds weight to the first 0.4 of its length. Blasts layered together need
 * different seeds, or their noise would be the same.
 */
const blast = (seconds: number, brightness: number, seed = 0) =>
  mix([0, 1, struck(lowPass(noise(seconds, seed), [brightness, 70]), 0.004)], [0, 0.6, thump(75, seconds * 0.4)]);

/** What a small speaker can play of something deep: the roar above its rumble. */
const roar = (seconds: number, pitch: [number, number]) => struck(bandPass(noise(seconds, pitch[0]), pitch, 0.9), 0.01);

/**
 * `layer` gets the index, so a repeat can fade or vary. The three footsteps start at 0, 0.17 and
 * 0.34 seconds with levels 1, 0.75 and 0.5.
 */
const repeated = (count: number, interval: number, layer: (i: number) => [level: number, sound: Sound]) =>
  mix(...Array.from({ length: count }, (_, i): Layer => [i * interval, ...layer(i)]));

function siren(): Sound {
  // The pitch climbs from 190 towards 480 and is at about 475 after 1.7 seconds. From then on it
  // loses 110 a second, which leaves about 375 at the end.
  const pitchAt = (time: number) => 190 + 290 * (1 - Math.exp(-time * 2.4)) - 110 * Math.max(0, time - 1.7);
  // The second voice follows the same curve at 1.2 times the pitch, so the interval between them
  // stays the same while both glide.
  const wail = mix([0, 1, tone(2.65, pitchAt, 5)], [0, 0.7, tone(2.65, (time) => pitchAt(time) * 1.2, 5)]);
  return outdoors(swelling(lowPass(wail, 1400)), 0.3);
}

/**
 * The record type demands a recipe for every effect name, so a new name does not compile until it
 * has a sound.
 */
const effects: Record<EffectName, () => Sound> = {
  clickButton: () => mix([0, 1, knock(420, 0.05)], [0.028, 0.35, tick(2600)]),
  clickButtonClose: () => mix([0, 0.5, tick(1900)], [0.025, 1, knock(270, 0.07)]),
  clickButtonCountry: () => mix([0, 1, knock(220, 0.11)], [0, 0.25, rustle(0.08, 1800)]),
  clickButtonKeystroke: () =>
    mix([0, 0.5, tick(3000, 0.015)], [0.016, 1, tick(1700, 0.045)], [0.016, 0.6, thump(260, 0.05)]),
  chatClick: () => knock(640, 0.045),
  chatMention: () => mix([0, 0.8, chime(880, 0.3)], [0.11, 1, chime(1175, 0.5)]),
  // The first two beeps last 0.055 seconds, shorter than the interval of 0.085, so they stay
  // apart; the third is held for 0.13.
  messageReceived: () => repeated(3, 0.085, (i) => [1, swelling(tone(i === 2 ? 0.13 : 0.055, 740), 0.2)]),
  scienceButton: () => mix([0, 0.6, tick(2400)], [0.02, 0.7, metal(1047, 0.4)], [0.12, 0.7, metal(1568, 0.55)]),
  buildUnit: () => mix([0, 0.5, rustle(0.07, 1500)], [0.06, 1, knock(170, 0.14)], [0.06, 0.3, metal(610, 0.16)]),
  buildBuilding: () =>
    repeated(2, 0.15, (i) => [1 - i * 0.2, mix([0, 1, knock(230)], [0, 0.5, metal(790 + i * 25, 0.24)])]),
  landUnitSelect: () =>
    mix(
      [0, 0.7, tick(1500, 0.05)],
      [0.03, 0.3, rustle(0.08, 2000)],
      [0.11, 1, knock(310)],
      [0.11, 0.3, metal(1250, 0.09)],
    ),
  // The index is the seed of the noise, so the three steps do not sound like copies.
  landUnitMoveOrder: () => repeated(3, 0.17, (i) => [1 - i * 0.25, footstep(i)]),
  airUnitSelect: () => mix([0, 0.5, tick(2000)], [0.02, 1, engine(0.36, [78, 104])]),
  airUnitMoveOrder: () => mix([0, 1, engine(0.8, [150, 96])], [0, 0.25, wash(0.8)]),
  waterUnitSelect: () => repeated(2, 0.14, (i) => [1 - i * 0.15, metal(698, 0.5)]),
  // The horns stand at 2 to 3, a fifth, and the wash sets in a little later and outlasts them.
  waterUnitMoveOrder: () => mix([0, 1, horn(110, 0.55)], [0, 0.5, horn(165, 0.55)], [0.1, 0.3, wash(0.8)]),
  notificationPaper: () =>
    mix([0, 0.7, rustle(0.16, 2200)], [0.12, 1, rustle(0.22, 1500)], [0.27, 0.4, thump(150, 0.07)]),
  notificationAlertImportant: () =>
    outdoors(
      mix(
        [0, 0.8, horn(294, 0.2)],
        [0.17, 1, horn(392, 0.55)],
        [0.17, 0.5, horn(196, 0.55)],
        [0.17, 0.6, thump(110, 0.3)],
      ),
      0.15,
    ),
  onWarDeclared: siren,
  // Much of the blast is deep, so the roar and the metal at 392 carry the impact where a speaker
  // cannot play the bass.
  cinematicImpact: () =>
    outdoors(
      mix(
        [0, 1, blast(2, 900)],
        [0, 0.9, roar(1.8, [1100, 400])],
        [0, 0.4, metal(98, 2.2)],
        [0, 0.45, metal(392, 2.2)],
        [0.02, 0.25, horn(147, 1.6)],
      ),
      0.25,
    ),
  // A short bright blast comes first and the main one follows 0.1 seconds later with another seed.
  // The last layer starts at 0.25 and runs for 7.4 seconds, so the whole lasts at least 7.65; the
  // test allows 7.5 to 8.5.
  nukeExplosion: () =>
    outdoors(
      mix(
        [0, 0.7, blast(1.2, 5000)],
        [0.1, 1, blast(5, 1300, 1)],
        [0.1, 1.1, roar(7, [1200, 350])],
        [0.25, 0.6, swelling(throbbing(lowPass(noise(7.4), [420, 80]), 3.1, 0.3), 0.15)],
      ),
      0.3,
    ),
};

/**
 * Both the spreading of the sounds and the closing of the loop use this length, so they cannot
 * drift apart.
 */
const LOOP_SECONDS = 14;

/** A battle heard from some way off, with so many shots, bursts and shells in each round of the loop. */
function battle(seed: string, counts: { rifles: number; machineGuns: number; shells: number }): Sound {
  // All chance comes from this one seeded source, so a seed always gives the same battle. The
  // draws depend on their order: one more or one fewer changes everything that comes after it.
  const random = createRandom(seed);
  const between = (least: number, most: number) => least + random.quick() * (most - least);
  const shot = (pitch: number, seconds: number) =>
    mix([0, 1, struck(bandPass(noise(seconds, pitch), [pitch, pitch / 2], 0.8))], [0, 0.4, thump(170, 0.06)]);
  const burst = () => {
    // One shot is made per burst and repeated, so a gun keeps its voice. The count and the
    // interval are drawn once, and just the level changes from round to round.
    const round = shot(between(600, 1100), 0.1);
    return repeated(Math.round(between(4, 10)), between(0.085, 0.125), () => [between(0.7, 1), round]);
  };
  // The loop is divided into `count` equal slots with one sound starting at random in each, which
  // avoids both long gaps and a regular beat. With 4 shells a slot is 3.5 seconds, so the second
  // starts between 3.5 and 7. A late sound may run past the end; it is not trimmed here but passed
  // on to `looped`.
  const spread = (count: number, level: number, sound: () => Sound) =>
    Array.from(
      { length: count },
      (_, i): Layer => [((i + between(0, 1)) * LOOP_SECONDS) / count, level * between(0.35, 1), sound()],
    );

  // The last line is a bed of low noise: eight swells of 4 to 5 seconds, one per slot of 1.75,
  // overlap and fill the pauses between shots.
  const fighting = mix(
    ...spread(counts.rifles, 0.5, () => shot(between(700, 1700), 0.2)),
    ...spread(counts.machineGuns, 0.42, burst),
    ...spread(counts.shells, 1, () => blast(between(1.4, 2.4), between(400, 1000))),
    ...spread(8, 0.16, () => swelling(lowPass(noise(between(4, 5)), 170))),
  );
  // Looping comes last, so that the echo added by `outdoors` is part of what is joined up.
  return looped(outdoors(lowPass(fighting, 3200), 0.35), LOOP_SECONDS);
}

const battleLoops: Record<BattleLoopName, () => Sound> = {
  // The seed sets the timing and pitches and the counts set the character, so changing either
  // gives a different battle.
  battleLoop1: () => battle('skirmish', { rifles: 46, machineGuns: 5, shells: 4 }),
  battleLoop2: () => battle('barrage', { rifles: 20, machineGuns: 3, shells: 11 }),
  battleLoop3: () => battle('assault', { rifles: 30, machineGuns: 10, shells: 6 }),
};

/** In decibels: what should shake the player, and what he hears with every order. */
const EMPHASIS = new Map<string, number>([
  ['nukeExplosion', 7],
  ['onWarDeclared', 4],
  ['waterUnitMoveOrder', -4],
]);

/** Every sound as the game plays it. */
export const soundMakers = Object.entries({ ...effects, ...battleLoops }).map(
  ([name, recipe]) => [name, () => levelled(recipe(), EMPHASIS.get(name))] as const,
);
