import type { Lesson } from '@/app/snapshots/tutorial';
import type { TutorialController } from './TutorialController';

const CLIP_FOLDER = 'assets/sprites/ui/tutorialVideos';

/** `done` reports that the goal is reached. */
type Hook = (tutorial: TutorialController, done: () => void) => void;

export interface TutorialStep extends Lesson {
  touchOnly?: boolean;
  /** Reaching the goal starts the next step, with no button between. */
  autoAdvance?: boolean;
  onStart?: Hook;
  /** In every frame, until the goal is reached. */
  onUpdate?: Hook;
  /** Once: when the goal is reached, or the step skipped before that. */
  onComplete?(tutorial: TutorialController): void;
}

/** By their file names. `npm run videos` films them. */
export function clips(byMouse: string | null, byTouch: string | null): Pick<Lesson, 'video' | 'videoTouch'> {
  return {
    video: byMouse ? `${CLIP_FOLDER}/${byMouse}.mp4` : undefined,
    videoTouch: byTouch ? `${CLIP_FOLDER}/touch/${byTouch}.mp4` : undefined,
  };
}
