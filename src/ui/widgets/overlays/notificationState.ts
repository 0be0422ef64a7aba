export interface SimpleNotificationButton {
  text: string;
  /** CSS colour of the button. */
  color?: string;
  onClick: (event: MouseEvent) => void;
}

/** What a screen keeps to drive its message box: `<SimpleNotification v-bind="notification" />`. */
export interface SimpleNotificationState {
  visible: boolean;
  title: string;
  message: string;
  messageColor?: string;
  headerColor?: string;
  isError?: boolean;
  buttons: SimpleNotificationButton[];
}

export function hiddenNotification(): SimpleNotificationState {
  return { visible: false, title: '', message: '', buttons: [] };
}
