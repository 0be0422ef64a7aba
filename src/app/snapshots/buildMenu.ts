// What the build menu lists, and hands to its tooltip.
import type { BuildableItem } from '@/simulation/config/buildableItems';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { FormableNationRow } from './CountryUiData';

export interface DemolishItem {
  type: 'demolish';
  value: 'demolish';
  name: string;
}

/** Its `name` is in the player's language. */
export type BuildMenuItem = BuildableItem | DemolishItem;

/** A loan, the printing press or a trade. Money is in hundredths. */
export interface EconomyActionItem {
  type: 'economic';
  value: string;
  name: string;
  icon?: string;
  gainMoney?: number;
  cost?: number;
  amount?: number;
  resourceType?: string;
  sellsResource?: boolean;
}

export type FormableKind = 'proclaim' | 'puppet';

export interface NationTooltipItem extends FormableNationRow {
  type: 'formableNation';
  formableKind: FormableKind;
}

export type BuildTooltipItem = BuildMenuItem | EconomyActionItem | NationTooltipItem;

export interface CustomPuppetPrefill {
  name?: string;
  baseName?: string;
  adjName?: string;
  flagData?: FlagData;
  provinceIds?: number[];
  /** The puppet's colour is a variation of this one, or else of the master's. */
  landColor?: number | string | null;
  masterLandColor?: number | string | null;
}

export interface CustomPuppetRequest {
  name: string;
  baseName: string;
  adjName: string;
  landColor: number;
  flagData: FlagData;
  provinceIds: number[];
}
