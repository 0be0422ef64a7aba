/*
 * Asks the matchmaker for the open games again and again and keeps the ranked answer for the
 * component that uses this one. The loop has no interval: each answer or failure sets the timeout
 * for the next request, so a slow request delays the next instead of overlapping it. The component
 * must call `getLobbyGames` once to start, and unmounting ends the loop.
 */
import { defineComponent } from 'vue';
import { showErrorToast } from '@/app/components/toasts';
import { errorText } from '@/app/formatting/errorText';
import { isMobileApp } from '@/app/shells/phoneShell';
import { matchmakerApi } from '@/server/online/matchmakerApi';
import type { LobbyAnswer, LobbyServer } from '@/server/protocol/lobby';
import { gameVersion } from '@/simulation/version';
import { rankLobbyServers } from './lobbyRanking';

/**
 * Counted from the end of a request, so the real period is this plus the time of the answer.
 */
const lobbyPollTimeMs = 1000;
const REGION = 'eu';

interface PollState {
  serverLobbyList: LobbyServer[];
  /** The time of the last answer. */
  now: number;
  clientVersion: string;
  matchmakerVersion: string;
  showUpdatePopup: boolean;
  /** The update and a failure are each told once a visit. */
  versionCheckDone: boolean;
  lobbyErrorShown: boolean;
  lobbyPollTimeoutId: number;
  isClosed: boolean;
}

/** Keeps the list of games fresh, with one request at a time, from the first `getLobbyGames` until the lobby closes. */
export const lobbyPoll = defineComponent({
  data: (): PollState => ({
    serverLobbyList: [],
    now: Date.now(),
    clientVersion: gameVersion,
    matchmakerVersion: gameVersion,
    showUpdatePopup: false,
    versionCheckDone: false,
    lobbyErrorShown: false,
    lobbyPollTimeoutId: 0,
    isClosed: false,
  }),
  beforeUnmount() {
    this.isClosed = true;
    window.clearTimeout(this.lobbyPollTimeoutId);
  },
  methods: {
    getLobbyGames() {
      matchmakerApi.getLobbyGames(this.clientVersion, REGION, this.onLobbyAnswer, this.onLobbyFailure);
    },
    onLobbyAnswer({ version, servers }: LobbyAnswer) {
      // Clearing the timeout cannot stop a request under way, and its late answer would otherwise
      // start the loop again.
      if (this.isClosed) return;
      this.now = Date.now();
      this.matchmakerVersion = version;
      // The phone app lists only games without mods.
      const playable = isMobileApp() ? servers.filter((server) => !server.modHash) : servers;
      this.serverLobbyList = rankLobbyServers(playable, this.now);
      if (!this.versionCheckDone && version !== this.clientVersion) {
        this.versionCheckDone = true;
        this.showUpdatePopup = true;
      }
      this.scheduleLobbyPoll();
    },
    onLobbyFailure(error: unknown) {
      if (this.isClosed) return;
      // Later failures are silent, but the polling goes on.
      if (!this.lobbyErrorShown) {
        this.lobbyErrorShown = true;
        console.error(error);
        showErrorToast('Error', errorText(error));
      }
      this.scheduleLobbyPoll();
    },
    scheduleLobbyPoll() {
      // At most one timeout waits at a time.
      window.clearTimeout(this.lobbyPollTimeoutId);
      this.lobbyPollTimeoutId = window.setTimeout(this.getLobbyGames, lobbyPollTimeMs);
    },
  },
});
