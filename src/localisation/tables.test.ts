/*
 * Runs every language table against the English one, using the agreements stored for that
 * language.
 */
import { expect, it } from 'vitest';
import { present } from '@/simulation/testing/testWorld';
import { formatMonthsDuration } from './durations';
import { LANGUAGES } from './languages';
import { fillText } from './placeholders';
import { type Agreements, findTableFaults } from './testing/tableFaults';

const agreements = import.meta.glob<Agreements>('./testing/agreements/*.json', { eager: true, import: 'default' });

// English comes first in LANGUAGES and is the measure itself, so it is skipped.
it.each(LANGUAGES.slice(1))(
  'the table of $id keeps all that it must of the English one',
  ({ id, nativeName, strings }) => {
    const agreed = present(agreements[`./testing/agreements/${id}.json`]);
    expect(Object.entries(strings)[0]).toEqual(['languageName', nativeName]);
    expect(findTableFaults(id, strings, agreed)).toEqual([]);
  },
);

it.each(LANGUAGES)(
  'no sentence about a reform ends on two stops in $id, where months may be abbreviated',
  ({ strings }) => {
    const { ideologyReformCivilWarDesc, ideologyReformPeacefulDesc } = strings;
    // 8 months end on the month word and 24 on the year word. If that word is abbreviated with a
    // stop, a stop after the placeholder would make two.
    const sentences = [ideologyReformCivilWarDesc, ideologyReformPeacefulDesc].flatMap((text) =>
      [8, 24].map((months) => fillText(text, formatMonthsDuration(strings, months))),
    );
    expect(sentences.filter((sentence) => sentence.includes('..'))).toEqual([]);
  },
);
