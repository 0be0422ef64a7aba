/*
 * Merges the tuning groups and rule tables of the config modules into the single record that game
 * code reads. The groups are spread in order, so if two share a key, the later one wins without a
 * warning. Spreading copies only the top level: plain numbers become independent of their module,
 * while arrays and tables such as `buildableItems` remain the same objects, and a change through
 * either name is seen by both.
 */
import { DIFFICULTY, type Difficulty } from '../kinds';
import { aiNavalUnitWeights, aiTuning, aiUnitWeights } from './aiTuning';
import { buildableItems } from './buildableItems';
import { baseUnitAttackModifiers, unitAttackModifiers } from './combatValues';
import { allDifficultyModifiers, type DifficultyModifiers } from './difficulties';
import { displayTuning } from './displayTuning';
import { casusBelliTypes, ideologyModifiers } from './politics';
import { marketResources, mobilisationSpeeds, resourceGainLossVariables, simpleGainableResources } from './resources';
import { debugSwitches, intervalTuning, networkTuning, paceTuning } from './sessionTuning';
import { diplomacyTuning, economyTuning, technologyTuning, upheavalTuning } from './stateTuning';
import { combatTuning, movementTuning } from './warTuning';

/** The game reads none of these; they are part of what mods are given. */
const reservedKeys = {
  debugAnalytics: false,
  enabledRandomnessForAiAirUnits: true,
  aiSupplyHubMaxProvinceRatio: 0.25,
  officialServerDurationYears: 12,
  officialServerWarningMonths: 12,
  isOfficialServer: false,
  officialServerIdleGameSpeed: 4,
  officialServerSpeedCheckTickInterval: 10,
  officialServerSpeedHoldMonths: 2,
  profilingTick: 60000,
  airBattleSpriteCenterOffset: 10,
  brightWaterColor: 0x009dc4,
  bombingBattleManpowerKillsMod: 0.1,
  bombingBattleSuppliesHitMod: 0.15,
  formableProclaimMinToShow: 0,
};

/**
 * The two keys belong together, but nothing links them: code that changes the difficulty must also
 * replace the modifiers. They are the Normal entry itself, so writing to a field would alter that
 * level's table.
 */
const startingDifficulty: { difficulty: Difficulty; difficultyModifiers: DifficultyModifiers } = {
  difficulty: DIFFICULTY.NORMAL,
  difficultyModifiers: allDifficultyModifiers[DIFFICULTY.NORMAL],
};

/** Every rule and tuning value of the game. One mutable record for the whole page: read a key when it is needed. */
export const gameConfig = {
  ...startingDifficulty,
  ...paceTuning,
  ...intervalTuning,
  ...networkTuning,
  ...combatTuning,
  ...movementTuning,
  ...economyTuning,
  ...technologyTuning,
  ...diplomacyTuning,
  ...upheavalTuning,
  ...aiTuning,
  ...displayTuning,
  ...debugSwitches,
  ...reservedKeys,
  buildableItems,
  baseUnitAttackModifiers,
  unitAttackModifiers,
  simpleGainableResources,
  resourceGainLossVariables,
  mobilisationSpeeds,
  marketResources,
  casusBelliTypes,
  ideologyModifiers,
  aiUnitWeights,
  aiNavalUnitWeights,
};
