import type { Page } from 'playwright-core';
import { TOUCH_HOLD_MS } from '@/app/device/device';
import { waitOnMap } from './game';
import { findOnMap, isOnMap, type MapTarget, middleOf, type Point, type Target } from './targets';
import { fingersOn } from './touch';

export type Button = 'left' | 'middle' | 'right';

/** In shares of the screen: a spot of the map that no panel covers. */
const OPEN_GROUND = { landscape: { x: 0.38, y: 0.36 }, upright: { x: 0.5, y: 0.56 } };
/** A pan is made in strokes no longer than this, in pixels, and a shorter one than the second would be a tap. */
const PAN_STROKE = { longest: 120, shortest: 16 };

/** A player's mouse, or on a touch screen his finger. It acts only through the browser's input. */
export class Hand {
  protected position: Point = { x: 0, y: 0 };
  private readonly touchScreen: ReturnType<typeof fingersOn>;
  private readonly touchesUnderWay: Promise<unknown>[] = [];

  constructor(
    readonly page: Page,
    readonly isFinger: boolean,
  ) {
    this.touchScreen = fingersOn(page);
  }

  /** A left click, or a tap. */
  async click(target: Target): Promise<void> {
    await this.approach(await this.reach(target));
    await this.down('left');
    await this.up('left');
  }

  /** A right click or a hold; with several targets, a drag across them. */
  async command(first: Target, ...further: Target[]): Promise<void> {
    const start = await this.reach(first);
    const path = await Promise.all(further.map((target) => this.find(target)));
    await this.approach(start);
    await this.down('right');
    if (this.isFinger) await this.hold();
    for (const point of path) await this.slide(point);
    await this.up('right');
  }

  /** Hovers or holds, for as long as `look` takes. */
  async inspect(target: Target, look: () => Promise<unknown>): Promise<void> {
    await this.approach(await this.reach(target));
    if (this.isFinger) await this.down('left');
    await this.hold();
    await look();
    if (this.isFinger) await this.up('left');
  }

  async drag(from: Point, to: Point, button: Button = 'left'): Promise<void> {
    await this.approach(from);
    await this.down(button);
    await this.slide(to);
    await this.up(button);
  }

  async pressKey(key: string): Promise<void> {
    await this.page.keyboard.press(key);
  }

  /** Lets the map draw what the last gesture has brought about. */
  async settle(): Promise<void> {
    await waitOnMap(this.page, 300);
  }

  /** Pans first, where a panel or the edge of the screen is in the way. */
  async reach(target: Target): Promise<Point> {
    if (!isOnMap(target)) return this.find(target);
    await this.settle();
    if (!(await findOnMap(this.page, target)).isFree) await this.bringIntoView(target);
    const { isFree, ...point } = await findOnMap(this.page, target);
    if (!isFree) throw new Error(`${JSON.stringify(target)} is out of reach`);
    return point;
  }

  async bringIntoView(target: MapTarget): Promise<void> {
    const { width = 0, height = 0 } = this.page.viewportSize() ?? {};
    const ground = OPEN_GROUND[width > height ? 'landscape' : 'upright'];
    const from = { x: ground.x * width, y: ground.y * height };
    const { x, y } = await findOnMap(this.page, target);
    const [dx, dy] = [from.x - x, from.y - y];
    const strokes = Math.hypot(dx, dy) < PAN_STROKE.shortest ? 0 : Math.ceil(Math.hypot(dx, dy) / PAN_STROKE.longest);
    for (let stroke = 0; stroke < strokes; stroke++) {
      await this.drag(from, { x: from.x + dx / strokes, y: from.y + dy / strokes }, 'middle');
    }
    await this.settle();
  }

  find(target: Target): Promise<Point> | Point {
    if (isOnMap(target)) return findOnMap(this.page, target);
    return 'x' in target ? target : middleOf(target);
  }

  protected async approach(point: Point): Promise<void> {
    this.position = point;
    if (!this.isFinger) await this.page.mouse.move(point.x, point.y);
  }

  protected async down(button: Button): Promise<void> {
    if (this.isFinger) await this.touch('touchStart', this.position);
    else await this.page.mouse.down({ button });
  }

  protected async slide(point: Point): Promise<void> {
    this.position = point;
    if (this.isFinger) await this.touch('touchMove', point);
    else await this.page.mouse.move(point.x, point.y);
  }

  protected async up(button: Button): Promise<void> {
    if (this.isFinger) await this.touch('touchEnd');
    else await this.page.mouse.up({ button });
    await this.touchesArrived();
  }

  /** The page's timers fire in order, so this one comes after the one that recognises a hold. */
  protected async hold(): Promise<void> {
    await this.touchesArrived();
    await this.page.evaluate((ms) => new Promise((resolve) => setTimeout(resolve, ms)), TOUCH_HOLD_MS);
  }

  /** Does not wait for the page: a busy one would take a finger that waits for its next event for a hold. */
  protected async touch(type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: Point[]): Promise<void> {
    const { touch } = await this.touchScreen;
    this.touchesUnderWay.push(touch(type, ...fingers));
  }

  protected async touchesArrived(): Promise<void> {
    await Promise.all(this.touchesUnderWay.splice(0));
  }
}
