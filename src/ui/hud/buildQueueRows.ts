/*
 * Turns a country's build queue and its casus belli queue into rows for display, with names
 * resolved and progress in per cent. Both functions build new rows from the queues on each call
 * and change nothing in the country.
 */
import { buildItemName, findCasusBelliName } from '@/app/formatting/names';
import { percentBuilt } from '@/app/formatting/percentBuilt';
import { fillText } from '@/localisation/placeholders';
import type { StringTable } from '@/localisation/StringTable';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import type { BuildQueueItem } from '@/simulation/countries/holdings';

export interface QueueRow {
  id: number;
  name: string;
  /** Per cent. */
  progress: number;
}

export interface BuildRow extends QueueRow {
  value: string;
  targetProvinceId: number;
  /** False while it waits for an earlier building in its province. */
  isActive: boolean;
}

export function listBuildRows(country: Country, type: BuildQueueItem['type']): BuildRow[] {
  // The rows follow the order of the queue, so the first building queued for a province is the
  // active one. Buildings for provinces 7, 7 and 9 come out as active, waiting, active. Units
  // never wait.
  const busyProvinceIds = new Set<number>();
  return [...country.buildItemQueue.values()]
    .filter((item) => item.type === type)
    .map((item) => {
      const { id, value, targetProvinceId } = item;
      const isActive = type === 'unit' || !busyProvinceIds.has(targetProvinceId);
      // Marked after the check, or each building would block itself.
      busyProvinceIds.add(targetProvinceId);
      return { id, value, targetProvinceId, isActive, name: buildItemName(item), progress: percentBuilt(item) };
    });
}

export function listCasusBelliRows(country: Country, strings: StringTable): QueueRow[] {
  return [...country.casusBelliQueue.values()].map((item) => {
    const typeName = findCasusBelliName(item.casusBelliIndex) ?? strings.buildQueueUnknownCasusBelli;
    const target = country.gameProcessor.COUNTRIES.get(item.targetCountryId);
    // `||` also replaces an empty name, which `??` would let through.
    const targetName = getLocalizedCountryName(target, strings) || strings.scenarioEditorUnknownCountry;
    return {
      id: item.id,
      name: fillText(strings.buildQueueCasusBelliTarget, typeName, targetName),
      progress: percentBuilt(item),
    };
  });
}
