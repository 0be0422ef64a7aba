// Everything that mods may reach by name. It draws in the whole game, so it is fetched only when a mod is enabled.

import * as rendererLibrary from 'pixi.js';
import * as interfaceLibrary from 'vue';
import { baseSpriteClasses, typeSpriteClasses } from '@/client/units/models/spriteClasses';
import { classes } from './classes';
import { components } from './components';
import { modules } from './modules';

export const modTables = {
  classes,
  modules,
  components,
  unitSpriteClasses: Object.freeze({ ...baseSpriteClasses, ...typeSpriteClasses }),
  rendererLibrary,
  interfaceLibrary,
};
