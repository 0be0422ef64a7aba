import MurmurHash3 from 'imurmurhash';

/** MurmurHash3 of the texts joined without separators, as an unsigned 32-bit number. */
export function hashTexts(texts: Iterable<string>): number {
  const hasher = new MurmurHash3();
  for (const text of texts) hasher.hash(text);
  return hasher.result();
}
