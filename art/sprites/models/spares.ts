// Models that no country of the game uses. They are there for mods.
import { INK } from '../../drawing/filters';
import type { Pictures } from '../../drawing/picture';
import {
  bothSides,
  circle,
  each,
  ellipse,
  group,
  line,
  move,
  path,
  rect,
  type Svg,
  times,
  within,
} from '../../drawing/svg';
import { canopy, nacelle } from './aircraft';
import { GLASS, GUNMETAL, grille, hatch, model, part, ROUNDNESS, seams, tube } from './parts';

/**
 * The side fins go first, so the hull covers their roots. The shading is laid on before the deck,
 * which keeps the deck flat. The slots at y = 31 fall between the deck's edge at 21 and the hull's
 * at 46.
 */
function submarine(): Svg {
  // Used twice, for the painted hull and for the shading over it, so the two always match.
  const hull = 'M500 0C460-26 380-42 250-46H-200C-340-44-450-26-498-6V6C-450 26-340 44-200 46H250C380 42 460 26 500 0z';
  // Also the clip for the 60 cross slats, which are 48 long and would otherwise stick out beyond
  // the deck.
  const deck = 'M470 0C420-14 340-20 240-21H-220C-330-19-410-12-470 0-410 12-330 19-220 21H240C340 20 420 14 470 0z';
  return group(
    bothSides(part('#6b767c', 3, path('M-430 0-452 44H-480L-488 0z'), path('M390 20 372 58H350L344 20z'))),
    part('#7d888e', 9, path(hull)),
    path(hull, ROUNDNESS),
    bothSides(times(16, (i) => rect(i * 38 - 320, 31, 20, 4, '#2b3034'))),
    part('#566067', 3, path(deck)),
    within(
      path(deck),
      times(60, (i) => rect(i * 16 - 480, -24, 2, 48, '#454d53')),
    ),
    line('M486 0H110M-70 0H-486', 1.6, INK),
    each([330, -250, -380], (x) => hatch(x, 0, 12, '#6b767c')),
    part('#8b969c', 12, path('M98 0Q92-23 52-24H-42Q-66-22-72 0-66 22-42 24H52Q92 23 98 0z')),
    part('#4b545a', 2, path('M80 0Q76-14 50-15H8V15H50Q76 14 80 0z')),
    circle(34, 0, 6, GUNMETAL),
    circle(16, 0, 5, GUNMETAL),
    grille(-58, -13, 44, 26, 6),
    move(170, 0, part('#8b969c', 5, circle(0, 0, 15)), tube(8, 74, 7, GUNMETAL), hatch(0, 0, 9, '#a2acb1')),
  );
}

/** Where the game puts its two propellers. */
const BOOMS_Y = [-55, 54];

/**
 * The booms stand at -55 and 54, not quite symmetrical, so they are placed one by one from BOOMS_Y
 * instead of being mirrored. Each boom is drawn about y = 0, as `tube` needs, and then moved.
 * Tail, wings, booms and pod follow in that order, each hiding the joints of the one below.
 */
function twinBoomFighter(): Svg {
  const olive = '#868b62';
  // One half only, starting on the centre line; `bothSides` adds the other. The panel lines may
  // overrun it, because `within` clips them.
  const wing = 'M26 0 18 60-8 166Q-20 176-34 164L-52 60-54 0z';
  const boom = 'M34-10C10-17-20-17-60-12L-188-4V4L-60 12C-20 17 10 17 34 10z';
  const pod = 'M72 0Q66-15 34-17H-30Q-64-12-84 0-64 12-30 17H34Q66 15 72 0z';
  return group(
    part(olive, 5, rect(-190, -74, 30, 148, undefined, 8)),
    bothSides(
      part(olive, 6, path(wing)),
      within(path(wing), seams('M12 20-14 168M-34 30-24 160M-60 100H30M-60 136H30')),
    ),
    each(BOOMS_Y, (y) =>
      move(
        0,
        y,
        part(olive, 7, path(boom)),
        path(boom, ROUNDNESS),
        tube(14, 30, 24, '#c23b2e', 8),
        hatch(-62, 0, 8, '#6d7250'),
        part(olive, 4, ellipse(-178, 0, 24, 3.5)),
      ),
    ),
    part(olive, 8, path(pod)),
    path(pod, ROUNDNESS),
    times(4, (i) => rect(64, i * 5 - 9, 20, 2.5, GUNMETAL)),
    canopy(-4, 30, 12),
  );
}

/**
 * The engines are chosen by distance from the centre line: those at 82 pass 176 to `nacelle`,
 * those at 172 pass 140. The nose glass is a plain rectangle from 196 to 236, cut to the rounded
 * nose, which ends at 222.
 */
function fourEnginedBomber(): Svg {
  const olive = '#6f7551';
  const wing = 'M92 0 82 84 34 298Q26 312 8 308T-10 290L-28 84-30 0z';
  const fuselage = 'M222 0C220-20 196-26 160-26H-40L-228-7V7L-40 26H160C196 26 220 20 222 0z';
  return group(
    part(olive, 7, bothSides(path(wing), path('M-150 0-172 104Q-186 114-200 104L-212 0z'))),
    bothSides(within(path(wing), seams('M66 20 14 300M-8 90 2 296M-40 180H90M-40 240H90'))),
    each(
      [
        [132, -82],
        [132, 82],
        [108, -172],
        [108, 172],
      ] as const,
      ([x, y]) => nacelle(x, y, Math.abs(y) < 100 ? 176 : 140, 36, olive),
    ),
    part(olive, 10, path(fuselage)),
    path(fuselage, ROUNDNESS),
    within(
      path(fuselage),
      rect(196, -30, 40, 60, GLASS),
      seams('M196-30V30M208-30V30M196 0H222M90-30V30M-50-30V30M-130-30V30', 2),
    ),
    canopy(136, 24, 15),
    hatch(96, 0, 12, olive),
    part(INK, 4, circle(-70, 0, 11, GLASS)),
    part(olive, 6, path('M-96-5-150-4H-226V4H-150L-96 5z')),
  );
}

/**
 * What differs between the jets. `jet` supplies the drawing order, panel lines, nose tip and
 * canopy size.
 */
interface Jet {
  /**
   * Colours the body, wings and tailplane. The fins bring their own colour.
   */
  paint: string;
  /** The right halves of its outlines. */
  body: string;
  /**
   * Its root must lie inside the body's edge, because the body is drawn later and hides the joint:
   * the first jet's wing starts at y = 40 under a body about 53 to 60 wide on that side.
   */
  wing: string;
  tailplane: string;
  /**
   * Drawn as given and not mirrored by `jet`, so a pair must already contain both sides.
   */
  fins: Svg;
  /** The centres of its nozzles. */
  nozzlesY: readonly number[];
  /**
   * Distance along the centre line, positive towards the nose.
   */
  cockpitX: number;
}

/**
 * The nozzles come first, so the body covers their front ends: they start at -196, while the
 * bodies reach back to -204 and -206. The body's panel lines are clipped to both mirrored halves
 * together, which lets one line cross the whole width.
 */
function jet({ paint, body, wing, tailplane, fins, nozzlesY, cockpitX }: Jet): Svg {
  return group(
    each(nozzlesY, (y) => move(0, y, tube(-236, -196, 34, GUNMETAL, 6), grille(-234, -12, 30, 24, 4))),
    bothSides(part(paint, 5, path(tailplane))),
    bothSides(
      part(paint, 6, path(wing)),
      within(path(wing), seams('M60 40-110 210M-96 40-84 220M-40 90H40M-120 140H0')),
    ),
    bothSides(part(paint, 7, path(body))),
    within(bothSides(path(body)), seams('M170-60V60M60-70V70M-40-70V70M-130-70V70M60-24H-180M60 24H-180', 2)),
    fins,
    part('#3b4045', 2, path('M250 0Q240-6 222-7V7Q240 6 250 0z')),
    canopy(cockpitX, 42, 14),
  );
}

/**
 * The nozzles are 34 wide, so centres at -26 and 26 leave 18 units between them.
 */
const stealthFighter = jet({
  paint: '#8f999f',
  body: 'M250 0Q190 22 130 28L96 52 20 60H-150L-204 48V0z',
  wing: 'M84 40-64 222H-96L-150 60V40z',
  tailplane: 'M-130 44-196 150H-224L-238 96-212 44z',
  fins: bothSides(part('#a4adb2', 9, path('M-92 54-160 76-186 76-168 56z'))),
  nozzlesY: [-26, 26],
  cockpitX: 134,
});

/**
 * A single fin lies along the centre line, so it is drawn whole and needs no mirroring.
 */
const lightJetFighter = jet({
  paint: '#a3abb0',
  body: 'M250 0Q200 14 160 18L90 34 0 38H-160L-206 24V0z',
  wing: 'M66 30-66 210H-104L-112 36z',
  tailplane: 'M-138 24-200 112H-230L-218 24z',
  fins: part('#b9c0c4', 10, path('M-70-3-150-5H-232V5H-150L-70 3z')),
  nozzlesY: [0],
  cockpitX: 132,
});

/**
 * Wingspan runs along the picture's height, so a wider wing needs a larger second number. The
 * twin-boom wing reaches about 171 of the 180 available on each side, and the outline needs some
 * of the rest.
 */
export const spareModels: Pictures = {
  uboat: model(1024, 240, submarine()),
  p38_fighter: model(422, 360, twinBoomFighter()),
  'b-17_strategic': model(512, 640, fourEnginedBomber()),
  f22fighter6: model(512, 640, stealthFighter),
  f16fighter6: model(535, 640, lightJetFighter),
};
