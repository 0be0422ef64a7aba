import type { Country } from '@/simulation/countries/Country';
import { type ActionName, type ActionOf, actionTypes, type GameAction } from '@/simulation/orders/actions';
import { present } from '@/simulation/testing/testWorld';

type Fields<Name extends ActionName> = Omit<ActionOf<Name>, 'type' | 'countryTakingActionId'>;

/** Applies one order of a country at once, without advancing the clock. */
export function give<Name extends ActionName>(country: Country, name: Name, fields?: Partial<Fields<Name>>): void {
  const action = { ...fields, type: actionTypes[name], countryTakingActionId: country.id } as GameAction;
  country.gameProcessor.processActions([action]);
}

/** Gives a diplomatic order that needs nothing but its target. */
export function approach(country: Country, name: ActionName, target: Country): void {
  give(country, name, { targetCountryId: target.id, casusBelliIndex: -1 });
}

/** Answers the oldest proposal that the country holds. */
export function answer(country: Country, isAccepted: boolean): void {
  const proposalId = present(country.diplomaticProposalsMap.keys().next().value);
  give(country, 'DIPLOMATIC_PROPOSAL_RESPONSE', { proposalId, isAccepted: Number(isAccepted) });
}
