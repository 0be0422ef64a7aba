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
];
const GUARANTEES = [
  'uk france iraq portugal oman',
  'france czechoslovakia poland',
  'usa cuba panama haiti dominican_republic nicaragua liberia brazil',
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

/** The great naval bases, cities, plantations, airfields, fortresses and depots; the rest is dealt out at the start. */
const BUILDING_SITES = {
  // Every island is dealt a port anyway, and every level of port brings ships that a computer player never lays up.
  port: `Singapore, Alexandria, Marseille, Brest, Hamburg 2, Konigsberg, Taranto, Naples, Tripoli, Benghazi,
    Leningrad, Sevastopol, Vladivostok, Tangier, Cadiz, Palma, Tokyo 2, Osaka 2, Hiroshima 2, Fukuoka 2, Nagoya, Busan,
    Honolulu 2, San Diego 2, San Francisco 2, Seattle 2, Norfolk 2, New York 2, Boston 2, Manila`,
  // What keeps a great power solvent in war. A factory costs more than it earns once it is bombed or cut off from
  // trade; a city costs nothing, and buys the goods that can no longer be sold abroad.
  city: `London 20, Birmingham 10, Liverpool 10, Glasgow 10, Leeds 6, Belfast 6, Singapore 8, Hong Kong 8, Colombo 12,
    Lagos 12, Accra 10, Nairobi 10, Kingston 10, Port of Spain 10,
    Paris 18, Marseille 10, Lyon 10, Bordeaux 8, Toulouse 8, Nantes 6, Algiers 12, Casablanca 10, Dakar 8, Saigon 6,
    Jakarta 16, Surabaya 14,
    Rome 14, Milan 14, Naples 12, Turin 10, Genoa 10, Palermo 10, Florence 8, Venice 8, Bologna 8, Trieste 8, Messina 8,
    Taranto 6, Brescia 6, Cagliari 6,
    Tokyo 20, Osaka 20, Nagoya 16, Fukuoka 14, Hiroshima 12, Sendai 12, Sapporo 12, Okayama 10, Shizuoka 10, Niigata 10,
    Kanazawa 10, Nagano 10, Kagoshima 10, Hakodate 10, Matsuyama 8, Seoul 14, Busan 10, Pyongyang 10, Taipei 10,
    Berlin 14, Hamburg 8, Cologne 8, Munich 6,
    Moscow 14, Leningrad 12, Kyiv 6,
    New York 20, Chicago 18, Philadelphia 14, Detroit 12, Los Angeles 12, Boston 10, San Francisco 8, St. Louis 8`,
  // Britain has eighty ships to pay, and its island lies within reach of the bombers. The Dutch fleet outlives Holland.
  goodsFactory: 'Colombo 14, Lagos 14, Accra 12, Nairobi 12, Kingston 12, Port of Spain 14, Jakarta 16, Surabaya 14',
  airport: 'London, Paris, Berlin, Rome, Moscow, Warsaw, Tokyo, Gibraltar, Malta, Singapore, Honolulu, Midway, Saipan',
  fort: `Strasbourg 6, Metz 6, Belfort 4, Nice 2, Liege 1, Karlovy Vary 3, Liberec 3, Opava 3, Vyborg 3, Bern 2, Zurich 2,
    Sevastopol 2, Leningrad 2, Gibraltar 4, Malta 2, Singapore 2, Madrid 2`,
  supplyHub: 'Berlin, Paris, Warsaw, Moscow, Kyiv, Cairo, Benghazi, Shenyang, Chongqing',
};

export function make1936(lands: Lands): MapConfiguration {
  return {
    displayName: 'The Uneasy Peace',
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
