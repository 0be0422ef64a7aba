/*
 * Reads the world once and shares it among the province sheets, the coast shadow and the scenes.
 * Calling files() already composes the three scenes, while the coast shadow is composed, drawn and
 * encoded when its content is asked for.
 */
import { type Files, pictureFiles } from '../drawing/output';
import { named } from '../drawing/picture';
import { provinceSheetFiles } from './provinceSheet';
import { coastShadow, continentAtNight, mapTable, steelPlate } from './scenes';
import { readRealmsOf1936, readWorld } from './world';

export function files(): Files {
  const world = readWorld();
  const pictures = {
    'ui/background_metal.jpeg': steelPlate(world),
    'ui/scenarioPics/1936.jpg': mapTable(world, readRealmsOf1936()),
    'ui/scenarioPics/2010.jpg': continentAtNight(world),
  };
  return {
    ...provinceSheetFiles(world),
    // A palette would be as small, but swallows the seas' faint borders in the shallows.
    'sprites/mapShadow_x2.webp': async () =>
      (await coastShadow(world).draw()).webp({ quality: 92, alphaQuality: 90, smartSubsample: true }).toBuffer(),
    ...pictureFiles(named('sprites/', pictures)),
  };
}
