// What all routes do with a request. Every refusal has a `message` that may be shown to the player.
import type { HttpBindings } from '@hono/node-server';
import type { Context, MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { HTTPException } from 'hono/http-exception';
import type { User } from '@/server/protocol/lobby';
import { isRecord } from '@/simulation/foundations/values';
import type { Households } from '../limits/Households';
import type { Accounts } from './Accounts';
import type { JsonBytes } from './RecentAnswers';

/** No route takes more. */
export const MAX_BODY_BYTES = 4 * 2 ** 20;

/**
 * Throws, so `return refuse(...)` never yields a value; the form lets an expression or a branch
 * end in a refusal.
 */
export function refuse(status: HTTPException['status'], message: string): never {
  throw new HTTPException(status, { message });
}

/**
 * The handler throws instead of building a response, so an oversized body is answered like other
 * refusals.
 */
export function limitBody(maxBytes: number, message = 'The request is too large.') {
  return bodyLimit({ maxSize: maxBytes, onError: () => refuse(413, message) });
}

/**
 * 16 * 1024 = 16384 bytes.
 */
export const limitSmallBody = limitBody(16 * 2 ** 10);

/** What follows must not wait for the network, so the body comes in first. */
export function answerInTurn(households: Households): MiddlewareHandler<{ Bindings: HttpBindings }> {
  return async (context, next) => {
    // Hono keeps the text it has read, so a later bodyOf parses it without touching the network. A
    // failed read is swallowed here.
    if (context.req.method !== 'GET') await context.req.text().catch(() => '');
    const { incoming, outgoing } = context.env;
    // The rest of the chain runs inside the household's turn; false becomes a 408.
    const isAnswered = await households.of(incoming).turns.run(outgoing, next);
    if (!isAnswered) refuse(408, 'The request was given up.');
  };
}

export async function bodyOf(context: Context): Promise<Record<string, unknown>> {
  // Broken JSON turns into null, which isRecord rejects, so it gets the same 400 as an array or a
  // number would.
  const body: unknown = await context.req.json().catch(() => null);
  return isRecord(body) ? body : refuse(400, 'The body must be a JSON object.');
}

export const sendJson = (context: Context, json: JsonBytes) =>
  context.body(json, 200, { 'Content-Type': 'application/json' });

export function senderOf(context: Context, accounts: Accounts): User {
  // Without a matching header the token is undefined, and authenticate still decides.
  const token = /^Bearer (.+)$/.exec(context.req.header('Authorization') ?? '')?.[1];
  return accounts.authenticate(token) ?? refuse(401, 'You are not signed in. Reload the game to sign in again.');
}
