/*
 * Holds the stored scenarios in component state and marks those with a later version in the
 * library. Loading rebuilds the list from storage and starts the version check without waiting for
 * it, so rows appear first and their flags follow. The published versions and the time of the last
 * answer live in the store, outside the component. A finished download loads the list again, which
 * leads back through the same check.
 */
import { defineComponent, markRaw } from 'vue';
import { showErrorToast } from '@/app/components/toasts';
import { isDraft, scenarioStorage } from '@/app/storage/scenarioStorage';
import { matchmakerApi } from '@/server/online/matchmakerApi';
import { MatchmakerRefusal } from '@/server/online/matchmakerRequest';
import { MAX_SCENARIO_IDS } from '@/server/protocol/library';
import { buildScenarioListEntry, type ScenarioListEntry } from './scenarioList';

const UPDATE_CHECK_INTERVAL_MS = 300_000;
const DOWNLOAD_FAILURE_TOAST_MS = 5000;

function withUpdateFlag(entry: ScenarioListEntry, versions: Record<string, number>): ScenarioListEntry {
  // An entry the answer does not mention counts as published version 0 and gets no flag.
  const publishedVersion = versions[entry.scenarioId ?? ''] ?? 0;
  // The spread drops the raw mark, so the new object needs its own. Stored version 1 against
  // published 2 gives true, 2 against 2 gives false, and a missing stored version becomes
  // Infinity, which nothing exceeds.
  return markRaw({
    ...entry,
    updateAvailable: !isDraft(entry) && publishedVersion > (entry.scenarioVersion ?? Infinity),
  });
}

/** The player's own and downloaded scenarios, and how they are kept up with the library. */
export const customScenarios = defineComponent({
  data: (): { userScenarios: ScenarioListEntry[]; downloadingIds: Set<string> } => ({
    userScenarios: [],
    downloadingIds: new Set(),
  }),
  methods: {
    async loadUserScenarios() {
      try {
        const stored = await scenarioStorage.listScenarios();
        this.userScenarios = stored.map((record) => buildScenarioListEntry(`user_${record.saveName}`, record));
        this.checkForScenarioUpdates();
      } catch (error) {
        console.error('Failed to load user scenarios:', error);
        showErrorToast(this.$strings.scenarioLoadErrorTitle, this.$strings.scenarioLoadErrorMsg);
      }
    },
    async checkForScenarioUpdates() {
      const fromLibrary = this.userScenarios.filter((entry) => !isDraft(entry));
      // The empty array makes `flatMap` drop entries without an id, and the set merges copies of
      // the same scenario.
      const scenarioIds = new Set(fromLibrary.flatMap(({ scenarioId }) => scenarioId ?? []));
      if (scenarioIds.size === 0) return;
      try {
        const versions = await this.fetchPublishedVersions([...scenarioIds].slice(0, MAX_SCENARIO_IDS));
        // Maps the list as it is after the wait, so one reloaded in the meantime is not
        // overwritten by older entries.
        this.userScenarios = this.userScenarios.map((entry) => withUpdateFlag(entry, versions));
      } catch (error) {
        console.error('Scenario version check failed:', error);
        // A player without a connection is not troubled.
        if (!(error instanceof MatchmakerRefusal)) return;
        showErrorToast(this.$strings.scenarioUpdateCheckErrorTitle, this.$strings.scenarioUpdateCheckErrorMsg);
      }
    },
    async fetchPublishedVersions(scenarioIds: string[]): Promise<Record<string, number>> {
      const { scenarioUpdateLastCheckTime, scenarioUpdateCachedVersions } = this.$store.state;
      // Inside the interval the cached versions are returned whatever ids were passed.
      if (Date.now() - scenarioUpdateLastCheckTime < UPDATE_CHECK_INTERVAL_MS) return scenarioUpdateCachedVersions;
      const { versions } = await matchmakerApi.checkScenarioVersions(scenarioIds);
      this.$store.commit('scenarioUpdateCachedVersions', versions);
      // Set only after an answer, so a failed check is tried again at the next load.
      this.$store.commit('scenarioUpdateLastCheckTime', Date.now());
      return versions;
    },
    /** With a save name it replaces that copy; without one it makes a new one. */
    async downloadScenario(scenarioId: string | null, saveName: string | null = null) {
      if (!scenarioId || this.downloadingIds.has(scenarioId)) return;
      this.downloadingIds.add(scenarioId);
      try {
        const scenario = await matchmakerApi.downloadPublishedScenario(scenarioId);
        await scenarioStorage.saveDownloadedScenario(scenario, saveName);
        // Handles its own storage errors, so a list that fails to load is not reported as a failed
        // download.
        await this.loadUserScenarios();
      } catch (error) {
        console.error('Scenario download failed:', error);
        const { scenarioBrowserDownloadErrorTitle: title, scenarioBrowserDownloadErrorMsg: text } = this.$strings;
        showErrorToast(title, text, DOWNLOAD_FAILURE_TOAST_MS);
      }
      // Reached after a failure too, because the catch does not rethrow; otherwise the id would
      // stay blocked.
      this.downloadingIds.delete(scenarioId);
    },
  },
});
