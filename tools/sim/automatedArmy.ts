import { ArmyAutomation } from '@/client/armies/ArmyAutomation';
import type { Guest } from '@/server/testing/Table';
import { findNeighbourCountries } from '@/simulation/analysis/blobs';
import { lowestFirst } from '@/simulation/foundations/ordering';
import { unitCategories } from '@/simulation/kinds';
import { actionTypes } from '@/simulation/orders/actions';
import { present } from '@/simulation/testing/testWorld';

/**
 * A player declares war on his weakest neighbour and leaves it to one army and one air army, which are led on his own
 * copy of the world. Returns the count of the orders that they have given so far.
 */
export function automateArmy(player: Guest): () => number {
  const world = present(player.world);
  const country = present(world.COUNTRIES.get(player.socket.country?.id));
  // Not those of a colony, which the army cannot reach on foot.
  const neighbours = [...findNeighbourCountries(country, country.coreProvinceSet)].filter(
    (other) => !country.isAlliedWith(other),
  );
  const victim = present(lowestFirst(neighbours, ({ unitSet }) => unitSet.size)[0]);
  player.order({ type: actionTypes.DECLARE_WAR, targetCountryId: victim.id, casusBelliIndex: -1 });

  let orderCount = 0;
  const automation = new ArmyAutomation(world, {
    country: () => world.COUNTRIES.get(country.id) ?? null,
    threatenedCoasts: () => new Set(),
    visibleProvinces: () => null,
    send(order) {
      orderCount++;
      player.order(order);
    },
  });
  automation.onArmyAssignmentsUpdated({
    armies: [{ id: 'army', assignedCountryId: victim.id, attackMode: 'fast', useAlliedTerritory: true }],
    airArmies: [{ id: 'wing', assignedCountryId: victim.id }],
    unitAssignments: new Map(
      Array.from(country.unitSet, ({ id, category }) => [id, category === unitCategories.AIR ? 'wing' : 'army']),
    ),
  });
  return () => orderCount;
}
