import type { Country } from '@/simulation/countries/Country';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { GameplayStats } from '@/simulation/countries/holdings';
import type { Technology } from '@/simulation/countries/Technology';
import type { Ideology } from '@/simulation/kinds';
import type { CustomPuppetPrefill, CustomPuppetRequest } from '../../snapshots/buildMenu';
import type { DiplomaticNotification, NewsMessage } from '../../snapshots/news';

export type BuildMenuTab = 'units' | 'buildings' | 'economic' | 'mobilisation' | 'ideology' | 'nations';

export interface ProvinceOption {
  /** The province's id. */
  value: number;
  label: string;
}

/** An action as a computer player has just weighed it. The figures are per cent. */
export interface WeighedEconomyAction {
  action: { description: string };
  score: number;
  fatigue: number;
  factors: { name: string; value: number }[];
}

/** Running a country. A `Country` in a payload is the live one: copy what is shown. */
export interface GovernmentEvents {
  'ui-resources-update': [update: { country: Country; devastation: number }];
  'ui-buildlist-update': [update: { country: Country }];
  'stop-building-item': [queueItemId: number];
  'player-country-destroyed': [defeat: { stats: GameplayStats; gameStartTick: number; gameEndTick: number }];
  'game-over-spectate': [];

  'news-message': [news: NewsMessage];
  'diplomatic-notification': [notification: DiplomaticNotification];
  'click-country-show-diplomacy-menu': [countryId: number];
  'ai-debug-text': [bestFirst: WeighedEconomyAction[]];

  'keyboard-toggle-build-menu': [tab: BuildMenuTab];
  'toggle-build-menu': [tab: BuildMenuTab];
  'close-build-menu': [];
  'force-update-building-cost': [];
  'force-update-tech-unlocks': [];

  'take-loan-click': [];
  'print-money-click': [];
  'buy-construction-supplies-click': [];
  'buy-military-supplies-click': [];
  'sell-construction-supplies-click': [];
  'sell-military-supplies-click': [];
  'set-mobilisation-speed': [speedIndex: number];

  'on-country-new-tech-select': [country: Country];
  'hide-new-tech-select': [country?: Country | null];
  'click-select-tech': [tech: Technology];
  'click-reroll-tech': [];

  /** Answered with the next event before the emit returns. */
  'request-ideology-neighbor-pressure': [ideology: Ideology];
  'ideology-neighbor-pressure-result': [share: number];
  'begin-ideology-reform': [ideology: Ideology];
  'start-civil-war': [];
  'open-ideology-reform-flag-creator': [look: { flagData?: Partial<FlagData>; landColor?: number }];
  'set-ideology-reform-flag': [flag: FlagData];

  'form-nation': [formableId: number];
  'establish-formable-puppet': [formableId: number];
  'open-custom-puppet-panel': [prefill?: CustomPuppetPrefill];
  'custom-puppet-preview-start': [preview: { color: number }];
  'custom-puppet-preview-end': [];
  'custom-puppet-color-changed': [color: number];
  'prefill-puppet-provinces': [provinceIds: number[]];
  'enter-custom-puppet-province-selection': [];
  'exit-custom-puppet-province-selection': [];
  'custom-puppet-provinces-updated': [provinceIds: number[]];
  'create-custom-puppet': [request: CustomPuppetRequest];

  'highlight-province': [provinceId: number];
  'unhighlight-province': [];
  'highlight-provinces': [provinceIds: number[]];
  'unhighlight-provinces': [];
  'toggle-province-search-menu': [options: ProvinceOption[]];
  'camera-move-to-province': [provinceId: number];
}
