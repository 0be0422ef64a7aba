/*
 * Turns news messages into entries for the feed and decides which entries the player's filters let
 * through. Each message is split around its targeted country and gets its own copy of what is
 * needed to draw both countries. Filtering looks at the finished entry alone, so switching a
 * filter needs no rebuilding of entries.
 */
import type { CountryLook, CountryUiData } from '@/app/snapshots/CountryUiData';
import type { NewsIcon, NewsMessage } from '@/app/snapshots/news';
import type { NewsFilters } from '@/app/store/storeState';
import { splitText } from '@/localisation/placeholders';

export interface NewsFeedEntry {
  id: number;
  icon: NewsIcon;
  iconUrl?: string;
  /** The sentence before and after the targeted country. */
  content: string;
  contentAfter: string;
  tick: number;
  isMajorNews: boolean;
  countryInitiating: CountryLook | null;
  countryTargeted: CountryLook | null;
}

/**
 * These pass each filter, even majorsOnly when the news is minor.
 */
const ALWAYS_SHOWN: NewsIcon[] = ['surrender', 'liberated'];
const EMBARGO_NEWS: NewsIcon[] = ['embargo', 'embargoEnded'];
const ALLIANCE_NEWS: NewsIcon[] = ['alliances', 'allianceBroken', 'guaranteeing', 'guaranteeStopped', 'nonaggression'];

/** Without the player's name: the column is narrow. */
function copyCountryData(country: CountryUiData | null): CountryLook | null {
  if (!country) return null;
  // The flag is spread into a new object, so an entry keeps the flag as it was when the news came
  // in.
  return { id: country.id, name: country.name, landColor: country.landColor, flagData: { ...country.flagData } };
}

/**
 * A missing message counts as empty text, and a missing isMajorNews as minor, which majorsOnly
 * then hides.
 */
export function toFeedEntry(news: NewsMessage, id: number): NewsFeedEntry {
  const { before, after } = splitText(news.message ?? '');
  return {
    id,
    icon: news.icon,
    iconUrl: news.iconUrl,
    content: before,
    contentAfter: after,
    tick: news.tick,
    isMajorNews: news.isMajorNews ?? false,
    countryInitiating: copyCountryData(news.countryInitiating),
    countryTargeted: copyCountryData(news.countryTargeted),
  };
}

/**
 * The filters add up: a major embargo passes majorsOnly but still falls to hideEmbargoes. The
 * exemption has to be tested first for it to beat them all.
 */
export function passesFilters({ icon, isMajorNews }: NewsFeedEntry, filters: NewsFilters): boolean {
  if (ALWAYS_SHOWN.includes(icon)) return true;
  if (filters.majorsOnly && !isMajorNews) return false;
  if (filters.hideEmbargoes && EMBARGO_NEWS.includes(icon)) return false;
  return !(filters.hideAlliances && ALLIANCE_NEWS.includes(icon));
}
