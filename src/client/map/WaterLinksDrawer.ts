import { Graphics } from 'pixi.js';
import { findLineIntersectPoint, type Point, squaredDistanceBetweenPoints } from '@/simulation/maths/geometry';
import type { Province } from '@/simulation/provinces/Province';
import type { ClientGame } from '../game/ClientGame';
import { AlphaTweener } from './AlphaTweener';

const CLOSE_ZOOM = 1.5;
const FAR_ALPHA = 0.15;
/** In world units: how far a line reaches inland at each end, and the least length of a dash and of a gap. */
const OVERHANG = 14;
const DASH_LENGTH = 8;

/** The dashed lines across the straits that land units can cross. */
export class WaterLinksDrawer {
  /** How long a fade takes, in ms. */
  readonly showTime = 500;
  readonly maxAlpha = 0.5;
  private readonly fader: AlphaTweener;

  constructor(private readonly game: ClientGame) {
    game.waterLinkGraphics.alpha = this.maxAlpha;
    this.fader = new AlphaTweener(game, game.waterLinkGraphics, this.showTime);
  }

  /** Each link is a drawing of its own, so that it follows the wrap with its coasts. */
  drawLinks(links: readonly (readonly [number, number])[]): void {
    for (const link of links) {
      const [a, b] = link.map((id) => this.game.gameProcessor.PROVINCES.get(id));
      if (a && b) this.game.waterLinkGraphics.addChild(drawDashedLine(coastPoint(a, b), coastPoint(b, a)));
      else console.warn('Provinces for link not found', link);
    }
  }

  update(): void {
    if (this.game.camera.currentGameZoomScale > CLOSE_ZOOM) this.fader.show(this.maxAlpha);
    else this.fader.hide(FAR_ALPHA);
  }
}

/** Where the line between the two centres leaves `from` for the last time. */
function coastPoint({ id, centerPos: start, contourPolygons }: Province, { centerPos: end }: Province): Point {
  const crossings = contourPolygons.flatMap((ring) =>
    ring.flatMap(
      (point, i) =>
        findLineIntersectPoint([start.x, start.y], [end.x, end.y], point, ring[(i + 1) % ring.length]!) || [],
    ),
  );
  if (crossings.length === 0) console.warn(`Water Link intersection not found for province ${id}`);
  const remaining = (point: Point) => squaredDistanceBetweenPoints(point, end);
  return crossings.reduce((last, point) => (remaining(point) < remaining(last) ? point : last), start);
}

function drawDashedLine({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): Graphics {
  const line = new Graphics({ x: x1, y: y1, rotation: Math.atan2(y2 - y1, x2 - x1) });
  const length = Math.hypot(x2 - x1, y2 - y1) + 2 * OVERHANG;
  const stepCount = Math.floor(length / DASH_LENGTH);
  const along = (step: number) => (step * length) / stepCount - OVERHANG;
  for (let step = 0; step < stepCount; step += 2) line.moveTo(along(step), 0).lineTo(along(step + 1), 0);
  return line.stroke({ width: 3, color: 0xffffff });
}
