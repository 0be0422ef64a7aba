import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import encoding, { type H264MP4Encoder } from 'h264-mp4-encoder';
import sharp from 'sharp';
import type { Point } from '../../e2e/support/targets';

export const CLIP = { width: 960, height: 720, frameMs: 50 };
const LENGTH_MS = { least: 4000, most: 12_000 };
const QUANTISER = 30;

/** A picture with an alpha channel, whose middle is laid on a point of the frame. */
export interface Mark {
  pixels: Buffer;
  size: number;
}

export async function drawMark(size: number, shapes: string): Promise<Mark> {
  const viewBox = `${-size / 2} ${-size / 2} ${size} ${size}`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="${viewBox}">${shapes}</svg>`;
  return { size, pixels: await sharp(Buffer.from(svg)).ensureAlpha().raw().toBuffer() };
}

/** One clip, as it is being encoded. */
export class Reel {
  lengthMs = 0;

  private constructor(private readonly encoder: H264MP4Encoder) {}

  static async create(): Promise<Reel> {
    const encoder = await encoding.createH264MP4Encoder();
    encoder.width = CLIP.width;
    encoder.height = CLIP.height;
    encoder.frameRate = 1000 / CLIP.frameMs;
    encoder.quantizationParameter = QUANTISER;
    // One key frame: each costs as much as many seconds of a pointer on a resting map.
    encoder.groupOfPictures = LENGTH_MS.most / CLIP.frameMs;
    encoder.speed = 5;
    encoder.initialize();
    return new Reel(encoder);
  }

  /** `picture` is in RGBA, and is left as it is. */
  addFrame(picture: Buffer, marks: [Mark, Point][]): void {
    const frame = Buffer.from(picture);
    for (const [mark, point] of marks) layOver(frame, mark, point);
    this.encoder.addFrameRgba(frame);
    this.lengthMs += CLIP.frameMs;
  }

  get missingMs(): number {
    return Math.max(0, LENGTH_MS.least - this.lengthMs);
  }

  /** Returns the size of the file. */
  save(path: string): number {
    if (this.lengthMs > LENGTH_MS.most) throw new Error(`${path} would last ${this.lengthMs} ms`);
    this.encoder.finalize();
    const bytes = this.encoder.FS.readFile(this.encoder.outputFilename);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, bytes);
    this.encoder.delete();
    return bytes.length;
  }
}

function layOver(frame: Buffer, { pixels, size }: Mark, middle: Point): void {
  const [left, top] = [Math.round(middle.x - size / 2), Math.round(middle.y - size / 2)];
  for (let y = Math.max(0, top); y < Math.min(CLIP.height, top + size); y++) {
    for (let x = Math.max(0, left); x < Math.min(CLIP.width, left + size); x++) {
      const from = 4 * ((y - top) * size + x - left);
      const to = 4 * (y * CLIP.width + x);
      const alpha = pixels[from + 3]! / 255;
      for (let channel = 0; channel < 3; channel++) {
        frame[to + channel] = alpha * pixels[from + channel]! + (1 - alpha) * frame[to + channel]!;
      }
    }
  }
}
