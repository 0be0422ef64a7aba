// Combat and movement. A name that ends in `Mod` is a factor.

export const combatTuning = {
  totalBattleDamageMultiplier: 0.5,
  defenderAdvantage: 1.35,
  /** The attackers' damage is multiplied by this once for each fort level. */
  fortDamageModPerLevel: 0.85,
  mountainTerrainDisadvantage: 0.5,
  defendingStraitAdvantage: 2.5,
  shoreBombardmentBonusPerWarship: 0.35,
  navalBattleInitialEngagementFraction: 0.25,
  navalMoraleBrokenDamageMultiplier: 5,
  /** Chance each battle round. */
  disengageChancePerTick: 0.33,
  disengageChancePerTickNaval: 0.15,
  disengageChancePerTickAir: 0.25,
  disengagingTargetWeightModifier: 1,
  /** Per cent of maximum supply, each round. */
  supplyLossFromAttackingPercent: 0.05,
  /** Per cent of maximum supply, each point of damage. */
  supplyLossFromGettingHitPercent: 0.4,
  /** Per cent of maximum manpower, each point of damage. */
  manpowerKillsFromGettingHitPercent: 0.6,
  maxOvercrowdingPenaltyMultiplier: 10,
  shipInPortBombingDamageMod: 2.5,
  landUnitInWaterDamageMod: 2,
  /** Share of the province's missing devastation that the bomb adds. */
  atomicBombDevastationFraction: 0.5,
  maxConsecutiveForcedRetreatAttempts: 4,
  moraleRegainAfterForcedRetreat: 0.05,
  baseMoraleRegainRate: 4,
  baseEntrenchmentPerTick: 0.0003,
};

export const movementTuning = {
  baseUnitMovementSpeed: 50,
  baseUnitWaterMovementSpeed: 150,
  landUnitThroughWaterSpeedMod: 0.5,
  /** From map distance to the travel progress that a move needs. */
  distanceBetweenProvincesMultiplier: 100,
  enemyTerritoryMovementSpeedMod: 0.7,
  mountainMovementSpeedMod: 0.6,
  landToWaterMovementSpeedMod: 0.7,
  waterToLandMovementSpeedMod: 0.7,
  waterUnitUndockingSpeed: 1.4,
  waterUnitDockingSpeed: 1.4,
  unitThroughWaterLinkSpeedMod: 0.7,
  forcedMovementSpeedMod: 1.15,
  movingThroughBattleSpeedMod: 0.2,
  movingThroughBombingBattleSpeedMod: 0.75,
  /** Route cost of each change between land and water. */
  seaTransitionPathPenalty: 800,
  /** Further route cost of landing without a port. */
  unportedLandingPathPenalty: 4600,
  airUnitsCanFlyInNeutralTerritory: true,
  baseAircraftRange: 250,
  baseNavalRange: 1500,
};
