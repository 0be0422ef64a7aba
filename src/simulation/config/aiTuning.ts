// Temperament of the computer players.

export const aiTuning = {
  enableRandomnessForAiDiplomacy: true,
  enableRandomnessForAiBuildingSelections: true,
  enableRandomnessForAiTroops: true,
  enableRandomnessForAiNavalInvasions: true,
  economyAiActionFatiguePenalty: 0.01,
  economyAiActionFatigueRecovery: 0.01,
  aiAirportFullCoverageRangeMultiplier: 0.9,
  aiSupplyHubMinDeficitRatio: 0.5,
  aiSupplyHubSmoothingFactor: 0.03,
  aiSupplyHubBuildRangeHops: 2,
  /** In planner runs, not ticks. */
  aiInvasionPrepTicks: 50,
  aiInvasionAbandonMonths: 6,
  aiWarDifficultyPressureMultiplier: 1.5,
  aiResearchLabLevelsPerProvince: 0.25,
  aiNuclearResearchTopPowerRank: 5,
  aiBomberFocusTopPowerRank: 5,
  aiTopPowerBomberWeightBonus: 10,
  aiMinManpowerToBuildTroops: 30000,
  forceHistoricalStoryEventChoices: false,
  aiBomberTargetStickiness: 1.8,
  aiBomberTargetCountryRankFalloff: 0.5,
  aiDistanceReliefTopPowerCount: 15,
  aiMinorAllianceOfferDistanceMultiplier: 1.5,
  aiRejectedAllianceOfferPenalty: 0.5,
  aiRejectedAllianceOfferMonths: 18,
  aiOverseasNavalInferiorityFloor: 0.15,
  /** Share of world power at war that counts as a world war. */
  aiDirectorFullWarEngagement: 0.25,
  nonAggressionPactWarScoreModifier: 0.7,
  nonAggressionPactWarScoreModifierMax: 1.25,
  aiAllyCoreTransferTimeoutTicks: 4000,
};

/** How often each type is picked for a new unit. The order of the keys is the order of the draw. */
export const aiUnitWeights: Record<string, number> = {
  infantry: 14,
  motorized: 4,
  artillery: 7,
  tank: 4,
  antiAir: 5,
  bomber: 4,
  fighter: 7,
};

export const aiNavalUnitWeights: Record<string, number> = { warship: 10, aircraftCarrier: 2, landingCraft: 2 };
