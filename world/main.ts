// npm run world                                                             makes assets/world/
// npm run world -- --picture FILE --scenario 1936|modern [--box x,y,w,h]    draws what is there

import { parseArgs } from 'node:util';
import { readWorldFile, writeWorldFiles } from './files';
import { makeMap } from './map/makeMap';
import { HEIGHT, WIDTH } from './map/projection';
import { drawPicture, type View } from './picture';
import { Lands } from './scenarios/Lands';
import { makeModernDay } from './scenarios/modernDay';
import { make1936 } from './scenarios/year1936';

/**
 * Both scenarios are made from the same Lands and before writeWorldFiles is called, so an error in
 * either one stops the run before that call.
 */
function makeWorld(): void {
  const { data, territories } = makeMap();
  const lands = new Lands(territories);
  writeWorldFiles({ ...data, builtInScenario1936: make1936(lands), builtInScenarioModernDay: makeModernDay(lands) });
  console.log(`Made ${data.world.provinces.length} provinces, ${territories.length} of them passable land`);
}

function readScenario(name: string) {
  if (name !== '1936' && name !== 'modern') throw new Error('--scenario is 1936 or modern');
  return readWorldFile(name === '1936' ? 'builtInScenario1936' : 'builtInScenarioModernDay');
}

function parseView(box: string): View {
  // Missing parts fail too: "10,20" leaves width 0. Asking for "not greater than 0" also catches a
  // width that is NaN, which "width <= 0" would let through.
  const [x = Number.NaN, y = Number.NaN, width = 0, height = 0] = box.split(',').map(Number);
  if (Number.isNaN(x + y) || !(width > 0 && height > 0)) throw new Error('--box is x,y,width,height in map pixels');
  return [x, y, width, height];
}

const { values } = parseArgs({
  options: {
    picture: { type: 'string' },
    scenario: { type: 'string', default: '1936' },
    box: { type: 'string', default: `0,0,${WIDTH},${HEIGHT}` },
  },
});
// The scenario and box are looked at only when a picture is asked for, so wrong values for them go
// unnoticed while the world is made.
if (values.picture) await drawPicture(values.picture, readScenario(values.scenario), parseView(values.box));
else makeWorld();
