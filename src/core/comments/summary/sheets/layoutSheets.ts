// Where everything stands on the sheets of a summary. Lengths are in points, upwards from the lower left corner.

import type { PageRef } from '../../../document/pageRef';
import { fitInto, type Matrix, type Point, type Rect, type Size } from '../../../geometry/geometry';
import { newPageSize } from '../../../geometry/pageFormats';
import { t } from '../../../i18n';
import { layoutRich, type RichLine } from '../../text/richLayout';
import { formatCommentDate } from '../commentDate';
import { entryLines } from './entryLines';
import { markerPlaces } from './markerPlaces';
import { SHEET_FORMATS, type SheetChoices } from './sheetChoices';

/** A page that gets a sheet. */
export interface SummaryPage extends Pick<PageRef, 'annotations'> {
  /** In the document, from 1. */
  number: number;
}

/** As it is shown, so wide and so high. */
export interface ShownPage extends SummaryPage, Size {
  /** From page space. */
  matrix: Matrix;
}

export interface SheetOptions extends SheetChoices {
  /** Of the document. */
  title: string;
  /** Now, when absent. */
  generated?: Date;
  /** Notes that carry a file name it. */
  attachmentNames?: boolean;
}

interface SheetText extends Pick<RichLine, 'segments'> {
  x: number;
  /** Of its baseline. */
  y: number;
  /** From 0, black, to 1. */
  grey: number;
}

export interface SummarySheet extends Size {
  texts: SheetText[];
  /** The page that it shows, by its rank, and where. */
  picture?: { rank: number; rect: Rect };
  arrows: { from: Point; to: Point; hasHead: boolean }[];
  /** The numbers of the comments, where they lie on the page. */
  markers: { at: Point; number: number }[];
}

const MARGIN = 28;
/** From the upper edge to the heading, to the page, and to the first line of the list. */
const [HEADING, PICTURE, LIST] = [34, 50, 58];
const BELOW_PICTURE = 42;
const LOWEST_LINE = 48;
const FOOTER = 16;
const INDENT = 10;
const BETWEEN_COMMENTS = 6;
const HEADING_SIZE = 11;
const TEXT_SIZES = { small: [7.5, 9.5], medium: [9, 11.5], large: [11, 14] } as const;

const linesOf = (text: string, size: number, bold = false, width = Infinity) =>
  layoutRich([{ text }], size, { family: 'helvetica', bold }, width);
const lineOf = (text: string, size: number, bold = false) => linesOf(text, size, bold)[0] as RichLine;
const widthOf = (text: string, size: number, bold = false) => lineOf(text, size, bold).width;

/** Each page is followed by the sheets on which its list goes on. */
export function layoutSheets(pages: readonly ShownPage[], options: SheetOptions): SummarySheet[] {
  const { layout, attachmentNames, generated = new Date() } = options;
  const isFacing = layout === 'facing';
  const [width, height] = newPageSize(SHEET_FORMATS[options.sheet], isFacing ? 'portrait' : 'landscape');
  const area: Rect = [MARGIN, BELOW_PICTURE, isFacing ? width - MARGIN : (width * 440) / 842, height - PICTURE];
  const left = isFacing ? 44 : (width * 460) / 842;
  const [size, step] = TEXT_SIZES[options.fontSize];
  const title = options.title.replace(/\s+/g, ' ').trim();
  const sheets: SummarySheet[] = [];

  /** A long title is cut: the page must still be named. */
  function addSheet(headingOf: (title: string) => string): SummarySheet {
    const room = width - 2 * MARGIN - widthOf(headingOf(''), HEADING_SIZE, true);
    const heading = lineOf(headingOf(shortened(title, room)), HEADING_SIZE, true);
    const texts = [{ ...heading, x: MARGIN, y: height - HEADING, grey: 0 }];
    const sheet = { width, height, texts, arrows: [], markers: [] };
    sheets.push(sheet);
    return sheet;
  }

  function addPage(page: ShownPage, rank: number) {
    const { number: x, annotations: comments } = page;
    const { length } = comments;
    const heading = (title: string) => t('{title} — page {x} — {length} commentaire(s)', { title, x, length });
    const pageSheet = addSheet(heading);
    const rect = pictureRect(page, area);
    pageSheet.picture = { rank, rect };

    const listSheet = isFacing
      ? addSheet(title => t('{heading} (commentaires)', { heading: heading(title) }))
      : pageSheet;
    let sheet = listSheet;
    let y = height - LIST;
    function makeRoom(lines = 1) {
      if (y - (lines - 1) * step >= LOWEST_LINE) return;
      sheet = addSheet(title => `${heading(title)} (suite)`);
      y = height - LIST;
    }
    function write(text: string, bold: boolean) {
      const x = bold ? left : left + INDENT;
      for (const line of linesOf(text, size, bold, width - MARGIN - x)) {
        makeRoom();
        sheet.texts.push({ ...line, x, y, grey: bold ? 0 : 0.2 });
        y -= step;
      }
    }

    const places = markerPlaces(page, rect);
    for (const [index, comment] of comments.entries()) {
      const number = index + 1;
      const at = places[index] as Point;
      pageSheet.markers.push({ at, number });
      const lines = entryLines(number, comment, attachmentNames);
      // The head of a comment doesn't stand alone at the end of a sheet.
      makeRoom(Math.min(lines.length, 2));
      if (layout !== 'numbered' && sheet === listSheet) connect(at, y + 0.35 * size);
      for (const { text, bold } of lines) write(text, bold);
      y -= BETWEEN_COMMENTS;
    }
    if (length === 0) write(t('Aucun commentaire sur cette page.'), false);

    function connect(from: Point, y: number) {
      const to: Point = [left - 4, y];
      if (!isFacing) return pageSheet.arrows.push({ from, to, hasHead: true });
      pageSheet.arrows.push({ from, to: [width, y], hasHead: false });
      listSheet.arrows.push({ from: [0, y], to, hasHead: true });
    }
  }

  for (const [rank, page] of pages.entries()) addPage(page, rank);
  if (sheets.length === 0) {
    const text = lineOf(t('Ce document ne contient aucun commentaire.'), HEADING_SIZE);
    const sheet = addSheet(title => t('{title} — aucun commentaire', { title }));
    sheet.texts.push({ ...text, x: MARGIN, y: height - 80, grey: 0 });
  }
  const { length } = sheets;
  const date = formatCommentDate(generated.toISOString());
  for (const [index, { texts }] of sheets.entries()) {
    const values = { generated: date, x: index + 1, length };
    const footer = lineOf(t('Résumé établi le {generated} — feuille {x} sur {length}', values), 8);
    texts.push({ ...footer, x: width - MARGIN - footer.width, y: FOOTER, grey: 0.4 });
  }
  return sheets;
}

function shortened(title: string, room: number) {
  const [line, ...more] = linesOf(title, HEADING_SIZE, true, Math.max(room - HEADING_SIZE, HEADING_SIZE));
  return more.length ? `${line?.segments.map(({ text }) => text).join('')}…` : title;
}

/** As large as can be, at the top of the area. */
function pictureRect(page: Size, [x1, y1, x2, y2]: Rect): Rect {
  const { width, height } = fitInto(page.width, page.height, x2 - x1, y2 - y1);
  const x = (x1 + x2 - width) / 2;
  return [x, y2 - height, x + width, y2];
}
