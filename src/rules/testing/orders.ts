import { type ActionName, type ActionOf, actionTypes, type GameAction } from '@/simulation/actions';
import type { Country } from '@/simulation/countries/Country';
import type { SimulationEvents } from '@/simulation/events';
import type { GameProcessor } from '@/simulation/GameProcessor';
import type { Province } from '@/simulation/provinces/Province';
import { type createTestWorld, present } from '@/simulation/testing/testWorld';

export type TestWorld = ReturnType<typeof createTestWorld>;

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

export function addUnit(country: Country, type: string, province: Province) {
  return present(
    country.gameProcessor.addNewUnit({ type, ownerCountryId: country.id, currentProvinceId: province.id }),
  );
}

export function addBuilding(province: Province, value: string, levels = 1): void {
  const itemToBuild = present(province.ownerCountry?.buildableItems.find((item) => item.value === value));
  for (let level = 0; level < levels; level++)
    province.gameProcessor.addNewBuilding({ currentProvinceId: province.id, itemToBuild });
}

export function startWar(attacker: Country, defender: Country): void {
  attacker.gameProcessor.diplomacyProcessor.addNewWar({
    attackingCountryId: attacker.id,
    defendingCountryId: defender.id,
  });
}

/** A list that fills with the payloads of one event. */
export function listen<Name extends keyof SimulationEvents>(game: GameProcessor, name: Name): SimulationEvents[Name][] {
  const payloads: SimulationEvents[Name][] = [];
  game.events.on(name, (payload) => payloads.push(payload));
  return payloads;
}
