import type { EventDefinition, EventEffect } from '@/simulation/scenario/MapConfiguration';
import { type Lands, shared } from '../Lands';
import {
  ally,
  allyWithBritain,
  atPeace,
  attack,
  atWar,
  build,
  decision,
  devastate,
  embargo,
  fightToTheEnd,
  fire,
  from,
  grant,
  happened,
  isFascist,
  news,
  occupy,
  owns,
  raiseTroops,
  remember,
  setAggressiveness,
  signPact,
} from './script';

const AROUND_PEKING = '113.5 38.3, 113.5 41.5, 120 41.5, 120 38.3';
const CHINAS_OTHER_ALLIES = ['usa', 'philippines', 'canada', 'australia', 'new_zealand', 'south_africa'];
const JAPANS_WAR_INDUSTRY = ['Niigata', 'Kanazawa', 'Nagano', 'Akita', 'Morioka', 'Asahikawa'];
const LEND_LEASE_SITES = ['Edinburgh', 'Aberdeen', 'Swansea'];
const FREE_FRENCH_SITES = ['Algiers', 'Casablanca', 'Dakar', 'Tunis'];

/** From the incident near Peking to the war in the Pacific. */
export function asianEvents(lands: Lands): EventDefinition[] {
  const northChina = shared(lands.owned1936('china'), lands.within(AROUND_PEKING));
  return [
    news(
      'marco_polo_bridge_incident',
      [from(1937, 7, 7), isFascist('japan'), atPeace('japan', 'china')],
      [remember('bridgeIncident')],
    ),
    decision(
      'japan_china_ultimatum',
      'japan',
      [from(1937, 7, 17), happened('bridgeIncident'), atPeace('japan', 'china')],
      [
        ['ultimatum', 1, fire('china_ultimatum_response')],
        ['settle', 0, signPact('japan', 'china')],
      ],
    ),
    decision(
      'china_ultimatum_response',
      'china',
      [],
      [
        ['defy', 1, raiseTroops('china', 6), fire('japan_china_final_decision')],
        ['submit', 0, occupy('japan', northChina), signPact('japan', 'china')],
      ],
    ),
    decision(
      'japan_china_final_decision',
      'japan',
      [],
      [
        ['strike', 1, embargo('china', 'japan'), ...attack('japan', 'china'), raiseTroops('japan', 10)],
        ['back_down', 0, setAggressiveness('japan', 0.4)],
      ],
    ),
    decision(
      'japan_occupy_indochina',
      'japan',
      [from(1940, 9, 22), isFascist('japan'), owns('germany', lands.named('Paris').id)],
      [
        ['occupy', 9, occupy('japan', lands.ownedToday('vietnam laos cambodia')), embargo('usa', 'japan')],
        ['refrain', 1],
      ],
    ),
    decision(
      'japan_pearl_harbor',
      'japan',
      [from(1941, 12, 7), isFascist('japan'), atPeace('japan', 'usa')],
      [
        [
          'strike',
          1,
          devastate('usa', 0.05),
          ...attack('japan', 'usa', 'uk', 'netherlands'),
          fightToTheEnd('japan'),
          fire('pearl_harbor_news'),
        ],
        ['hold', 0],
      ],
    ),
    decision(
      'germany_declare_war_usa',
      'germany',
      [from(1941, 12, 11), isFascist('germany'), atWar('japan', 'usa'), atPeace('germany', 'usa')],
      [
        ['declare', 9, ally('germany', 'japan'), ...attack('germany', 'usa')],
        ['refrain', 1],
      ],
    ),
    news('pearl_harbor_news', [], americaAtWar(lands)),
  ];
}

function americaAtWar(lands: Lands): EventEffect[] {
  const site = (name: string) => lands.named(name).id;
  // Left alone, a weary China makes peace and then common cause with Japan, which ruins itself handing the land back.
  // All who may free Chinese land are China's allies, so that it goes straight home.
  const allies = [
    ally('usa', 'uk'),
    ...allyWithBritain('china'),
    ...CHINAS_OTHER_ALLIES.map((key) => ally(key, 'china')),
  ];
  const arsenal = [
    raiseTroops('usa', 12),
    build('usa', 'goodsFactory', 20, site('Detroit')),
    build('usa', 'suppliesFactory', 20, site('Cleveland')),
    grant('usa', 'supplies', 20_000),
    grant('russia', 'supplies', 30_000),
  ];
  // The bomb must still be researched. A computer player hardly ever builds a reactor,
  // and no bomb without supplies to spare.
  const atomicProject = [
    grant('usa', 'science', 10_000),
    ...['Knoxville', 'Yakima'].map((name) => build('usa', 'nuclearPlant', 1, site(name))),
  ];
  // A computer player spends whatever it earns, so the margin for the years of bombing must not come sooner.
  const islandEconomies = [
    ...JAPANS_WAR_INDUSTRY.map((name) => build('japan', 'goodsFactory', 12, site(name))),
    ...LEND_LEASE_SITES.flatMap((name) => ['goodsFactory', 'city'].map((type) => build('uk', type, 10, site(name)))),
    ...FREE_FRENCH_SITES.flatMap((name) =>
      ['goodsFactory', 'city'].map((type) => build('france', type, 10, site(name))),
    ),
  ];
  return [...arsenal, ...allies, ...atomicProject, ...islandEconomies];
}
