/** What the tutorial's card shows: a step of the tutorial, or a hint in an ordinary game. */
export interface Lesson {
  /** Its texts are `tutorial_<id>_title`, `_message` and, where fingers need other words, `_messageTouch`. */
  id: string;
  video?: string;
  videoTouch?: string;
  /** In ms: how long the player is left with the task before he may skip it. */
  skipDelay?: number;
  showSuccess?: boolean;
  isOneTimeHint?: boolean;
  /** Icon names, for a row of keys and mouse buttons under the message. */
  controlIcons?: string[];
}

export const FINAL_STEP_ID = 'completed';
