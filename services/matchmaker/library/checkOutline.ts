// Parsing and checking cost by the part, not by the byte: 4 MB of "{}," would hold the relay's thread for seconds.
import { contentLimits } from '@/simulation/content/contentLimits';
import { refuse } from '../requests';

/** Lists and records. The scenario of 1936 has about 1,200. */
const MAX_CONTAINERS = 60_000;
/** Entries of lists and fields of records. That scenario has about 10,000. */
const MAX_PARTS = 400_000;
/** Records with the same fields in the same order parse fast, and every new order slowly. */
const MAX_SHAPES = 5000;
/** The body's own record lies around the document. */
const MAX_DEPTH = contentLimits.DEPTH_MAX + 1;

const TOO_DEEP = `The scenario is nested more than ${contentLimits.DEPTH_MAX} levels deep.`;
const TOO_INTRICATE = 'The scenario has too many parts. Remove some events, buildings or countries.';

/** The fields that a record has had so far. By the name of the next one, what it becomes. */
type Shape = Map<string, Shape>;

/** Refuses a publication by its punctuation, in one pass and unparsed. Whether it is JSON is left open. */
export function checkOutline(body: string): void {
  const empty: Shape = new Map();
  /** One for each open bracket. */
  const open: Shape[] = [];
  let lastText = '';
  let shapes = 0;
  let containers = 0;
  let parts = 0;
  for (let at = 0; at < body.length; at++) {
    switch (body[at]) {
      case '"':
        lastText = textAt(body, at + 1);
        at += lastText.length + 1;
        break;
      case '{':
      case '[':
        if (open.push(empty) > MAX_DEPTH) refuse(400, TOO_DEEP);
        if (++containers > MAX_CONTAINERS) refuse(400, TOO_INTRICATE);
        break;
      case '}':
      case ']':
        open.pop();
        break;
      case ':': {
        const shape = open.pop() ?? empty;
        if (!shape.has(lastText) && ++shapes > MAX_SHAPES) refuse(400, TOO_INTRICATE);
        const next: Shape = shape.get(lastText) ?? new Map();
        shape.set(lastText, next);
        open.push(next);
        lastText = '';
        break;
      }
      case ',':
        if (++parts > MAX_PARTS) refuse(400, TOO_INTRICATE);
    }
  }
}

/** Up to the closing quotation mark, with its escapes as they are written. */
function textAt(body: string, start: number): string {
  let end = start;
  while (end < body.length && body[end] !== '"') end += body[end] === '\\' ? 2 : 1;
  return body.slice(start, end);
}
