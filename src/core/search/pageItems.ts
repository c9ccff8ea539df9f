// The text of a page as the rendering engine would give it, by our own reader, which takes a fifth of the time.
import { dot, isInRect, type Rect, vectorBetween } from '../document/geometry';
import { isGarbled } from '../ocr/words/isGarbled';
import { visibleBox } from '../pages/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import { buildLines, type FragmentLine } from '../text/buildLines';
import { isVisible } from '../text/fragmentStyle';
import type { Doubt } from '../text/pageText';
import { asRead } from '../text/plainText';
import { salvageWholeText } from '../text/readPageText';
import type { PageTextItem } from './prepare';

/** With one of these, the page may have text that we haven't read. */
const MISSING: readonly Doubt[] = ['font', 'stream', 'syntax', 'nesting', 'pattern', 'size'];

/** A letter whose font doesn't tell what it is. */
const UNKNOWN = '\ufffd';

/** Its lines, those that are not seen last. Null for a page that the engine may read better. */
export function pageItems(page: PDFPage): PageTextItem[] | null {
  const { runs, allRuns, doubts } = salvageWholeText(page);
  if (MISSING.some(doubt => doubts.has(doubt))) return null;
  const unseen = allRuns.filter(run => !isVisible(run.style));
  const box = visibleBox(page);
  const items = [...buildLines(runs), ...buildLines(unseen)].flatMap(line => itemOf(line, box) ?? []);
  const readable = items.filter(({ str }) => !isRubbish(str));
  // The engine takes the codes of such letters for what they mean, and is often right.
  return items.some(({ str }) => str.includes(UNKNOWN) && isRubbish(str)) ? null : readable;
}

/** What has a word is none, and is told fast. */
const isRubbish = (text: string) => !/\p{L}{3}/u.test(text) && isGarbled(text);

function itemOf({ cells, style: { u, n, fs } }: FragmentLine, box: Rect): PageTextItem | undefined {
  const seen = cells.filter(({ glyph }) => !glyph || isInRect(glyph.place, box));
  const [first, last] = [seen.find(({ glyph }) => glyph)?.glyph, seen.findLast(({ glyph }) => glyph)?.glyph];
  const str = asRead(seen);
  if (!first || !last || !str.trim()) return undefined;
  return {
    str,
    transform: [u[0] * fs, u[1] * fs, n[0] * fs, n[1] * fs, ...first.place],
    width: dot(vectorBetween(first.place, last.place), u) + last.width,
    height: fs,
  };
}
