/*
 * Builds the events that carry Germany from its pact with Russia through Poland and the west to
 * the attack on Russia. The pact is a chain of offer and answer whose outcome is remembered in a
 * variable and checked later. The campaigns are separate dated decisions that look at who is at
 * war and who owns what, not at earlier choices. Helpers from the script module return one effect
 * or a list, so lists are spread into the choices.
 */
import type { EventDefinition } from '@/simulation/scenario/MapConfiguration';
import type { Lands } from '../Lands';
import {
  ally,
  allyWithBritain,
  atPeace,
  attack,
  atWar,
  build,
  decision,
  exists,
  fightToTheEnd,
  fire,
  from,
  grant,
  happened,
  incorporate,
  isFascist,
  justifyWar,
  owns,
  raiseTroops,
  remember,
  report,
  setAggressiveness,
  signPact,
  threaten,
} from './script';

/** Where the Soviet Union moves its people, and from where it pays its army once the west is lost. */
const EVACUATION_SITES = ['Kazan', 'Samara', 'Perm', 'Ufa', 'Yekaterinburg', 'Chelyabinsk', 'Omsk', 'Tashkent'];
/**
 * These names are looked up through `lands.named` while the events are built, so each must match a
 * province name exactly.
 */
const GERMAN_WAR_ECONOMY = ['Berlin', 'Hamburg', 'Munich', 'Cologne', 'Leipzig', 'Stuttgart'];
const ITALIAN_WAR_ECONOMY = ['Rome', 'Milan', 'Turin', 'Bologna', 'Florence'];

/** From the pact with Moscow to the attack on it. */
export function europeanWarEvents(lands: Lands): EventDefinition[] {
  return [...pactWithMoscow(lands), ...campaigns(lands)];
}

function pactWithMoscow(lands: Lands): EventDefinition[] {
  // Russia gets only a justification against each of the four; no war is declared here.
  const sovietSphere = ['estonia', 'latvia', 'lithuania', 'finland'].map((key) => justifyWar('russia', key));
  // The list is fixed when the events are built: Poland's provinces of 1936 that belong to
  // Lithuania, Belarus or Ukraine today, whoever holds them when the event comes.
  const easternPoland = lands.lostSince1936('poland', 'lithuania belarus ukraine');
  // The signing only sets the variable and hands out the justifications. The land changes hands in
  // the later report, which needs that variable, continued peace between the two and Warsaw in
  // German hands, so a war between them beforehand cancels the transfer.
  return [
    decision(
      'germany_offer_molotov_ribbentrop',
      'germany',
      [from(1939, 8, 15), isFascist('germany'), atPeace('germany', 'russia'), exists('poland')],
      [
        ['0', 1, fire('ussr_molotov_ribbentrop_response')],
        ['1', 0],
      ],
    ),
    decision(
      'ussr_molotov_ribbentrop_response',
      'russia',
      [],
      [
        ['0', 1, signPact('germany', 'russia'), ...sovietSphere, remember('pactWithMoscow')],
        ['1', 0, fire('molotov_ribbentrop_rejected_news')],
      ],
    ),
    // The secret protocol comes due when Warsaw falls.
    report(
      'molotov_ribbentrop_signed_news',
      'germany',
      [happened('pactWithMoscow'), atPeace('germany', 'russia'), owns('germany', lands.named('Warsaw').id)],
      [incorporate('russia', easternPoland)],
    ),
    report('molotov_ribbentrop_rejected_news', 'germany'),
  ];
}

function campaigns(lands: Lands): EventDefinition[] {
  // Used twice in the invasion below, as targets and as new allies of Britain: three countries
  // with three partners each make nine alliances. `flatMap` also passes an index, which
  // `allyWithBritain` ignores; a second parameter added there would receive it.
  const lowCountries = ['netherlands', 'belgium', 'luxembourg'];
  // Until now Germany holds back, or its computer player would start the war a year early.
  const goToWar = [setAggressiveness('germany', 1), raiseTroops('germany', 8), grant('germany', 'supplies', 15_000)];
  // A peaceable computer player walks out on its distant allies, and every such exit devastates it.
  const endOfAppeasement = ['uk', 'france'].map((key) => setAggressiveness(key, 0.4));
  // Eight sites at level 20 each. These come only with the choice to attack Russia, so the other
  // choices leave Russia without them.
  const sovietReserves = [
    raiseTroops('russia', 18),
    grant('russia', 'supplies', 16_000),
    ...EVACUATION_SITES.map((name) => build('russia', 'city', 20, lands.named(name).id)),
  ];
  const axisReserves = [
    grant('germany', 'supplies', 9_000),
    ...GERMAN_WAR_ECONOMY.map((name) => build('germany', 'city', 8, lands.named(name).id)),
    ...ITALIAN_WAR_ECONOMY.map((name) => build('italy', 'city', 8, lands.named(name).id)),
  ];
  // On the main line Germany is granted 15,000 supplies in 1939, 25,000 in 1940 and 9,000 in 1941,
  // or 49,000 in all, and 8 + 12 = 20 units. The western invasion asks only for war with France,
  // so it can follow from either war choice of 1939. Italy must be at peace with France and
  // Germany alike before it joins. The attack on Russia needs Warsaw, so it does not come up if
  // Poland still holds it.
  return [
    decision(
      'germany_poland_invasion_descision',
      'germany',
      [from(1939, 9, 1), isFascist('germany'), atPeace('germany', 'poland')],
      [
        ['invade_poland', 1, incorporate('germany', lands.area('danzig')), ...attack('germany', 'poland'), ...goToWar],
        ['look_west', 0, ...attack('germany', 'france'), ...goToWar],
        ['peace', 0, setAggressiveness('germany', 0.4)],
      ],
    ),
    decision(
      'germany_low_countries_invasion',
      'germany',
      [from(1940, 5, 10), isFascist('germany'), atWar('germany', 'france')],
      [
        [
          'invade',
          1,
          ...attack('germany', ...lowCountries),
          ...lowCountries.flatMap(allyWithBritain),
          ...endOfAppeasement,
          raiseTroops('germany', 12),
          grant('germany', 'supplies', 25_000),
        ],
        ['maginot', 0, grant('germany', 'supplies', 4000), raiseTroops('germany', 12)],
      ],
    ),
    decision(
      'italy_join_war_on_france',
      'italy',
      [
        from(1940, 6, 10),
        isFascist('italy'),
        atWar('germany', 'france'),
        atPeace('italy', 'france'),
        atPeace('italy', 'germany'),
      ],
      [
        ['declare', 1, ally('italy', 'germany'), ...attack('italy', 'france'), fightToTheEnd('italy')],
        ['abstain', 0],
      ],
    ),
    decision(
      'germany_operation_barbarossa',
      'germany',
      [
        from(1941, 6, 22),
        isFascist('germany'),
        atPeace('germany', 'russia'),
        owns('germany', lands.named('Warsaw').id),
      ],
      [
        ['barbarossa', 1, ...attack('germany', 'russia'), ...sovietReserves, ...axisReserves],
        ['sealion', 0, ...attack('germany', 'uk'), grant('germany', 'supplies', 2000)],
        [
          'felix',
          0,
          ally('germany', 'nationalist_spain'),
          ...threaten('germany', 'republican_spain'),
          justifyWar('germany', 'uk'),
        ],
        ['consolidate', 0, grant('germany', 'construction', 1500)],
      ],
    ),
  ];
}
