import { type Context, Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { ENCODINGS, FileShelf, type Shelf, type ShelvedFile } from './FileShelf';

/** The names in this folder of a build carry a hash of their content. */
const HASHED_FOLDER = '/bundle/';
const FOR_GOOD = 'public, max-age=31536000, immutable';
const UNTIL_CHANGED = 'no-cache';
const GAME_PAGE = '/index.html';
const TEXT_TYPES = /^text\/|json|xml/;

/** The first and the last byte. Null where the whole file is the answer: several ranges, or another unit. */
function parseRange(header: string, size: number): [number, number] | 'bad' | null {
  if (!header.startsWith('bytes=') || header.includes(',')) return null;
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  const first = from ? Number(from) : Math.max(0, size - Number(to));
  const last = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return first <= last ? [first, last] : 'bad';
}

function acceptedEncoding(header = '') {
  const accepted = header.split(',').filter((entry) => !/;\s*q=0(\.0*)?\s*$/.test(entry));
  return ENCODINGS.find((encoding) => accepted.some((entry) => entry.split(';')[0]?.trim() === encoding));
}

/** Answers with a file as the request's headers ask for it: not at all, in part, compressed or whole. */
export async function sendFile({ req }: Context, file: ShelvedFile, name: string, caching = UNTIL_CHANGED) {
  const type = getMimeType(name) ?? 'application/octet-stream';
  const size = file.bytes.length;
  const isSameFile = [undefined, `"${file.hash}"`].includes(req.header('If-Range'));
  const range = isSameFile ? parseRange(req.header('Range') ?? '', size) : null;
  const encoding = !range && TEXT_TYPES.test(type) ? acceptedEncoding(req.header('Accept-Encoding')) : undefined;
  const ETag = encoding ? `"${file.hash}.${encoding}"` : `"${file.hash}"`;
  const headers = { ETag, 'Cache-Control': caching, 'Accept-Ranges': 'bytes', Vary: 'Accept-Encoding' };
  const answer = (status: number, body: Buffer<ArrayBuffer>, more = {}) =>
    new Response(body, { status, headers: { ...headers, 'Content-Type': type, ...more } });

  if (req.header('If-None-Match')?.includes(ETag)) return new Response(null, { status: 304, headers });
  if (range === 'bad') return new Response(null, { status: 416, headers: { 'Content-Range': `bytes */${size}` } });
  if (encoding) return answer(200, await file.encodedAs(encoding), { 'Content-Encoding': encoding });
  if (!range) return answer(200, file.bytes);
  const [first, last] = range;
  return answer(206, file.bytes.subarray(first, last + 1), { 'Content-Range': `bytes ${first}-${last}/${size}` });
}

/** Its links start from the page's root, and the unknown address may lie deep. */
async function answerUnknownPage(context: Context, page: Shelf) {
  const file = await page.find('/notfound.html');
  return file ? context.html(`${file.bytes}`.replace('<head>', '<head><base href="/">'), 404) : context.notFound();
}

/** Serves a built page, from its folder or a copy. */
export function pageRoutes(source: string | Shelf) {
  const page = typeof source === 'string' ? new FileShelf(source) : source;
  return new Hono().get('*', async (context) => {
    const { path } = context.req;
    const name = path === '/' ? GAME_PAGE : path;
    const file = await page.find(name);
    const isVisit = context.req.header('Accept')?.includes('text/html');
    if (!file) return isVisit ? answerUnknownPage(context, page) : context.notFound();
    const answer = await sendFile(context, file, name, name.startsWith(HASHED_FOLDER) ? FOR_GOOD : UNTIL_CHANGED);
    // A site that framed the game could steal its player's clicks.
    if (name === GAME_PAGE) answer.headers.set('Content-Security-Policy', "frame-ancestors 'none'");
    return answer;
  });
}
