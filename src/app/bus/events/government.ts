/*
 * Names the events concerned with running a country and types the arguments each one carries, as a
 * labelled tuple in call order; an empty tuple means none. The interfaces exist only for the type
 * checker, so nothing here checks a payload at run time. Requests that turn into orders sit in
 * their own interface, which the full map extends, so one lookup covers both. Several events work
 * in pairs, such as the start and end of a puppet preview, and the sender has to close what it
 * opened.
 */
import type { Country } from '@/simulation/countries/Country';
import type { FlagData } from '@/simulation/countries/FlagData';
import type { GameplayStats } from '@/simulation/countries/holdings';
import type { Technology } from '@/simulation/countries/Technology';
import type { Ideology } from '@/simulation/kinds';
import type { CustomPuppetPrefill, CustomPuppetRequest } from '../../snapshots/buildMenu';
import type { DiplomaticNotification, NewsMessage } from '../../snapshots/news';

/**
 * Both toggle events carry one of these, so a new tab has to be added here before either can name
 * it.
 */
export type BuildMenuTab = 'units' | 'buildings' | 'economic' | 'mobilisation' | 'ideology' | 'nations';

/**
 * One row of the list that `toggle-province-search-menu` carries.
 */
export interface ProvinceOption {
  /** The province's id. */
  value: number;
  /**
   * Required, so a province without a name still needs a text here. For such a province with id
   * 12, `provinceLabel` gives `#12`.
   */
  label: string;
}

/** An action as a computer player has just weighed it. The figures are per cent. */
export interface WeighedEconomyAction {
  action: { description: string };
  /**
   * Already per cent, so 35 means 35%. `formatPercent` takes a fraction and would turn 35 into
   * 3,500%, so divide by 100 first.
   */
  score: number;
  fatigue: number;
  /**
   * An array rather than a record, so the order is kept and a name may occur twice.
   */
  factors: { name: string; value: number }[];
}

/** Each of these becomes an order in `client/input/interfaceRequests.ts`. */
export interface GovernmentRequests {
  'stop-building-item': [queueItemId: number];
  'take-loan-click': [];
  'print-money-click': [];
  'buy-construction-supplies-click': [];
  'buy-military-supplies-click': [];
  'sell-construction-supplies-click': [];
  'sell-military-supplies-click': [];
  'set-mobilisation-speed': [speedIndex: number];
  'click-select-tech': [tech: Technology];
  'click-reroll-tech': [];
  'begin-ideology-reform': [ideology: Ideology];
  'start-civil-war': [];
  'set-ideology-reform-flag': [flag: FlagData];
  'form-nation': [formableId: number];
  'establish-formable-puppet': [formableId: number];
  'create-custom-puppet': [request: CustomPuppetRequest];
}

/** Running a country. A `Country` in a payload is the live one: copy what is shown. */
export interface GovernmentEvents extends GovernmentRequests {
  'ui-resources-update': [update: { country: Country; devastation: number }];
  'ui-buildlist-update': [update: { country: Country }];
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

  'on-country-new-tech-select': [country: Country];
  'hide-new-tech-select': [country?: Country | null];

  /** Answered with the next event before the emit returns. */
  'request-ideology-neighbor-pressure': [ideology: Ideology];
  'ideology-neighbor-pressure-result': [share: number];
  'open-ideology-reform-flag-creator': [look: { flagData?: Partial<FlagData>; landColor?: number }];

  'open-custom-puppet-panel': [prefill?: CustomPuppetPrefill];
  'custom-puppet-preview-start': [preview: { color: number }];
  'custom-puppet-preview-end': [];
  'custom-puppet-color-changed': [color: number];
  'prefill-puppet-provinces': [provinceIds: number[]];
  'enter-custom-puppet-province-selection': [];
  'exit-custom-puppet-province-selection': [];
  'custom-puppet-provinces-updated': [provinceIds: number[]];

  'highlight-province': [provinceId: number];
  'unhighlight-province': [];
  'highlight-provinces': [provinceIds: number[]];
  'unhighlight-provinces': [];
  'toggle-province-search-menu': [options: ProvinceOption[]];
  'camera-move-to-province': [provinceId: number];
}
