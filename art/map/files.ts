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
    ...pictureFiles({ 'sprites/mapShadow_x2.png': coastShadow(world) }, { palette: true }),
    ...pictureFiles(named('sprites/', pictures)),
  };
}
