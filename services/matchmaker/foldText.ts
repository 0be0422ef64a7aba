const BLANKS = /[\s\p{Default_Ignorable_Code_Point}\u2800]/gu;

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
