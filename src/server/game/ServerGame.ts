import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import type { IdCollection } from '@/simulation/foundations/IdCollection';
import { include } from '@/simulation/foundations/include';
import { isRecord } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { DIFFICULTY } from '@/simulation/kinds';
import { getTickTimeForSpeed } from '@/simulation/maths/time';
import { actionTypes, type GameAction } from '@/simulation/orders/actions';
import { getDebugCompareGameState } from '@/simulation/state/compareState';
import type { FullGameState } from '@/simulation/state/fullState';
import { Allowance } from '../Allowance';
import type { GameServer } from '../GameServer';
import { closures } from '../protocol/closeCodes';
import {
  messageCodes,
  type ServerCode,
  type ServerGameState,
  type ServerMessages,
  type ServerTick,
  type StartStateMessage,
} from '../protocol/messages';
import { normalizeAction } from '../protocol/networkSchemas';
import type { GameSession } from '../session';
import { WorldSetUp } from '../setup/newWorld';
import type { PlayerSocket } from '../transports/Transport';
import { Chat } from './chat';
import { CountryChoice } from './countryChoice';
import { type KickVote, KickVotes } from './kickVotes';
import { Migration } from './migration';
import { OrderQueue, weighOrder } from './OrderQueue';
import { type DisconnectedPlayerEntry, PlayerLists } from './playerLists';

export interface ServerGame extends CountryChoice, PlayerLists, Chat, KickVotes, Migration {}

/** The session that a server runs: who plays what, and which orders go into which tick. */
export class ServerGame extends WorldSetUp {
  readonly gamemode = 'historical';
  readonly mapName: string;
  readonly scenarioName: string;
  readonly startingYear: number | null;

  gameState: ServerGameState = 'select_country';
  /** Ms; in multiplayer it begins below zero and counts down the choice of countries. */
  elapsedTime: number;
  actionsThisTick: GameAction[] = [];
  /** Changes of control wait here, so that they follow the orders of their tick. */
  pendingCountryHumanActions: GameAction[] = [];

  readonly countryIdToSocketMap = new Map<number, PlayerSocket>();
  /** Their countries have fallen in this tick. */
  readonly beatenPlayers = new Set<PlayerSocket>();
  /** By socket id, as are the votes. */
  readonly disconnectedPlayers = new Map<number, DisconnectedPlayerEntry>();
  readonly kickVotes = new Map<number, KickVote>();
  /** Of all players together, in bytes. */
  readonly whispers = new Allowance({ burst: 512 * 2 ** 10, perSecond: 128 * 2 ** 10 });

  constructor(
    readonly gameServer: GameServer,
    readonly SOCKETS: IdCollection<PlayerSocket>,
    gameProcessor: GameProcessor,
    override readonly gameSession: GameSession,
  ) {
    super(gameProcessor, gameSession, gameServer.environment.chance);
    const { isSingleplayer, mapConfiguration, saveData } = gameSession;
    this.mapName = gameSession.map ?? '';
    this.scenarioName = mapConfiguration?.displayName || gameSession.scenario?.displayName || '';
    const savedYear = saveData ? new Date(saveData.startDateMs).getUTCFullYear() : null;
    this.startingYear = mapConfiguration?.startingYear ?? gameSession.startingYear ?? savedYear;
    this.elapsedTime = isSingleplayer ? 0 : -1000 * gameConfig.timerToChooseCountrySeconds;

    gameProcessor.isSingleplayer = isSingleplayer;
    gameProcessor.isScenarioEditor = Boolean(gameSession.isScenarioEditor);
    gameConfig.creatingCustomPuppetsAllowed = this.allowsCustomPuppets;
    gameConfig.isMultiplayerGame = !isSingleplayer;

    const continuesAWorld = this.hasSaveData || gameSession.isHostMigration;
    if (mapConfiguration && !continuesAWorld && !gameSession.isScenarioEditor) {
      this.setUpNewWorld(mapConfiguration);
    }
    this.followCountryFates();
    if (!continuesAWorld)
      gameProcessor.setGameSpeed(
        isSingleplayer ? gameConfig.singleplayerStartingSpeed : gameConfig.multiplayerGameSpeed,
      );
  }

  get isGameStarted(): boolean {
    return this.gameState === 'game_started';
  }

  get hasSaveData(): boolean {
    return Boolean(this.gameSession.saveData);
  }

  get isWorldReady(): boolean {
    return !this.hasSaveData || this.gameProcessor.COUNTRIES.getCount() > 0;
  }

  private get allowsCustomPuppets(): boolean {
    return this.gameSession.isSingleplayer || Boolean(this.gameSession.allowCustomPuppets);
  }

  /** Called by the server once its loop exists. */
  followGameSpeed(): void {
    this.gameProcessor.events.on('onGameSpeedChanged', (speed) => {
      this.gameServer.setGameLoopSpeed(Math.round(getTickTimeForSpeed(speed)));
    });
  }

  update(stepMs: number): void {
    if (!this.isGameStarted && this.SOCKETS.getCount() === 0) return;
    this.elapsedTime += stepMs;
    if (this.kickVotes.size > 0 || this.disconnectedPlayers.size > 0) this.updateKickVotes();
    const { isSingleplayer } = this.gameSession;
    // The last who had not chosen may have left. Whoever is alone then waits for others.
    const isTime = this.elapsedTime > 0 || (this.SOCKETS.getCount() > 1 && this.haveAllChosen());
    if (!isSingleplayer && !this.isGameStarted && isTime) this.startGame();
    if (!this.isGameStarted) return;

    this.actionsThisTick.push(...this.pendingCountryHumanActions.splice(0));
    // In single player the client applies the tick when it is handed it.
    if (!isSingleplayer) this.gameProcessor.onTick(this.actionsThisTick);
  }

  startGame(): void {
    this.gameState = 'game_started';
    this.elapsedTime = 0;
    // An analysis that came with a save or from the previous host stays, or this world would differ from the others'.
    const { saveData, isHostMigration } = this.gameSession;
    if (!saveData?.globalAi && !isHostMigration) this.gameProcessor.globalAi.onTick(true);
    // Loading has put the saved game's rule in force, which may differ from this session's.
    gameConfig.creatingCustomPuppetsAllowed = this.allowsCustomPuppets;
    if (this.hasSaveData) this.gameProcessor.setGameSpeed(0);
    this.broadcast(messageCodes.GAME_STATE_UPDATE, this.gameState);
  }

  handleNewGameAction(socket: PlayerSocket, order: unknown): void {
    // Before the start a player can still give his country back, so nothing may be ordered in its name.
    if (!this.isGameStarted || !isRecord(order) || order.type === actionTypes.SET_COUNTRY_HUMAN) return;
    const country = this.getActingCountry(socket);
    // Only the host's speed orders come this far, and he keeps the clock when he watches or his country has fallen.
    if (!country && order.type !== actionTypes.SET_GAME_SPEED) return;
    const action = normalizeAction({ ...order, countryTakingActionId: country?.id });
    if (!action) return;
    if (socket.id === this.gameServer.hostSocketId) this.actionsThisTick.push(action);
    else this.queueGuestAction(socket, action);
  }

  private queueGuestAction(socket: PlayerSocket, action: GameAction): void {
    socket.orders ??= new OrderQueue();
    const isWithinBounds = socket.orders.add(
      action,
      weighOrder(this.gameProcessor, action),
      this.gameServer.environment.now(),
    );
    if (isWithinBounds) this.actionsThisTick.push(...socket.orders.takeForTick());
    else this.gameServer.closeSocket(socket, closures.tooManyOrders);
  }

  /** A lone spectator may give orders for the computer-run country he watches. */
  private getActingCountry(socket: PlayerSocket): Country | null {
    if (socket.country) return socket.country;
    if (!this.gameSession.isSingleplayer || !socket.isSpectator) return null;
    const watched = this.gameProcessor.COUNTRIES.get(socket.spectatingCountryId);
    return watched && !watched.isHuman ? watched : null;
  }

  queueGameSpeedAction(gameSpeed: number): void {
    this.actionsThisTick.push({ type: actionTypes.SET_GAME_SPEED, gameSpeed });
  }

  getActionsDataForAllClients(): ServerTick {
    const { gameHash, gameTickCounter } = this.gameProcessor;
    return { gameHash, gameTickCounter, actionsThisTick: [...this.actionsThisTick] };
  }

  /** For mods: the last moment before a tick's orders go out. */
  preNetworkTick(): void {}

  postNetworkTick(): void {
    this.actionsThisTick = [];
    for (const socket of this.SOCKETS) {
      socket.orders?.beginTick();
      this.actionsThisTick.push(...(socket.orders?.takeForTick() ?? []));
      // Told any earlier, he would have no country any more when the tick brings his defeat.
      if (this.beatenPlayers.delete(socket)) this.broadcastConnectedPlayerUpdate(socket);
    }
  }

  getSerializedServerAndClientGameState(): FullGameState {
    return this.gameProcessor.serializeFullGameState({
      gameState: this.gameState,
      timeElapsed: this.elapsedTime,
      difficulty: this.gameSession.difficulty ?? DIFFICULTY.NORMAL,
      allowCustomPuppets: this.allowsCustomPuppets,
    });
  }

  getClientConnectionGameStateData(socket: PlayerSocket): StartStateMessage {
    const isHost = socket.id === this.gameServer.hostSocketId;
    // The host shares this world and has nothing to check.
    const isChecked =
      gameConfig.enableJoinFullGameStateReconstructionDebug && !isHost && this.gameServer.canSendComparison(socket);
    return {
      ...this.getSerializedServerAndClientGameState(),
      ownSocketId: socket.id,
      isHost,
      scenarioDisplayName: this.scenarioName,
      isPublicGame: Boolean(this.gameSession.isPublicGame),
      lockCountrySelection: Boolean(this.gameSession.lockCountrySelection),
      isClientHostedGame: Boolean(this.gameSession.isClientHosted),
      serverName: this.gameSession.serverName ?? '',
      mapName: this.mapName,
      startingYear: this.startingYear,
      ...(isChecked && { debugFullGameState: getDebugCompareGameState(this.gameProcessor) }),
    };
  }

  getElapsedGameTimeSeconds(): number {
    return this.elapsedTime / 1000;
  }

  loadedSockets(): PlayerSocket[] {
    return [...this.SOCKETS].filter((socket) => socket.isClientGameLoaded);
  }

  /** Never for what only some may hear. */
  broadcast<Code extends ServerCode>(
    code: Code,
    payload: ServerMessages[Code],
    receivers: Iterable<PlayerSocket> = this.SOCKETS,
  ): void {
    this.gameServer.broadcastData(receivers, code, payload);
  }
}

include(ServerGame, CountryChoice, PlayerLists, Chat, KickVotes, Migration);
