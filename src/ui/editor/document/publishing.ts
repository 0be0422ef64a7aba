/*
 * Takes the scenario being edited from the author's click to the online library and then into
 * local storage. openPublishDialog settles a half-written event, validates the settings and has
 * the author confirm, and the confirm button runs publishScenario. That gathers the content, makes
 * a foreign scenario the author's own, uploads a payload and passes the receipt to onPublished,
 * which writes the new identity back into scenarioSettings. The order matters, because the payload
 * is a snapshot: what is assigned to the settings after it is built is not uploaded.
 */
import { defineComponent } from 'vue';
import { deployment } from '@/app/page/deployment';
import { reportCrash } from '@/app/reporting/crashReporter';
import { type DraftScenario, generateUuid, prepareForUserExport, scenarioStorage } from '@/app/storage/scenarioStorage';
import { fillText } from '@/localisation/placeholders';
import { matchmakerApi } from '@/server/online/matchmakerApi';
import { MatchmakerRefusal } from '@/server/online/matchmakerRequest';
import type { PublicationReceipt } from '@/server/protocol/library';
import { CONFIRMING_COLOR } from '../../widgets/overlays/messageBox';
import { warnOfNewerCopy } from './newerCopy';
import { saving } from './saving';
import type { ScenarioContent } from './writeContent';

/** Refusals that are the library's rules at work, and nobody's fault. */
const EXPECTED_STATUSES = [401, 403, 409, 429];

const QUESTIONS = {
  first: {
    title: 'scenarioEditorPublishScenario',
    message: 'scenarioEditorPublishConfirmNew',
    yes: 'scenarioEditorPublishButton',
  },
  update: {
    title: 'scenarioEditorUpdatePublishedTitle',
    message: 'scenarioEditorPublishConfirmUpdate',
    yes: 'scenarioEditorUpdate',
  },
} as const;

/** One report for the life of the page. */
let hasReportedFailure = false;

/** The scenario's way into the library. Somebody else's scenario is published as a new one. */
export const publishing = defineComponent({
  mixins: [saving],
  computed: {
    // Also true without a login when platformSignInRequired is set, so it does not prove that
    // there is a user; onPublished allows for none.
    canPublish(): boolean {
      return this.$store.getters.isLoggedIn || this.$store.state.platformSignInRequired;
    },
    // A scenario with no author yet counts as own. With nobody signed in the user's id is
    // undefined, so one that carries an authorId is then somebody else's.
    isOwnScenario(): boolean {
      const { authorId } = this.scenarioSettings;
      return authorId === null || authorId === this.$store.state.user?.id;
    },
  },
  methods: {
    // Validation sits inside the callback because the changed event may first have to be
    // submitted, or the author asked about leaving it out.
    openPublishDialog() {
      this.takeInChangedEvent(() => {
        if (this.validateRequiredFields()) this.askToPublish();
      });
    },
    async askToPublish() {
      const { displayName, publishedAt } = this.scenarioSettings;
      // A foreign scenario keeps its publishedAt until claimScenario runs, so the date alone would
      // offer to update another author's work.
      const { title, message, yes } = publishedAt && this.isOwnScenario ? QUESTIONS.update : QUESTIONS.first;
      const answer = { text: this.$strings[yes], color: CONFIRMING_COLOR, action: this.publishScenario };
      const question = fillText(this.$strings[message], displayName.trim());
      this.askToConfirm(this.$strings[title], question + (await warnOfNewerCopy(this.scenarioSettings)), answer);
    },
    async publishScenario() {
      const content = await new Promise<ScenarioContent | null>(this.getMapConfiguration);
      if (!content) return this.showPublishError(this.$strings.scenarioEditorNoScenarioData);
      // Must come before the payload is built, since the spread copies the ids as they are then.
      // It also waits for the content, so a failed export leaves the old identity in place.
      this.claimScenario();
      const payload: DraftScenario = { ...this.scenarioSettings, ...content };
      prepareForUserExport(payload);

      // The box bars the editor: a save made during the upload would be overwritten by the published copy.
      this.showNotification(this.$strings.scenarioEditorPublishScenario, this.$strings.scenarioEditorSaving, []);
      try {
        await this.onPublished(payload, await matchmakerApi.publishScenario(payload));
      } catch (error) {
        this.reportPublishFailure(error, payload);
        this.showPublishError((error instanceof Error && error.message) || this.$strings.scenarioEditorUnknownError);
      }
    },
    claimScenario() {
      if (!this.isOwnScenario) {
        const blank = { scenarioId: null, authorId: null, author: '', publishedAt: null, scenarioVersion: 1 };
        Object.assign(this.scenarioSettings, blank);
      }
      // An id already present is kept, so publishing again sends the same one; the null set above
      // for a foreign scenario gets a fresh one.
      this.scenarioSettings.scenarioId ||= generateUuid();
    },
    async onPublished(payload: DraftScenario, receipt: PublicationReceipt) {
      const { user } = this.$store.state;
      const identity = { ...receipt, authorId: user?.id ?? null, author: user?.name ?? '' };
      Object.assign(this.scenarioSettings, identity, { publishedAt: Date.now() });
      const { scenarioEditorPublishedTitle: title, confirmOkButton } = this.$strings;
      // A failed local save is caught here. If it escaped, publishScenario would show a successful
      // upload as a failed one.
      try {
        const localCopy = { ...payload, ...identity, savedAt: Date.now() };
        await scenarioStorage.persistPublishedScenario(localCopy);
        this.scenarioSettings.savedAt = Date.now();
        const ok = { text: confirmOkButton, color: CONFIRMING_COLOR };
        this.showNotification(title, this.$strings.scenarioEditorPublishedSavedLocal, [ok]);
      } catch (error) {
        console.error('Auto-save after publish failed:', error);
        this.showFailure(title, this.$strings.scenarioEditorPublishedSaveFailed);
      }
    },
    showPublishError(text: string) {
      this.showFailure(this.$strings.scenarioEditorPublishFailedTitle, text);
    },
    reportPublishFailure(error: unknown, payload: DraftScenario) {
      const refusal = error instanceof MatchmakerRefusal ? error : null;
      // Expected refusals leave before the flag is set, so a 409 does not use up the single report
      // and a later 500 still gets through.
      if (hasReportedFailure || (refusal && EXPECTED_STATUSES.includes(refusal.status))) return;
      hasReportedFailure = true;
      const extra = {
        status: refusal?.status ?? null,
        serverMessage: refusal?.serverMessage ?? null,
        payloadBytes: JSON.stringify(payload).length,
        countryCount: payload.countries.length,
        eventCount: payload.events?.length ?? null,
        isUpdate: Boolean(payload.publishedAt),
      };
      if (deployment.crashReportUrl) reportCrash(error, { extra });
      else console.error('Publishing failed:', error, extra);
    },
  },
});
