import { mapModes } from '@/app/mapModes';
import { sound } from '@/app/sound/sound';
import { techTree } from '@/rules/technology/techTree';
import { allDifficultyModifiers, getDifficultyName } from '@/simulation/config/difficulties';
import { DIFFICULTY, ideologies, provinceTypes } from '@/simulation/kinds';
import { detMat } from '@/simulation/maths/detMat';
import { actionTypes } from '@/simulation/orders/actions';
import { getDebugCompareGameState } from '@/simulation/state/compareState';
import * as buildings from '@/simulation/utilFuncs/buildings';
import * as changeableResources from '@/simulation/utilFuncs/changeableResources';
import * as costFuncs from '@/simulation/utilFuncs/costFuncs';
import * as countryStats from '@/simulation/utilFuncs/countryStats';
import * as diplomacy from '@/simulation/utilFuncs/diplomacy';
import * as formables from '@/simulation/utilFuncs/formables';
import * as geometry from '@/simulation/utilFuncs/geometry';
import * as ideologyModifiers from '@/simulation/utilFuncs/ideologyModifiers';
import * as money from '@/simulation/utilFuncs/money';
import * as reforms from '@/simulation/utilFuncs/reforms';
import * as time from '@/simulation/utilFuncs/time';
import * as values from '@/simulation/utilFuncs/values';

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

const utilFuncs = {
  ...buildings,
  ...changeableResources,
  ...costFuncs,
  ...countryStats,
  ...diplomacy,
  ...formables,
  ...geometry,
  ...ideologyModifiers,
  ...money,
  ...reforms,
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
