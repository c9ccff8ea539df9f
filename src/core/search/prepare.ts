// A page's running text, rebuilt from its pieces, and the way back from a place in it to the page.
import { boundsOf, dot, type Matrix, moveAlong, type Point, type Rect, vectorBetween } from '../geometry/geometry';
import { helveticaWidth } from '../pdfFonts/helveticaWidth';
import { isFromRight } from '../text/lines/fromRight';
import { inReadingOrder, type Side } from '../text/lines/readingOrder';
import { isNoteNumber, isRaised, raisedDigits, withRaisedDigits } from '../text/raisedDigits';
import { normalizer, type SearchOptions } from './normalize';

/** A piece of a page's text, as the rendering engine gives it. */
export interface PageTextItem {
  str: string;
  transform: Matrix | readonly number[];
  width: number;
  height: number;
  /** The item ends a line. */
  hasEOL?: boolean;
  /** Its last word goes on in the next line, without a hyphen. */
  isCut?: true;
  fontName?: string;
  /** It is read from its right end, though most of its letters don't tell so. */
  fromRight?: true;
}

/** A part of an item, whose text counts in its composed form (NFC). */
export interface TextPlace {
  item: PageTextItem;
  start: number;
  /** One more than the text has, where a space follows that only the layout shows. */
  end: number;
}

interface TextFrame {
  origin: Point;
  /** Along the baseline, and towards the top of the glyphs. */
  u: Point;
  v: Point;
  height: number;
}

interface Piece {
  item: PageTextItem;
  text: string;
  width: number;
  hasEOL: boolean;
  frame?: TextFrame;
  /** In `display`. */
  start: number;
}

/** Positions count in UTF-16 code units. */
export interface PreparedText {
  pieces: readonly Piece[];
  /** As it reads. */
  display: string;
  /** As it is compared: a word that is broken at the end of a line is whole. */
  norm: string;
  /** For each position of `norm`, where its character begins in `display`. */
  toDisplay: readonly number[];
  /** In `display`: the spaces that stand for the end of a line. */
  lineEnds: readonly number[];
}

export function frameOf({
  transform: [a = 0, b = 0, c = 0, d = 0, e = NaN, f = NaN],
  height,
}: PageTextItem): TextFrame | undefined {
  const [length, size] = [Math.hypot(a, b), height || Math.hypot(c, d)];
  if (!(length > 1e-6 && size > 0 && Number.isFinite(e + f))) return undefined;
  const [x, y] = [a / length, b / length];
  return { origin: [e, f], u: [x, y], v: dot([-y, x], [c, d]) < 0 ? [y, -x] : [-y, x], height: size };
}

/** The number of a note is no part of the number or name behind which it stands. */
export const withRaisedNotes = (items: readonly PageTextItem[]): PageTextItem[] =>
  withRaisedDigits(items).map((item, index) => {
    const last = items[index - 1];
    const isNote = last && /^\d/.test(item.str) && isNoteNumber(item.str) && isRaisedBehind(last, item);
    return isNote ? { ...item, str: raisedDigits(item.str) } : item;
  });

function isRaisedBehind(last: PageTextItem, item: PageTextItem) {
  const [frame, next] = [frameOf(last), frameOf(item)];
  if (!frame || !next) return false;
  const step = vectorBetween(frame.origin, next.origin);
  const isBeside = Math.abs(dot(step, frame.u) - last.width) < 0.5 * frame.height;
  const rise = dot(step, frame.v);
  return isBeside && rise < frame.height && isRaised(rise, next.height, frame.height);
}

function piecesOf(items: readonly PageTextItem[]) {
  const pieces: Piece[] = [];
  for (const item of items) {
    const { str, width, hasEOL = false } = item;
    const last = pieces.at(-1);
    if (str) pieces.push({ item, text: str.normalize('NFC'), width, hasEOL, frame: frameOf(item), start: 0 });
    // The engine ends some lines with an empty piece.
    else if (last && hasEOL) last.hasEOL = true;
  }
  return pieces;
}

/**
 * Whether its last word may go on in the next line. Recognised text often has a space after the hyphen, and some printed
 * web pages one before it: only a hyphen that is no dash tells that the word is broken all the same.
 */
const isBroken = (text: string) =>
  /[-‐\u00ad]\s*$/.test(text.slice(-3)) && /\p{L}(?:.|\s[‐\u00ad])$/u.test(text.trimEnd());

/** Whether a line may end at the hyphen of a name or number that goes on in the next one. */
const endsInHyphen = (text: string) => /[-‐]\s*$/.test(text.slice(-3)) && /[\p{L}\p{N}].$/u.test(text.trimEnd());

/** `said` ends with the text of the piece: a hyphen can be one by itself. */
function joiner(
  { item, text, width, hasEOL, frame }: Piece,
  next: Piece,
  said: string,
): 'none' | 'space' | 'line' | 'dehyphen' {
  if (item.isCut) return 'none';
  if (!hasEOL && frame && next.frame) {
    const step = vectorBetween(frame.origin, next.frame.origin);
    // A word may begin or go on in small raised letters.
    const across = dot(step, frame.v) / Math.max(frame.height, next.frame.height);
    const gap = (dot(step, frame.u) - width) / frame.height;
    const hasSpace = /\s/.test(text.slice(-1) + next.text[0]);
    if (Math.abs(across) <= 0.5 && gap >= -0.5) return gap > 0.15 && !hasSpace ? 'space' : 'none';
  }
  return isBroken(said) && /^\p{Ll}/u.test(next.text) ? 'dehyphen' : 'line';
}

/** A text that lies on no page, to be searched like one. */
export const linesOf = (text: string): PageTextItem[] =>
  text.split('\n').map(str => ({ str, transform: [], width: 0, height: 0, hasEOL: true }));

/** What some fonts call any hyphen. */
const SOFT_HYPHEN = 0xad;
const HYPHEN = 0x2d;
const HYPHEN_BEFORE_LETTER = /^[-‐]\p{L}/u;

/**
 * Hyphens at the end of a line only break words that go on in small letters. With `keep` they belong to what they part, as in
 * « Saint-Étienne »; with `drop` none does, as in « LEFEB-VRE », and where nothing may be missed, no other hyphen either.
 */
export function prepare(
  items: readonly PageTextItem[],
  options: SearchOptions = {},
  hyphens?: 'keep' | 'drop',
): PreparedText {
  const pieces = piecesOf(items);
  const formOf = normalizer(options);
  const toDisplay: number[] = [];
  const lineEnds: number[] = [];
  let [display, norm, afterSpace] = ['', '', true];
  /** Of `display`. To cut them off there would copy all of it for each piece. */
  let lastLetters = '';

  for (const [index, piece] of pieces.entries()) {
    const next = pieces[index + 1];
    const said = lastLetters + piece.text;
    const join = next && joiner(piece, next, said);
    const text = join === 'space' || join === 'line' ? `${piece.text} ` : piece.text;
    const isHyphened =
      hyphens &&
      (join === 'line' || join === 'dehyphen') &&
      endsInHyphen(said) &&
      /^[\p{L}\p{N}]/u.test(next?.text ?? '');
    const isDropped = isHyphened ? hyphens === 'drop' : join === 'dehyphen';
    const end = isDropped
      ? text.trimEnd().slice(0, -1).trimEnd().length
      : isHyphened
        ? text.trimEnd().length
        : text.length;
    piece.start = display.length;
    display += text;
    lastLetters = (lastLetters + text).slice(-2);
    if (join === 'line') lineEnds.push(display.length - 1);

    for (let at = 0; at < end; ) {
      const code = text.codePointAt(at) as number;
      const isInWord = hyphens === 'drop' && options.asTyped && HYPHEN_BEFORE_LETTER.test(text.slice(at, at + 2));
      const form = isInWord ? '' : formOf(hyphens === 'keep' && code === SOFT_HYPHEN ? HYPHEN : code);
      if (form && !(afterSpace && form === ' ')) {
        norm += form;
        afterSpace = form === ' ';
        while (toDisplay.length < norm.length) toDisplay.push(piece.start + at);
      }
      at += code > 0xffff ? 2 : 1;
    }
  }
  return { pieces, display, norm, toDisplay, lineEnds };
}

/** In font sizes: no space between two words is as wide. */
const WIDE = 1;

/** In `display`: the spaces that stand for a gap as wide as between two cells. */
export const wideGaps = ({ pieces, display }: PreparedText): number[] =>
  pieces.flatMap((piece, index) => {
    const next = pieces[index + 1];
    if (!piece.frame || !next?.frame) return [];
    const { u, v, height } = piece.frame;
    const step = vectorBetween(piece.frame.origin, next.frame.origin);
    // The engine gives some gaps as a space of their width, and ends a line at others.
    const isGap = !piece.text.trim() && piece.width > WIDE * next.frame.height;
    const isBeside = Math.abs(dot(step, v)) < 0.5 * height && dot(step, u) - piece.width > WIDE * height;
    const at = next.start - 1;
    return (isGap || isBeside) && display.charAt(at) === ' ' ? at : [];
  });

/** From one share of a piece's length to another. */
function partRect({ width, frame }: Pick<Piece, 'width' | 'frame'>, shares: readonly [number, number]): Rect[] {
  if (!frame) return [];
  const { origin, u, v, height } = frame;
  const corners = shares.flatMap(share => {
    const foot = moveAlong(origin, u, width * share);
    return [moveAlong(foot, v, -0.22 * height), moveAlong(foot, v, 0.85 * height)];
  });
  return [boundsOf(corners)];
}

/** The box of an item; none when it tells no place. */
export function boxOfItem(item: PageTextItem): Rect[] {
  const frame = frameOf(item);
  const [, , c = 0, d = 0] = item.transform;
  const size = Math.hypot(c, d);
  // Of a column the engine tells its length as the height, and where the middle of its first letter's top is.
  if (!frame || item.height < 1.01 * size) return partRect({ width: item.width, frame }, [0, 1]);
  const { origin, u, v } = frame;
  const ends = [origin, moveAlong(origin, v, -item.height)];
  return [boundsOf(ends.flatMap(end => [moveAlong(end, u, -size / 2), moveAlong(end, u, size / 2)]))];
}

/**
 * The boxes of the pieces that `display` has from `start` up to `end`. Within a piece, letters are as wide as
 * Helvetica's.
 */
export function rectsOf({ pieces }: PreparedText, start: number, end: number): Rect[] {
  const rects: Rect[] = [];
  for (const piece of pieces) {
    const { text, start: from } = piece;
    if (from >= end) break;
    if (!piece.frame || from + text.length <= start) continue;
    for (const shares of sharesOf(text, Math.max(start - from, 0), end - from, piece.item.fromRight && 'right'))
      rects.push(...partRect(piece, shares));
  }
  return rects;
}

/** From where to where a part of a line lies, in shares of its length: in several places where its languages mix. */
function sharesOf(text: string, start: number, end: number, side?: Side): [from: number, to: number][] {
  const whole = helveticaWidth(text) || 1;
  if (!isFromRight(text))
    return [[helveticaWidth(text.slice(0, start)) / whole, helveticaWidth(text.slice(0, end)) / whole]];
  const shares: [number, number][] = [];
  let along = 0;
  // From the left, as they are seen.
  for (const { text: letter, at } of inReadingOrder(
    text.split('').map((text, at) => ({ text, at })),
    side,
  )) {
    const [from, to] = [along, along + helveticaWidth(letter) / whole];
    const last = shares.at(-1);
    if (at >= start && at < end && last?.[1] === from) last[1] = to;
    else if (at >= start && at < end) shares.push([from, to]);
    along = to;
  }
  return shares;
}

/** Where the text of `display` from `start` up to `end` comes from. */
export function placesOf({ pieces, display }: PreparedText, start: number, end: number): TextPlace[] {
  const places: TextPlace[] = [];
  for (const [index, { item, start: from }] of pieces.entries()) {
    if (from >= end) break;
    const last = Math.min(end, pieces[index + 1]?.start ?? display.length);
    if (last > start) places.push({ item, start: Math.max(start - from, 0), end: last - from });
  }
  return places;
}
