// The headline face has only capitals, so headings are written in their ordinary case. Two languages need more.
import { readFileSync } from 'node:fs';
import opentype from 'opentype.js';
import type { Files } from '../drawing/output';
import { packageFile } from '../drawing/packages';

function readFont(family: string, subset: string, weight: number): opentype.Font {
  const file = packageFile(`@fontsource/${family}/files/${family}-${subset}-${weight}-normal.woff`);
  // A Buffer can be a view into a larger pool, so copying it first gives an ArrayBuffer with just
  // this font's bytes.
  return opentype.parse(new Uint8Array(readFileSync(file)).buffer);
}

function charactersOf(font: opentype.Font): string[] {
  // A glyph may carry several codes or none at all, so the lists are flattened into one.
  const codes = Array.from({ length: font.glyphs.length }, (_, index) => font.glyphs.get(index).unicodes).flat();
  // Control codes go, and so do codes past 0xffff, which take two UTF-16 units and would fail the
  // length test in inCapitals.
  return codes.filter((code) => code >= 0x20 && code < 0xffff).map((code) => String.fromCodePoint(code));
}

/** A font that draws each of the characters as its capital, by the rules of a language. */
async function inCapitals(sources: [opentype.Font, ...opentype.Font[]], characters: string[], locale: string) {
  // Glyph 0 stands for a missing character, so the first font with a higher index supplies the
  // drawing.
  const sourceOf = (character: string) => sources.find((font) => font.charToGlyphIndex(character) > 0);
  // Two sources may share characters; without the Set, one code would get two glyphs.
  const glyphs = [...new Set(characters)].sort().flatMap((character) => {
    const capital = character.toLocaleUpperCase(locale);
    // A capital of several letters, such as SS for ß, or one that no source has leaves the
    // character as it is. Turkish i becomes İ.
    const drawn = capital.length === 1 && sourceOf(capital) ? capital : character;
    const { path, advanceWidth } = sourceOf(drawn)?.charToGlyph(drawn) ?? {};
    const unicode = character.codePointAt(0);
    // The glyph keeps the code of the original character with the outline of its capital. A
    // character without a source is dropped.
    return path ? new opentype.Glyph({ name: `u${unicode}`, unicode, advanceWidth, path }) : [];
  });
  // Outlines are taken over without rescaling, so further sources must share the unitsPerEm of the
  // first.
  const [{ unitsPerEm, ascender, descender }] = sources;
  const missing = new opentype.Glyph({ name: '.notdef', advanceWidth: unitsPerEm / 2, path: new opentype.Path() });
  const names = { familyName: `Capitals ${locale}`, styleName: 'Regular' };
  const font = new opentype.Font({ ...names, unitsPerEm, ascender, descender, glyphs: [missing, ...glyphs] });
  return new Uint8Array(font.toArrayBuffer());
}

export function files(): Files {
  const [latin, cyrillic] = [readFont('oswald', 'latin', 500), readFont('oswald', 'cyrillic', 500)];
  return {
    'fonts/capitals-uk.otf': () => inCapitals([latin, cyrillic], [latin, cyrillic].flatMap(charactersOf), 'uk'),
    'fonts/capitals-tr.otf': () => inCapitals([readFont('bebas-neue', 'latin-ext', 400)], ['i'], 'tr'),
  };
}
