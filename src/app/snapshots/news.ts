import type { ActionType } from '@/simulation/orders/actions';
import type { DiplomacyIcon } from '../assets/iconNames';
import type { CountryUiData, FullCountryUiData } from './CountryUiData';

export type NewsIcon = Exclude<DiplomacyIcon, 'sendingVolunteers' | 'receivingVolunteers'>;

export interface NewsMessage {
  icon: NewsIcon;
  /** A mod's own picture in place of the icon. */
  iconUrl?: string;
  /** The targeted country stands at "{0}", or else after the text. */
  message: string;
  tick: number;
  countryInitiating: CountryUiData | null;
  countryTargeted: CountryUiData | null;
  /** Concerns the own country, a neighbour or a great power. */
  isMajorNews?: boolean;
}

/** A card that tells the player what was done to their country. */
export interface DiplomaticNotification {
  /** Its flag heads the card. */
  country: FullCountryUiData;
  /** Named before the message. */
  textCountry1?: CountryUiData;
  /** Named after the message. */
  textCountry2?: CountryUiData;
  title: string;
  message: string;
  actionType?: ActionType;
  /** The answer, when the card answers a proposal of the own country. */
  isAccepted?: boolean;
  resourceName?: string;
  resourceAmount?: number;
  // Only mods send these.
  id?: string;
  silent?: boolean;
  startTick?: number;
}
