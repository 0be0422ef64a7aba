/*
 * Makes one batch of orders for a country, with targets drawn from the random source that it is
 * handed. The draws come in a fixed sequence, so adding or moving one changes the later orders of
 * a seeded run.
 */
import type { Country } from '@/simulation/countries/Country';
import { type Draw, pickRandom } from '@/simulation/maths/random';
import { actionTypes, type GameOrder } from '@/simulation/orders/actions';

/** A handful of orders such as a restless player gives. The rules refuse some of them. */
export function someOrders(country: Country, chance: Draw): GameOrder[] {
  // With nothing to pick from, the id falls back to 0 and the order is made all the same.
  const targetProvinceId = pickRandom([...country.provinceSet], chance)?.id ?? 0;
  const targetCountryId = pickRandom([...country.gameProcessor.COUNTRIES], chance)?.id ?? 0;
  const unitsIdList = [pickRandom([...country.unitSet], chance)?.id ?? 0];
  return [
    { type: actionTypes.UNIT_MOVE, unitsIdList, targetProvinceId },
    {
      type: actionTypes.NEW_BUILD_ORDER,
      targetProvinceId,
      itemIndex: Math.floor(chance() * country.buildableItems.length),
    },
    { type: actionTypes.REROLL_TECH },
    { type: actionTypes.SELECT_TECH, techId: country.rolledTechsForSelection[0]?.id ?? 0 },
    { type: actionTypes.OFFER_NON_AGGRESSION_PACT, targetCountryId },
  ];
}
