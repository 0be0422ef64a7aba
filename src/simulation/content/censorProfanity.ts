import {
  asteriskCensorStrategy,
  DataSet,
  englishDataset,
  englishRecommendedTransformers,
  parseRawPattern,
  RegExpMatcher,
  TextCensor,
} from 'obscenity';

/** Plain words of other languages, or parts of them, that look like English profanity. */
const HARMLESS = Object.values({
  de: ['kanal', 'kkanal'],
  es: ['cumplamos', 'cumple', 'cumpli'],
  fr: ['assez', 'monténégro', 'rappel', 'sèment'],
  lt: ['balkanus', 'planus'],
  pl: ['cumach', 'stanął'],
  pt: ['cumpramos', 'cumprir', 'cumpriu'],
  tr: ['cumhuriyet', 'kazanal'],
  // Without their first letters, which may be capitals: the matcher lowers only Latin ones.
  uk: ['ороги', 'лебісцит'],
}).flat();

/** English profanity in which one of those parts would be found. */
const HIDDEN = ['cumachine', 'cumplease', 'cumpleasure', 'fuckanal', 'lickanal', 'spankanal', 'suckanal', 'wankanal'];

const { blacklistedTerms, whitelistedTerms = [] } = new DataSet<unknown>()
  .addAll(englishDataset)
  .addPhrase((phrase) => HIDDEN.reduce((all, word) => all.addPattern(parseRawPattern(word)), phrase))
  .build();

const matcher = new RegExpMatcher({
  blacklistedTerms,
  whitelistedTerms: [...whitelistedTerms, ...HARMLESS],
  ...englishRecommendedTransformers,
});
const censor = new TextCensor().setStrategy(asteriskCensorStrategy());

/** Masks profane words with asterisks. For players' names and chat, never for the names of places. */
export function censorProfanity(text: string): string {
  try {
    return censor.applyTo(text, matcher.getAllMatches(text));
  } catch {
    return text;
  }
}
