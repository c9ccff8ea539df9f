// Where everything of a table of contents stands. All lengths are in points, upwards from the lower left corner.
import { layoutRich, type RichLine } from '../../comments/text/richLayout';
import { colorOfHex, type Rgb } from '../../geometry/color';
import type { Rect } from '../../geometry/geometry';
import { t } from '../../i18n';
import { type StandardFamily, standardFont, standardTextWidth } from '../../pdfFonts/standardFonts';
import type { StandardStyle } from '../../systemFonts/drawPiece';
import { shiftedEntries, type TocEntry } from './tocEntries';
import { levelStyle, paperSize, type TocOptions, type TocStyle } from './tocOptions';

/** On all sides: 2 cm. */
const MARGIN = 56.7;
const LINE_HEIGHT = 1.45;

export interface TocText extends Pick<RichLine, 'segments' | 'width'> {
  x: number;
  /** Of its baseline. */
  y: number;
  color: Rgb;
  /** The rank of what it belongs to; none for the title of the table. */
  entry?: number;
}

/** What joins a title and its number. */
export interface TocLeader {
  from: number;
  to: number;
  /** Of the baseline. */
  y: number;
  size: number;
  color: Rgb;
  /** Of a full stop. */
  dotWidth: number;
}

export interface TocPage {
  texts: TocText[];
  leaders: TocLeader[];
}

/** Where a line can be clicked. */
export interface TocLink {
  /** Of the table, from 0. */
  tocPage: number;
  rect: Rect;
  pageId: string;
}

export interface TocLayout {
  width: number;
  height: number;
  pages: TocPage[];
  links: TocLink[];
}

/**
 * `at` is the index in the document before which the table goes: its own pages then count in the numbers. Longer numbers
 * leave the titles less room, and may call for one more page.
 */
export function layoutToc(entries: readonly TocEntry[], options: TocOptions, at?: number): TocLayout {
  for (let count = 0; ; ) {
    const layout = layoutEntries(at === undefined ? entries : shiftedEntries(entries, at, count), options);
    if (at === undefined || layout.pages.length <= count) return layout;
    count = layout.pages.length;
  }
}

function layoutEntries(entries: readonly TocEntry[], options: TocOptions): TocLayout {
  const { width, height } = paperSize(options);
  const right = width - MARGIN;
  const top = height - MARGIN;
  const pages: TocPage[] = [{ texts: [], leaders: [] }];
  const links: TocLink[] = [];
  let y = top;

  const title = writer(options.titleStyle);
  for (const line of options.title.trim() ? title.lines(options.title, right - MARGIN) : []) {
    y -= title.size;
    pages[0]?.texts.push(title.place(line, MARGIN, y));
    y -= 0.3 * title.size;
  }
  if (y < top) y -= 0.9 * title.size;

  const writers = Array.from({ length: options.levels }, (_, index) => writer(levelStyle(options, index + 1)));
  for (const [entry, { title, level, pageId, pageNumber }] of entries.entries()) {
    const text = writers[level - 1] ?? writer(levelStyle(options, level));
    const { size } = text;
    const lineHeight = LINE_HEIGHT * size;
    const left = MARGIN + (level - 1) * options.indent;
    const number = options.pageNumbers === false ? undefined : text.line(`${pageNumber}`);
    const room = right - left - (number ? number.width + 2 * size : 0);
    const fitting = Math.max(1, Math.floor((top - MARGIN) / lineHeight));
    const lines = text.lines(title || t('Page {number}', { number: pageNumber }), Math.max(4 * size, room), fitting);

    const space = level === 1 ? 0.5 * size : 0;
    let page = pages.at(-1) as TocPage;
    if (y - space - lines.length * lineHeight < MARGIN && page.texts.length) {
      page = { texts: [], leaders: [] };
      pages.push(page);
      y = top;
    } else y -= space;

    const start = y;
    let baseline = y;
    for (const line of lines) {
      y -= lineHeight;
      baseline = y + (lineHeight - size) / 2 + 0.2 * size;
      page.texts.push({ ...text.place(line, left, baseline), entry });
    }
    links.push({ tocPage: pages.length - 1, rect: [left, y, right, start], pageId });
    if (!number) continue;

    const end = left + (lines.at(-1)?.width ?? 0) + 0.5 * size;
    const isAligned = options.alignRight !== false;
    page.texts.push({ ...text.place(number, isAligned ? right - number.width : end, baseline), entry });
    const to = right - number.width - 0.5 * size;
    if (isAligned && options.leader && to > end) page.leaders.push(text.leader(end, to, baseline));
  }
  return { width, height, pages, links };
}

function writer({ font, size, color: hex, bold, italic }: TocStyle) {
  const style: StandardStyle = { family: font.toLowerCase() as StandardFamily, bold, italic };
  const color = colorOfHex(hex) ?? [0, 0, 0];
  const dotWidth = standardTextWidth(standardFont(style), '.', size);
  const lines = (text: string, width: number, most = Infinity): RichLine[] => {
    const all = layoutRich([{ text: text.replace(/\s+/g, ' ').trim() }], size, style, width);
    if (all.length <= most) return all;
    const kept = all.slice(0, most);
    const last =
      kept
        .pop()
        ?.segments.map(segment => segment.text)
        .join('') ?? '';
    return [...kept, line(`${last.slice(0, -2)}…`)];
  };
  const line = (text: string) => layoutRich([{ text }], size, style)[0] as RichLine;
  return {
    size,
    line,
    lines,
    place: ({ segments, width }: RichLine, x: number, y: number): TocText => ({ segments, width, x, y, color }),
    leader: (from: number, to: number, y: number): TocLeader => ({ from, to, y, size, color, dotWidth }),
  };
}
