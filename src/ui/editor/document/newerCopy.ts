import { changeTimeOf, scenarioStorage } from '@/app/storage/scenarioStorage';
import { store } from '@/app/store/store';
import type { EditorSettings } from './readDocument';

/** What to add to the question before the stored copy is replaced: another tab may have worked on it meanwhile. */
export async function warnOfNewerCopy({ scenarioId, savedAt }: EditorSettings): Promise<string> {
  const { user, localizedStrings } = store.state;
  const copy = scenarioId && (await scenarioStorage.findOwnCopy(scenarioId, user?.id).catch(() => null));
  return copy && changeTimeOf(copy) > savedAt ? `\n\n${localizedStrings.scenarioEditorNewerCopyMessage}` : '';
}
