import type { NewCountryRecord } from '@/simulation/countries/countryRecord';
import type { FlagData } from '@/simulation/countries/FlagData';
import type {
  EditorCountryData,
  EditorExportData,
  EditorFormableData,
  NamedProvince,
  PaintBrush,
  ProvinceBuildings,
  Territory,
} from '../../snapshots/editor';

interface OfCountry {
  countryId: number;
}

interface BuildingSite {
  provinceId: number;
  buildingType: string;
}

type Founding = [record: NewCountryRecord, onCreated: (country: EditorCountryData) => void];

/** Between the scenario editor's screen and its map. Every callback has run when the emit returns. */
export interface EditorEvents {
  /** Answered with the two lists. Throws when the loader refuses the document. */
  'editor-load-map-configuration': [document: unknown];
  'editor-countries-loaded': [countries: EditorCountryData[]];
  'editor-formables-loaded': [formables: EditorFormableData[]];
  /** Null when the world has no countries. */
  'editor-request-export-data': [answer: (data: EditorExportData | null) => void];
  'editor-request-landless-country-ids': [answer: (countryIds: number[]) => void];

  'editor-create-country': Founding;
  'editor-create-formable-country': Founding;
  'editor-delete-country': [country: OfCountry];
  'editor-delete-formable-country': [formable: OfCountry];
  'editor-update-country-name': [change: OfCountry & Partial<Pick<EditorCountryData, 'name' | 'baseName' | 'adjName'>>];
  'editor-update-country-color': [change: OfCountry & { landColor: number }];
  'editor-update-country-flag': [change: OfCountry & { flagData: FlagData }];
  /** Lays a formable nation over the world, and takes it off again with what was painted meanwhile. */
  'editor-activate-formable': [formable: OfCountry & Territory];
  'editor-deactivate-formable': [formable: OfCountry, answer: (territory: Territory) => void];

  'editor-enter-paint-mode': [country: OfCountry];
  'editor-exit-paint-mode': [];
  'editor-set-paint-brush': [brush: PaintBrush];

  'editor-enter-build-mode': [choice: { buildingType: string }];
  'editor-enter-build-delete-mode': [];
  'editor-exit-build-mode': [];
  'editor-add-building': [site: BuildingSite];
  'editor-remove-building': [site: BuildingSite];
  'editor-request-buildings-data': [];
  'editor-buildings-data': [provinces: ProvinceBuildings[]];

  'editor-enter-province-selection': [selection: { provinceIds?: readonly number[] }];
  'editor-exit-province-selection': [];
  /** In the order of choice. */
  'editor-province-selection-changed': [selection: NamedProvince[]];

  /** A plain click names the province first, then its owner if it has one. Mods know the second by this spelling. */
  'canvas-map-editor-select-province': [province: NamedProvince];
  'cavas-map-editor-select-country': [countryId: number];
}
