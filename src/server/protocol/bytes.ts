/**
 * Writes and reads binary data built from variable-length counts and byte runs preceded by their
 * length. The writer appends through put, which makes room first, and finish returns a copy. The
 * reader advances only through take, whose bounds check covers counts and byte runs alike.
 */
const MAX_VARUINT = 2 ** 31 - 1;

/** A buffer that grows as it is written. */
export class ByteWriter {
  private buffer = new Uint8Array(64);
  private view = new DataView(this.buffer.buffer);
  private length = 0;

  put(size: number, write: (view: DataView, offset: number) => void): void {
    if (this.length + size > this.buffer.length) {
      // Twice the length needed, so that copying stays rare: 60 bytes and 10 more give 140.
      const grown = new Uint8Array(2 * (this.length + size));
      grown.set(this.buffer);
      this.buffer = grown;
      this.view = new DataView(grown.buffer);
    }
    write(this.view, this.length);
    this.length += size;
  }

  /** Seven bits a byte, lowest first; the high bit says that more follow. */
  varuint(value: number): void {
    // 300 becomes 0xAC, 0x02.
    const more = value >>> 7;
    this.put(1, (view, offset) => view.setUint8(offset, (value & 0x7f) | (more ? 0x80 : 0)));
    if (more) this.varuint(more);
  }

  countedBytes(bytes: Uint8Array): void {
    this.varuint(bytes.length);
    // Looks up this.buffer only inside the callback, because put may just have replaced it.
    this.put(bytes.length, (_, offset) => this.buffer.set(bytes, offset));
  }

  finish(): Uint8Array<ArrayBuffer> {
    return this.buffer.slice(0, this.length);
  }
}

/** Throws instead of reading past the end. */
export class ByteReader {
  readonly view: DataView;
  private offset = 0;

  constructor(private readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get remaining(): number {
    return this.bytes.length - this.offset;
  }

  /** Moves on, and returns the offset of what was passed. */
  take(size: number): number {
    if (size > this.remaining) throw new Error('The data ends too early');
    this.offset += size;
    return this.offset - size;
  }

  varuint(): number {
    let value = 0;
    // Five bytes at most. Multiplying avoids the sign trouble of 32-bit shifts.
    for (let factor = 1; factor <= MAX_VARUINT; factor *= 0x80) {
      const byte = this.view.getUint8(this.take(1));
      value += (byte & 0x7f) * factor;
      if (byte < 0x80 && value <= MAX_VARUINT) return value;
    }
    throw new Error('A count is too large');
  }

  countedBytes(): Uint8Array {
    const start = this.take(this.varuint());
    // A view into the input, not a copy.
    return this.bytes.subarray(start, this.offset);
  }
}
