import type { Province } from '../provinces/Province';

export const BITS_PER_MASK_WORD = 32;

export function addToMask(mask: Uint32Array, { index }: Province): void {
  mask[index >>> 5]! |= 1 << (index & 31);
}

/**
 * The provinces that a country's aircraft or ships reach. Only a mod changes one in place. Hot: every wing asks in every
 * tick and every route at every step, so the answer comes from a bit mask, which stays in the processor's cache.
 */
export class ProvinceRange extends Set<Province> {
  private readonly mask: Uint32Array;

  constructor(provinces: readonly Province[], maskWordCount: number) {
    super();
    this.mask = new Uint32Array(maskWordCount);
    for (const province of provinces) this.add(province);
  }

  override add(province: Province): this {
    addToMask(this.mask, province);
    return super.add(province);
  }

  override delete(province: Province): boolean {
    this.mask[province.index >>> 5]! &= ~(1 << (province.index & 31));
    return super.delete(province);
  }

  override clear(): void {
    this.mask.fill(0);
    super.clear();
  }

  override has({ index }: Province): boolean {
    return (this.mask[index >>> 5]! & (1 << (index & 31))) !== 0;
  }

  matches(mask: Uint32Array): boolean {
    return mask.every((word, place) => word === this.mask[place]);
  }
}
