/*
 * Turns HTTP requests into calls of the library. A request passes the token check, a limit on its
 * body if it has one, and its turn, before its handler checks the input. Listings and documents go
 * out as the bytes that the library made, other results by way of context.json. Publishing does
 * its cheap checks first and parses the body last.
 */
import type { HttpBindings } from '@hono/node-server';
import { type Context, Hono } from 'hono';
import { MAX_SCENARIO_IDS, MAX_STARS } from '@/server/protocol/library';
import { normalizeSearchQuery } from '@/simulation/content/searchQueryRules';
import type { Households } from '../../limits/Households';
import type { Accounts } from '../Accounts';
import {
  answerInTurn,
  bodyOf,
  limitBody,
  limitSmallBody,
  MAX_BODY_BYTES,
  refuse,
  senderOf,
  sendJson,
} from '../requests';
import { checkOutline } from './checkOutline';
import type { Library } from './Library';
import { isSortKey } from './listings';
import { readSubmission } from './readSubmission';

const limitPublication = limitBody(
  MAX_BODY_BYTES,
  'The scenario is larger than 4 MB. Remove some events or countries.',
);
/**
 * A thousand UUIDs with quotation marks and commas take about 39,000 bytes, so a full list fits.
 */
const limitIdList = limitBody(64 * 2 ** 10);

async function scenarioIdsOf(context: Context): Promise<string[]> {
  const { scenarioIds: ids } = await bodyOf(context);
  // The length is checked first, so the ids of too long a list are not looked at.
  if (Array.isArray(ids) && ids.length <= MAX_SCENARIO_IDS && ids.every((id) => typeof id === 'string')) return ids;
  return refuse(400, `The request must list the ids of at most ${MAX_SCENARIO_IDS} scenarios.`);
}

function starsOf(rating: unknown): number {
  // isInteger turns down 2.5 and NaN alike.
  if (typeof rating === 'number' && Number.isInteger(rating) && rating >= 1 && rating <= MAX_STARS) return rating;
  return refuse(400, `A rating is a whole number from 1 to ${MAX_STARS}.`);
}

/** A token is checked before the body is read, and again after it: the account may have been deleted meanwhile. */
export function createLibraryRoutes(accounts: Accounts, library: Library, households: Households) {
  const accountIdOf = (context: Context) => senderOf(context, accounts).id;
  const inTurn = answerInTurn(households);

  return new Hono<{ Bindings: HttpBindings }>()
    .use((context, next) => {
      // Called for its refusal alone. Hono runs handlers in the order they were added, so this
      // comes before any limit or turn.
      accountIdOf(context);
      return next();
    })
    .post('/publish', limitPublication, inTurn, async (context) => {
      // A body that fails to arrive becomes an empty text, so the attempt is still counted.
      const body = await context.req.text().catch(() => '');
      library.countAttempt(accountIdOf(context));
      if (!households.of(context.env.incoming).admitPublication(body.length)) {
        refuse(429, 'Too much has been published from your address. Please try again later.');
      }
      // Must come before bodyOf, which does the parsing that this check keeps within bounds.
      checkOutline(body);
      // Hono keeps a body it has read, so it can be had a second time here.
      const { scenario } = await bodyOf(context);
      return context.json(library.publish(accountIdOf(context), readSubmission(scenario)));
    })
    .get('/browse', inTurn, (context) => {
      const sortKey = context.req.query('sort');
      if (!isSortKey(sortKey)) return refuse(400, 'The library cannot be sorted that way.');
      return sendJson(context, library.browse(sortKey));
    })
    .get('/search', inTurn, (context) => {
      const query = normalizeSearchQuery(context.req.query('q')) ?? refuse(400, 'Type more letters to search for.');
      return sendJson(context, library.search(query.tokens));
    })
    .get('/download/:id', inTurn, (context) =>
      sendJson(context, library.download(accountIdOf(context), context.req.param('id'))),
    )
    .post('/rate/:id', limitSmallBody, inTurn, async (context) => {
      const { rating } = await bodyOf(context);
      const household = households.of(context.env.incoming);
      // The account and the stars are checked before the library is called, so a bad rating uses
      // up no vote of the household.
      library.rate(accountIdOf(context), context.req.param('id'), starsOf(rating), household);
      return context.json({});
    })
    .post('/checkVersions', limitIdList, inTurn, async (context) =>
      context.json({ versions: library.versionsOf(await scenarioIdsOf(context)) }),
    )
    .post('/myRatings', limitIdList, inTurn, async (context) => {
      // Awaited on a line of its own, so that the token is checked again after the body has
      // arrived.
      const scenarioIds = await scenarioIdsOf(context);
      return context.json({ ratings: library.ratingsBy(accountIdOf(context), scenarioIds) });
    });
}
