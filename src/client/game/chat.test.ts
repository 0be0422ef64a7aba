// @vitest-environment happy-dom
import { expect, it, onTestFinished, vi } from 'vitest';
import type { ConnectedPlayerData } from '@/server/protocol/messages';
import { testCountryIds } from '@/simulation/testing/testMap';
import { present } from '@/simulation/testing/testWorld';
import { createPlayingClient } from '../testing/testClient';

/**
 * Seats the players at socket ids -1, -2, -3 and so on, in the order given. Fields that a player
 * leaves out come from plain.
 */
function createCompany(...players: Partial<ConnectedPlayerData>[]) {
  const client = createPlayingClient();
  // In single player the countries of the chat are never committed, so the last test would see no
  // renewal without this.
  client.game.gameSession.isSingleplayer = false;
  const plain = {
    playerName: '',
    countryId: null,
    countryName: null,
    relayPlayerId: 0,
    isDeveloper: false,
    isHost: false,
    isSpectator: false,
  };
  for (const [index, player] of players.entries()) {
    client.game.connectedPlayerMap.set(-1 - index, { ...plain, socketId: -1 - index, ...player });
  }
  return client;
}

it('labels each speaker, censors him, and drops own lines and what a blocked player says, but not what is said of him', () => {
  const { game, heard, country } = createCompany(
    { playerName: 'Ann', countryId: testCountryIds.B, isHost: true },
    { playerName: 'Dev', isHost: true, isDeveloper: true },
    { playerName: 'Troll' },
  );
  const lines = heard('chat-message');
  game.$store.commit('togglePlayerBlocked', 'Troll');
  // Ann, Dev, Troll, an id that nobody holds, and this client itself. Only the third and the last
  // must stay unheard.
  for (const socketId of [-1, -2, -3, -4, Number(game.ownSocketId)])
    game.onNewChatMessage({ socketId, text: 'oh shit' });
  // A system record names Troll but has no sender, so the block list does not apply to it.
  game.onNewChatMessage({
    type: 'system_kick_vote',
    playerName: 'Troll',
    countryId: null,
    voteCount: 1,
    requiredVotes: 2,
  });
  expect(lines).toMatchObject([
    {
      username: `👑[${country('B').name}]`,
      usernameColor: country('B').landColor,
      text: expect.not.stringContaining('shit'),
    },
    { username: '⭐[Dev]', usernameColor: 0xffd700 },
    { username: '[-4]' },
    { type: 'system', text: 'Voting to kick player [Troll] - 1/2 votes' },
  ]);
});

it('shows no line or name that is longer than a server lets through', () => {
  const { game, heard } = createCompany({});
  const lines = heard('chat-message');
  // 300 characters is the longest line shown. A name of that length goes over the limit with the
  // words around it, so neither system record appears.
  for (const text of ['x'.repeat(300), 'x'.repeat(301)]) {
    game.onNewChatMessage({ socketId: -1, text });
    game.onNewChatMessage({ type: 'system_host_migrated', playerName: text });
  }
  const stranger = present(game.connectedPlayerMap.get(-1));
  game.onConnectedPlayerUpdate({ ...stranger, socketId: -2, playerName: 'x'.repeat(301) });
  expect(lines).toMatchObject([{ text: 'x'.repeat(300) }, { text: `Player [${'x'.repeat(32)}] connected` }]);
});

it('holds a line back until the server will take it, and shows it only then', () => {
  const { game, heard } = createCompany();
  // Has to come before the first line is sent, or its pause would run on the real clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const shown = heard('chat-message');
  const sent = vi.spyOn(game.networkCommunicator, 'sendChatMessage').mockImplementation(() => {});
  const countsAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return [sent.mock.calls.length, shown.length];
  };
  for (const text of ['a', 'b', 'c']) game.$globalEvents.$emit('send-chat-message', text);
  // The first line goes at once. One pause lasts more than 1000 ms, so one line is out after the
  // first step, two after 2000 ms and three after 7000 ms, when the last pause has ended too and
  // the next line need not wait.
  expect([1000, 1000, 5000].map(countsAfter)).toEqual([
    [1, 1],
    [2, 2],
    [3, 3],
  ]);
  game.$globalEvents.$emit('send-chat-message', 'd');
  expect(sent.mock.calls.flat()).toEqual(['a', 'b', 'c', 'd']);
});

it('renews the countries of the chat only when one looks different', () => {
  const { game, country } = createCompany();
  const listed = () => {
    game.updateChatGameData();
    return game.$store.state.chatCountries;
  };
  const first = listed();
  // aiName is no part of the signature, so the very same array stays in the store. The flag's
  // colours are part of it.
  country('B').aiName = 'Another';
  expect(listed()).toBe(first);
  country('B').flagData.firstColor = 0x123456;
  expect(listed()).not.toBe(first);
});
