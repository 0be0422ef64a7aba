/*
 * Offers each recipe as an Ogg file whose sound is synthesised and encoded when its maker is
 * called, with a new encoder every time.
 */
import { createOggEncoder } from 'wasm-media-encoders';
import type { Files } from '../drawing/output';
import { soundMakers } from './recipes';
import { SAMPLE_RATE, type Sound } from './synth';

const VORBIS_QUALITY = 2;

async function encode(sound: Sound): Promise<Uint8Array> {
  const encoder = await createOggEncoder();
  // The fixed serial number keeps it from varying between runs.
  encoder.configure({ channels: 1, sampleRate: SAMPLE_RATE, vbrQuality: VORBIS_QUALITY, oggSerialNo: 1 });
  // The encoder hands out its own memory, which the next call overwrites.
  const body = Buffer.from(encoder.encode([sound]));
  // Finalizing yields the rest of the stream, so it must come last.
  return Buffer.concat([body, encoder.finalize()]);
}

export function files(): Files {
  return Object.fromEntries(soundMakers.map(([name, make]) => [`sounds/prodFx/${name}.ogg`, () => encode(make())]));
}
