// The plain records that a country keeps in its queues, maps and lists. The rules write them; saves carry them.

import type { BuildableItem } from '../config/buildableItems';
import type { Ideology } from '../kinds';
import type { ProposalType } from '../orders/actions';
import type { EventChoice } from '../scenario/MapConfiguration';
import type { FlagData } from './FlagData';

/** The build item as it was priced when ordered, and how far the work has come. */
export type BuildQueueItem = BuildableItem & {
  targetProvinceId: number;
  /** Ticks left. */
  timeToBuild: number;
  totalTimeToBuild: number;
  id: number;
  countryId: number;
  /** Manpower given back on top of the refund when the order is cancelled. */
  actualManpowerCostCore: number;
};

export interface CasusBelliQueueItem {
  id: number;
  casusBelliIndex: number;
  targetCountryId: number;
  /** Ticks left. */
  timeToBuild: number;
  totalTimeToBuild: number;
  countryId: number;
}

/** A completed justification for war. */
export interface CasusBelli {
  casusBelliIndex: number;
  /** `CASUS_BELLI_NEVER_ENDS`, or the tick at which it runs out. */
  endTick: number;
}

export const CASUS_BELLI_NEVER_ENDS = -1;

/** An offer or a call to arms, kept by the country that has to answer it. */
export interface DiplomaticProposal {
  id: number;
  /** The action type that it stands for. */
  type: ProposalType;
  countryTakingActionId: number;
  targetCountryId: number;
  tickReceived: number;
  countryAttackingAllyId?: number;
  countryAttackingGuaranteedCountryId?: number;
  divisionCount?: number;
  provinceIds?: number[];
}

/** What a country remembers about another: the tick at which each thing last happened. */
export interface DiplomaticHistoryRecord {
  allianceFormed?: number;
  allianceBroken?: number;
  allianceOfferRejected?: number;
  peaceSigned?: number;
  resourcesSent?: [tick: number, weightedAmount: number][];
}

/** Sender and receiver hold the very same record, because `currentVolunteers` is counted on it. */
export interface VolunteerAgreement {
  senderCountryId: number;
  receiverCountryId: number;
  divisionCount: number;
  currentVolunteers: number;
}

export interface Loan {
  paymentPerResupplyTick: number;
  resupplyTicksLeft: number;
  loanAmount: number;
}

export interface IdeologyReform {
  targetIdeology: Ideology;
  ticksElapsed: number;
  totalTicks: number;
  /** 1 plus the two bonuses. */
  speedMultiplier: number;
  devastationBonus: number;
  neighborBonus: number;
  /** What the last resource tick charged. */
  moneyCostPerTick: number;
  /** The flag to fly after the change. */
  pendingFlagData?: FlagData;
}

/** A civil war that waits for the player to pick a side. */
export interface CivilWarSideChoice {
  countryId: number;
  ideology: Ideology;
  supportFraction: number;
  rebelName: string | null;
  flagData: FlagData | null;
  rebelTemplateIndex: number | null;
  rebelCountryId: number | null;
  nationProvinceCount: number | null;
}

/** A question that the scenario has put to a country. */
export interface StoryEvent {
  id: number;
  /** Null for a civil war's choice of side. */
  eventName: string | null;
  targetCountryId: number;
  title: string;
  titleKey: string | null;
  description: string;
  descriptionKey: string | null;
  choices: EventChoice[];
  civilWar: CivilWarSideChoice | null;
  tickReceived: number;
}

/** How well off a country is, for the computer players. All but the last three run from 0 to 1. */
export interface CountryStats {
  moneyGain: number;
  supplyGain: number;
  supplyAmount: number;
  manpowerAmount: number;
  constructionAmount: number;
  constructionGain: number;
  moneyAmount: number;
  moneyOverall: number;
  supplyOverall: number;
  countryPowerScore: number;
  countryNavalPowerScore: number;
  targetLandTroops: number;
}

export interface GameplayStats {
  troopsKilled: number;
  troopsDied: number;
  battlesWon: number;
  battlesLost: number;
}
