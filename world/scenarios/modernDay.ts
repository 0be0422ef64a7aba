import english from '@/localisation/texts/en.json';
import type { MapConfiguration, ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { chooseColours } from './colours';
import { readCountriesModern } from './countryTables';
import { BUILT_IN, countryEntry, startingBuildings } from './entries';
import { formableNations } from './formables';
import { type Lands, parseKeys, shared, united } from './Lands';

/** Countries that count another's land as their own. */
const CLAIMS: Record<string, string> = {
  china: 'taiwan',
  north_korea: 'south_korea',
  south_korea: 'north_korea',
  serbia: 'kosovo',
};
/** What these held as possessions in 1936 is no core today either: a fleet starts in a random port among the cores. */
const OVERSEAS_POWERS = 'uk france netherlands denmark usa australia new_zealand';
const NAMING: Record<string, Partial<ScenarioCountry>> = {
  iran: { nameOverrideKey: 'country_iran_name' },
  ethiopia: { nameOverrideKey: 'country_ethiopia_name' },
  turkey: { name: 'Türkiye' },
};
const BUILDING_SITES = {
  // The great nuclear powers have their fuel. The bomb is theirs to research, like everybody's.
  nuclearPlant: 'Knoxville, Chelyabinsk, Lanzhou, Newcastle, Valence, Mumbai',
  // Every level of port brings ships. From the islands off Vancouver they find no other port at home.
  port: `Norfolk 2, San Diego 2, Shanghai 2, Qingdao 2, Guangzhou 2, Tianjin 2, Dalian 2, Tokyo 2, Mumbai 2,
    Vancouver`,
  // A great power arms by what it earns, and falls when it cannot feed and supply what it has armed.
  city: `Moscow 12, Leningrad 12, Novosibirsk 12, Yekaterinburg 12, Kazan 12, Chelyabinsk 12, Omsk 12, Samara 12,
    Rostov 12, Ufa 12, Krasnoyarsk 12,
    Shanghai 8, Beijing 8, Guangzhou 8, Chongqing 8, Tianjin 8, Wuhan 8, Chengdu 8, Nanjing 8, Shenyang 8,
    New York 6, Los Angeles 6, Chicago 6, Houston 6, Dallas 6, Philadelphia 6, San Francisco 6, Atlanta 6,
    London 10, Birmingham 10, Leeds 10, Glasgow 10, Liverpool 10`,
  suppliesFactory: `Moscow 3, Leningrad 3, Novosibirsk 3, Yekaterinburg 3, Kazan 3, Chelyabinsk 3, Omsk 3, Samara 3,
    Rostov 3, Ufa 3, Krasnoyarsk 3,
    Shanghai 3, Beijing 3, Guangzhou 3, Chongqing 3, Tianjin 3, Wuhan 3, Chengdu 3, Nanjing 3, Shenyang 3,
    New York, Los Angeles, Chicago, Houston, Dallas, Philadelphia, San Francisco, Atlanta`,
  // Small countries without a port hand out too little to feed their armies, even at home.
  supplyHub: 'Kigali, Bujumbura, Dushanbe, Maseru, Ramallah, Thimphu, Yerevan, Lilongwe, Baku',
};

export function makeModernDay(lands: Lands): MapConfiguration {
  const colours = chooseColours(lands.territories, (land) => land.ownerModern);
  return {
    displayName: 'Modern Day',
    author: '',
    startingYear: 2010,
    startingMonth: 1,
    startingDay: 1,
    shortDescription: 'An unscripted modern day scenario with current borders.',
    longDescription: english.scenarioModernDayLongDescription,
    defaultAiAggressiveness: 0.75,
    gameStartCooldownMonths: 24,
    enableRandomCivilWars: true,
    ...BUILT_IN,
    countries: readCountriesModern().map((row) => {
      const owned = lands.ownedToday(row.key);
      const homeland = parseKeys(OVERSEAS_POWERS).includes(row.key) ? lands.homeland1936(row.key) : owned;
      const claimed = CLAIMS[row.key];
      const cores = united(shared(owned, homeland), claimed ? lands.ownedToday(claimed) : []);
      return { ...countryEntry(row, colours.get(row.key), owned, cores), ...NAMING[row.key] };
    }),
    formableCountries: formableNations(lands),
    buildings: startingBuildings(lands, BUILDING_SITES),
    alliances: [],
    nonAggressionPacts: [],
    guarantees: [],
    puppets: [],
    wars: [],
    events: [],
  };
}
