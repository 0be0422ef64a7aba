/*
 * Keeps the open or closed state of the puppet creator, the flag editor and the defeat screen.
 * Listeners set up at creation turn bus events into this state, and the methods close windows
 * again or send the player's choice back over the bus. Defeat overrides the other two: the same
 * handler that raises the defeat screen clears both government windows.
 */
import { defineComponent } from 'vue';
import { listenOnBus } from '@/app/components/componentHooks';
import type { CustomPuppetPrefill } from '@/app/snapshots/buildMenu';
import { createFlagData, type FlagData } from '@/simulation/countries/FlagData';
import type { GameplayStats } from '@/simulation/countries/holdings';

interface DialogState {
  customPuppetPanelOpen: boolean;
  customPuppetPrefillData: CustomPuppetPrefill | null;
  /** The flag editor for a reform's new flag is open while this is set. */
  reformFlagCreatorCountry: { landColor: number; flagData: FlagData } | null;
  isGameOver: boolean;
  gameOverStats: GameplayStats;
  gameStartTick: number;
  gameEndTick: number;
}

/** The game screen's windows that exist only while they are asked for: puppet creator, flag editor, defeat. */
export const governmentDialogs = defineComponent({
  data: (): DialogState => ({
    customPuppetPanelOpen: false,
    customPuppetPrefillData: null,
    reformFlagCreatorCountry: null,
    isGameOver: false,
    gameOverStats: { troopsKilled: 0, troopsDied: 0, battlesWon: 0, battlesLost: 0 },
    gameStartTick: 0,
    gameEndTick: 0,
  }),
  created() {
    listenOnBus({
      'open-custom-puppet-panel': (prefill) => {
        // An event without a prefill stores null, so an earlier prefill cannot show up in a blank
        // creator.
        this.customPuppetPrefillData = prefill ?? null;
        this.customPuppetPanelOpen = true;
      },
      'open-ideology-reform-flag-creator': ({ landColor = 0, flagData }) => {
        this.reformFlagCreatorCountry = { landColor, flagData: createFlagData(flagData) };
      },
      'player-country-destroyed': ({ stats, gameStartTick, gameEndTick }) => {
        // Copied into an object of its own, so that later writes to the sender's stats leave the
        // shown result alone.
        this.gameOverStats = { ...stats };
        this.gameStartTick = gameStartTick;
        this.gameEndTick = gameEndTick;
        this.isGameOver = true;
        this.closeGovernmentDialogs();
      },
      'game-over-spectate': () => {
        // The stats and ticks stay as they are, since the next defeat overwrites them.
        this.isGameOver = false;
        this.$globalEvents.$emit('button-spectate-selected');
        this.$globalEvents.$emit('spectator-mode-game-started');
      },
    });
  },
  methods: {
    closeCustomPuppetPanel() {
      this.customPuppetPanelOpen = false;
      this.customPuppetPrefillData = null;
    },
    /** There is nothing left to govern. */
    closeGovernmentDialogs() {
      this.closeCustomPuppetPanel();
      this.reformFlagCreatorCountry = null;
    },
    // Passes the flag on and leaves reformFlagCreatorCountry set, so saving does not by itself
    // close the editor.
    onReformFlagSaved(flag: FlagData) {
      this.$globalEvents.$emit('set-ideology-reform-flag', flag);
    },
  },
});
