/*
 * Fetches the five parts of the world data side by side and joins them into one object; a single
 * failed part rejects the whole load.
 */
import type { WorldData } from '@/simulation/provinces/worldData';

async function fetchPart<Name extends keyof WorldData>(name: Name): Promise<WorldData[Name]> {
  const response = await fetch(`assets/world/${name}.json`);
  if (!response.ok) throw new Error(`The map file ${name}.json could not be loaded (${response.status}).`);
  // Nothing is converted here, so the JSON must already have the shape of its part.
  return response.json();
}

export async function loadWorldData(): Promise<WorldData> {
  const [world, world_water_links, world_mountains, world_impassable_terrain, provinceCityLabels] = await Promise.all([
    fetchPart('world'),
    fetchPart('world_water_links'),
    fetchPart('world_mountains'),
    fetchPart('world_impassable_terrain'),
    fetchPart('provinceCityLabels'),
  ]);
  return { world, world_water_links, world_mountains, world_impassable_terrain, provinceCityLabels };
}
