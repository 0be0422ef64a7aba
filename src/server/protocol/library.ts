// What the scenario library tells its clients.

export type SortCategory = 'popular' | 'rated' | 'newest';
export type SortTimeWindow = 'week' | 'month' | 'all';
export type SortKey = 'newest' | `${Exclude<SortCategory, 'newest'>}_${SortTimeWindow}`;

export const MAX_STARS = 5;
/** In one question about versions or ratings. */
export const MAX_SCENARIO_IDS = 1000;

/** One scenario of a list. Its figures are those of all time, whatever the list is ordered by. */
export interface PublishedScenarioEntry {
  /** The `scenarioId` of every copy of it. */
  id: string;
  displayName: string;
  startingYear: number;
  shortDescription: string;
  longDescription: string;
  /** Empty once the author has deleted his account. */
  author: string;
  authorId: string;
  /** Of the latest version, in ms since 1970. */
  publishedAt: number;
  /** Absent while nobody has rated it. */
  ratingAvg?: number;
  ratingCount: number;
  downloadsTotal: number;
  updateAvailable?: boolean;
}

export interface PublicationReceipt {
  scenarioId: string;
  scenarioVersion: number;
}
