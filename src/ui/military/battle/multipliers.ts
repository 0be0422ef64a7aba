/*
 * Prepares the multipliers of one side of a battle for display. buildModifierList picks the
 * factors worth showing and gives them labels, while formatMod and toneOf supply the text and tone
 * of a single multiplier and also serve the unit tooltips.
 */
import { builtText } from '@/app/formatting/names';
import { numFormat } from '@/app/formatting/numFormat';
import type { TextKey } from '@/localisation/StringTable';
import type { BattleSideModifiers } from '@/simulation/battles/modifiers';

/**
 * The satisfies clause makes a side modifier without a label a compile error. The map can be asked
 * for any string, which Object.entries requires.
 */
const FACTOR_LABELS = new Map<string, TextKey>(
  Object.entries({
    diceRoll: 'battleInfoDice',
    fort: 'battleInfoFort',
    terrain: 'battleInfoMountain',
    defenderAdvantage: 'battleInfoDefenderBonus',
    navalInvasion: 'battleInfoNavalInvasion',
    straitDefense: 'battleInfoStraitDefense',
    overcrowding: 'battleInfoOvercrowding',
    targetOvercrowding: 'battleInfoTargetOvercrowding',
    combinedArms: 'battleInfoCombinedArms',
    shoreBombardment: 'battleInfoShoreBombardment',
    battleCount: 'battleInfoBattleCount',
  } as const satisfies Record<keyof BattleSideModifiers, TextKey>),
);

export interface ShownModifier {
  key: string;
  label: string;
  value: number;
}

export const formatMod = (multiplier: number) => `×${numFormat(multiplier, { fractionDigits: 2 })}`;

export function toneOf(multiplier: number): 'positive' | 'negative' | 'neutral' {
  // Values within 0.001 of 1 count as neutral: 1.0005 would be written as ×1.00 and should not be
  // coloured.
  if (multiplier > 1.001) return 'positive';
  return multiplier < 0.999 ? 'negative' : 'neutral';
}

/** The dice, and every other factor that makes a difference. */
export function buildModifierList(factors: BattleSideModifiers, fortLevel: number): ShownModifier[] {
  return Object.entries(factors)
    .filter(([key, value]) => FACTOR_LABELS.has(key) && (value !== 1 || key === 'diceRoll'))
    .map(([key, value]) => {
      // A fort of level 3 reads "Fort Lv3"; level 0 adds nothing.
      const level = key === 'fort' && fortLevel > 0 ? ` Lv${fortLevel}` : '';
      return { key, value, label: (builtText(FACTOR_LABELS.get(key) ?? key) ?? key) + level };
    });
}
