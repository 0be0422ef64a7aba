import type { Country } from '@/simulation/countries/Country';
import type { GameProcessor } from '@/simulation/GameProcessor';

type Related = (country: Country, other: Country) => boolean;

const mutual: Record<string, Related> = {
  war: (country, other) => country.isAtWarWith(other),
  alliance: (country, other) => country.isAlliedWith(other),
  pact: (country, other) => country.isNonAggressionPactWith(other),
  embargo: (country, other) => country.countriesEmbargoingSet.has(other),
};

/** Each as the first country files it, and as the second does. */
const oneWay: Record<string, [Related, Related]> = {
  guarantee: [
    (country, other) => country.countriesGuaranteeingSet.has(other),
    (other, country) => other.countriesGuaranteeingThisCountrySet.has(country),
  ],
  puppet: [(country, other) => country.isPuppetMasterOf(other), (other, country) => other.isPuppetOf(country)],
  volunteers: [
    (country, other) => country.volunteersSentMap.has(other.id),
    (other, country) => other.volunteersReceivedMap.has(country.id),
  ],
};

/**
 * Every relation in the world by the countries' initials, as in "war AB, embargo AB, guarantee CA".
 * One that only one of the two countries knows of is marked with "?".
 */
export function describeRelations(game: GameProcessor): string {
  const pairs = [...game.COUNTRIES].flatMap((first) => [...game.COUNTRIES].map((second) => [first, second] as const));
  const list = (kind: string, there: Related, back: Related, among = pairs) =>
    among
      .filter(([first, second]) => there(first, second) || back(second, first))
      .map(
        ([first, second]) =>
          `${kind} ${first.name[0]}${second.name[0]}${there(first, second) === back(second, first) ? '' : '?'}`,
      );
  const unordered = pairs.filter(([first, second]) => first.id <= second.id);
  return [
    ...Object.entries(mutual).flatMap(([kind, related]) => list(kind, related, related, unordered)),
    ...Object.entries(oneWay).flatMap(([kind, [there, back]]) => list(kind, there, back)),
  ].join(', ');
}
