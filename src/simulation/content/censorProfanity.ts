import {
  asteriskCensorStrategy,
  englishDataset,
  englishRecommendedTransformers,
  RegExpMatcher,
  TextCensor,
} from 'obscenity';

const matcher = new RegExpMatcher({ ...englishDataset.build(), ...englishRecommendedTransformers });
const censor = new TextCensor().setStrategy(asteriskCensorStrategy());

/** Masks profane words with asterisks. For players' names and chat, never for the names of places. */
export function censorProfanity(text: string): string {
  try {
    return censor.applyTo(text, matcher.getAllMatches(text));
  } catch {
    return text;
  }
}
