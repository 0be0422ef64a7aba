import type { Province } from '@/simulation/provinces/Province';
import type { BattleInfoData } from '../../snapshots/battles';
import type { SelectedUnitData } from '../../snapshots/units';

export interface ProvinceInfoRequest {
  /** The live one: copy what is shown. */
  province: Province;
  /** The pointer, in window pixels. */
  event: { x: number; y: number; pointerType: string };
  isProvinceVisible: boolean;
}

export interface CursorHintRequest {
  text?: string;
  icon?: string;
  mouseX: number;
  mouseY: number;
  /** In ms. */
  duration?: number;
}

export interface TransferProvincesUpdate {
  /** In the order of choice. */
  provinceIds: number[];
  /** Of the first few only. */
  provinceNames: string[];
  maxProvinceCount: number;
  devastationPenalty: number;
}

/** What the player does on the map, and the panels that act on it. */
export interface MapInputEvents {
  /** On every change of the selection, and after ticks while there is one. */
  'selected-units-data': [units: SelectedUnitData[]];
  'unit-control-split': [];
  'unit-control-select-one': [];
  'unit-control-halt': [];
  'touch-select-button-tap': [];

  'show-battle-info': [battle: BattleInfoData];
  'update-battle-info': [battle: BattleInfoData];
  'battle-ended': [];
  'close-battle-info': [];

  'show-province-info-menu': [request: ProvinceInfoRequest];
  'hide-province-info-menu': [];
  'show-cursor-hint': [request: CursorHintRequest];
  'hide-cursor-hint': [];

  /** These two are answered with an update before the emit returns. */
  'request-transfer-province-limits': [targetCountryId: number];
  'enter-transfer-province-selection': [targetCountryId: number];
  /** The chosen provinces remain. */
  'exit-transfer-province-selection': [];
  'clear-transfer-province-selection': [];
  'transfer-provinces-updated': [update: TransferProvincesUpdate];
}
