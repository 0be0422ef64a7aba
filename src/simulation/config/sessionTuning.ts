// Pace of the game and limits of a session. Durations are in ticks unless the name says otherwise.

export const paceTuning = {
  /** Game time that one tick stands for: 28 minutes. */
  tickToRealLifeMs: 1680000,
  /** Real ms of a tick at speeds 0 and 2. */
  updateTick: 100,
  singleplayerStartingSpeed: 2,
  multiplayerGameSpeed: 3,
  /** Highest single-player speed while a card waits for an answer. */
  notificationSlowdownMaxSpeed: 3,
  /** Set when a game starts. */
  isMultiplayerGame: false,
  /** Set when a game starts. */
  creatingCustomPuppetsAllowed: false,
  timerToChooseCountrySeconds: 180,
  /** An autosave is due when 12 x year + month is divisible by an entry. */
  autosaveIntervalMonths: [6],
  enableArmyControlsInSingleplayer: true,
  isWorldWrapAround: true,
  isEnabledAi: true,
  /** Lets the computer run human-played countries too. */
  aiControlsPlayerCountry: false,
  enableStateHashing: true,
  hashGameStateInterval: 500,
};

export const intervalTuning = {
  battleTickInterval: 18,
  resupplyTickInterval: 72,
  eventTickInterval: 100,
  civilWarCapitulationCheckIntervalTicks: 60,
  diplomaticProposalDurationTicks: 600,
  /** Grace before an unanswered proposal or story event answers itself. */
  diplomaticProposalDurationMarginTicks: 120,
  storyEventDurationTicks: 900,
  diplomacyActionTimeoutTicks: 6000,
  transferProvincesActionTimeoutTicks: 600,
  ticksBeforeCanRetreatAgainToSameProvinces: 400,
  ticksBeforeUnitCanEnterProvinceRetreatedFrom: 400,
  /** In battle rounds, not ticks. */
  ticksToBombing: 10,
  /** In battle rounds, not ticks. */
  ticksToAtomicBombing: 5,
  pathfinderStatsWindowTicks: 500,
};

export const networkTuning = {
  maxGameInstancePlayerCount: 50,
  maxCustomGameInstancePlayerCount: 100,
  /** In ms. */
  matchmakerGameServerUpdateInterval: 2000,
  /** How long the country of a player who left is kept for him. */
  countryHoldMs: 120000,
  countryReselectLockMs: 600000,
  clientLagThresholdTicks: 500,
  clientLagWarningIntervalMs: 10000,
  stateCompareRequestIntervalMs: 60000,
  chatMaxLength: 300,
  chatRateLimitMs: 1000,
  kickVoteDurationMs: 300000,
  kickVoteMinVotes: 2,
  kickVoteRequiredShare: 0.5,
  disconnectedPlayerListMs: 300000,
  suggestedCountryCount: 10,
  isResourceTransferVisibleInChat: false,
  infoNotificationTimeoutSeconds: 10,
  /** Set when the page starts. Without an address no link is shown. */
  feedbackFormUrl: '',
};

export const debugSwitches = {
  aiDebug: false,
  aiDebugWarDeclarations: false,
  aiDebugNavalInvasions: false,
  aiDebugNukes: false,
  debugAiVisibility: false,
  debugAiSupplyHubs: false,
  debugAiAirports: false,
  troopsAiDebug: false,
  airAiDebug: false,
  /** A joining client checks its rebuilt world against a copy in the join reply. */
  enableJoinFullGameStateReconstructionDebug: true,
};
