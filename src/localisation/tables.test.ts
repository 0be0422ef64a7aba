import { expect, it } from 'vitest';
import { present } from '@/simulation/testing/testWorld';
import { LANGUAGES } from './languages';
import { type Agreements, findTableFaults } from './testing/tableFaults';

const agreements = import.meta.glob<Agreements>('./testing/agreements/*.json', { eager: true, import: 'default' });

it.each(LANGUAGES.slice(1))(
  'the table of $id keeps all that it must of the English one',
  ({ id, nativeName, strings }) => {
    const agreed = present(agreements[`./testing/agreements/${id}.json`]);
    expect(Object.entries(strings)[0]).toEqual(['languageName', nativeName]);
    expect(findTableFaults(id, strings, agreed)).toEqual([]);
  },
);
