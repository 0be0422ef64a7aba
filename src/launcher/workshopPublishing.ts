// The way of one mod to the Workshop, as the publishing panel shows it.

import { errorText } from '@/app/formatting/errorText';
import type { InstalledMod, UploadProgress, WorkshopFailure } from '@/app/shells/launcherBridge';
import { fillText } from '@/localisation/placeholders';
import type { StringTable, TextKey } from '@/localisation/StringTable';

/**
 * One record lives as long as the panel is open on a mod, and the functions below change it in
 * place. percent moves only in the 'uploading' state, and failureReason is filled together with
 * 'failed'.
 */
export interface WorkshopPublishState {
  mod: InstalledMod;
  tags: string[];
  changeNote: string;
  state: 'editing' | 'loading' | 'uploading' | 'done' | 'failed';
  /** Null until the upload has begun. */
  percent: number | null;
  failureReason: string;
  needsToAcceptAgreement: boolean;
}

/**
 * A Map has no inherited keys, so a code such as 'constructor' finds nothing here and gets the
 * text for unexpected errors.
 */
const publishErrorTextKeys = new Map<string, TextKey>([
  ['steamNotRunning', 'launcherPublishErrorSteamNotRunning'],
  ['noMainScript', 'launcherPublishErrorNoMainScript'],
  ['previewTooLarge', 'launcherPublishErrorPreviewTooLarge'],
  ['modTooLarge', 'launcherPublishErrorModTooLarge'],
  ['steamError', 'launcherPublishErrorSteam'],
  ['itemNotFound', 'launcherPublishErrorItemNotFound'],
  ['notItemOwner', 'launcherPublishErrorNotItemOwner'],
]);

export function beginPublishing(mod: InstalledMod): WorkshopPublishState {
  // A mod with a workshopId has been published before, so it waits for its present tags before it
  // can be edited.
  const state = mod.workshopId ? 'loading' : 'editing';
  return { mod, tags: [], changeNote: '', state, percent: null, failureReason: '', needsToAcceptAgreement: false };
}

/** A request that rejects, or that the shell does not have, fails like one with an unknown error code. */
export async function answerOf<Answer>(request: Promise<Answer> | undefined): Promise<Answer | WorkshopFailure> {
  try {
    // An absent bridge method leaves `request` undefined, and awaiting that gives undefined, which
    // ends here as 'unsupported'.
    return (await request) ?? { error: 'unsupported' };
  } catch (error) {
    return { error: 'unexpected', details: errorText(error) };
  }
}

export function failPublishing(record: WorkshopPublishState, failure: WorkshopFailure, strings: StringTable): void {
  const key = publishErrorTextKeys.get(failure.error) ?? 'launcherPublishErrorUnexpected';
  // Empty details give way to the code as well: 'steamError' with 'busy' shows 'busy', while
  // 'constructor' with '' shows 'constructor'.
  record.failureReason = fillText(strings[key], failure.details || failure.error);
  record.state = 'failed';
}

export function noteProgress(record: WorkshopPublishState | null, { bytesUploaded, bytesTotal }: UploadProgress): void {
  // Written as a negation so that a NaN total is turned away along with zero and negative ones.
  if (record?.state !== 'uploading' || !(bytesTotal > 0)) return;
  // 1 of 3 bytes gives 33, and 150 of 100 is held at 100.
  record.percent = Math.min(Math.round((100 * bytesUploaded) / bytesTotal), 100);
}
