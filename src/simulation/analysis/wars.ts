import type { Country } from '../countries/Country';
import { findHighest } from '../foundations/ordering';
import type { War } from '../wars/War';

export function findNewestWar(country: Country): War | undefined {
  if (country.warMap.size === 0) return undefined;
  return findHighest(country.warMap.values(), ({ warStartTick }) => warStartTick);
}

/** Of the war that goes worst for the country, from -1 (losing) to 1 (winning); 0 at peace. */
export function getWorstWarMomentum(country: Country): number {
  let worst = country.warMap.size > 0 ? Infinity : 0;
  for (const war of country.warMap.values()) {
    worst = Math.min(worst, war.isOnAttackingSide(country) ? war.warMomentum : -war.warMomentum);
  }
  return worst;
}
