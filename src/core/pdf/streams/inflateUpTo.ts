import { Inflate, inflateSync } from 'fflate';
import { joinBytes } from '../../../shared/joinBytes';
import { atOnce, type Steps } from '../steps';

/** Unfolds to 16 MB at most. */
const PIECE = 16 * 1024;
/** Nothing unfolds to much more than a thousand times its size: where little is wanted, little is taken at a time. */
const pieceFor = (limit: number) => Math.min(PIECE, Math.max(64, Math.ceil(limit / 64)));
/** Most fonts are no longer. To unfold so much takes a few milliseconds. */
const SMALL = 64 * 1024;
/** The decoder gives nothing of the piece in which it fails: near the damage it gets small ones. */
const SMALL_PIECE = 8;

/** Expands zlib data up to its end, its first damage, or a little beyond `limit` bytes. Throws when nothing is whole. */
export const inflateUpTo = (data: Uint8Array, limit: number): Uint8Array => atOnce(inflateSteps(data, limit));

export function* inflateSteps(data: Uint8Array, limit: number): Steps<Uint8Array> {
  const [method = 0, flags = 0] = data;
  const hasHeader = (method & 15) === 8 && (method * 256 + flags) % 31 === 0;
  const body = hasHeader ? data.subarray(2) : data;

  const small = hasHeader && body.length <= Math.min(SMALL, limit) && expandSmall(body);
  if (small) return small;

  let { parts, failure } = yield* expand(body, limit, Infinity);
  if (failure) ({ parts, failure } = yield* expand(body, limit, failure.at));
  const expanded = parts.length === 1 ? (parts[0] as Uint8Array) : joinBytes(parts);
  // Without the header it may be anything, such as text that was never compressed.
  if (failure && (expanded.length === 0 || !hasHeader)) throw failure.error;
  return expanded;
}

let scratch: Uint8Array<ArrayBuffer> | undefined;

/**
 * Has all kinds of blocks and codes in a few bytes. Unfolded before the first stream, it spares the engine from giving up
 * the fast code that it makes during that one as soon as another has something else in it.
 */
const SAMPLE = 'BMFJEQAgDARBKyMhy6agooUXl38LdF9FQnUFJo2tDU9MRhNEJaudDwAA//9LTEpOhCEA';
/** From so many times on, all of it is known. */
const PRACTICE = 20;

/**
 * Deflated data without a header, unless it unfolds to more than a megabyte. A long document has hundreds of small
 * streams: to find memory for each takes longer than to expand it.
 */
export function expandSmall(body: Uint8Array) {
  if (!scratch) {
    scratch = new Uint8Array(1024 * 1024);
    const sample = Uint8Array.from(atob(SAMPLE), character => character.charCodeAt(0));
    for (let count = 0; count < PRACTICE; count++) inflateSync(sample, { out: scratch });
  }
  try {
    const expanded = inflateSync(body, { out: scratch });
    return expanded.length < scratch.length && expanded.slice();
  } catch {
    return false;
  }
}

function* expand(body: Uint8Array, limit: number, carefulFrom: number) {
  const parts: Uint8Array[] = [];
  const piece = pieceFor(limit);
  let length = 0;
  const inflater = new Inflate(part => {
    parts.push(part);
    length += part.length;
  });
  for (let at = 0; at < body.length && length < limit; ) {
    const end = at + (at < carefulFrom ? piece : SMALL_PIECE);
    try {
      inflater.push(body.subarray(at, end));
    } catch (error) {
      return { parts, failure: { at, error } };
    }
    at = end;
    yield;
  }
  return { parts };
}
