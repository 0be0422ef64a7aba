/*
 * Label colours by relation, one for the plate and one for the icon, plus icon colours by unit
 * category.
 */
import { type UnitCategory, unitCategories } from '@/simulation/kinds';
import type { Relation } from './intelligence';

export const TINTS: Record<Relation, { plate: number; icon: number }> = {
  neutral: { plate: 0x999b96, icon: 0xb8b8b6 },
  own: { plate: 0x47a147, icon: 0x53d153 },
  ally: { plate: 0x4578b8, icon: 0x73aef7 },
  enemy: { plate: 0xba4444, icon: 0xed4343 },
};
/**
 * Partial: other categories yield undefined.
 */
export const ICON_TINTS: Partial<Record<UnitCategory, number>> = {
  [unitCategories.AIR]: 0xeeeeee,
  [unitCategories.WATER]: 0x66aaee,
};
