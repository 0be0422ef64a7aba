import { contentLimits } from '../content/contentLimits';
import type { ActionOf } from '../orders/actions';

const FLAG_ASSET_NAME = /^[\w-]*$/;

/** A flag: a base colour under three tinted image layers, or a historical picture that replaces them all. */
export interface FlagData {
  firstColor: number | null;
  secondColor: number | null;
  thirdColor: number | null;
  fourthColor: number | null;
  underIconName: string | null;
  iconName: string | null;
  overIconName: string | null;
  historicalFlagName: string | null;
}

/** Flag assets become parts of addresses. */
export function isFlagAssetName(name: unknown): name is string {
  return typeof name === 'string' && name.length <= contentLimits.FLAG_ASSET_NAME_MAX && FLAG_ASSET_NAME.test(name);
}

const toAssetName = (name: unknown) => (isFlagAssetName(name) && name) || null;

/**
 * A complete copy of a flag, with null for whatever the source lacks. Black (0) is a colour; an empty or unlawful name
 * is none.
 */
export function createFlagData(source?: Partial<FlagData> | null): FlagData {
  return {
    firstColor: source?.firstColor ?? null,
    secondColor: source?.secondColor ?? null,
    thirdColor: source?.thirdColor ?? null,
    fourthColor: source?.fourthColor ?? null,
    underIconName: toAssetName(source?.underIconName),
    iconName: toAssetName(source?.iconName),
    overIconName: toAssetName(source?.overIconName),
    historicalFlagName: toAssetName(source?.historicalFlagName),
  };
}

/** The flag that an order carries in its `flag...` fields. */
export function flagFromAction(action: ActionOf<'CREATE_CUSTOM_PUPPET' | 'SET_IDEOLOGY_REFORM_FLAG'>): FlagData {
  return createFlagData({
    firstColor: action.flagFirstColor,
    secondColor: action.flagSecondColor,
    thirdColor: action.flagThirdColor,
    fourthColor: action.flagFourthColor,
    underIconName: action.flagUnderIconName,
    iconName: action.flagIconName,
    overIconName: action.flagOverIconName,
    historicalFlagName: action.flagHistoricalFlagName,
  });
}
