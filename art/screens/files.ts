/*
 * Gathers the pictures of the game's screens into one map from output path to file maker, and
 * draws the few that belong to no set: the logo, the paper, the flag overlay and a line of
 * lettering. The drawings are put together when the module loads, and `files` then names them and
 * hands them to `pictureFiles`.
 */
import { blur, grain, outlined, raised, stained } from '../drawing/filters';
import { lettering } from '../drawing/lettering';
import { type Files, pictureFiles } from '../drawing/output';
import { centred, named, picture } from '../drawing/picture';
import { band, downward, each, fade, leftAndRight, line, move, path, rect, star, times } from '../drawing/svg';
import { controls, cursors } from './controls';
import { diplomacyIcons } from './diplomacy';

const BRASS = downward([0, '#f0d48a'], [1, '#a87f30']);
const WORN_ENAMEL = downward([0, '#fbf6e6'], [0.55, '#e6dcc0'], [1, '#b5a780']);

const title = (fill: string) => lettering('KESTROVA', 'heavy', 320, fill, 0.045);
/**
 * The bars shorten by 170 each, ending at x 700, 530 and 360, with their tops 17 apart. Just the
 * right wing is drawn; the logo mirrors it.
 */
const wing = times(3, (i) => path(`M70 ${i * 17 - 22}H${700 - i * 170}l-22 10H70z`, '#c9a24c'));

/**
 * Six dark copies of the title, each 1.5 further right and 2 further down, add up to a solid side.
 * The enamelled face has to come after them to lie on top.
 */
const logo = centred(
  1600,
  500,
  move(
    0,
    -52,
    times(6, (i) => move(i * 1.5, i * 2, title('#101214'))),
    outlined(
      4,
      stained({ colour: '#4d452f', frequency: '0.03 0.09', opacity: 0.22, contrast: 5 }, raised(4, title(WORN_ENAMEL))),
    ),
  ),
  move(0, 172, outlined(3, leftAndRight(wing), star(0, 2, 52, BRASS))),
);

const paper = picture(
  1024,
  1400,
  rect(0, 0, 1024, 1400, '#ebdfbf'),
  grain(1024, 1400, { colour: '#b8975a', frequency: 0.004, opacity: 0.3 }),
  grain(1024, 1400, { colour: '#8b7040', frequency: 0.3, opacity: 0.1, seed: 2 }),
  fade(0.1, blur(2, band('M0 467H1024M0 933H1024', 3, '#5c4520'))),
  fade(0.5, blur(36, band('M0 0H1024V1400H0z', 60, '#9a7638'))),
);

/**
 * Each fold is a light stroke with a dark one 62 to its right. Both run from y -40 to 340, past
 * the picture's height of 300, so the blur does not show their ends.
 */
const folds = each(
  [60, 215, 380],
  (x) =>
    fade(0.17, line(`M${x} -40Q${x + 60} 130 ${x + 10} 340`, 38, '#fff')) +
    fade(0.2, line(`M${x + 62} -40Q${x + 122} 130 ${x + 72} 340`, 42, '#000')),
);

export function files(): Files {
  // The outer call adds both prefix and ending, so an icon ends up as
  // sprites/ui/diplomacyIcons/atwar.png. The logo has a call of its own because the palette option
  // holds for a whole call.
  return {
    ...pictureFiles({
      ...named('sprites/', cursors, '.png'),
      ...named('sprites/ui/', { ...controls, ...named('diplomacyIcons/', diplomacyIcons) }, '.png'),
      'sprites/ui/flag_wave_overlay.png': picture(500, 300, blur(16, folds)),
      'sprites/ui/wishlist_text_logo.png': centred(480, 140, lettering('Wishlist', 'headline', 150, '#fff', 0.04)),
      'sprites/ui/paper_notification.jpeg': paper,
    }),
    ...pictureFiles({ 'sprites/ui/logo.png': logo }, { palette: true }),
  };
}
