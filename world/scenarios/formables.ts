/*
 * Holds one table of nations that can come into being during play, and turns it into scenario
 * countries. Each row stores a function instead of province numbers, because provinces are known
 * only once a scenario maker passes in its Lands. That function picks land by outline, by named
 * area or by owner, while the name and colour come from countryTables under the row's key.
 */
import { createFlagData, type FlagData } from '@/simulation/countries/FlagData';
import { type Ideology, ideologies } from '@/simulation/kinds';
import type { ScenarioCountry } from '@/simulation/scenario/MapConfiguration';
import { idOf, nation } from './countryTables';
import { type Lands, shared, united } from './Lands';

interface Formable {
  /**
   * Must be a key that idOf and nation know; it also goes out as nameKey.
   */
  key: string;
  ideology: Ideology;
  flag: Partial<FlagData>;
  /**
   * Runs twice for each nation, once for its land and once for its cores, so it must give the same
   * answer both times.
   */
  provincesOf: (lands: Lands) => number[];
}

const { Democratic, Authoritarian, Communist, Fascist } = ideologies;
const picture = (historicalFlagName: string) => ({ historicalFlagName });

/**
 * Corners of an outline, longitude before latitude: -11 35.8 lies in the Atlantic off Iberia.
 * Their order traces the border, so a new corner belongs between its neighbours.
 */
const EUROPE = '-11 35.8, -11 56, -8 63, 15 72, 42 72, 42 35.5, 35 34, 22 34.5, 12 35.5, 9 38, -2 36';
const AFRICA =
  '-26 10, -12 31, -5.5 35.9, 11 37.6, 13 34, 32.3 32, 34.5 30, 34.5 27, 43.3 12.5, 53 12.5, 60 -22, 20 -38';
const ROME_AT_ITS_HEIGHT = `-10 36, -10 44, -6 55, -1 55, 5 52, 7.5 50.5, 9 49, 19 48, 26 47.5, 30 45.5, 41.5 42, 42 37,
  37 31, 34 27, 30 27, 29 30, 15 30, 9 33.5, -2 34, -8 33`;
const JUSTINIANS_EAST = '19 39, 18.8 43, 22.5 44.3, 28.7 44, 41.5 42, 42 37, 37 33, 35 33, 22 34.5';
const SULEIMANS_REALM = `15.7 45, 18 47.8, 22 48, 30 47, 41.5 42, 44.5 40, 48.5 30, 39 29, 41 20.5, 38 20.5, 35 24, 29 24,
  29 30, 19 30, 11.5 31, 11.7 33.5, 22 35, 19 40`;
const EMPIRE_OF_THE_GERMANS =
  '2.6 51.2, 5 53.8, 9 54.9, 17.5 55, 15.7 52.5, 19 50, 17 48.5, 15.5 45.5, 12.5 44, 10 43, 7 44.2, 5.5 47.5';
const GENGHIS_KHANS_STEPPE = '50 37, 47 47, 60 53, 85 53, 110 55, 126 52, 131 43, 122 39, 118 35, 100 36, 75 36, 62 35';
const EUROPEAN_MEMBERS = `austria belgium bulgaria croatia cyprus czech_republic denmark estonia finland france germany greece
  hungary ireland italy latvia lithuania luxembourg netherlands poland portugal romania slovakia slovenia spain sweden`;

const FORMABLES: Formable[] = [
  {
    key: 'scotland',
    ideology: Democratic,
    flag: picture('scotland_modern'),
    provincesOf: (lands) => lands.area('scotland'),
  },
  {
    key: 'polish_lithuanian_commonwealth',
    ideology: Authoritarian,
    flag: picture('polish_lithuanian_commonwealth'),
    // Poland of 1936 reached further east and today's reaches further west, so neither list alone
    // covers the whole.
    provincesOf: (lands) => united(lands.owned1936('poland'), lands.ownedToday('poland lithuania latvia belarus')),
  },
  {
    key: 'east_germany',
    ideology: Communist,
    flag: picture('east_germany'),
    provincesOf: (lands) => lands.area('eastGermany'),
  },
  {
    key: 'roman_empire',
    ideology: Fascist,
    flag: { firstColor: 0x8c1c24, secondColor: 0xe0b84c, underIconName: 'icon_spqr_laurels' },
    provincesOf: (lands) => lands.within(ROME_AT_ITS_HEIGHT),
  },
  {
    key: 'byzantine_empire',
    ideology: Authoritarian,
    flag: { firstColor: 0x5e2469, secondColor: 0xe0b84c, underIconName: '11_heraldry_eagle' },
    provincesOf: (lands) => lands.within(JUSTINIANS_EAST),
  },
  {
    key: 'ottoman_empire',
    ideology: Authoritarian,
    flag: picture('ottoman_empire'),
    provincesOf: (lands) => lands.within(SULEIMANS_REALM),
  },
  {
    key: 'holy_roman_empire',
    ideology: Authoritarian,
    flag: picture('holy_roman_empire'),
    provincesOf: (lands) => lands.within(EMPIRE_OF_THE_GERMANS),
  },
  {
    key: 'mongol_empire',
    ideology: Authoritarian,
    flag: picture('mongol_empire'),
    provincesOf: (lands) => lands.within(GENGHIS_KHANS_STEPPE),
  },
  {
    key: 'kalmar_union',
    ideology: Democratic,
    flag: picture('kalmar_union'),
    provincesOf: (lands) => lands.ownedToday('denmark norway sweden finland iceland'),
  },
  {
    key: 'european_union',
    ideology: Democratic,
    flag: picture('european_union_modern'),
    // Both conditions are needed. The outline drops members' distant land, such as the Canary
    // Islands near -16 28, and the member list drops neighbours inside the outline, such as
    // Switzerland.
    provincesOf: (lands) => shared(lands.ownedToday(EUROPEAN_MEMBERS), lands.within(EUROPE)),
  },
  {
    key: 'african_union',
    ideology: Democratic,
    flag: picture('african_union'),
    provincesOf: (lands) => lands.within(AFRICA),
  },
];

/** The nations that exist in neither year, and can be proclaimed or set up as puppets in both. */
export function formableNations(lands: Lands): ScenarioCountry[] {
  // No start year enters here; a row that depends on one names it through owned1936 or ownedToday.
  // Nations may overlap, as the Roman and Byzantine outlines do in Greece, and nothing here
  // divides the land between them.
  return FORMABLES.map(({ key, ideology, flag, provincesOf }) => ({
    id: idOf(key),
    name: nation(key).name,
    nameKey: key,
    landColor: nation(key).colour,
    ideology,
    flagData: createFlagData(flag),
    provincesIdList: provincesOf(lands),
    coreProvinceIdList: provincesOf(lands),
  }));
}
