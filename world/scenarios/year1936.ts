import type { MapConfiguration, ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { chooseColours } from './colours';
import { idOf, readCountries1936 } from './countryTables';
import { BUILT_IN, countryEntry, startingBuildings } from './entries';
import { allEvents } from './events/allEvents';
import { formableNations } from './formables';
import { type Lands, parseKeys, united } from './Lands';

// Each relation reads "the first country with each of the others".
const ALLIANCES = ['uk canada australia new_zealand south_africa'];
const PACTS = [
  'germany poland',
  'russia poland finland estonia latvia lithuania turkey afghanistan france italy',
  'turkey greece romania yugoslavia',
  'czechoslovakia romania yugoslavia',
  'romania poland yugoslavia',
  'italy hungary austria',
  'estonia latvia lithuania',
  'latvia lithuania',
  'uk portugal',
];
const GUARANTEES = [
  'uk france iraq portugal oman',
  'france czechoslovakia poland',
  'usa cuba panama haiti dominican_republic nicaragua liberia',
];
const PUPPETS = ['uk british_raj egypt', 'japan manchukuo', 'russia mongolia', 'usa philippines'];

const DORMANT: [key: string, populationMillions: number, flag?: string][] = [
  ['ethiopia', 12, 'ethiopia_1936'],
  ['slovakia', 3.5],
  ['croatia', 3.8],
  ['ukraine', 39],
  ['india', 300],
  ['indonesia', 67],
  ['vietnam', 19],
];

/** The great naval bases, airfields, fortresses and depots; the rest is dealt out at the start. */
const BUILDING_SITES = {
  port: `Gibraltar, Malta, Singapore 2, Hong Kong, Plymouth 2, Alexandria, Marseille 2, Brest, Hamburg 2, Konigsberg,
    Taranto 2, Naples, Tripoli, Benghazi, Leningrad, Sevastopol, Vladivostok, Tangier, Cadiz, Palma, Tokyo, Osaka,
    Hiroshima, Fukuoka, Busan, Dalian, Truk, Honolulu 2, San Diego 2, New York 2, Manila`,
  airport: 'London, Paris, Berlin, Rome, Moscow, Warsaw, Tokyo, Gibraltar, Malta, Singapore, Honolulu, Midway, Saipan',
  fort: `Strasbourg 6, Metz 6, Belfort 4, Nice 2, Liege 1, Karlovy Vary 3, Liberec 3, Opava 3, Vyborg 3, Bern 2, Zurich 2,
    Sevastopol 2, Leningrad 2, Gibraltar 4, Malta 2, Singapore 2, Madrid 2`,
  supplyHub: 'Berlin, Paris, Warsaw, Moscow, Kyiv, Cairo, Benghazi, Shenyang, Chongqing',
};

export function make1936(lands: Lands): MapConfiguration {
  return {
    displayName: 'R Uzeri Verazur',
    author: '',
    startingYear: 1936,
    startingMonth: 7,
    startingDay: 17,
    shortDescription: 'Your Description',
    longDescription: '',
    defaultAiAggressiveness: 0.5,
    gameStartCooldownMonths: 50,
    enableRandomCivilWars: false,
    ...BUILT_IN,
    countries: [...livingCountries(lands), ...dormantCountries(lands)].sort((a, b) => Number(a.id) - Number(b.id)),
    formableCountries: formableNations(lands),
    buildings: startingBuildings(lands, BUILDING_SITES),
    alliances: pairsOf(ALLIANCES).map(([country1, country2]) => ({ country1, country2 })),
    nonAggressionPacts: pairsOf(PACTS).map(([country1, country2]) => ({ country1, country2 })),
    guarantees: pairsOf(GUARANTEES).map(([countryTakingActionId, targetCountryId]) => ({
      countryTakingActionId,
      targetCountryId,
    })),
    puppets: pairsOf(PUPPETS).map(([masterCountryId, puppetCountryId]) => ({ masterCountryId, puppetCountryId })),
    wars: [
      {
        attackingCountryId: idOf('nationalist_spain'),
        defendingCountryId: idOf('republican_spain'),
        attackingCountryName: 'Nationalist Spain',
        defendingCountryName: 'Republican Spain',
      },
    ],
    events: allEvents(lands),
  };
}

function livingCountries(lands: Lands): ScenarioCountry[] {
  const colours = chooseColours(lands.territories, (land) => land.owner1936);
  const claims = claimsOf(lands);
  return readCountries1936().map((row) => {
    const cores = united(lands.homeland1936(row.key), claims[row.key] ?? []);
    const entry = countryEntry(row, colours.get(row.key), lands.owned1936(row.key), cores);
    return row.key === 'british_raj' ? { ...entry, adjName: 'Indian' } : entry;
  });
}

/** Cores in other countries' hands. */
function claimsOf(lands: Lands): Record<string, number[]> {
  return {
    germany: lands.area('danzig'),
    nationalist_spain: lands.homeland1936('republican_spain'),
    republican_spain: lands.homeland1936('nationalist_spain'),
    china: united(lands.owned1936('manchukuo'), lands.lostSince1936('japan', 'china taiwan')),
    lithuania: lands.lostSince1936('poland', 'lithuania'),
    bulgaria: lands.lostSince1936('romania', 'bulgaria'),
    hungary: lands.lostSince1936('czechoslovakia', 'ukraine'),
    russia: lands.lostSince1936('romania', 'moldova'),
    turkey: lands.lostSince1936('france', 'turkey'),
  };
}

/** These start without land, and so as capitulated countries that can be liberated or set up as puppets. */
function dormantCountries(lands: Lands): ScenarioCountry[] {
  const colours = chooseColours(lands.territories, (land) => land.ownerModern);
  return DORMANT.map(([key, population, flag]) => {
    const row = { key, ideology: 'Authoritarian', flag, population: `${population}`, economy: '1', industry: '1' };
    return countryEntry(row, colours.get(key), [], lands.ownedToday(key));
  });
}

function pairsOf(relations: string[]): [number, number][] {
  return relations.flatMap((relation) => {
    const [first = 0, ...others] = parseKeys(relation).map(idOf);
    return others.map((other): [number, number] => [first, other]);
  });
}
