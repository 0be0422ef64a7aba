/*
 * Draws the frame sequences for wakes, gun flashes, shell bursts and propellers, and three large
 * single pictures of blasts. Each drawing function turns a frame's progress or number into one
 * picture, and `SEQUENCES` gathers these under a base name. The loop at the end runs at import: it
 * numbers the frames, lists their names in `animations` and adds the pictures to `effects`.
 * `effects` is therefore complete only once this module has finished loading.
 */
import { blur, ragged } from '../drawing/filters';
import { centred, type Picture, type Pictures, picture } from '../drawing/picture';
import {
  circle,
  ellipse,
  fade,
  leftAndRight,
  line,
  move,
  outward,
  path,
  place,
  polar,
  range,
  rightward,
  star,
  times,
} from '../drawing/svg';

const FIRE = outward([0, '#fffdf0'], [0.35, '#ffe27a'], [0.7, '#f58a24'], [1, '#c93c10', 0]);
const SMOKE = outward([0, '#8d877c'], [0.65, '#5f5a52', 0.85], [1, '#4a463f', 0]);
const FLAME = rightward([0, '#fffef5'], [0.45, '#ffdf70'], [1, '#f2731c', 0.5]);

/** A tongue of flame from the origin to the right, 160 long. */
const flame = path('M0 0Q14-18 58-29L44-13Q96-20 160 0 96 20 44 13L58 29Q14 18 0 0z', FLAME);

/** Frames by their progress from 0 towards 1. */
const framesOf = (count: number, draw: (progress: number, i: number) => Picture) =>
  range(count).map((i) => draw(i / count, i));

/**
 * The first three sizes come from the table, a quick swell, and later ones shrink by formula:
 * frame 3 of 7 has progress 0.43 and size 0.46, frame 6 has 0.86 and 0.21.
 */
function muzzleFlash(progress: number, i: number): Picture {
  const size = [0.35, 0.62, 0.56][i] ?? 0.72 - progress * 0.6;
  return picture(169, 68, fade(1 - progress ** 2, place(2, 34, size, blur(1.6, ragged(9, 0.06, i, flame)))));
}

/**
 * The puffs start 18 apart and drift to about 41 apart while they grow, so the smoke stretches
 * along the line of fire.
 */
function gunFlash(progress: number, i: number): Picture {
  const smoke = times(4, (puff) =>
    circle(36 + puff * (18 + progress * 26), puff % 2 ? 6 : -6, 14 + progress * 22 + puff * 3, SMOKE),
  );
  const fire = place(0, 0, [0.7, 1.3, 1.2][i] ?? 1, flame, ellipse(62, 0, 52, 26, FIRE));
  // Smoke fades in as the fire fades out. With ten frames the smoke is at 0, 0.36, 0.64 and 0.7,
  // then thins to 0.1, while the fire reaches 0 at frame 5 and is held there by the clamp.
  const smokeOpacity = Math.min(1, progress * 4) * (1 - progress);
  return picture(
    235,
    113,
    move(2, 56, ragged(18, 0.045, 3, fade(smokeOpacity, smoke), fade(Math.max(0, 1 - (progress * 2) ** 2), fire))),
  );
}

/**
 * The square root makes the burst leap outwards and then slow down: 0.35, 0.60 and at last 0.95 of
 * full size. The scale moves the debris too, whose own distances are fixed. Dust and debris reach
 * 108 from the centre at full size, just inside the picture.
 */
function shellBurst(progress: number): Picture {
  const spread = 0.35 + 0.65 * Math.sqrt(progress);
  const dust = times(7, (i) => circle(...polar(54 + (i % 3) * 6, i * 51), 42, SMOKE)) + circle(0, 0, 62, SMOKE);
  const fire = star(0, 0, 96, FIRE, 9, 0.55) + circle(0, 0, 70, FIRE);
  const debris = times(11, (i) => circle(...polar(70 + ((i * 17) % 36), i * 33), 3, '#2b2620'));
  const cloud = ragged(30, 0.04, 5, fade(1.1 - progress, dust), fade(Math.max(0, 1.15 - progress * 1.7), fire));
  return centred(235, 232, place(0, 0, spread, cloud, fade(1 - progress, debris)));
}

/**
 * Progress is ignored because a wake has no beginning or end. The frames differ only in the third
 * argument of `ragged`.
 */
function wake(_progress: number, i: number): Picture {
  const bowWave = leftAndRight(
    path('M0 6Q22 40 36 150 22 70 0 20z', '#fff'),
    fade(0.5, line('M12 70Q22 140 30 200', 4, '#fff')),
  );
  const trail = ellipse(0, 150, 17, 72, outward([0, '#fff', 0.9], [1, '#fff', 0]));
  return picture(84, 226, move(42, 0, blur(0.8, ragged(13, 0.13, i + 1, bowWave, trail))));
}

/**
 * The blade shortens from frame to frame, as if turning edge-on, while the faint disc behind it
 * stays the same.
 */
function propeller(_progress: number, i: number): Picture {
  const blade = ellipse(0, 0, 4, [70, 46, 22][i] ?? 0, '#1d1d1d');
  return centred(24, 150, blur(1.5, fade(0.6, ellipse(0, 0, 8, 72, '#e4e4da')), fade(0.8, blade)));
}

const nothing = (width: number, height: number) => picture(width, height);

/** A flash rests on its last frame until it plays again, so that frame is empty. */
const SEQUENCES: Record<string, { firstNumber: number; frames: Picture[] }> = {
  'waterWakeAnimation/waterWake': { firstNumber: 0, frames: framesOf(5, wake) },
  'pistolAnimation/pistol': { firstNumber: 1, frames: [...framesOf(7, muzzleFlash), nothing(169, 68)] },
  'fireAnimation/fire': { firstNumber: 1, frames: [...framesOf(10, gunFlash), nothing(68, 27)] },
  'explosion_4/explosion_4': { firstNumber: 0, frames: [...framesOf(7, shellBurst), nothing(235, 232)] },
  'propeller/propeller': { firstNumber: 0, frames: framesOf(3, propeller) },
};

/** The names of each animation's frames, in order. */
export const animations: Record<string, string[]> = {};

export const effects: Pictures = {
  nuke_shockwave: centred(
    1024,
    1024,
    circle(0, 0, 510, outward([0.72, '#fff', 0], [0.9, '#fff', 0.25], [0.955, '#fff'], [1, '#fff', 0])),
  ),
  nuke_flare: centred(
    512,
    512,
    fade(0.4, blur(3, star(0, 0, 250, outward([0, '#fff'], [1, '#fff', 0]), 14, 0.25))),
    circle(0, 0, 250, outward([0.14, '#fff'], [0.4, '#fff', 0.5], [0.7, '#fff', 0.12], [1, '#fff', 0])),
  ),
  explosionBurnMark: centred(
    1024,
    1024,
    ragged(
      130,
      0.012,
      4,
      fade(0.5, star(0, 0, 470, outward([0.3, '#1c130c'], [1, '#33220f', 0.2]), 23, 0.6)),
      circle(0, 0, 440, outward([0, '#0b0806', 0.9], [0.5, '#1f150c', 0.7], [1, '#3b2913', 0])),
    ),
  ),
};

// With a first number of 1, the eight pistol frames become `pistolAnimation/pistol_1` to
// `pistolAnimation/pistol_8`. The names in `animations` must equal the keys in `effects`, so both
// come from the same list.
for (const [name, { firstNumber, frames }] of Object.entries(SEQUENCES)) {
  const namedFrames = frames.map((frame, i) => [`${name}_${firstNumber + i}`, frame] as const);
  animations[name] = namedFrames.map(([frameName]) => frameName);
  Object.assign(effects, Object.fromEntries(namedFrames));
}
