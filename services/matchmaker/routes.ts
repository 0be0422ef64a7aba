/*
 * Builds the Hono app through which browsers sign in, delete their account, list lobby games and
 * report hosted ones. A request must first carry the marker header. Library paths are then served
 * by their own routes, while the remaining ones pass a small body limit and wait for their
 * household's turn. Handlers refuse by throwing, and the error handler at the end turns that into
 * JSON.
 */
import type { HttpBindings } from '@hono/node-server';
import { type Context, Hono } from 'hono';
import { HTTPException } from 'hono/http-exception';
import { validatePlayerName } from '@/server/playerNames';
import { BROWSER_DISPLAY_NAME, REQUEST_MARKER_HEADER } from '@/server/protocol/lobby';
import { gameVersion } from '@/simulation/version';
import type { Households } from '../limits/Households';
import type { Accounts } from './Accounts';
import { drawCallSign } from './callSigns';
import { dropUnseenSigns, foldName } from './foldText';
import type { Lobby } from './Lobby';
import type { Library } from './library/Library';
import { createLibraryRoutes } from './library/libraryRoutes';
import { answerInTurn, bodyOf, limitSmallBody, refuse, senderOf, sendJson } from './requests';

/**
 * Counted in UTF-16 units; a seed of exactly this length is accepted.
 */
const MIN_SEED_LENGTH = 8;

function nameForNewAccount(displayName: unknown): string {
  // The browser's stock name counts as no choice, so it leads to a drawn call sign.
  const isChosen = typeof displayName === 'string' && displayName !== BROWSER_DISPLAY_NAME;
  const name = isChosen ? validatePlayerName(dropUnseenSigns(displayName).trim()) : '';
  // A name that folds to nothing is replaced too, even if characters are left in it.
  return foldName(name) ? name : drawCallSign();
}

/** The matchmaker's HTTP interface. Every refusal is JSON with a `message` that may be shown to the player. */
export function createMatchmaker(
  basePath: string,
  accounts: Accounts,
  lobby: Lobby,
  library: Library,
  households: Households,
) {
  // Throws a 401 for an unknown sender, so code after a call can rely on a user.
  const userOf = (context: Context) => senderOf(context, accounts);

  // Hono applies these in the order of registration. The library's routes stand before
  // limitSmallBody so that its 16 KiB do not bind them; moving them below would refuse larger
  // scenarios.
  return new Hono<{ Bindings: HttpBindings }>()
    .basePath(basePath)
    .use((context, next) => (context.req.header(REQUEST_MARKER_HEADER) ? next() : refuse(403, 'Unknown client.')))
    .route('/scenarios', createLibraryRoutes(accounts, library, households))
    .use(limitSmallBody, answerInTurn(households))
    .get('/currentGameVersion', (context) => context.json({ version: gameVersion }))
    .post('/auth/dev', async (context) => {
      const { seed, displayName } = await bodyOf(context);
      if (typeof seed !== 'string' || seed.length < MIN_SEED_LENGTH) return refuse(400, 'The seed is too short.');
      // A known seed skips the household's admission, so a returning player is not turned away
      // with a 429.
      const isAdmitted = accounts.knows(seed) || households.of(context.env.incoming).admitNewAccount();
      if (!isAdmitted) return refuse(429, 'Too many new players have come from your address. Try again later.');
      return context.json(accounts.signIn(seed, nameForNewAccount(displayName)));
    })
    .post('/auth/googleplaygames', () => refuse(501, 'This matchmaker signs in browsers only.'))
    .delete('/account', (context) => {
      accounts.delete(userOf(context).id);
      return context.json({});
    })
    .post('/getLobbyGames', (context) => {
      // Called only for its refusal; the user himself is not needed.
      userOf(context);
      return sendJson(context, lobby.answer());
    })
    .post('/customGameServerInfoReport', async (context) => {
      const household = households.of(context.env.incoming);
      // Arguments are evaluated from left to right, so a missing sign-in is refused before a bad
      // body is.
      const isHost = lobby.report(userOf(context).id, household, await bodyOf(context));
      return isHost ? context.json({}) : refuse(403, 'Only its host may report a game.');
    })
    .notFound((context) => context.json({ message: 'There is no such request.' }, 404))
    .onError((error, context) => {
      // Only deliberate refusals show their message. Other errors go to the log, and the player
      // gets a general 500.
      if (error instanceof HTTPException) return context.json({ message: error.message }, error.status);
      console.error('[matchmaker]', error);
      return context.json({ message: 'The matchmaker has failed.' }, 500);
    });
}
