/*
 * Gives a component one message box, held as the state `notification`. Questions and failures both
 * pass through `showNotification`, which turns answers into buttons and replaces whatever the box
 * showed before.
 */
import { defineComponent } from 'vue';
import { getCssColor, uiPalette } from '@/app/components/uiPalette';
import { hiddenNotification, type SimpleNotificationButton } from './notificationState';

export const CONFIRMING_COLOR = getCssColor(uiPalette.main);
export const DESTRUCTIVE_COLOR = getCssColor(uiPalette.redDarker);

interface Answer {
  text: string;
  color?: string;
  /** Runs once the box is hidden. */
  action?: () => void;
}

/** For a screen that asks questions through `<SimpleNotification v-bind="notification" />`. */
export const messageBox = defineComponent({
  data: () => ({ notification: hiddenNotification() }),
  methods: {
    showNotification(title: string, message: string, answers: Answer[], isError = false) {
      const buttons = answers.map(
        ({ text, color, action }): SimpleNotificationButton => ({
          text,
          color,
          // Hides first, so that an action may open the next message. In the other order, hiding
          // would close the box that the action had just opened.
          onClick: () => {
            this.hideNotification();
            action?.();
          },
        }),
      );
      this.notification = { visible: true, title, message, buttons, isError };
    },
    hideNotification() {
      this.notification.visible = false;
    },
    // The cancel button has no action, so it only hides the box; what `yes` does must be in its
    // own `action`.
    askToConfirm(title: string, message: string, yes: Answer) {
      this.showNotification(title, message, [yes, { text: this.$strings.confirmCancelButton }]);
    },
    showFailure(title: string, message: string) {
      this.showNotification(title, message, [{ text: this.$strings.confirmOkButton }], true);
    },
  },
});
