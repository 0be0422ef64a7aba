/*
 * Fills a library with enough content to make its requests cost something. Authors sign in and
 * publish first, and the ids of their scenarios form the pool from which readers then draw what
 * they download and rate. The choices come from a seeded generator, so each run has the same
 * spread of names, popularity and stars, while the ids themselves are new.
 */
import { randomUUID } from 'node:crypto';
import { createRandom } from '@/simulation/maths/random';
import { createTestScenario } from '@/simulation/testing/testMap';
import { readSubmission } from '../../services/matchmaker/library/readSubmission';
import type { OnlineServices } from '../../services/OnlineServices';

const AUTHORS = 1000;
const SCENARIOS_PER_AUTHOR = 10;
const READERS = 2000;
const SCENARIOS_PER_READER = 50;
const WORDS = ['War', 'Empire', 'Kaiser', 'Red', 'Pacific', 'Winter', 'Union', 'Europe', 'Війна', '帝国'];

/** 10,000 scenarios, 100,000 ratings and as many downloads. All are of today, so every time window counts them all. */
export function stockLibrary({ accounts, library }: OnlineServices): void {
  const { quick: chance } = createRandom('library');
  // A draw lies from 0 up to but not including 1, so the index stays inside a list that is not
  // empty: 0.5 of ten words gives index 5, Winter.
  const pick = <T>(options: T[], draw = chance()) => options[Math.floor(draw * options.length)]!;
  const newAccountId = () => accounts.signIn(randomUUID(), 'Somebody').user.id;
  const texts = { shortDescription: 'x'.repeat(80), longDescription: 'x'.repeat(500) };

  const scenarioIds = Array.from({ length: AUTHORS }, newAccountId).flatMap((authorId) =>
    Array.from({ length: SCENARIOS_PER_AUTHOR }, () => {
      const scenario = createTestScenario({ ...texts, displayName: `${pick(WORDS)} of ${pick(WORDS)}` });
      return library.publish(authorId, readSubmission({ ...scenario, scenarioId: randomUUID() })).scenarioId;
    }),
  );

  // One transaction around all readers, so their many small writes to this database are committed
  // together and not one by one. `transaction` returns a function, hence the call at the end.
  accounts.database.transaction(() => {
    for (const readerId of Array.from({ length: READERS }, newAccountId)) {
      const chosen = new Set<string>();
      // A few scenarios are far more popular than the rest.
      while (chosen.size < SCENARIOS_PER_READER) chosen.add(pick(scenarioIds, chance() ** 3));
      for (const scenarioId of chosen) {
        library.download(readerId, scenarioId);
        library.rate(readerId, scenarioId, pick([1, 2, 3, 4, 5]), { admitVote: () => true });
      }
    }
  })();
}
