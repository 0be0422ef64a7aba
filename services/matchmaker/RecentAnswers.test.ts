/*
 * Checks that an answer is built once, then again after its life of a second or after newer ones
 * have crowded it out.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { RecentAnswers } from './RecentAnswers';

it('keeps answers for a while, and few of them for whoever asks for something else each time', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const answers = new RecentAnswers(1000);
  const isBuilt = (question: string) => {
    const build = vi.fn(() => new Uint8Array(16));
    answers.get(question, build);
    return build.mock.calls.length > 0;
  };
  expect([isBuilt('first'), isBuilt('first')]).toEqual([true, false]);
  // A five-digit question counts 16 + 10 + 512 = 538 bytes, so about 31,000 of them fit into 16
  // MiB.
  for (let i = 0; i < 40_000; i++) isBuilt(`${i}`);
  expect([isBuilt('39999'), isBuilt('first')]).toEqual([false, true]);
  vi.advanceTimersByTime(1000);
  expect(isBuilt('first')).toBe(true);
  expect(Reflect.get(answers, 'answers').size).toBe(1);
});
