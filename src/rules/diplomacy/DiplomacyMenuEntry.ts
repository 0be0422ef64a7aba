import type { ActionType } from '@/simulation/orders/actions';
import type { ViewedRelations } from './statusDisplays';

export type OwnRelationList =
  | 'countriesAtWarWithIdList'
  | 'countriesAlliedWithIdList'
  | 'countriesNonAggressionPactWithIdList'
  | 'countriesGuaranteeingIdList'
  | 'countriesEmbargoingIdList'
  | 'countriesSendingVolunteersToIdList'
  | 'countriesReceivingVolunteersFromIdList'
  | 'puppetCountryIdList';

/** What the buttons read of the application's store: the relations of the player's own country. */
export interface OwnRelationsStore {
  state: Readonly<Record<OwnRelationList, readonly number[]>> & {
    puppetMasterCountryId: number | null;
    ownCountryData: { id?: number | null } | null;
  };
}

export type MenuPredicate = (store: OwnRelationsStore, viewedCountryId: number) => boolean;

export type DiplomacyPanelId =
  'generic' | 'declareWar' | 'casusBelli' | 'sendResources' | 'sendVolunteers' | 'transferProvinces';

export type DiplomacyConfirmEvent =
  | 'offer-peace'
  | 'declare-embargo'
  | 'end-embargo'
  | 'release-puppet'
  | 'offer-alliance'
  | 'break-alliance'
  | 'offer-non-aggression-pact'
  | 'break-non-aggression-pact'
  | 'guarantee'
  | 'stop-guarantee'
  | 'remove-volunteers';

export interface DiplomacyPanelConfig {
  /** The offer whose chance of acceptance by a computer player the panel shows. */
  evaluationActionType?: ActionType | null;
  /** Of the confirm button. */
  buttonColor?: string;
  /** A fixed penalty to warn of. */
  devastationPenalty?: number;
  /** A penalty that depends on how long the war or the pact has lasted. */
  devastationType?: 'earlyPeace' | 'nonAggressionPact';
}

export interface DiplomacyMenuVariant {
  /** Keys the cooldown; null where the panel decides what to send or nothing has a cooldown. */
  actionTypeId: ActionType | null;
  labelKey: string;
  /** Null keeps the default look. */
  buttonColor: string | null;
  hasCooldown: boolean;
  panelId: DiplomacyPanelId;
  /** The generic panel emits it, with the viewed country's id, when the player confirms. */
  confirmEvent?: DiplomacyConfirmEvent;
  panelConfig?: DiplomacyPanelConfig;
  isDisabled?: (store: OwnRelationsStore, viewedCountryId: number, viewed: ViewedRelations<unknown>) => boolean;
}

/** One button of the diplomacy window. */
export interface DiplomacyMenuEntry {
  id: string;
  order: number;
  /** Always shown when absent. */
  shouldShow?: MenuPredicate;
  /** While true, `toggled` stands in for `primary`. */
  isToggled?: MenuPredicate;
  primary: DiplomacyMenuVariant;
  toggled?: DiplomacyMenuVariant;
}
