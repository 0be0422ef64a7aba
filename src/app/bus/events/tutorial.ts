import type { Country } from '@/simulation/countries/Country';
import type { BuildQueueItem } from '@/simulation/countries/holdings';

/** What the player has done. These are sent only in the tutorial, whose steps wait for them. */
export interface TutorialDeeds {
  /** An order to one province; one over several is `units-distributed`. */
  'tutorial:unit-moved': [];
  'tutorial:units-distributed': [];
  'tutorial:unit-split': [];
  'tutorial:camera-moved': [];
  /** These two are by touch and hold. */
  'tutorial:units-box-selected': [];
  'tutorial:province-info-shown': [];
  'tutorial:item-built': [item: BuildQueueItem];
  'tutorial:change-game-speed': [speed: number];
  'tutorial:war-declared': [defender: Country];
  'tutorial:country-removed': [country: Country];
}

export interface TutorialEvents extends TutorialDeeds {
  'tutorial:continue-clicked': [];
  'tutorial:skip-step': [];
  'tutorial:exit-to-menu': [];
}
