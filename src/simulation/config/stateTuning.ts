// Economy, research and politics. Money is in hundredths, science in thousandths, devastation from 0 to 1.

export const economyTuning = {
  goodsPrice: 22,
  /** Production grows with the building level to this power. */
  buildingConcentrationFactor: 1.1,
  /** Share of upkeep saved at full devastation. */
  devastationFactoryUpkeepModifier: 0.5,
  nonCoreProvinceProductionMod: 0.6,
  nonCoreProvincePopulationMod: 0.2,
  unownedProvinceStartingRecruitablePopulation: 100000,
  countryStartingManpowerFractionBase: 0.02,
  puppetTributeConstructionFraction: 0.2,
  puppetTributeMilitarySuppliesFraction: 0.2,
  puppetTributeGoldFraction: 0.1,
  baseProvinceResupplyScore: 1,
  supplyHubResupplyScore: 20,
  portResupplyScore: 20,
  supplyPropagationHops: 2,
  mountainResupplyScoreMod: 0.5,
  maxManpowerPercentRegainPerResupply: 2,
  maxSupplyPercentRegainPerResupply: 0.75,
  devastationRegainPerResupplyTick: 0.0005,
  devastationRepairConstructionCost: 1,
  devastationRepairMinSpeedFraction: 0.5,
  devastationOnProvinceOccupyEnemy: 0.1,
  devastationOnProvinceOccupyCore: 0.05,
  devastationIncreaseFromPrintingMoney: 0.03,
  /** Money printed is gross income x the devastation paid x this. */
  printingMoneyMultiplier: 600,
  countryLoanInterestRate: 0.05,
  loanAmountIncomeMultiplier: 12,
  loanInterestRateMarketAccessPenalty: 9,
  loanYears: 5,
  baseMaxLoanCount: 10,
  buySellMarketPressureDecayRate: 0.001,
  buyConstructionBasePrice: 10000,
  buyMilitarySuppliesBasePrice: 10000,
  buyConstructionAmount: 300,
  buyMilitarySuppliesAmount: 700,
  mobilisationStepDevastationGain: 0.05,
  /** Mobilised share of the population above which production falls. */
  mobilisationProductionPenaltyThreshold: 0.02,
  mobilisationProductionPenaltyScale: 1,
  mobilisationProductionPenaltyMax: 0.5,
  /** A development factory's surcharge grows with the number ordered so far to this power. */
  developmentFactoryCostIncreaseMod: 1.5,
};

export const technologyTuning = {
  startingScienceForNewTech: 100000,
  baseTechRerollCost: 1000,
  techRerollCostPerProvince: 40,
  techRerollCostIncreaseMultiplier: 1.1,
  /** A technology's draw weight is this to the power of its tier less one. */
  techTierRarityMultiplier: 0.75,
};

export const diplomacyTuning = {
  /** Width of the random drift of relations. */
  randomRelationsTickerModSize: 0.08,
  volunteerMaxDivisionFraction: 0.15,
  volunteerMaxDivisions: 4,
  transferProvincesMaxCount: 200,
  transferProvincesMaxFraction: 0.2,
  transferProvincesCooldownMonths: 3,
  transferProvincesDevastationPerProvince: 0.02,
  transferProvincesMaxNamesShown: 20,
  /** One puppet for this many provinces of master and puppets. */
  puppetLimitProvinceDivisor: 4,
  casusBelliIncomeMultiplier: 6,
  casusBelliWorldTensionReduction: 0.9,
  noCasusBelliDevastationPenalty: 0.2,
  breakAllianceDevastationPenalty: 0.1,
  nonAggressionPactDevastationPenalty: 0.1,
  nonAggressionPactDecayYears: 2,
  earlyPeaceDevastationPenalty: 0.1,
  earlyPeaceDecayYears: 0.5,
  peaceTimeoutDevastationPenalty: 0.3,
  peaceTimeoutYears: 1,
  /** A country that is attacked becomes at least this aggressive. */
  neutralityAggressivenessThreshold: 0.5,
};

export const upheavalTuning = {
  /** Share of a country's starting cores that must lie in the nation. */
  formableStartingOverlapMin: 0.2,
  formableProclaimMinOwned: 0.8,
  formableProclaimMaxSizeRatio: 1,
  formableProclaimDevastationPenalty: 0.25,
  formablePuppetMinToShow: 0.8,
  formablePuppetMinOwned: 0.8,
  ideologyReformPeacefulMonths: 24,
  ideologyReformCivilWarMonths: 8,
  ideologyReformMaxCivilWarSupport: 0.9,
  ideologyReformMoneyCostPercent: 0.15,
  ideologyReformDevastationSpeedMax: 1,
  ideologyReformNeighborPressureMax: 1,
  /** Share of the cores that one side must hold to win without taking all. */
  civilWarCapitulationCoreFraction: 0.8,
  civilWarCapitulationMonths: 6,
};
