import type { DiplomaticProposal } from '@/simulation/countries/holdings';
import type {
  DiplomacyEvaluationRequest,
  DiplomacyMenuCountry,
  DiplomaticProposalOffer,
  StoryEventOffer,
} from '../../snapshots/diplomacy';

interface AtCountry {
  targetCountryId: number;
}

/** Each of these becomes an order in `client/input/interfaceRequests.ts`. */
export interface DiplomacyRequests {
  'declare-war': [request: AtCountry & { casusBelliIndex?: number | null }];
  'create-casus-belli': [request: AtCountry & { casusBelliIndex: number }];
  'offer-peace': [countryId: number];
  'offer-alliance': [countryId: number];
  'break-alliance': [countryId: number];
  guarantee: [countryId: number];
  'stop-guarantee': [countryId: number];
  'declare-embargo': [countryId: number];
  'end-embargo': [countryId: number];
  'offer-non-aggression-pact': [countryId: number];
  'break-non-aggression-pact': [countryId: number];
  'release-puppet': [countryId: number];
  'remove-volunteers': [countryId: number];
  'send-volunteers': [request: AtCountry & { divisionCount: number }];
  'send-resources': [request: AtCountry & { resourceType: string; amount: number }];
  'transfer-provinces': [request: AtCountry & { provinceIds: number[] }];
  'diplomatic-proposal-response': [
    response: { action: Pick<DiplomaticProposal, 'id' | 'targetCountryId'>; isAccepted: boolean },
  ];
  'story-event-response': [response: { storyEventId: number; choiceIndex: number }];
}

/** What the diplomacy window, its panels and the cards are shown, and what they ask for. */
export interface DiplomacyEvents extends DiplomacyRequests {
  'show-province-diplomacy-menu': [country: DiplomacyMenuCountry];
  'get-diplomacy-evaluation': [request: DiplomacyEvaluationRequest];
  'diplomatic-proposal-offered': [offer: DiplomaticProposalOffer];
  'story-event-offered': [offer: StoryEventOffer];
  /** What the last one was asked is no longer the player's to answer. */
  'own-country-changed': [];
}
