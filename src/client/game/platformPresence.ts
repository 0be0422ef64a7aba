/*
 * Tells the desktop shell which lobby to open and which status line to show, and does nothing
 * where there is no bridge. The last announced channel and year are kept on the game, so that
 * repeated calls can tell whether something has changed.
 */
import { getDesktopBridge } from '@/app/shells/desktopBridge';
import { getShownDate } from '@/simulation/maths/time';
import type { ClientGame } from './ClientGame';

/** The platform knows this many wordings of each. */
const PRESENCE_TEXTS = {
  alone: { key: '#Singleplayer', variants: 4 },
  together: { key: '#Multiplayer', variants: 3 },
};

/** In the desktop shell: lets the player's friends see what he is playing, and join him. */
export class PlatformPresence {
  steamStartNewGameLobby(this: ClientGame): void {
    const bridge = getDesktopBridge();
    const { connectionConfig: config, activeRelayChannelId } = this.$store.state;
    if (!bridge || !config || config.type === 'singleplayer') return;
    if (config.type === 'direct_official') {
      bridge.startSteamLobby?.({ ...config });
      return;
    }
    const relayChannelId = activeRelayChannelId ?? (config.type === 'relay_join' ? config.relayChannelId : null);
    // Each relay channel is announced once in a row; a different channel id opens a lobby again.
    if (!relayChannelId || relayChannelId === this._steamLobbyChannelId) return;
    this._steamLobbyChannelId = relayChannelId;
    bridge.startSteamLobby?.({ ...config, relayChannelId });
  }

  updateSteamRichPresence(this: ClientGame): void {
    const bridge = getDesktopBridge();
    const config = this.$store.state.connectionConfig;
    if (!bridge || !config) return;
    const isMultiplayer = config.type !== 'singleplayer';
    if (isMultiplayer && (!this.ownCountry || this.isSpectator)) {
      // Null equals no year, so checkSteamPresenceYear refreshes the text once the player has a
      // country.
      this._steamPresenceYear = null;
      bridge.steamRichPresence?.('#InMultiplayerLobby');
    } else if (this.ownCountry) {
      const { key, variants } = isMultiplayer ? PRESENCE_TEXTS.together : PRESENCE_TEXTS.alone;
      const tokens = { year: yearOf(this), nation: this.uiController.localizedCountryName(this.ownCountry) };
      this._steamPresenceYear = tokens.year;
      // Wordings are numbered from 1: with 4 variants the random part is 0 to 3, giving
      // #Singleplayer1 to #Singleplayer4.
      bridge.steamRichPresence?.(`${key}${1 + Math.floor(Math.random() * variants)}`, tokens);
    }
  }

  checkSteamPresenceYear(this: ClientGame): void {
    if (!getDesktopBridge() || !this.ownCountry || this.isWatchOnlySpectator) return;
    // Compares years rather than ticks, so the bridge is not called again while the shown year
    // stays the same.
    if (yearOf(this) !== this._steamPresenceYear) this.updateSteamRichPresence();
  }
}

function yearOf({ gameProcessor: { gameTickCounter, startDateMs } }: ClientGame): string {
  return String(getShownDate(gameTickCounter, startDateMs).getUTCFullYear());
}
