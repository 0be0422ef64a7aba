// What the scenario editor's screen and its map tell each other.
import type { Country } from '@/simulation/countries/Country';
import type { StartingBuilding } from '@/simulation/scenario/MapConfiguration';

export const editorPaintBrushes = {
  OWNERSHIP_CORE: 'ownershipCore',
  OWNERSHIP: 'ownership',
  CORE: 'core',
  REMOVE: 'remove',
} as const;

export type PaintBrush = (typeof editorPaintBrushes)[keyof typeof editorPaintBrushes];

export type EditorCountryData = ReturnType<Country['toEditorData']>;

/** The ids of what a country owns, and of its cores. */
export interface Territory {
  provincesIdList: number[];
  coreProvinceIdList: number[];
}

export type EditorFormableData = EditorCountryData & Territory;

/** The share of a scenario that only the map knows. */
export interface EditorExportData {
  countryProvinces: ({ id: number } & Territory)[];
  buildings: Record<string, StartingBuilding[]>;
}

export interface NamedProvince {
  provinceId: number;
  /** Null for an id that the map does not have. */
  provinceName: string | null;
}

export interface ProvinceBuildings extends NamedProvince {
  ownerCountryId: number | null;
  /** Levels by the building's value. */
  buildings: Record<string, number>;
}
