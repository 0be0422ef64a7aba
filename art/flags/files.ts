/*
 * Turns the app's two lists of flag names into PNG files for the sprite folders. The lists decide
 * what is made: a listed name without a drawing throws, and a drawing that no list names is left
 * out. Constructor layers come from one table, while whole flags are either historical or of
 * today, depending on the name's ending.
 */
import { flagConstructorIcon, historicalFlags } from '@/app/assets/flagImages';
import { type Files, pictureFiles } from '../drawing/output';
import { named, type Picture, type Pictures, picture } from '../drawing/picture';
import { paint, type Svg } from '../drawing/svg';
import { FLAG_HEIGHT, FLAG_WIDTH } from './cloth';
import { historical } from './historical';
import { layers } from './layers';
import { flagOfToday } from './today';

const TODAY = /_modern$/;

function drawn(drawings: Record<string, Svg>, name: string): Picture {
  const drawing = drawings[name];
  if (!drawing) throw new Error(`There is no drawing of the flag picture "${name}"`);
  // Black is the colour for shapes that set none of their own, as most layers do.
  return picture(FLAG_WIDTH, FLAG_HEIGHT, paint('#000', drawing));
}

export function flagLayers(): Pictures {
  return Object.fromEntries(flagConstructorIcon.map((name) => [name, drawn(layers, name)]));
}

export function wholeFlags(): Pictures {
  // The ending is taken off before the lookup, so `texas_modern` asks for `texas`.
  const flagNamed = (name: string) =>
    TODAY.test(name) ? flagOfToday(name.replace(TODAY, '')) : drawn(historical, name);
  return Object.fromEntries(historicalFlags.map((name) => [name, flagNamed(name)]));
}

export function files(): Files {
  const pictures = {
    ...named('sprites/ui/flagConstructorIcon/', flagLayers(), '.png'),
    ...named('sprites/ui/historicalFlags/', wholeFlags(), '.png'),
  };
  return pictureFiles(pictures, { palette: true });
}
