import type { Locator, Page } from 'playwright-core';
import sharp, { type Sharp } from 'sharp';
import { clamp } from '@/app/clamp';
import { TOUCH_HOLD_MS } from '@/app/device/device';
import { type Button, Hand } from '../../e2e/support/Hand';
import type { Point } from '../../e2e/support/targets';
import { marks } from './marks';
import { CLIP, type Mark, type Reel } from './Reel';
import { advance, askForSpeed, skipTime } from './studio';

export interface Box extends Point {
  width: number;
  height: number;
}

const PACE_MS = { glide: 550, press: 200, slide: 500, hold: 450, afterwards: 450, pinch: 700 };
/** The page is shot at half the clip's rate, unless the map moves under a finger. */
const SHOT_MS = 2 * CLIP.frameMs;
/** In pixels of the page: the room that the cut leaves around what it follows. */
const ROOM = { pointer: 70, panel: 12 };

const between = (from: Point, to: Point, share: number): Point => ({
  x: from.x + (to.x - from.x) * share,
  y: from.y + (to.y - from.y) * share,
});

/** The eased progress at each frame of a motion. */
function sharesOver(ms: number, frameMs = CLIP.frameMs): number[] {
  const count = Math.round(ms / frameMs);
  return Array.from({ length: count }, (_, frame) => (1 - Math.cos((Math.PI * (frame + 1)) / count)) / 2);
}

/**
 * A hand that takes its time, and is filmed. The clip shows a cut of the page, which follows it. Shots are dear, so
 * the hand is drawn in afterwards, and travels over the last shot for as long as the page does not change.
 */
export class FilmedHand extends Hand {
  private picture: Buffer = Buffer.alloc(0);
  private mark: Mark;
  private secondMark: [Mark, Point] | null = null;

  constructor(
    page: Page,
    isFinger: boolean,
    private readonly reel: Reel,
    private cut: Box,
  ) {
    super(page, isFinger);
    this.position = { x: cut.x + 0.75 * cut.width, y: cut.y + 0.7 * cut.height };
    this.mark = this.idleMark;
  }

  /** For a scene in which the player only looks on. */
  withdraw(): void {
    this.position = { x: -CLIP.width, y: 0 };
  }

  /** Holds the picture. */
  rest(ms: number): void {
    for (let passed = 0; passed < ms; passed += CLIP.frameMs) {
      const shown: [Mark, Point][] = [[this.mark, this.position], ...(this.secondMark ? [this.secondMark] : [])];
      this.reel.addFrame(
        this.picture,
        shown.map(([mark, point]) => [mark, this.inClip(point)]),
      );
    }
  }

  /** Lets time pass, and takes one shot at its end. */
  async shoot(ms = SHOT_MS): Promise<void> {
    await this.touchesArrived();
    await advance(this.page, ms);
    this.picture = await toPicture(sharp(await this.capture(this.cut)));
  }

  /** Films the world as it runs, and pauses it again. `isOver` is asked in the page, and can end it early. */
  async watch(ms: number, speed: number, isOver?: () => boolean): Promise<void> {
    await askForSpeed(this.page, speed);
    for (let passed = 0; passed < ms; passed += SHOT_MS) {
      await this.shoot();
      this.rest(SHOT_MS);
      if (isOver && (await this.page.evaluate(isOver))) break;
    }
    await askForSpeed(this.page, 0);
  }

  /** Moves the cut to a panel, and leaves time to read it. */
  async read(panel: Locator, ms = 2000): Promise<void> {
    const box = await panel.evaluate((element): Box => element.getBoundingClientRect().toJSON());
    const cut = this.cutAround(box, ROOM.panel);
    if (cut.x !== this.cut.x || cut.y !== this.cut.y) await this.glide(this.position, cut);
    this.rest(ms);
  }

  /** `reaches` are the distances of each finger from the middle, in turn. */
  async pinch(middle: Point, ...reaches: [number, ...number[]]): Promise<void> {
    const place = async (type: 'touchStart' | 'touchMove', reach: number) => {
      this.position = { x: middle.x + reach, y: middle.y - reach / 3 };
      this.secondMark = [this.mark, { x: middle.x - reach, y: middle.y + reach / 3 }];
      await this.touch(type, this.position, this.secondMark[1]);
      await this.shoot(CLIP.frameMs);
      this.rest(CLIP.frameMs);
    };
    let [from] = reaches;
    await this.approach({ x: middle.x + from, y: middle.y - from / 3 });
    this.mark = marks.finger.down;
    await place('touchStart', from);
    for (const to of reaches.slice(1)) {
      for (const share of sharesOver(PACE_MS.pinch)) await place('touchMove', from + (to - from) * share);
      this.rest(PACE_MS.press);
      from = to;
    }
    this.secondMark = null;
    await this.up('left');
  }

  override async pressKey(key: string): Promise<void> {
    const { x, y, width, height } = this.cut;
    this.secondMark = [await marks.key(key.toUpperCase()), { x: x + 0.72 * width, y: y + 0.3 * height }];
    this.rest(PACE_MS.afterwards);
    await super.pressKey(key);
    await this.showOutcome();
    this.secondMark = null;
  }

  /** Every gesture ends on a fresh shot already. */
  override async settle(): Promise<void> {}

  protected override async approach(point: Point): Promise<void> {
    await this.glide(point, this.cutAround({ ...point, width: 0, height: 0 }, ROOM.pointer));
    await super.approach(point);
  }

  protected override async down(button: Button): Promise<void> {
    await super.down(button);
    this.mark = this.isFinger ? marks.finger.down : marks.mouse[button === 'right' ? 'right' : 'left'];
    this.rest(PACE_MS.press);
  }

  protected override async slide(point: Point): Promise<void> {
    const from = this.position;
    const shotMs = this.mark === marks.finger.down ? CLIP.frameMs : SHOT_MS;
    for (const share of sharesOver(PACE_MS.slide, shotMs)) {
      await super.slide(between(from, point, share));
      // No time passes for the page, in which a finger that sets out slowly would count as held.
      await this.shoot(1);
      this.rest(shotMs);
    }
  }

  protected override async hold(): Promise<void> {
    await this.touchesArrived();
    await skipTime(this.page, 2 * TOUCH_HOLD_MS);
    if (this.isFinger) {
      this.rest(PACE_MS.hold);
      this.mark = marks.finger.held;
    }
    await this.shoot();
    this.rest(PACE_MS.press);
  }

  protected override async up(button: Button): Promise<void> {
    await super.up(button);
    this.mark = this.idleMark;
    await this.showOutcome();
  }

  private async showOutcome(): Promise<void> {
    await skipTime(this.page, PACE_MS.afterwards);
    await this.shoot();
    this.rest(PACE_MS.afterwards);
  }

  private get idleMark(): Mark {
    return marks[this.isFinger ? 'finger' : 'mouse'].idle;
  }

  private inClip({ x, y }: Point): Point {
    const scale = CLIP.width / this.cut.width;
    return { x: (x - this.cut.x) * scale, y: (y - this.cut.y) * scale };
  }

  private get screen(): Box {
    return { x: 0, y: 0, width: 0, height: 0, ...this.page.viewportSize() };
  }

  /** The nearest cut that holds the box, or at least its top left corner. */
  private cutAround(box: Box, room: number): Box {
    const along = (axis: 'x' | 'y', side: 'width' | 'height') => {
      const start = Math.min(box[axis] - room, Math.max(this.cut[axis], box[axis] + box[side] + room - this.cut[side]));
      return clamp(Math.round(start), 0, this.screen[side] - this.cut[side]);
    };
    return { ...this.cut, x: along('x', 'width'), y: along('y', 'height') };
  }

  /** Moves the hand and the cut, over a page that stands still. */
  private async glide(point: Point, cut: Box): Promise<void> {
    const from = { position: this.position, cut: this.cut };
    const whole = cut.x === from.cut.x && cut.y === from.cut.y ? null : sharp(await this.capture(this.screen));
    const scale = ((await whole?.metadata())?.width ?? 0) / this.screen.width;
    for (const share of sharesOver(PACE_MS.glide)) {
      this.position = between(from.position, point, share);
      this.cut = { ...cut, ...between(from.cut, cut, share) };
      if (whole) this.picture = await toPicture(whole.clone().extract(inPixels(this.cut, scale)));
      this.rest(CLIP.frameMs);
    }
    this.cut = cut;
  }

  private capture(clip: Box): Promise<Buffer> {
    return this.page.screenshot({ clip, type: 'jpeg', quality: 92, caret: 'initial' });
  }
}

function inPixels({ x, y, width, height }: Box, scale: number) {
  const scaled = (length: number) => Math.floor(length * scale);
  return { left: scaled(x), top: scaled(y), width: scaled(width), height: scaled(height) };
}

function toPicture(shot: Sharp): Promise<Buffer> {
  return shot.resize(CLIP.width, CLIP.height, { fit: 'fill' }).ensureAlpha().raw().toBuffer();
}
