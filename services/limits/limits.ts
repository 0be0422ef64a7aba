const MB = 2 ** 20;

/** What one stranger can take. A full game of a hundred behind one router stays within all of it but the votes. */
export const LIMITS = {
  /** Hosted or joined. */
  gamesPerAccount: 5,
  // The rest hold for one address.
  connections: 1024,
  relaySockets: 128,
  newRelaySockets: { burst: 400, perSecond: 5 },
  /** In the lobby. The others run on unlisted. */
  listedGames: 20,
  newAccounts: { burst: 200, perSecond: 1 / 60 },
  /** Accepted or not. Accounts are free, so their own bound on publishing is not enough. */
  publishedBytes: { burst: 128 * MB, perSecond: (128 * MB) / 3600 },
  /** The friends of one game, then one a day. */
  votesOnScenario: { burst: 8, perSecond: 1 / 86_400 },
  /** Of frames that have begun to arrive. With less, a few could crowd out a neighbour who sends a joiner the world. */
  unfinishedFrameBytes: 64 * MB,
  /** Of requests that have begun to arrive. */
  unfinishedRequestBytes: 16 * MB,
  /** Of frames that have not been read. Those that a guest has sent his host count for the guest. */
  waitingBytes: 24 * MB,
  /** Built and not yet read. The others wait their turn. */
  answersUnderWay: 4,
  /** The matchmaker's work, which holds up the relay. */
  answeringMs: { burst: 15_000, perSecond: 200 },
};

export type Limits = typeof LIMITS;
