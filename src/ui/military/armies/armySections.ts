/*
 * Describes land, air and naval armies as data, so that code can loop over the sections instead of
 * treating each kind apart. ArmyRoster takes the category and id prefix from here when it creates,
 * prunes, saves and restores armies.
 */
import { RESERVES_IDS } from '@/app/snapshots/armies';
import type { TextKey } from '@/localisation/StringTable';
import { type UnitCategory, unitCategories } from '@/simulation/kinds';

export interface ArmySection {
  category: UnitCategory;
  reservesId: string;
  reservesLabelKey: TextKey;
  cssClass: string;
  /**
   * Stands before the number in an army's id. ArmyRoster.restore cuts it off by length, so
   * air_army_3 yields 3; saved ids depend on it staying the same.
   */
  idPrefix: string;
  namePrefixKey: TextKey;
  /** Its armies can be given a target country. */
  hasAssign: boolean;
  /** Its armies can hold or attack, and may use allied land. */
  hasAttackMode: boolean;
}

const { LAND, AIR, WATER } = unitCategories;

export const armySections: readonly ArmySection[] = [
  {
    category: LAND,
    reservesId: RESERVES_IDS[LAND],
    reservesLabelKey: 'armyReservesLabel',
    cssClass: 'army_button_land',
    idPrefix: 'land_army_',
    namePrefixKey: 'armyNamePrefix',
    hasAssign: true,
    hasAttackMode: true,
  },
  {
    category: AIR,
    reservesId: RESERVES_IDS[AIR],
    reservesLabelKey: 'armyAirReservesLabel',
    cssClass: 'army_button_air',
    idPrefix: 'air_army_',
    namePrefixKey: 'armyAirNamePrefix',
    hasAssign: true,
    hasAttackMode: false,
  },
  {
    category: WATER,
    reservesId: RESERVES_IDS[WATER],
    reservesLabelKey: 'armyNavalReservesLabel',
    cssClass: 'army_button_naval',
    idPrefix: 'naval_army_',
    namePrefixKey: 'armyFleetNamePrefix',
    hasAssign: false,
    hasAttackMode: false,
  },
];
