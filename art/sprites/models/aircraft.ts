/*
 * Draws aircraft seen from above with the nose towards positive x and the centre line on y 0.
 * Wings and tailplanes are outlined for one side and mirrored by `bothSides`. Fighters are rows of
 * data that one function turns into drawings, while each bomber has a function of its own. All are
 * layered from the wings up to the fuselage and canopy, since later shapes cover earlier ones. The
 * canopy, the nacelle and a simple parked aircraft are exported for use elsewhere.
 */
import { INK } from '../../drawing/filters';
import { mapValues, type Pictures } from '../../drawing/picture';
import {
  bothSides,
  circle,
  each,
  ellipse,
  fade,
  group,
  line,
  move,
  path,
  rect,
  type Svg,
  times,
  within,
} from '../../drawing/svg';
import { camouflaged, GLASS, GUNMETAL, hatch, model, part, ROUNDNESS, seams, tube } from './parts';

/** Where the game puts a fighter's propeller. */
const NOSE_X = 78;

/**
 * The wing and tailplane outlines must start and end on y 0, where the mirrored half joins them
 * and the fuselage hides the seam.
 */
interface Fighter {
  /** Outlines of the right wing and the right half of the tailplane. */
  wing: string;
  tailplane: string;
  /**
   * Chooses both the fuselage outline and the kind of nose.
   */
  engine: 'inline' | 'radial';
  /**
   * The base colour of wings, tail, fuselage and fin.
   */
  paint: string;
  /** A second paint, in patches. */
  patches?: string;
  /** The colour of the nose. */
  trim: string;
  /** Painted on the right wing, and mirrored. */
  markings?: Svg;
}

const ROUND_TAIL = 'M-158 0C-162 30-170 60-184 60S-200 30-196 0z';
const SQUARE_TAIL = 'M-158 0-172 60H-192L-198 0z';
/**
 * Markings are plain rectangles wider than the wings, because `fighter` clips them to the wing
 * outline.
 */
const wingTips = (colour: string) => rect(-100, 146, 160, 40, colour);
const wingBand = (colour: string, y: number, width = 14) => rect(-100, y, 160, width, colour);

/**
 * The keys become the picture names. Markings are painted in order: on `p51d` a light band runs
 * from 44 to 104, and dark bands at 56 to 68 and 80 to 92 divide it into five stripes of 12.
 */
const FIGHTERS: Record<string, Fighter> = {
  p40_fighter: {
    wing: 'M22 0 14 150Q8 172-8 172T-28 150L-62 0z',
    tailplane: ROUND_TAIL,
    engine: 'inline',
    paint: '#898e59',
    trim: '#c23b2e',
    markings: wingBand('#e9e4d0', 112),
  },
  p51d: {
    wing: 'M30 0 18 36 4 168Q-14 174-32 168L-62 0z',
    tailplane: SQUARE_TAIL,
    engine: 'inline',
    paint: '#c6ccd1',
    trim: '#d0452f',
    markings: wingBand('#f5f5f0', 44, 60) + wingBand('#26282a', 56, 12) + wingBand('#26282a', 80, 12),
  },
  bf109f: {
    wing: 'M20 0 4 146Q0 162-14 162T-32 146L-54 0z',
    tailplane: 'M-160 0-170 48Q-182 56-190 46L-194 0z',
    engine: 'inline',
    paint: '#8d979d',
    patches: '#59636a',
    trim: '#e7bf34',
    markings: wingTips('#e7bf34'),
  },
  spitfire_mk_xiv: {
    wing: 'M22 0C24 80 18 168-6 174-36 170-68 90-66 0z',
    tailplane: ROUND_TAIL,
    engine: 'inline',
    paint: '#9a8156',
    patches: '#55663f',
    trim: '#d9dfc4',
  },
  il2_fighter: {
    wing: 'M30 0 26 50-6 164Q-20 180-36 164L-66 50-72 0z',
    tailplane: 'M-150 0-178 66Q-190 72-196 60L-198 0z',
    engine: 'inline',
    paint: '#6d9353',
    patches: '#2f3a2b',
    trim: '#c23b2e',
  },
  macchi_c200_fighter: {
    wing: 'M20 0 8 140Q2 162-14 162T-36 140L-56 0z',
    tailplane: ROUND_TAIL,
    engine: 'radial',
    paint: '#cbb073',
    patches: '#6b7443',
    trim: '#a8763c',
    markings: wingTips('#f0ede0'),
  },
  a6m2: {
    wing: 'M24 0 8 150Q2 175-12 175T-32 150L-62 0z',
    tailplane: 'M-154 0-174 62Q-184 70-192 60L-196 0z',
    engine: 'radial',
    paint: '#d3d4bf',
    trim: '#26282c',
    markings: path('M26 20 18 90H10L16 20z', '#e7b52c'),
  },
  f4u_fighter: {
    wing: 'M14 0 24 52 12 150Q4 174-16 172T-42 146L-60 52-56 0z',
    tailplane: ROUND_TAIL,
    engine: 'radial',
    paint: '#4f72a3',
    trim: '#e8e6da',
    markings: fade(0.25, wingBand(INK, 20, 32)),
  },
};

/**
 * Both taper to the same tail at x -200, so the tailplane and fin fit either. The front ends
 * differ in width, 22 against 48, and the noses in `fighter` are sized to cover them.
 */
const FUSELAGES = {
  inline: 'M66-11C40-20-10-21-50-19L-200-3V3L-50 19C-10 21 40 20 66 11z',
  radial: 'M60-24C20-26-20-24-50-21L-200-3V3L-50 21C-20 24 20 26 60 24z',
};

/**
 * The two frame bars are placed by shares of the glass and stay just inside its curve. With a
 * length of 32 and a width of 12 they stand 14.4 ahead of the centre and 9.6 behind it.
 */
export const canopy = (x: number, length: number, width: number) =>
  part(INK, 3, ellipse(x, 0, length, width, GLASS)) +
  seams(
    `M${x + length * 0.45} ${-width * 0.85}v${width * 1.7}M${x - length * 0.3} ${-width * 0.9}v${width * 1.8}`,
    2.5,
  );

function fighter({ wing, tailplane, engine, paint, patches, trim, markings = '' }: Fighter): Svg {
  // Without patches the shape gets its base paint alone.
  const painted = (height: number, shape: Svg) =>
    patches ? camouflaged(patches, height, part(paint, height, shape)) : part(paint, height, shape);
  const panels = seams('M2 20-6 170M-42 24-18 160M-70 92H30M-70 52H30M-70 140H30');
  const spinner = part(trim, 2, path(`M64-11Q76-8 ${NOSE_X + 2} 0 76 8 64 11z`));
  // A radial engine gets a broad cowling. An inline one gets a narrow collar and five exhaust
  // stubs on each side, 7 apart.
  const nose =
    engine === 'radial'
      ? tube(34, 72, 52, trim, 12)
      : tube(46, 66, 27, trim, 8) + bothSides(times(5, (i) => rect(8 + i * 7, 17, 4, 6, '#3a2a20')));
  // The guns come first, so that the wing hides their rear ends. Markings and panel lines go on
  // after the camouflage, or its patches would cover them, and the fin comes last to lie over the
  // fuselage.
  return group(
    bothSides(line('M10 66H34M10 78H30', 3.5, GUNMETAL)),
    painted(6, bothSides(path(wing), path(tailplane))),
    bothSides(within(path(wing), markings, panels), seams('M-184 8V52')),
    painted(8, path(FUSELAGES[engine])),
    path(FUSELAGES[engine], ROUNDNESS),
    spinner,
    nose,
    canopy(-42, 32, 12),
    part(paint, 4, ellipse(-180, 0, 26, 3.5)),
  );
}

/** A plain aircraft for a carrier's deck. */
export const parkedAircraft = (colour: string) =>
  move(
    60,
    0,
    part(colour, 12, bothSides(path('M24 0 8 150Q-12 190-32 150L-62 0z'), path(ROUND_TAIL)), path(FUSELAGES.radial)),
    ellipse(-40, 0, 32, 13, '#27353f'),
  );

/**
 * `frontX` is the front and the body runs back from it: 200 long from 132, it ends at -68. The
 * outline is filled twice, with the colour and then with the shading.
 */
export const nacelle = (frontX: number, y: number, length: number, width: number, colour: string) =>
  move(
    frontX,
    y,
    part(
      colour,
      6,
      each([colour, ROUNDNESS], (fill) =>
        path(
          `M-20 ${-width / 2}Q${-length * 0.7} ${-width / 2} ${-length} 0 ${-length * 0.7} ${width / 2} -20 ${width / 2}z`,
          fill,
        ),
      ),
    ),
    circle(-4, 0, 6, GUNMETAL),
    tube(-34, -4, width + 2, colour, 9),
  );

/**
 * One fin and one nacelle are described and mirrored. The fin sits at y 102, at the tip of the
 * tailplane, which ends at 100.
 */
function mediumBomber(): Svg {
  const olive = '#757c50';
  const wing = 'M78 0 74 82 44 280Q34 304 16 300T-4 274L-30 82-32 0z';
  const fuselage = 'M214 0C210-22 170-27 120-27H-20L-226-9Q-236 0-226 9L-20 27H120C170 27 210 22 214 0z';
  return group(
    camouflaged('#596240', 5, part(olive, 7, bothSides(path(wing), path('M-166 0-176 100H-216L-222 0z')))),
    bothSides(
      within(
        path(wing),
        seams('M52 20 30 290M-12 100 8 280M-40 150H90M-40 215H90'),
        rect(-40, 236, 140, 16, '#e9e4d0'),
      ),
      part(olive, 5, ellipse(-196, 102, 36, 5)),
      nacelle(132, 82, 200, 42, olive),
    ),
    part(olive, 10, path(fuselage)),
    path(fuselage, ROUNDNESS),
    within(
      path(fuselage),
      rect(180, -30, 40, 60, GLASS),
      seams('M180-30V30M196-30V30M180 0H214M60-30V30M-90-30V30', 2),
    ),
    canopy(128, 26, 18),
    part(INK, 4, circle(-40, 0, 15, GLASS)),
    bothSides(line('M-48 5H-78', 3, INK)),
  );
}

/**
 * The four nacelles are placed one by one instead of mirrored. Those nearer than 100 to the centre
 * line are 164 long, the outer ones 122. The red rectangle is clipped to the wing and so colours
 * just its tip.
 */
function heavyBomber(): Svg {
  const silver = '#c5cbd0';
  const wing = 'M88 0 48 296Q40 314 28 312T16 296L2 0z';
  const fuselage = 'M226 0C224-18 204-22 180-22H-70L-232-5V5L-70 22H180C204 22 224 18 226 0z';
  return group(
    part(silver, 6, bothSides(path(wing), path('M-156 0-190 94Q-202 104-212 92L-214 0z'))),
    bothSides(
      within(path(wing), seams('M68 20 40 300M18 20 24 290M0 180H90M0 236H90'), rect(0, 272, 90, 50, '#c8442f')),
      seams('M-200 10V90'),
    ),
    each(
      [
        [136, -132],
        [145, -59],
        [145, 59],
        [136, 134],
      ] as const,
      ([x, y]) => nacelle(x, y, Math.abs(y) < 100 ? 164 : 122, 29, silver),
    ),
    part(silver, 9, path(fuselage)),
    path(fuselage, ROUNDNESS),
    within(
      path(fuselage),
      rect(192, -30, 40, 60, GLASS),
      seams('M192-30V30M208-30V30M192-8H226M192 8H226M110-30V30M-20-30V30M-110-30V30', 2),
    ),
    hatch(152, 0, 11, silver),
    hatch(-72, 0, 10, silver),
    part('#c8442f', 5, ellipse(-182, 0, 50, 4.5)),
  );
}

/**
 * The heights follow the wingspans: half of 360 or 640 leaves 180 or 320 for one wing, and the
 * heavy bomber's reaches about 312. A longer outline needs a taller picture.
 */
export const aircraftModels: Pictures = {
  ...mapValues(FIGHTERS, (type) => model(422, 360, fighter(type))),
  b25_bomber: model(512, 640, mediumBomber()),
  b29_fortress: model(512, 640, heavyBomber()),
};
