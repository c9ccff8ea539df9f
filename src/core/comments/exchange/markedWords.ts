// The words that a mark lies on, found again in another version of the page.
import { isInRect, moveAlong, type Point, type Rect, vectorBetween } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { salvagePageText } from '../../text/readPageText';
import type { TextMark } from '../annotation';

/** A letter, without the spaces around it. */
interface Letter {
  text: string;
  start: Point;
  end: Point;
  /** In page space. */
  middle: Point;
}

export interface MarkedWords {
  text: string;
  before: string;
  after: string;
  /** For each quadrangle of the mark, the letters on it: their ranks in the text, and where they began and ended. */
  pieces: readonly { first: number; last: number; start: Point; end: Point }[];
}

/** So many letters around them tell words from others that read alike. */
const CONTEXT = 30;
/** So many must be the same, where there are as many. */
const LEAST_CONTEXT = 6;
/** In points: what has moved less is where it was. */
const UNMOVED = 1;
/** How high above the baseline the middle of a small letter lies, in shares of the font size. */
const MIDDLE = 0.25;

/** In the order of the content, which other versions of a page mostly share. */
export function lettersOn(page: PDFPage): Letter[] {
  return salvagePageText(page).runs.flatMap(({ glyphs, style: { u, n, fs } }) =>
    glyphs.flatMap(({ text, place, width }) => {
      const end = moveAlong(place, u, width);
      const middle = moveAlong(moveAlong(place, u, width / 2), n, MIDDLE * fs);
      return Array.from(text.normalize('NFKC').replace(/\s/g, ''), text => ({ text, start: place, end, middle }));
    }),
  );
}

const textOf = (letters: readonly Letter[]) => letters.map(({ text }) => text).join('');

/** Nothing where the mark lies on no text, or on words that don't follow each other. */
export function markedWords(letters: readonly Letter[], { quads }: TextMark): MarkedWords | undefined {
  const ranks = quads.map(quad => letters.flatMap(({ middle }, rank) => (isInRect(middle, quad) ? rank : [])));
  const [from, to] = [Math.min(...ranks.flat()), Math.max(...ranks.flat())];
  if (ranks.some(({ length }) => !length) || new Set(ranks.flat()).size !== to - from + 1) return undefined;
  const pieces = ranks.map(on => {
    const [first, last] = [on[0] ?? from, on.at(-1) ?? to];
    const { start } = letters[first] as Letter;
    return { first: first - from, last: last - from, start, end: (letters[last] as Letter).end };
  });
  return {
    text: textOf(letters.slice(from, to + 1)),
    before: textOf(letters.slice(Math.max(0, from - CONTEXT), from)),
    after: textOf(letters.slice(to + 1, to + 1 + CONTEXT)),
    pieces,
  };
}

function sharedLength(a: string, b: string) {
  let length = 0;
  while (length < a.length && a[length] === b[length]) length++;
  return length;
}
const reversed = (text: string) => Array.from(text).reverse().join('');

/** The mark where its words stand on this page; nothing where they don't, or where others read alike. */
export function onItsWords(letters: readonly Letter[], mark: TextMark, words: MarkedWords): TextMark | undefined {
  const { text, before, after, pieces } = words;
  const all = textOf(letters);
  /** Of each position in the text, the letter. */
  const owners = letters.flatMap(({ text }, rank) => Array.from({ length: text.length }, () => rank));
  const found: { quads: readonly Rect[] | undefined; alike: number }[] = [];
  for (let at = all.indexOf(text); at >= 0; at = all.indexOf(text, at + 1)) {
    const alike =
      sharedLength(reversed(before), reversed(all.slice(Math.max(0, at - CONTEXT), at))) +
      sharedLength(after, all.slice(at + text.length, at + text.length + CONTEXT));
    if (alike < Math.min(LEAST_CONTEXT, before.length + after.length)) continue;
    const quads = movedQuads(mark, pieces, letters.slice(owners[at]));
    if (quads === mark.quads) return mark;
    found.push({ quads, alike });
  }
  const [best, next] = found.sort((a, b) => b.alike - a.alike);
  return best?.quads && best.alike !== next?.alike ? { ...mark, quads: best.quads } : undefined;
}

/** Nothing where the words part otherwise into lines; the same where they haven't moved. */
function movedQuads({ quads, rotation }: TextMark, pieces: MarkedWords['pieces'], letters: readonly Letter[]) {
  const moves = pieces.map(({ first, last, start, end }) => {
    const [from, to] = [letters[first], letters[last]];
    return from && to && ([vectorBetween(start, from.start), vectorBetween(end, to.end)] as const);
  });
  if (moves.every(move => move?.every(by => Math.hypot(...by) < UNMOVED))) return quads;
  const moved = quads.flatMap((quad, at): Rect[] => {
    const [start, end] = moves[at] ?? [];
    if (!start || !end) return [];
    // A line of justified text may have become wider.
    const isOneLine = Math.abs(start[1] - end[1]) < UNMOVED && (!rotation || Math.abs(start[0] - end[0]) < UNMOVED);
    return isOneLine ? [[quad[0] + start[0], quad[1] + start[1], quad[2] + end[0], quad[3] + end[1]]] : [];
  });
  return moved.length === quads.length ? moved : undefined;
}
