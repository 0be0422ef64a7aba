/*
 * Takes dates and the cooldown from number fields into the scenario's settings, and marks required
 * texts that are blank. Fields are clamped as they are committed, while a watcher corrects the day
 * when the month or year changes. Marks are set by the check of the blank settings and cleared by
 * typing.
 */
import { defineComponent } from 'vue';
import { editorState } from '../editorState';
import { commitField, daysInMonth, MAX_COOLDOWN_MONTHS } from './ranges';

export type DateField = 'startingYear' | 'startingMonth' | 'startingDay';

/** The required settings that a save has found blank. */
export type ValidationErrors = Record<'displayName' | 'shortDescription', boolean>;

export const isBlank = (text: string | null): boolean => !text?.trim();

export const settingsTab = defineComponent({
  mixins: [editorState],
  data: (): { validationErrors: ValidationErrors } => ({
    validationErrors: { displayName: false, shortDescription: false },
  }),
  computed: {
    maxDay(): number {
      return daysInMonth(this.scenarioSettings.startingYear, this.scenarioSettings.startingMonth);
    },
  },
  watch: {
    // Changing from a month of 31 days to one of 30 turns day 31 into 30. A longer month leaves
    // the day alone.
    maxDay(maxDay: number) {
      this.scenarioSettings.startingDay = Math.min(this.scenarioSettings.startingDay, maxDay);
    },
    'scenarioSettings.displayName'(text: string) {
      // `&&=` can clear a mark but not set one, so emptying a field marks nothing until the next
      // check.
      this.validationErrors.displayName &&= isBlank(text);
    },
    'scenarioSettings.shortDescription'(text: string) {
      this.validationErrors.shortDescription &&= isBlank(text);
    },
  },
  methods: {
    onDateChange(field: DateField, event: Event, min: number, max: number) {
      this.scenarioSettings[field] = commitField(event, min, max, true);
    },
    onGameStartCooldownChange(event: Event) {
      this.scenarioSettings.gameStartCooldownMonths = commitField(event, 0, MAX_COOLDOWN_MONTHS, true);
    },
    /** True when nothing had to be marked. */
    markBlankSettings(): boolean {
      const { displayName, shortDescription } = this.scenarioSettings;
      this.validationErrors = { displayName: isBlank(displayName), shortDescription: isBlank(shortDescription) };
      return !Object.values(this.validationErrors).includes(true);
    },
  },
});
