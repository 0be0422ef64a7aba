import { fillText } from '@/localisation/placeholders';
import { findText, type StringTable } from '@/localisation/StringTable';
import { gameConfig } from '@/simulation/config/gameConfig';
import type { Country } from '@/simulation/countries/Country';
import { getLocalizedCountryName } from '@/simulation/countries/countryNaming';
import type { BuildQueueItem } from '@/simulation/countries/holdings';
import { buildItemName } from './formats';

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

function progressOf({ timeToBuild, totalTimeToBuild }: { timeToBuild: number; totalTimeToBuild: number }): number {
  return totalTimeToBuild > 0 ? ((totalTimeToBuild - timeToBuild) / totalTimeToBuild) * 100 : 100;
}

export function listBuildRows(country: Country, type: BuildQueueItem['type']): BuildRow[] {
  const busyProvinceIds = new Set<number>();
  return [...country.buildItemQueue.values()]
    .filter((item) => item.type === type)
    .map((item) => {
      const { id, value, targetProvinceId } = item;
      const isActive = type === 'unit' || !busyProvinceIds.has(targetProvinceId);
      busyProvinceIds.add(targetProvinceId);
      return { id, value, targetProvinceId, isActive, name: buildItemName(item), progress: progressOf(item) };
    });
}

export function listCasusBelliRows(country: Country, strings: StringTable): QueueRow[] {
  return [...country.casusBelliQueue.values()].map((item) => {
    const type = gameConfig.casusBelliTypes[item.casusBelliIndex];
    const typeName = type
      ? (findText(strings, `casusBelli_${type.type}`) ?? type.name)
      : strings.buildQueueUnknownCasusBelli;
    const target = country.gameProcessor.COUNTRIES.get(item.targetCountryId);
    const targetName = getLocalizedCountryName(target, strings) || strings.scenarioEditorUnknownCountry;
    return {
      id: item.id,
      name: fillText(strings.buildQueueCasusBelliTarget, typeName, targetName),
      progress: progressOf(item),
    };
  });
}
