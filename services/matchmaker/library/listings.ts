// The queries behind the library's lists. No part of their text comes from a request.
import type { SortKey } from '@/server/protocol/library';

const LIST_LENGTH = 500;
const DAY_MS = 24 * 60 * 60 * 1000;

/** As if two more players had given three stars, so that a single vote does not top the list. */
const dampedMean = (stars: string, votes: string) => `(${stars} + 6.0) / (${votes} + 2)`;

const ofLastDays = (days: number) => `scenario = number AND at > :now - ${days * DAY_MS}`;
const downloadsOfLast = (days: number) => `(SELECT count(*) FROM downloads WHERE ${ofLastDays(days)})`;
const ratingOfLast = (days: number) =>
  `(SELECT ${dampedMean('total(ratings.stars)', 'count(*)')} FROM ratings WHERE ${ofLastDays(days)})`;

/** The higher a scenario's score, the earlier it is listed. */
const SCORES: Record<SortKey, string> = {
  newest: 'number',
  popular_week: downloadsOfLast(7),
  popular_month: downloadsOfLast(30),
  popular_all: 'downloads',
  rated_week: ratingOfLast(7),
  rated_month: ratingOfLast(30),
  rated_all: dampedMean('stars', 'votes'),
};

export const SORT_KEYS = Object.keys(SCORES);

export const isSortKey = (value: unknown): value is SortKey =>
  typeof value === 'string' && Object.hasOwn(SCORES, value);

/** A `PublishedScenarioEntry` as JSON. A patch leaves out what is null, the mean of no votes. */
const ENTRY = `json_patch(summary, json_object(
  'author', coalesce(accounts.name, ''),
  'ratingAvg', 1.0 * stars / votes,
  'ratingCount', votes,
  'downloadsTotal', downloads
))`;

/** One row, whose `json` is the bytes of `{ scenarios }`. */
function listing(score: string, condition = 'TRUE'): string {
  const entries = `group_concat(${ENTRY} ORDER BY score DESC, number DESC)`;
  return `
    SELECT CAST(concat('{"scenarios":[', ${entries}, ']}') AS BLOB) AS json
    FROM (
      SELECT number, ${score} AS score FROM scenarios WHERE ${condition}
      ORDER BY score DESC, number DESC LIMIT ${LIST_LENGTH}
    )
    JOIN scenarios USING (number)
    JOIN scenario_texts ON scenario = number
    LEFT JOIN accounts ON accounts.id = author_id`;
}

/** Takes the time as `now`. */
export const browseQuery = (sortKey: SortKey): string => listing(SCORES[sortKey]);

/** Takes each folded token as a value. */
export function searchQuery(tokenCount: number): string {
  return listing(SCORES.popular_all, Array(tokenCount).fill('instr(folded_name, ?)').join(' AND '));
}
