import type { EventDefinition } from '@/simulation/scenario/MapConfiguration';
import type { Lands } from '../Lands';
import { appeasementEvents } from './appeasement';
import { asianEvents } from './asia';
import { balkanEvents } from './balkans';
import { europeanWarEvents } from './europeanWar';
import { atWar, from, grant, news } from './script';

/**
 * The road to the world war. Computer players never leave its main line (those choices weigh 0), so history goes
 * another way only where a player takes it; and each step asks only for what it needs, so the rest still follows.
 */
export function allEvents(lands: Lands): EventDefinition[] {
  return [
    news(
      'spanish_civil_war_begins',
      [from(1936, 7, 18), atWar('nationalist_spain', 'republican_spain')],
      [grant('nationalist_spain', 'supplies', 1000), grant('republican_spain', 'supplies', 500)],
    ),
    ...asianEvents(lands),
    ...appeasementEvents(lands),
    ...europeanWarEvents(lands),
    ...balkanEvents(),
  ];
}
