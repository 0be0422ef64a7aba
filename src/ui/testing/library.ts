// A library at the other end of `fetch`, whose answers the test gives.
import { flushPromises } from '@vue/test-utils';
import { onTestFinished, vi } from 'vitest';
import { auth } from '@/server/online/auth';

/** A response or a failure as it is; anything else as JSON. */
type Answer = Response | Error | object;

export const refusal = (status: number, message = 'Refused') => Response.json({ message }, { status });
export const cutAnswer = () => new Response('{"scenarioId": "');

/** Returns the requests that wait for an answer, oldest first. */
export function fakeLibrary() {
  const waiting: { path: string; body: unknown; answer(answer: Answer): Promise<void> }[] = [];
  const login = vi.spyOn(auth, 'login').mockResolvedValue({ gameToken: 'secret', user: { id: 'me', name: 'Me' } });
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(
    (url, options) =>
      new Promise((resolve, reject) => {
        const path = String(url).split('/scenarios/')[1];
        if (!path) return;
        const request = {
          path,
          body: options?.body && JSON.parse(String(options.body)),
          async answer(answer: Answer) {
            waiting.splice(waiting.indexOf(request), 1);
            if (answer instanceof Error) reject(answer);
            else resolve(answer instanceof Response ? answer : Response.json(answer));
            await flushPromises();
          },
        };
        waiting.push(request);
      }),
  );
  onTestFinished(() => {
    login.mockRestore();
    fetch.mockRestore();
  });
  return waiting;
}
