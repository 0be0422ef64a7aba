import { allowFractions } from '../foundations/allowFractions';

/** A resource that comes from a flat gain, from every province and from one kind of building, each resource tick. */
export interface SimpleGainableResource {
  /** Also the name of the country's stock. */
  resourceName: string;
  baseCountryGain: number;
  baseProvinceGain: number;
  factoryBuilding: string | null;
  factoryGain: number;
  /** Whether a province's output is rounded to whole numbers. */
  rounded: boolean;
}

export const simpleGainableResources: SimpleGainableResource[] = [
  {
    resourceName: 'money',
    baseCountryGain: 200,
    baseProvinceGain: 5,
    factoryBuilding: 'city',
    factoryGain: 5,
    rounded: true,
  },
  {
    resourceName: 'supplies',
    baseCountryGain: 5,
    baseProvinceGain: 0.1,
    factoryBuilding: 'suppliesFactory',
    factoryGain: 1.5,
    rounded: false,
  },
  {
    resourceName: 'construction',
    baseCountryGain: 3,
    baseProvinceGain: 0.05,
    factoryBuilding: 'constructionFactory',
    factoryGain: 0.5,
    rounded: false,
  },
  {
    resourceName: 'goodsDemand',
    baseCountryGain: 0,
    baseProvinceGain: 0,
    factoryBuilding: 'city',
    factoryGain: 1,
    rounded: false,
  },
  {
    resourceName: 'goods',
    baseCountryGain: 1,
    baseProvinceGain: 0.25,
    factoryBuilding: 'goodsFactory',
    factoryGain: 1,
    rounded: false,
  },
  {
    resourceName: 'science',
    baseCountryGain: 1000,
    baseProvinceGain: 25,
    factoryBuilding: 'researchLab',
    factoryGain: 100,
    rounded: false,
  },
  {
    resourceName: 'nuclearFuel',
    baseCountryGain: 0,
    baseProvinceGain: 0,
    factoryBuilding: 'nuclearPlant',
    factoryGain: 0.005,
    rounded: false,
  },
];

/** The blank ledger of one resource: where the last resource tick's change came from and went. */
export const resourceGainLossVariables = allowFractions({
  gainBaseCountry: 0,
  gainFromProvince: 0,
  gainFromBuildings: 0,
  gainFromSellingGoodsInternalMarket: 0,
  gainFromSellingGoodsExternalMarket: 0,
  lossFromBuildingUpkeep: 0,
  lossFromTroopUpkeep: 0,
  lossFromTroopReinforcement: 0,
  lossFromLoanPayments: 0,
  lossFromDevastationRepair: 0,
  gainFromMobilisation: 0,
  gainFromPuppetTribute: 0,
  lossFromPuppetTribute: 0,
  lossFromIdeologyReform: 0,
  total: 0,
  totalWithoutReinforcement: 0,
});
export type ResourceGainLoss = typeof resourceGainLossVariables;

export interface MobilisationSpeed {
  id: number;
  /** Share of the recruitable population called up each resource tick; a negative one sends men home. */
  speed: number;
  label: string;
}

export const mobilisationSpeeds: MobilisationSpeed[] = [
  { id: 0, speed: -0.01, label: 'demobilise' },
  { id: 1, speed: 0, label: 'standby' },
  { id: 2, speed: 0.00003, label: 'callReserves' },
  { id: 3, speed: 0.00007, label: 'expandConscription' },
  { id: 4, speed: 0.00011, label: 'wartimeDraft' },
  { id: 5, speed: 0.00016, label: 'generalMobilisation' },
  { id: 6, speed: 0.0002, label: 'totalWar' },
];

/** Prices of resources that mods put on the market. */
export const marketResources: Record<string, { basePrice: number; pressurePerUnit?: number }> = {};
