/** One selected unit, for the selected-units panel. */
export interface SelectedUnitData {
  id: number;
  type: string;
  morale: number;
  maxMorale: number;
  moraleFraction: number;
  strengthFraction: number;
  manpower: number;
  maxManpower: number;
  manpowerFraction: number;
  supply: number;
  maxSupply: number;
  supplyFraction: number;
  /** Never at sea. */
  isLackingSupply: boolean;
  proportionResupplied: number;
}
