/*
 * Builds the table of functions and data that are not classes, merging the exports of several rule
 * and simulation modules into one flat object.
 */
import { mapModes } from '@/app/mapModes';
import { sound } from '@/app/sound/sound';
import * as diplomaticTerms from '@/rules/diplomacy/terms';
import * as costs from '@/rules/economy/costs';
import * as money from '@/rules/economy/money';
import * as changeableResources from '@/rules/events/changeableResources';
import { techTree } from '@/rules/technology/techTree';
import * as formables from '@/rules/upheaval/formables';
import * as reformPace from '@/rules/upheaval/reformPace';
import { allDifficultyModifiers, getDifficultyName } from '@/simulation/config/difficulties';
import * as countryStats from '@/simulation/countries/countryStats';
import * as ideologyModifiers from '@/simulation/countries/ideologyModifiers';
import * as values from '@/simulation/foundations/values';
import { DIFFICULTY, ideologies, provinceTypes } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import * as geometry from '@/simulation/maths/geometry';
import * as time from '@/simulation/maths/time';
import { actionTypes } from '@/simulation/orders/actions';
import * as buildings from '@/simulation/provinces/buildings';
import { getDebugCompareGameState } from '@/simulation/state/compareState';

/**
 * Only these operations of the sound object are handed on; a new one must be listed here to be
 * reachable.
 */
const SOUND_OPERATIONS = [
  'getUnitMoveOrderSound',
  'getUnitSelectSound',
  'muteAll',
  'onTick',
  'pauseSound',
  'playEffect',
  'playEffectCustomSpeed',
  'playLoopEffect',
  'playMusic',
  'setGlobalMusicVolume',
  'setGlobalSoundSpeed',
  'setGlobalSoundVolume',
  'setSoundSpeed',
  'stopAllBattleSounds',
  'stopSound',
  'unmuteAll',
  'updateBattleSounds',
  'updatePositionalSound',
  'setListenerView',
] as const;

/**
 * Exports of the same name overwrite each other, the later spread winning, so names must differ
 * between these modules. The object holds copies of the bindings: replacing a function here does
 * not change what the game's own imports call.
 */
const utilFuncs = {
  ...buildings,
  ...changeableResources,
  ...costs,
  ...countryStats,
  ...diplomaticTerms,
  ...formables,
  ...geometry,
  ...ideologyModifiers,
  ...money,
  ...reformPace,
  ...time,
  ...values,
  getDebugCompareGameState,
};

export const modules = Object.freeze({
  techTree,
  ideologies,
  difficulties: { DIFFICULTY, allDifficultyModifiers, getDifficultyName },
  actionTypes,
  provinceTypes,
  utilFuncs,
  detMat,
  mapModes,
  sound: Object.fromEntries(SOUND_OPERATIONS.map((name) => [name, sound[name].bind(sound)])),
});
