const BLANKS = /[\s\p{Default_Ignorable_Code_Point}\u2800]/gu;

/** A NUL ends a stored text early, and a mark of direction lets "yrollaM" read "Mallory". */
const UNSEEN_SIGNS = /[\p{Cc}\p{Bidi_Control}]/gu;

/** Joiners stay, since Persian, Indian scripts and emoji are written with them. */
export const dropUnseenSigns = (text: string): string => text.replace(UNSEEN_SIGNS, '');

/** One spelling for all cases of a text. Lower case would not do: it has two sigmas, and Turkish two of i. */
export function foldCase(text: string): string {
  return text
    .normalize('NFC')
    .toLowerCase()
    .toUpperCase()
    .replaceAll('I\u0307', 'I')
    .replace(/\p{Cc}/gu, ' ');
}

/** One spelling for all names that a reader would take for each other. Empty for a name that nobody could see. */
export const foldName = (name: string): string => foldCase(name.normalize('NFKC')).replace(BLANKS, '');
