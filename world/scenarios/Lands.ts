import { isPointInPolygon } from '@/client/map/labelGeometry';
import { required } from '../lists';
import type { Territory } from '../map/makeMap';
import { project } from '../map/projection';
import { parsePlaces } from '../tables';
import { nation } from './countryTables';

/** Picks province ids by their history. Countries go by their name keys, several at once with blanks between. */
export class Lands {
  constructor(readonly territories: Territory[]) {}

  owned1936(keys: string): number[] {
    const owners = parseKeys(keys);
    return this.where((land) => owners.includes(land.owner1936));
  }

  homeland1936(keys: string): number[] {
    const owners = parseKeys(keys);
    return this.where((land) => owners.includes(land.owner1936) && land.isHomeland1936);
  }

  ownedToday(keys: string): number[] {
    const owners = parseKeys(keys);
    return this.where((land) => owners.includes(land.ownerModern));
  }

  /** What one country held in 1936 of the land that others hold today. */
  lostSince1936(key: string, keysToday: string): number[] {
    return shared(this.owned1936(key), this.ownedToday(keysToday));
  }

  area(name: string): number[] {
    return this.where((land) => land.areas.includes(name));
  }

  /** The provinces whose centres lie in a ring of "longitude latitude". */
  within(ring: string): number[] {
    const outline = parsePlaces(ring).map(project);
    return this.where((land) => isPointInPolygon(land.centre, outline));
  }

  named(name: string): Territory {
    const territory = this.territories.find((land) => land.name === name);
    return required(territory, `a province named ${name}`);
  }

  private where(accept: (land: Territory) => boolean): number[] {
    return this.territories.filter(accept).map((land) => land.id);
  }
}

export function parseKeys(keys: string): string[] {
  return keys.split(/\s+/).map((key) => nation(key).key);
}

export function shared(first: number[], second: number[]): number[] {
  return first.filter((id) => second.includes(id));
}

export function united(...lists: number[][]): number[] {
  return [...new Set(lists.flat())];
}
