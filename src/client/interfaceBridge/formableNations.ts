/*
 * Works out which nations a country may proclaim or release as puppets, and what it still lacks
 * for each. Nations already taken are sorted out first; the rules then decide separately whether a
 * row is shown and whether it is enabled, so a player can see a goal before reaching it. A
 * companion check tells whether two such lists would look the same.
 */
import type { FormableNationRow } from '@/app/snapshots/CountryUiData';
import { findText, type StringTable } from '@/localisation/StringTable';
import {
  canEstablishFormablePuppet,
  canProclaimFormable,
  canShowFormableProclaim,
  canShowFormablePuppet,
} from '@/rules/upheaval/formables';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import { createFlagData } from '@/simulation/countries/FlagData';
import { findByIds, idsOf } from '@/simulation/foundations/values';
import type { GameProcessor } from '@/simulation/GameProcessor';
import { hexStringToNumber } from '@/simulation/maths/colorUtils';
import { detMat } from '@/simulation/maths/detMat';
import type { FormableCountry } from '@/simulation/scenario/MapConfiguration';

/** Those that nobody has proclaimed and that no living puppet embodies. */
function unclaimedNations(game: GameProcessor): FormableCountry[] {
  // Starts from a copy, so the additions below do not reach the game's own set of proclaimed
  // nations. A null from a country that embodies no nation does no harm, since nations are matched
  // by numeric id.
  const embodied = new Set<number | null>(game.formedFormableIdSet);
  // A country without provinces does not block its nation, which can then be offered again.
  for (const country of game.COUNTRIES) if (country.provinceSet.size > 0) embodied.add(country.formedFromFormableId);
  return game.formableCountries.filter(({ id }) => !embodied.has(id));
}

function describeNation(nation: FormableCountry, own: Country, strings: StringTable) {
  const { PROVINCES, proclaimableFormableIdSet } = own.gameProcessor;
  const { id, nameKey, ideology, provincesIdList } = nation;
  const missing = findByIds(PROVINCES, provincesIdList).filter((province) => province.ownerCountry !== own);
  // Rounds up, so a fraction of a province counts as a whole one.
  const needed = detMat.ceil(provincesIdList.length * gameConfig.formableProclaimMinOwned);
  // An empty translation is passed over like a missing one, and the nation's plain name is the
  // last resort.
  const translated = (ending: string) => (nameKey && findText(strings, `country_${nameKey}_${ending}`)) || nation.name;
  // With 8 provinces, 7 needed and 2 missing, 7 - (8 - 2) leaves 1 to win; with none missing the
  // result would be -1 and is held at 0. Provinces named only by their number are left out of the
  // names, so that list can be shorter than the list of ids.
  return {
    id,
    name: getLocalizedCountryName({ nameKey, ideology, name: nation.name }, strings),
    baseName: nation.baseName || translated('name'),
    adjName: nation.adjName || translated('adj'),
    landColor: hexStringToNumber(nation.landColor),
    ideology,
    flagData: createFlagData(nation.flagData),
    provincesIdList: [...provincesIdList],
    missingProvinceIds: idsOf(missing),
    missingProvinceNames: missing.filter((province) => province.name !== String(province.id)).map(({ name }) => name),
    formableProvincesNeeded: Math.max(0, needed - (provincesIdList.length - missing.length)),
    puppetSizeNeeded: 0,
    ideologyMismatch: proclaimableFormableIdSet.has(id) && own.ideology !== ideology,
  };
}

/** The nations that a country is offered to proclaim, and to release as puppets of its own ideology. */
export function listFormableNations(own: Country, strings: StringTable) {
  const game = own.gameProcessor;
  const formable: FormableNationRow[] = [];
  const releasable: FormableNationRow[] = [];
  for (const nation of unclaimedNations(game)) {
    if (game.proclaimableFormableIdSet.has(nation.id) && canShowFormableProclaim(nation, own)) {
      const row = describeNation(nation, own, strings);
      // The wrong ideology disables the row but does not hide it.
      formable.push({ ...row, enabled: !row.ideologyMismatch && canProclaimFormable(nation, own, game.PROVINCES) });
    }
    // Tested independently of the proclaiming above, so one nation can stand in both lists.
    if (canShowFormablePuppet(nation, own, game.PROVINCES)) {
      const row = describeNation(nation, own, strings);
      // A puppet takes its maker's ideology, so the name is looked up again for that ideology,
      // with the base name to fall back on.
      const { ideology } = own;
      const name = getLocalizedCountryName({ nameKey: nation.nameKey, ideology, name: row.baseName }, strings);
      releasable.push({ ...row, name, ideology, enabled: canEstablishFormablePuppet(nation, own, game.PROVINCES) });
    }
  }
  return { formable, releasable };
}

/**
 * Compares the rows in order, by the fields in the outline alone. Of the missing provinces only
 * the number counts, so swapping one for another leaves the lists the same.
 */
export function showSameNations(rows: FormableNationRow[], others: FormableNationRow[]): boolean {
  const outline = (list: FormableNationRow[]) =>
    list
      .map((row) => [row.id, row.ideology, row.enabled, row.ideologyMismatch, row.missingProvinceIds.length])
      .join(';');
  return outline(rows) === outline(others);
}
