import type { Files } from './drawing/output';

export interface Group {
  name: string;
  /** The files and folders it is made from: when none of them has changed, it is not made again. */
  sources: string[];
  /** Loaded late, so that finding nothing to do costs no time. */
  load(): Promise<{ files(): Files }>;
}

const DRAWING = 'art/drawing';
const FLAG_NAMES = 'src/app/assets/flagImages.ts';
const WORLD = ['assets/world/world.json', 'assets/world/builtInScenario1936.json'];

export const groups: Group[] = [
  { name: 'licences', sources: ['art/licences.ts'], load: () => import('./licences') },
  { name: 'screens', sources: ['art/screens', DRAWING], load: () => import('./screens/files') },
  { name: 'signs', sources: ['art/signs'], load: () => import('./signs/files') },
  { name: 'capitals', sources: ['art/capitals'], load: () => import('./capitals/files') },
  { name: 'flags', sources: ['art/flags', FLAG_NAMES, DRAWING], load: () => import('./flags/files') },
  {
    name: 'sprites',
    sources: ['art/sprites', 'art/flags', FLAG_NAMES, DRAWING],
    load: () => import('./sprites/files'),
  },
  { name: 'sounds', sources: ['art/sounds'], load: () => import('./sounds/files') },
  { name: 'screenshots', sources: ['art/screenshots'], load: () => import('./screenshots/files') },
  { name: 'map', sources: ['art/map', ...WORLD, DRAWING], load: () => import('./map/files') },
];
