/*
 * Builds the pictures of the infantryman, lorry, tanks and guns as SVG fragments, each laid out
 * around an origin with its front towards positive x. Fragments paint in the order they are
 * listed, so whatever comes later covers what came before, and joints are hidden by letting a
 * later part overlap an earlier one. The tank functions return bare fragments that pass through
 * `tank` for the setback and then `model` for the picture size, weathering and outline. The other
 * models go to `model` directly. Barrels end at the shared muzzle position, so that the flash
 * meets them.
 */
import type { Pictures } from '../../drawing/picture';
import {
  around,
  bothSides,
  circle,
  each,
  ellipse,
  fade,
  group,
  line,
  move,
  outward,
  path,
  rect,
  ring,
  type Svg,
  times,
  turn,
} from '../../drawing/svg';
import {
  camouflaged,
  GLASS,
  GUNMETAL,
  grille,
  hatch,
  model,
  part,
  ROUNDNESS,
  rivets,
  seams,
  TIMBER,
  tube,
  tyre,
} from './parts';

/**
 * OLIVE recolours the lorry, the light tank, both wheeled guns and the anti-aircraft pair at once.
 * The other tanks name their own paints inside their functions.
 */
const OLIVE = '#808955';
const LIGHT_OLIVE = '#99a26c';
const DARK_OLIVE = '#616a40';
const CANVAS = '#a69c6f';
const UNIFORM = '#b0a471';
const LEATHER = '#6b4a2b';
const SKIN = '#dba97f';
/** Where the game puts a gun's flash. */
const MUZZLE_X = 140;
/** A tank stands this far back, so that its gun reaches well beyond the hull. */
const TANK_SETBACK = 34;
/**
 * 140 + 34 = 174 in a tank's own coordinates; `tank` then shifts everything by -34, which brings
 * the muzzle back to 140.
 */
const TANK_MUZZLE_X = MUZZLE_X + TANK_SETBACK;

/**
 * A highlight that fades out by 0.6 of the radius, then a shadow that deepens to the rim. It is a
 * fill for a second copy of a shape, laid over the painted one.
 */
const DOME = outward([0, '#fff', 0.28], [0.6, '#fff', 0], [0.65, '#000', 0], [1, '#000', 0.35]);

/**
 * The order runs from the boots up to the helmet. The weapon is drawn after the arms and before
 * the hands, so the hands close over it. Its group is moved only in y, which keeps the barrel's
 * end at x = 140.
 */
const soldier = model(
  400,
  400,
  part('#3a2c20', 4, ellipse(22, -30, 34, 16), ellipse(-138, 42, 30, 16)),
  part('#8d8459', 6, line('M-50-30H2M-60 36-118 42', 38)),
  part(UNIFORM, 7, line('M-34-72 26-58', 36), line('M-54 72-8 88', 36)),
  part(UNIFORM, 5, line('M28-58 72 2', 28), line('M-6 88 18 44', 28)),
  part(UNIFORM, 10, turn(10, ellipse(-46, 8, 42, 96))),
  line('M-74-48-8-44M-88 40-18 52', 10, LEATHER),
  move(
    -92,
    -8,
    turn(10, part(DARK_OLIVE, 9, rect(-24, -46, 46, 92, undefined, 14)), line('M-22-22H20M-22 22H20', 6, LEATHER)),
  ),
  move(
    0,
    20,
    part('#9a6434', 4, path('M-20-13 22-8H114V8H22L-20 13z')),
    tube(20, 56, 12, GUNMETAL),
    tube(56, MUZZLE_X, 7, GUNMETAL),
  ),
  part(SKIN, 4, ellipse(79, 10, 14, 13), ellipse(22, 34, 13, 13)),
  part('#46522f', 12, ellipse(-30, -2, 52, 46)),
  part('#66774a', 6, ellipse(-33, -2, 42, 38)),
  ellipse(-33, -2, 42, 38, DOME),
);

/**
 * The canvas reaches y = 76 and the tyres y = 83, so 7 units of the rear tyres show beside it.
 * Where a `rect` has `undefined` for its fill, the colour comes from the surrounding `part`, and
 * the argument only holds the place before the corner radius.
 */
const lorry = model(
  512,
  240,
  bothSides(each([-150, -82, 140], (x) => tyre(x, 68, 60, 30))),
  part(GUNMETAL, 3, rect(-196, -42, 396, 84), rect(194, -70, 13, 140, undefined, 3)),
  bothSides(part(DARK_OLIVE, 5, path('M60 40H186Q190 72 166 74H112L100 66H60z')), circle(182, 50, 7, '#efe8c4')),
  part(OLIVE, 8, path('M100-48 186-38Q194 0 186 38L100 48z')),
  seams('M106 0H188M122-36H170M122 36H170'),
  part(OLIVE, 6, rect(36, -62, 78, 124, undefined, 12)),
  bothSides(path('M94 3H110V50L94 54z', GLASS)),
  part(LIGHT_OLIVE, 6, rect(38, -57, 56, 114, undefined, 12)),
  part(CANVAS, 10, rect(-206, -76, 234, 152, undefined, 10)),
  rect(-206, -76, 234, 152, ROUNDNESS, 10),
  times(4, (i) => seams(`M${i * 46 - 158} -74V74`, 3) + fade(0.2, rect(i * 46 - 156, -74, 6, 148, '#fff'))),
);

/**
 * `outerY` is the outer edge and the band grows inwards from it: 88 with width 36 covers 52 to 88.
 * The slat count follows the length, so links stay about 11 apart on any tank; 280 long gives 25
 * slats.
 */
const tracks = (from: number, to: number, outerY: number, width: number) =>
  bothSides(
    part('#4a4741', 3, rect(from, outerY - width, to - from, width, undefined, 7)),
    grille(from + 5, outerY - width + 2, to - from - 6, width - 4, Math.round((to - from) / 11)),
  );

/**
 * `diameter` is nominal: 10 gives a barrel 13 wide with a sleeve 20 wide over its first 38 units.
 * Call it before drawing the turret, which has to cover the barrel's root.
 */
const gun = (from: number, diameter: number, colour: string) =>
  tube(from, TANK_MUZZLE_X, diameter + 3, colour) + tube(from, from + 38, diameter * 2, colour);
/**
 * The origin is the free end of the handle. The blade starts at 54, 2 units before the handle
 * ends, so no gap shows.
 */
const shovel = (x: number, y: number) =>
  move(x, y, part(TIMBER, 2, rect(0, -2.5, 56, 5)), part(GUNMETAL, 2, rect(54, -7, 20, 14, undefined, 5)));

/**
 * The rivets come in pairs at y = -58 and 58, on the hull strip between 50 and 64. `as const`
 * keeps each pair a two-number tuple, as `rivets` requires. The shovel lies at y = 72, on the
 * fender outside that strip.
 */
function lightTank(): Svg {
  return group(
    tracks(-168, 112, 88, 36),
    bothSides(part(DARK_OLIVE, 3, rect(-150, 50, 226, 30, undefined, 3))),
    part(OLIVE, 8, path('M-160-46-140-64H46V-50H104V50H46V64H-140L-160 46z')),
    grille(-144, -32, 52, 64, 6),
    seams('M46-50V50M76-50V50M46 0H76'),
    rivets(
      ...[-120, -90, -60, -30, 0, 30].flatMap(
        (x) =>
          [
            [x, -58],
            [x, 58],
          ] as const,
      ),
    ),
    shovel(-140, 72),
    gun(20, 10, OLIVE),
    part(LIGHT_OLIVE, 12, path('M-72-22-48-48H4L34-24V24L4 48H-48L-72 22z')),
    hatch(-36, -16, 19, OLIVE),
    part(OLIVE, 3, rect(-36, 12, 40, 24, undefined, 3)),
  );
}

/**
 * The muzzle piece covers the last 18 units of the barrel and is 22 wide against the barrel's 14.
 * It takes its position from TANK_MUZZLE_X, so it follows the barrel if that moves.
 */
function mediumTank(): Svg {
  const [grey, light] = ['#78828a', '#98a2a9'];
  return group(
    tracks(-200, 116, 94, 36),
    bothSides(part('#565e64', 3, rect(-188, 56, 282, 34, undefined, 2))),
    part(grey, 8, path('M-194-60H-110V-70H48L62-56H108V56H62L48 70H-110V60H-194z')),
    bothSides(grille(-182, 14, 54, 36, 7), part(light, 2, rect(18, 26, 28, 30, undefined, 4))),
    seams('M62-56V56M-122-60V60'),
    grille(86, -40, 18, 80, 2),
    shovel(-150, -80),
    gun(2, 11, grey),
    tube(TANK_MUZZLE_X - 18, TANK_MUZZLE_X, 22, GUNMETAL, 5),
    part(grey, 6, rect(-126, -34, 30, 68, undefined, 7)),
    part(light, 12, path('M-100-30-66-56H-22L14-34V34L-22 56H-66L-100 30z')),
    hatch(-72, 0, 22, grey),
    hatch(-22, -20, 8, grey),
  );
}

/**
 * The side plates, from y = 50 to 96, hide the tracks at 56 to 90 except at the two ends. Plates
 * and hull are grouped before painting, so the camouflage runs over both as one surface, while the
 * tracks and turret stay plain.
 */
function heavyTank(): Svg {
  const [sand, light] = ['#bfa875', '#d3bf8f'];
  const hull = group(bothSides(rect(-184, 50, 278, 46, undefined, 14)), path('M-190-52H70L112-26V26L70 52H-190z'));
  return group(
    tracks(-196, 118, 90, 34),
    camouflaged('#6f7f78', 7, part(sand, 8, hull)),
    seams('M-180-52H80M-180 52H80'),
    bothSides(
      seams('M-130 56V92M-76 56V92M-22 56V92M32 56V92'),
      grille(-176, 8, 70, 34, 8),
      part(light, 3, path('M56 22H84L98 28 70 46H56z')),
    ),
    gun(10, 10, sand),
    part(light, 13, path('M-92-30Q-86-52-36-52 24-50 26 0 24 50-36 52-86 52-92 30z')),
    hatch(-48, -18, 21, sand),
    part(sand, 3, rect(-58, 14, 40, 24, undefined, 6)),
  );
}

/**
 * `tube` draws about y = 0 only, so the side drums are moved out to y = 72 and then mirrored. The
 * mirrored hatches span 4 to 38 on each side, leaving 8 units between them.
 */
function slopedTank(): Svg {
  const [green, light] = ['#67814f', '#84a067'];
  return group(
    tracks(-196, 108, 92, 42),
    bothSides(part('#455a36', 3, rect(-184, 56, 272, 32, undefined, 8))),
    part('#4e653c', 6, path('M-190-56-170-72H52L104-52V52L52 72H-170L-190 56z')),
    part(green, 6, rect(-164, -52, 208, 104, undefined, 4)),
    seams('M44-52 104-52M44 52 104 52'),
    grille(-158, -42, 30, 84, 5),
    bothSides(move(0, 72, tube(-164, -96, 22, green, 5)), grille(-118, 24, 40, 20, 6)),
    part(light, 3, rect(54, -38, 32, 30, undefined, 4)),
    gun(18, 12, green),
    part(light, 13, path('M-80-28-38-52Q10-54 34-20V20Q10 54-38 52L-80 28z')),
    bothSides(hatch(-34, 21, 17, green)),
  );
}

/**
 * Hull and turret are camouflaged in separate calls, each with its own second colour and seed, so
 * either can be changed without touching the other.
 */
function smallTank(): Svg {
  const [khaki, light] = ['#8e8552', '#a39a63'];
  const hull = part(khaki, 8, path('M-172-44-150-58H34L58-44H102V44H58L34 58H-150L-172 44z'));
  return group(
    tracks(-180, 110, 80, 30),
    camouflaged('#55633b', 3, bothSides(part('#6f683f', 3, rect(-160, 48, 240, 26, undefined, 4))), hull),
    bothSides(grille(-140, 16, 56, 30, 7), move(0, 62, tube(-168, -116, 15, '#7a4c30', 6))),
    seams('M58-44V44M82-44V44M-76-58V58'),
    gun(26, 10, khaki),
    camouflaged('#6b4a30', 9, part(light, 12, circle(-12, 0, 46), rect(-70, -18, 30, 36, undefined, 8))),
    line('M-40-46A54 54 0 0 1 22-42M-40 46A54 54 0 0 0 22 42', 3, GUNMETAL),
    hatch(-20, 12, 21, khaki),
  );
}

/** Two legs spread behind the axle, each with a spade at its end. */
const splitTrail = (length: number, degrees: number, width: number) =>
  bothSides(
    move(
      -22,
      16,
      turn(-degrees, tube(-length, 0, width, OLIVE), part(DARK_OLIVE, 4, path(`M${-length + 8} -16l-20-8v48l20-8z`))),
    ),
  );

/**
 * This gun is not set back, so its barrel ends at MUZZLE_X itself. The trail comes first and lies
 * under the axle and cradle. Each leg's tip, 168 long at 27 degrees, lands near x = -172, y = 92.
 */
const howitzer = group(
  splitTrail(168, 27, 19),
  part(GUNMETAL, 3, rect(-18, -84, 18, 168)),
  bothSides(tyre(-9, 84, 92, 30)),
  part(DARK_OLIVE, 6, rect(-56, -36, 76, 72, undefined, 10)),
  bothSides(part(LIGHT_OLIVE, 7, path('M20 14H36L30 50 14 70 2 64 16 46z')), ring(-38, 46, 10, 4, GUNMETAL)),
  tube(-96, 76, 38, OLIVE, 5),
  tube(-70, MUZZLE_X, 22, LIGHT_OLIVE),
  tube(-92, -58, 32, GUNMETAL, 4),
  tube(-40, 54, 11, DARK_OLIVE, 5),
  tube(130, MUZZLE_X, 26, GUNMETAL),
);

const antiTankCarriage = group(
  splitTrail(140, 22, 13),
  part(GUNMETAL, 3, rect(-16, -68, 14, 136)),
  bothSides(tyre(-9, 68, 70, 22)),
  part(DARK_OLIVE, 5, rect(-44, -24, 56, 48, undefined, 8)),
  part(LIGHT_OLIVE, 8, path('M6-62 20-64 40-22V22L20 64 6 62 18 20V-20z')),
  tube(-56, 66, 22, OLIVE, 4),
);

/**
 * Only the carriage is moved back by 40. The barrel stays outside that move, because shifting it
 * too would pull the muzzle away from 140.
 */
const antiTankGun = group(
  move(-40, 0, antiTankCarriage),
  tube(-92, MUZZLE_X, 11, LIGHT_OLIVE),
  tube(-108, -80, 20, GUNMETAL),
  tube(120, MUZZLE_X, 18, GUNMETAL, 4),
);

/**
 * The turn by 45 degrees also makes the arms fit. A pad at 156 with radius 21 reaches 177 along an
 * axis, beyond the picture's half-width of 147, but only about 131 on the diagonal.
 */
const antiAirMount = group(
  turn(45, around(4, tube(20, 150, 24, OLIVE), hatch(156, 0, 21, DARK_OLIVE))),
  part(DARK_OLIVE, 8, circle(0, 0, 74)),
  part(OLIVE, 4, circle(0, 0, 60)),
  around(12, rivets([0, 67])),
);

/** It turns about the origin, which the picture has 15 % from its left edge. */
const antiAirGun = move(
  -106,
  0,
  bothSides(part('#4a3a28', 4, rect(-28, 34, 30, 20, undefined, 7))),
  part(LIGHT_OLIVE, 8, rect(-38, -34, 100, 68, undefined, 10)),
  bothSides(
    move(
      0,
      16,
      tube(40, 240, 11, GUNMETAL),
      tube(-20, 110, 21, OLIVE, 4),
      part(GUNMETAL, 2, path('M226-6 250-10V10L226 6z')),
      rect(-8, -6, 30, 12, '#c9a441'),
    ),
  ),
  bothSides(part(LIGHT_OLIVE, 5, path('M62 28H74L64 55H52z'))),
);

const tank = (parts: Svg) => model(512, 320, move(-TANK_SETBACK, 0, parts));

/**
 * The anti-aircraft base and gun are separate pictures, so the gun can turn on its mount. The
 * gun's width of 302 and its shift of -106 belong together: (151 - 106) / 302 is about 15 %, the
 * pivot's place in the picture.
 */
export const landModels: Pictures = {
  infantry_1: soldier,
  gmc_cckw_truck: lorry,
  m3_stuart_tank: tank(lightTank()),
  panzer_4g_tank: tank(mediumTank()),
  matilda_mk2_tank: tank(heavyTank()),
  t34tank: tank(slopedTank()),
  chiha97_tank: tank(smallTank()),
  m101_artillery: model(440, 320, howitzer),
  m3_antitank: model(440, 320, antiTankGun),
  m1a1_antiAir_base: model(294, 296, antiAirMount),
  m1a1_antiAir_gun: model(302, 123, antiAirGun),
};
