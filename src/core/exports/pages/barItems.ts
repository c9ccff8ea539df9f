// The text of a page as the rendering engine reads it, with a bar for each redacted place: who copies a sentence must see that
// something was withheld.
import { pageContentStreams } from '../../content/pageContent';
import { dot, vectorBetween } from '../../geometry/geometry';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { BAR } from '../../redaction/coverStyle';
import { frameOf, type PageTextItem } from '../../search/prepare';
import { salvagePageText } from '../../text/readPageText';
import { exportedRuns } from './pageLines';
import { redactedAreas } from './redactedAreas';
import { withBars } from './redactedBars';

/** As `coverFillOperators` writes it. */
const COVER = /\bq\s+[\d.]+ [\d.]+ [\d.]+ rg\s+(?:[-\d.]+ [-\d.]+ [-\d.]+ [-\d.]+ re\s+)+f\s+Q\b/;

/** In shares of the size of the letters: how high a text may stand beside its line, how far it may reach under a bar, and a space. */
const [LEVEL, UNDER, SPACE] = [0.35, 0.3, 0.1];

/** Only redactions of this program count: in a text that is read as it is seen, a drawing must not leave any. */
export function barItems(page: PDFPage): PageTextItem[] {
  const hasCover = pageContentStreams(page).some(stream =>
    COVER.test(latin1(readableBytes(stream) ?? new Uint8Array())),
  );
  if (!hasCover) return [];
  const text = salvagePageText(page);
  const covers = redactedAreas(text, visibleBox(page)).filter(({ isCover }) => isCover);
  return withBars(exportedRuns(text, page), covers).runs.flatMap(({ boxes, glyphs, style: { u, n, fs } }) => {
    if (!boxes) return [];
    const transform = [u[0] * fs, u[1] * fs, n[0] * fs, n[1] * fs, ...glyphs[0].place];
    return { str: BAR, transform, width: glyphs.reduce((width, glyph) => width + glyph.width, 0), height: fs };
  });
}

/** The items with the bars in their lines; others than texts stay where they are. */
export const withBarItems = <Item extends object>(items: readonly Item[], bars: readonly PageTextItem[]) =>
  bars.reduce<readonly (Item | PageTextItem)[]>(withBar, items);

function withBar<Item extends object>(items: readonly (Item | PageTextItem)[], bar: PageTextItem) {
  const frame = frameOf(bar);
  if (!frame) return items;
  const { origin, u, v, height } = frame;
  const texts = items.flatMap((item, at) => {
    const place = 'str' in item && item.str.trim() ? frameOf(item) : undefined;
    if (!place || dot(place.u, u) < 0.99) return [];
    const step = vectorBetween(origin, place.origin);
    const start = dot(step, u) / height;
    return { at, start, end: start + (item as PageTextItem).width / height, rise: dot(step, v) / height };
  });
  const width = bar.width / height;
  const line = texts.filter(({ rise }) => Math.abs(rise) < LEVEL);
  // Of a letter within a word, nothing tells where it stood among the others.
  if (line.some(({ start, end }) => start < 0 && end > width)) return items;
  const before = line.filter(({ end }) => end < UNDER).sort((a, b) => b.end - a.end)[0];
  const after = line.filter(({ start }) => start > width - UNDER).sort((a, b) => a.start - b.start)[0];
  const above = texts.filter(({ rise }) => rise >= LEVEL).sort((a, b) => a.rise - b.rise || b.at - a.at)[0];
  const at = before ? before.at + 1 : (after?.at ?? (above ? above.at + 1 : 0));
  const isBlank = (item: object) => 'str' in item && !String(item.str).trim() && !('hasEOL' in item && item.hasEOL);
  let next = at;
  // The space between the texts on both sides of it.
  while (before && after && next < after.at && isBlank(items[next] as object)) next++;
  const last = items[at - 1] as PageTextItem | undefined;
  const endsLine = !after && (before ? !!last?.hasEOL : true);
  const str = `${before && before.end < -SPACE ? ' ' : ''}${bar.str}${after && after.start > width + SPACE ? ' ' : ''}`;
  const start = before && last?.hasEOL ? [...items.slice(0, at - 1), { ...last, hasEOL: false }] : items.slice(0, at);
  return [...start, { ...bar, str, hasEOL: endsLine }, ...items.slice(next)];
}
