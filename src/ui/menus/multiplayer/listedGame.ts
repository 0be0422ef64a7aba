import { defineComponent, type PropType } from 'vue';
import type { LobbyServer } from '@/server/protocol/lobby';
import { getServerModsLabel, getServerStatusText, hasStarted, matchesModHash } from './lobbyRanking';

/** What a card of the lobby and a row of the browser both say of a game. */
export const listedGame = defineComponent({
  props: {
    server: { type: Object as PropType<LobbyServer>, required: true },
    now: { type: Number, required: true },
  },
  computed: {
    isOfficial(): boolean {
      return this.server.serverType === 'official';
    },
    /** Empty when the game runs the player's own mods. */
    modsLabel(): string {
      return matchesModHash(this.server, this.$store.state.modHash)
        ? ''
        : getServerModsLabel(this.server, this.$strings);
    },
    statusText(): string {
      return getServerStatusText(this.server, this.$strings, this.now, this.$numFormat);
    },
    statusClass(): string {
      return hasStarted(this.server) ? 'status_playing' : 'status_waiting';
    },
  },
});
