/*
 * Holds the state of the event form and brings answers from the map and the flag editor into it.
 * For a single country or province, the form emits a request, and the parent must hand it back as
 * eventPickingCountry; the answer is then placed by reading that prop. For flags and province
 * selections, the effect itself is remembered here between request and answer. An answer that
 * comes with no request pending changes nothing.
 */
import { defineComponent, type PropType } from 'vue';
import type { NamedProvince } from '@/app/snapshots/editor';
import { playEffect } from '@/app/sound/sound';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { SelectableCountry } from '../../selectableCountries';
import type { EditorEffect, EventPickRequest } from '../EditorEvent';
import { setEffectCountry } from './effectRecords';
import { type EventFormState, loadEventForm } from './eventFormState';

/**
 * Packs two indexes into one number: effect 7 of choice 2 is 2 * 100 + 7 = 207, and
 * findPickedEffect gets 2 back by division and 7 as the remainder. This is unambiguous only while
 * the effect index stays below 100.
 */
const EFFECTS_PER_CHOICE = 100;

interface MapAnswersState {
  eventForm: EventFormState;
  /**
   * The same object as in the form, not a copy, so that writing to it changes the form.
   */
  flagEditingEffect: EditorEffect | null;
  provinceSelectionEffect: EditorEffect | null;
}

/** What the form asks of the screen around it: picks and selections on the map, and flags. And where the answers go. */
export const mapAnswers = defineComponent({
  props: {
    countries: { type: Array as PropType<readonly SelectableCountry[]>, required: true },
    eventPickingCountry: { type: Object as PropType<EventPickRequest | null>, default: null },
  },
  emits: {
    startEventPick: (_pick: EventPickRequest) => true,
    startEventFlagEdit: (_request: { flagData?: Partial<FlagData> }) => true,
    startProvinceSelection: (_request: { provinceIds: number[] }) => true,
  },
  data: (): MapAnswersState => ({ eventForm: loadEventForm(), flagEditingEffect: null, provinceSelectionEffect: null }),
  methods: {
    /** A pick names an effect of a choice by one number. */
    choiceEffectIndex: (choiceIndex: number, effectIndex: number) => choiceIndex * EFFECTS_PER_CHOICE + effectIndex,
    startEventPick(target: EventPickRequest['target'], index: number, field: EventPickRequest['field']) {
      playEffect('clickButton');
      this.$emit('startEventPick', { target, index, field });
    },
    /** The field of this slot or row that the next click on the map fills. */
    pickingField(target: EventPickRequest['target'], index: number): EventPickRequest['field'] | null {
      const pick = this.eventPickingCountry;
      return pick?.target === target && pick.index === index ? pick.field : null;
    },
    findPickedEffect({ target, index }: EventPickRequest): EditorEffect | undefined {
      // The event's own effects use the plain index; otherwise it is the packed one. The result is
      // undefined when the choice or effect no longer exists, and callers then do nothing.
      if (target === 'effect') return this.eventForm.effects[index];
      return this.eventForm.choices[Math.floor(index / EFFECTS_PER_CHOICE)]?.effects[index % EFFECTS_PER_CHOICE];
    },
    handleCountryPicked(countryId: number) {
      const pick = this.eventPickingCountry;
      if (!pick) return;
      const { index, field } = pick;
      // The name of the field decides where the country goes. For a target, the index is the slot
      // in the list; countryA and countryB are also the keys of a condition's entry. What remains
      // belongs to an effect, except a province request, which a country must not answer.
      if (field === 'targetCountryIds') {
        this.eventForm.targetCountryIds[index] = countryId;
      } else if (field === 'countryA' || field === 'countryB') {
        const condition = this.eventForm.conditions[index];
        if (condition) condition[field] = countryId;
      } else if (field !== 'provinceId') {
        const effect = this.findPickedEffect(pick);
        if (effect) setEffectCountry(effect, field, countryId, this.countries);
      }
    },
    handleProvincePicked(provinceId: number, provinceName: string | null) {
      const pick = this.eventPickingCountry;
      if (pick?.field !== 'provinceId') return;
      // Conditions and effects keep a province under the same two names, so one assignment serves
      // both.
      const record = pick.target === 'condition' ? this.eventForm.conditions[pick.index] : this.findPickedEffect(pick);
      if (record) Object.assign(record, { provinceId, provinceName: provinceName ?? '' });
    },
    handleFlagEdit(effect: EditorEffect) {
      // Remembered before the request is emitted, so that even an immediate answer finds its
      // effect.
      this.flagEditingEffect = effect;
      this.$emit('startEventFlagEdit', { flagData: effect.flagData });
    },
    applyEditedFlag(flagData: FlagData) {
      if (this.flagEditingEffect) this.flagEditingEffect.flagData = { ...flagData };
      // One request takes one answer: a second flag would find no effect to change.
      this.flagEditingEffect = null;
    },
    handleSelectProvinces(effect: EditorEffect) {
      this.provinceSelectionEffect = effect;
      // The ids are sent as a copy, so the receiver cannot alter the effect's own list through
      // them.
      this.$emit('startProvinceSelection', { provinceIds: [...(effect.provinceIds ?? [])] });
    },
    updateProvinceSelection(selection: readonly NamedProvince[]) {
      const effect = this.provinceSelectionEffect;
      if (!effect) return;
      // Both lists are replaced together and keep the same order. The effect stays remembered, so
      // further updates can follow until clearProvinceSelection is called. A province 7 without a
      // name is listed as "#7".
      effect.provinceIds = selection.map(({ provinceId }) => provinceId);
      effect.provinceNames = selection.map(({ provinceId, provinceName }) => provinceName || `#${provinceId}`);
    },
    clearProvinceSelection() {
      this.provinceSelectionEffect = null;
    },
  },
});
