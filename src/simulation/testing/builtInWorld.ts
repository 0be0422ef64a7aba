// The built-in data as Node reads it: for tests and tools, which run from the project's root.
import { readFileSync } from 'node:fs';
import type { WorldData } from '../provinces/worldData';
import type { MapConfiguration } from '../scenario/MapConfiguration';

const read = (name: string) => JSON.parse(readFileSync(`assets/world/${name}.json`, 'utf8'));

const scenarioFiles = { '1936': 'builtInScenario1936', modern: 'builtInScenarioModernDay' };

let map: WorldData | undefined;

export function readBuiltInMap(): WorldData {
  map ??= {
    world: read('world'),
    world_water_links: read('world_water_links'),
    world_mountains: read('world_mountains'),
    world_impassable_terrain: read('world_impassable_terrain'),
    provinceCityLabels: read('provinceCityLabels'),
  };
  return map;
}

export const readBuiltInScenario = (name: keyof typeof scenarioFiles): MapConfiguration => read(scenarioFiles[name]);
