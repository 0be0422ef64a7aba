import type { DiplomacyMenuEntry } from '@/rules/diplomacy/DiplomacyMenuEntry';
import type { DiplomacyStatusDisplay } from '@/rules/diplomacy/statusDisplays';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { DiplomaticProposal } from '@/simulation/countries/holdings';
import type { CountryUiData, FullCountryUiData } from './CountryUiData';
import type { RichTooltipSegment } from './tooltips';

/** The country in the diplomacy window. It is rewritten in place as ticks pass: redraw on `uiUpdateCounter`. */
export interface DiplomacyMenuCountry extends FullCountryUiData {
  menuEntries: DiplomacyMenuEntry[];
  statusDisplays: DiplomacyStatusDisplay[];
}

/** How a computer player would judge an offer. */
export interface AcceptanceEstimate {
  /** From 0 to 1. */
  acceptanceChance: number;
  factors: Readonly<Record<string, number>>;
  /** The terms of the factor `relationsFactor`. */
  relationsBreakdown?: Readonly<Record<string, number>>;
}

export type DiplomacyVerdict = AcceptanceEstimate | { isPlayerControlled: true } | { isPuppetControlled: true };

export interface DiplomacyEvaluationRequest {
  countryId: number;
  actionType: number;
  /** Written before the emit returns. */
  result: DiplomacyVerdict | null;
}

/** An offer or a call to arms that waits for the player's answer. */
export interface DiplomaticProposalOffer {
  /** The proposer, whose flag heads the card. */
  country: FullCountryUiData;
  /** Named before and after the message. */
  textCountry1: CountryUiData;
  textCountry2: CountryUiData | null;
  action: DiplomaticProposal;
  title: string;
  message: string;
  /** It was already waiting when the game was loaded or joined. */
  silent?: boolean;
  /** Without it the card's time starts now. */
  startTick?: number;
  /** A mod's own name for the card. */
  id?: string;
}

export interface StoryChoice {
  label?: string;
  effectsPreview?: RichTooltipSegment[][];
}

export interface StoryEventOffer {
  storyEventId: number;
  title: string;
  description: string;
  choices: StoryChoice[];
  /** Of the rebels, when the choice is one of sides in a civil war. */
  flagData?: FlagData | null;
  /** It was already waiting when the game was loaded or joined. */
  silent?: boolean;
  startTick?: number;
  /** It only tells something: its one choice sends no answer. */
  isNotification?: boolean;
}
