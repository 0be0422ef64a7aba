/*
 * Offers account deletion in the mobile app to a logged-in player while no game is visible. A
 * click only asks; the confirmed action shows a progress message, waits for the server and
 * replaces that message with the outcome.
 */
import { defineComponent } from 'vue';
import { errorText } from '@/app/formatting/errorText';
import { isMobileApp } from '@/app/shells/phoneShell';
import { fillText } from '@/localisation/placeholders';
import { auth } from '@/server/online/auth';
import { DESTRUCTIVE_COLOR, messageBox } from '../../widgets/overlays/messageBox';

/** A player on a phone deletes his online account. He learns the outcome even if he closes the settings meanwhile. */
export const accountDeletion = defineComponent({
  mixins: [messageBox],
  computed: {
    canDeleteAccount(): boolean {
      return isMobileApp() && this.$store.getters.isLoggedIn && !this.$store.state.isGameVisible;
    },
  },
  methods: {
    onDeleteAccountClick() {
      const { deleteAccountButton, deleteAccountConfirmMessage, confirmYes } = this.$strings;
      const yes = { text: confirmYes, color: DESTRUCTIVE_COLOR, action: this.deleteAccount };
      this.askToConfirm(deleteAccountButton, deleteAccountConfirmMessage, yes);
    },
    async deleteAccount() {
      // Taken before the wait, so the progress and the outcome come from the same string table.
      const strings = this.$strings;
      const title = strings.deleteAccountButton;
      // The empty list gives this message no buttons while the deletion runs.
      this.showNotification(title, strings.deleteAccountInProgress, []);
      try {
        await auth.deleteAccount();
        // The login state is cleared only once the deletion has succeeded; after an error the
        // store keeps the user and the token.
        this.$store.commit('user', null);
        this.$store.commit('gameToken', null);
        this.$store.commit('gameAuthHeaders', auth.gameAuthHeaders());
        this.showNotification(title, strings.deleteAccountDoneMessage, [{ text: strings.confirmOkButton }]);
      } catch (error) {
        console.error('Failed to delete account:', error);
        this.showFailure(title, fillText(strings.deleteAccountFailedMessage, errorText(error)));
      }
    },
  },
});
