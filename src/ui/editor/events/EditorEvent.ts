// Events as the editor holds them. Unlike the game, it keeps what it does not understand, so that an author can mend it.
import type { EventChoice, EventCondition, EventDefinition, EventEffect } from '@/simulation/scenario/MapConfiguration';

export interface EditorCondition extends Omit<EventCondition, 'type' | 'date' | '_tickThreshold'> {
  type?: string;
  date?: Partial<NonNullable<EventCondition['date']>>;
}

export interface EditorEffect extends Omit<EventEffect, 'type'> {
  type?: string;
  /** The names are only for the form to show. */
  provinceName?: string;
  provinceNames?: string[];
}

export interface EditorChoice extends Omit<EventChoice, 'effects'> {
  effects?: EditorEffect[];
}

export interface EditorEvent extends Omit<EventDefinition, 'conditions' | 'effects' | 'choices'> {
  /** The number on its card; no two events share one. */
  id: number;
  conditions?: EditorCondition[];
  effects?: EditorEffect[];
  choices?: EditorChoice[];
}

/** A click on the map that the form is waiting for. */
export interface EventPickRequest {
  target: 'target' | 'condition' | 'effect' | 'choiceEffect';
  /** Of the slot, condition or effect; for an effect of a choice, 100 times the choice plus the effect. */
  index: number;
  field: 'targetCountryIds' | 'countryA' | 'countryB' | 'countryId' | 'targetCountryId' | 'provinceId';
}

/** The countries that an event is shown to. */
export function targetCountryIdsOf({ targetCountryIds, targetCountryId }: EditorEvent): number[] {
  if (targetCountryIds?.length) return targetCountryIds;
  return targetCountryId === undefined ? [] : [targetCountryId];
}
