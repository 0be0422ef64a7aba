// MurmurHash3 over texts, a character standing for a byte. Hot: the state hash feeds it megabytes within one tick, and
// reading them as words from a buffer is over three times as fast as reading them character by character.

const encoder = new TextEncoder();
let bytes = new Uint8Array(0);
let words = new DataView(bytes.buffer);

const rotate = (word: number, bits: number) => (word << bits) | (word >>> (32 - bits));
const scramble = (word: number) => Math.imul(rotate(Math.imul(word, 0xcc9e2d51), 15), 0x1b873593);
const mix = (hash: number, word: number) => (Math.imul(rotate(hash ^ scramble(word), 13), 5) + 0xe6546b64) | 0;

class Hasher {
  private hash = 0;
  private length = 0;
  /** The characters that do not fill a word yet. */
  private rest = 0;

  add(text: string): void {
    let place = 0;
    while (place < text.length && this.length % 4 !== 0) this.addCharacter(text.charCodeAt(place++));
    if (text.length - place >= 4 && bufferIfAscii(text)) place = this.addWords(place, text.length);
    while (place < text.length) this.addCharacter(text.charCodeAt(place++));
  }

  result(): number {
    let hash = (this.rest > 0 ? this.hash ^ scramble(this.rest) : this.hash) ^ this.length;
    hash = Math.imul(hash ^ (hash >>> 16), 0x85ebca6b);
    hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
    return (hash ^ (hash >>> 16)) >>> 0;
  }

  /** The upper byte of a wide character overlaps its neighbour, or the start of the word. */
  private addCharacter(code: number): void {
    const slot = this.length++ % 4;
    this.rest ^= rotate(code, 8 * slot);
    if (slot < 3) return;
    this.hash = mix(this.hash, this.rest);
    this.rest = 0;
  }

  /** From the buffer. Returns where the last whole word ends. */
  private addWords(start: number, end: number): number {
    const view = words;
    let { hash } = this;
    let place = start;
    for (; place + 4 <= end; place += 4) hash = mix(hash, view.getInt32(place, true));
    this.hash = hash;
    this.length += place - start;
    return place;
  }
}

function bufferIfAscii(text: string): boolean {
  if (bytes.length < text.length) {
    bytes = new Uint8Array(2 * text.length);
    words = new DataView(bytes.buffer);
  }
  const { read, written } = encoder.encodeInto(text, bytes);
  return read === text.length && written === text.length;
}

/** The hash of the texts joined without separators, as an unsigned 32-bit number. */
export function hashTexts(texts: Iterable<string>): number {
  const hasher = new Hasher();
  for (const text of texts) hasher.add(text);
  return hasher.result();
}
