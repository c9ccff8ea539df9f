import { docxForZones, zonesOnPage } from '../../../../core/exports/pages/docxForZones';
import { withDrawnBullets, wordsWithDrawnBullets } from '../../../../core/exports/pages/drawnBullets';
import { type DrawnMarks, drawnMarks, linedBoxes, longUprights } from '../../../../core/exports/pages/drawnMarks';
import { engineLines } from '../../../../core/exports/pages/engineLines';
import type { BoxRect, DocxLine, DocxPage, TextLine } from '../../../../core/exports/pages/exportPage';
import { graphicRegions } from '../../../../core/exports/pages/graphicRegions';
import {
  exportedRuns,
  type PageTags,
  pageLines,
  startOf,
  withoutUntold,
} from '../../../../core/exports/pages/pageLines';
import { pageWords } from '../../../../core/exports/pages/pageWords';
import { recognisedSize, recognisedSlope } from '../../../../core/exports/pages/recognisedSlope';
import { redactedAreas } from '../../../../core/exports/pages/redactedAreas';
import { withBars } from '../../../../core/exports/pages/redactedBars';
import { boxOfSegment, placeOfSegment } from '../../../../core/exports/pages/segments';
import { slantedAreas } from '../../../../core/exports/pages/slantedAreas';
import { createTagReader } from '../../../../core/exports/pages/taggedContent';
import { textLines } from '../../../../core/exports/pages/textLines';
import { turnedLines, withTurnedLines } from '../../../../core/exports/pages/turnedLines';
import { type UprightPage, uprightPage, writingOf } from '../../../../core/exports/pages/uprightPage';
import { webLinks } from '../../../../core/exports/pages/webLinks';
import { lineWords, linkWords } from '../../../../core/exports/pages/words';
import { linesInOrder } from '../../../../core/exports/structure/regions';
import { centerOf, isInRect, type Rect, transformRect } from '../../../../core/geometry/geometry';
import type { ColorMode } from '../../../../core/images/pixelColors';
import type { RecognitionZone } from '../../../../core/ocr/recognitionZones';
import { visibleBox } from '../../../../core/pdf/pageBoxes';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { type CellFinder, cellFinder, findDrawnTables } from '../../../../core/tables/findDrawnTables';
import { isVisible } from '../../../../core/text/fragmentStyle';
import type { PageText, TextFragment } from '../../../../core/text/pageText';
import { salvagePageText } from '../../../../core/text/readPageText';
import { MOST_ON_A_SCAN, withinEdges } from '../../../../core/text/scans/textOnScan';
import { textPiece } from '../../../../core/text/textPiece';
import { isUnreadableText } from '../../../../core/text/unreadableText';
import { enginePage } from '../../opening/engine';
import { loadOnce } from '../../workers/loadOnce';
import type { ExportSource } from '../exportSource';
import type { LostArea } from '../lostText';
import { noteLostText } from './noteLostText';

// With the rendering engine, which most pages don't need.
const loadEngineText = loadOnce(() => import('../../reading/pageText'));
const loadPictures = loadOnce(() => import('./cutPictures'));
const loadScannedRules = loadOnce(() => import('./scannedRules'));

export interface PageReading {
  /** Unless this is false, pictures come as PNG files. */
  images?: boolean;
  /** Of the pictures. */
  colors?: ColorMode;
  /** Drawings of paths, such as charts, become pictures too. */
  graphics?: boolean;
  /** A page that is a picture, with hardly any text, becomes one too. */
  scans?: boolean;
  /** Words with their places too, for tables. */
  words?: boolean;
  /** Whether to tell where the page lies in its own space. */
  origin?: boolean;
  /** For each page in turn, in its own space. */
  zones?: readonly (readonly RecognitionZone[])[];
}

type Cells = [tags?: PageTags, cellAt?: CellFinder];

interface ReadText {
  page: PDFPage;
  text: PageText;
  runs: readonly TextFragment[];
  /** The operations that paint what is a bar in the text. */
  bars: ReadonlySet<number>;
  upright: UprightPage;
}

type Marks = DrawnMarks & Pick<DocxPage, 'tables'>;

/** Reads any page of an opened file. */
export function createExportReader(source: Pick<ExportSource, 'doc' | 'pdf' | 'lostText'>, reading: PageReading) {
  const { doc, pdf, lostText } = source;
  const tagReader = loadOnce(async () => createTagReader(await doc()));

  async function textOf(index: number): Promise<ReadText> {
    const page = (await doc()).getPage(index);
    const text = salvagePageText(page);
    const { runs: all, drawn: bars } = withBars(exportedRuns(text, page), redactedAreas(text, visibleBox(page)));
    const areas = noteLostText(source, index, page, text);
    const told = areas.length ? withoutUntold(all, areas) : all;
    // Where nothing is told, the rendering engine may read more.
    const runs = told.length ? told : all;
    const upright = uprightPage(page, writingOf(runs));
    upright.slope = recognisedSlope(runs, upright);
    upright.readSize = recognisedSize(runs, upright);
    const slanted = slantedAreas(runs, upright).map((rect): LostArea => ({ rect, isSlanted: true }));
    if (slanted.length) lostText.set(index, [...(lostText.get(index) ?? []), ...slanted]);
    return { page, text, runs, bars, upright };
  }

  function keepLost(index: number, isLost: (area: LostArea) => boolean) {
    const left = lostText.get(index)?.filter(isLost) ?? [];
    if (left.length) lostText.set(index, left);
    else lostText.delete(index);
  }

  /** Of a scan that nobody has recognised, the text alone is nothing. */
  function noteScan(index: number, { isPicture }: DrawnMarks, texts: readonly unknown[]) {
    if (isPicture && !texts.length) lostText.set(index, []);
  }

  async function engineLinesOf(page: PDFPage, index: number) {
    const { fragments } = await (await loadEngineText()).readFragments(await enginePage(await pdf(), index));
    const areas = lostText.get(index)?.filter(area => !area.isSlanted) ?? [];
    const isLost = (item: (typeof fragments)[number]) => {
      const rect = isUnreadableText(item.str) && textPiece(item)?.rect;
      return !!rect && areas.some(area => isInRect(centerOf(rect), area.rect));
    };
    const told = fragments.filter(item => !isLost(item));
    if (told.length === fragments.length) keepLost(index, area => !!area.isSlanted);
    return engineLines(page, told);
  }

  async function linesOf(index: number, read: ReadText, { paths }: DrawnMarks, ...[tags, cellAt]: Cells) {
    const { page, text, runs, upright } = read;
    const lines = pageLines(runs, upright, tags, cellAt);
    if (!isRead(text, textLines(lines))) return engineLinesOf(page, index);
    const all = withTurnedLines(lines, turnedLines(page, upright, runs, tags));
    return { upright, lines: withDrawnBullets(all, paths) };
  }

  /** The lines that a page with recognised text has in its picture. */
  async function rulesInPicture(index: number, { runs, upright }: ReadText) {
    if (runs.every(({ style }) => isVisible(style))) return null;
    try {
      const { scannedRules } = await loadScannedRules();
      return await scannedRules(await pdf(), index, upright);
    } catch {
      return null;
    }
  }

  /** With the lines that a scan has in its picture, and its ruled tables. */
  async function marksOf(index: number, read: ReadText): Promise<Marks> {
    const marks = drawnMarks(read.text, read.upright, read.bars);
    const found = marks.isPicture || marks.frames.length > 0 ? await rulesInPicture(index, read) : null;
    if (!found) return marks;
    const { rules, lines, tables } = found;
    return {
      ...marks,
      rules: [...marks.rules, ...rules],
      lines: [...marks.lines, ...lines],
      ...(tables.length > 0 && { tables }),
    };
  }

  async function wordsOf(index: number, { page, text, runs, upright }: ReadText, marks: Marks) {
    const words = pageWords(runs, upright);
    if (!isRead(text, words)) {
      const { lines, ...read } = await engineLinesOf(page, index);
      return { ...read, words: lineWords(lines) };
    }
    const all = [...words, ...lineWords(turnedLines(page, upright, runs))];
    noteScan(index, marks, all);
    const { paths, lines, rules, tables } = marks;
    const drawn = { rules, drawnTables: findDrawnTables(lines), ...(tables && { tables }) };
    return { upright, words: wordsWithDrawnBullets(all, paths), ...drawn };
  }

  return {
    /** The text alone takes a small part of the time. Labels of lists stay in it. */
    async readLines(index: number): Promise<TextLine[]> {
      const read = await textOf(index);
      const marks = drawnMarks(read.text, read.upright, read.bars);
      const { upright, lines } = await linesOf(index, read, marks);
      noteScan(index, marks, lines);
      return textLines(linesInOrder(lines, { width: upright.width, rules: marks.rules }));
    },

    /** The words of a page, without lines, pictures or fills. */
    async readWords(index: number): Promise<DocxPage> {
      const read = await textOf(index);
      const { upright, words, ...drawn } = await wordsOf(index, read, await marksOf(index, read));
      const { width, height, matrix } = upright;
      const links = webLinks(read.page, upright);
      const nothing = { lines: [], images: [], shades: [], rules: [], boxes: [] };
      const result = { width, height, matrix, links, ...nothing, ...drawn, words: linkWords(words, links) };
      return docxForZones(result, zonesOnPage(reading.zones?.[index] ?? [], matrix));
    },

    async readPage(index: number): Promise<DocxPage> {
      const read = await textOf(index);
      const { page, text } = read;
      const drawn: Marks = reading.words ? await marksOf(index, read) : drawnMarks(text, read.upright, read.bars);
      const tags = tagsInForce((await tagReader())(page), read, drawn);
      // Tags of a table that was changed since may be left, without its texts.
      const isTagged = !reading.words && read.runs.some(({ mcid }) => mcid !== undefined && tags.get(mcid)?.cell);
      const drawnTables = isTagged ? [] : findDrawnTables(drawn.lines);
      const asDrawn = await linesOf(index, read, drawn, tags, cellFinder(drawnTables));
      // A picture that is only a part of the page is exported too, with the lines in it.
      const mayHaveTables =
        !reading.words && !isTagged && drawn.isPicture && asDrawn.lines.filter(isLikeRow).length >= FEWEST_ROWS;
      const inPicture = mayHaveTables ? await rulesInPicture(index, read) : null;
      const tables = inPicture ? findDrawnTables([...drawn.lines, ...inPicture.lines]) : drawnTables;
      const { upright, lines } = inPicture ? await linesOf(index, read, drawn, tags, cellFinder(tables)) : asDrawn;
      const { width, height, matrix, view } = upright;
      // The rendering engine may have read more text, of another direction.
      const isSame = upright.turn === read.upright.turn;
      const {
        frames,
        isPicture,
        paths,
        lines: drawnLines,
        tables: ruled,
        ...marks
      }: Marks = isSame ? drawn : drawnMarks(text, upright, read.bars);
      const uprights = longUprights(drawnLines);
      const grids = isTagged && isSame ? findDrawnTables(drawnLines) : [];
      const inTable = ({ rect }: BoxRect) =>
        tables.some(({ xs, ys }) => isInRect(centerOf(rect), [xs[0] ?? 0, ys.at(-1) ?? 0, xs.at(-1) ?? 0, ys[0] ?? 0]));
      const framed = linedBoxes({ rules: marks.rules, lines: drawnLines }).filter(box => !inTable(box));
      const zones = zonesOnPage(reading.zones?.[index] ?? [], matrix);
      if (reading.scans && isPicture && !zones.length && isScan(lines, upright)) {
        const { cutPictures } = await loadPictures();
        const type = reading.colors === 'bw' ? 'image/png' : 'image/jpeg';
        const whole = [[0, 0, width, height]] as const;
        const [image] = await cutPictures(await pdf(), index, upright, whole, reading.colors, type);
        const text = textLines(lines).map(line => line.text);
        const nothing = { lines: [], links: [], shades: [], rules: [], boxes: [] };
        if (image) {
          lostText.delete(index);
          return { width, height, ...nothing, images: [{ ...image, text: text.join(' ') }] };
        }
      }
      const slanted = lostText.get(index)?.flatMap(area => (area.isSlanted ? [transformRect(matrix, area.rect)] : []));
      const graphics = reading.graphics ? graphicRegions(paths, lines.flatMap(wordBoxes), upright, slanted) : undefined;
      const pictures = [
        ...frames.filter(frame => !graphics?.some(region => isWithin(frame, region))),
        ...(graphics ?? []),
        ...zones.flatMap(({ kind, rect }) => (kind === 'graphic' ? [rect] : [])),
      ];
      const cutPictures = reading.images !== false && pictures.length ? (await loadPictures()).cutPictures : undefined;
      const links = webLinks(page, upright);
      const result: DocxPage = {
        width,
        height,
        lines,
        ...marks,
        boxes: [...marks.boxes, ...framed],
        ...(uprights.length > 0 && { uprights }),
        ...(isSame && tables.length > 0 && { drawnTables: tables }),
        ...(grids.length > 0 && { grids }),
        images: (await cutPictures?.(await pdf(), index, upright, pictures, reading.colors)) ?? [],
        links,
        ...(reading.words && {
          ...(ruled && { tables: ruled }),
          words: linkWords((await wordsOf(index, read, drawn)).words, links),
        }),
        ...(graphics && { graphics }),
        ...((reading.origin || graphics) && { origin: [view[0], view[1]], matrix }),
      };
      // The words of a chart are seen in its picture.
      keepLost(index, ({ rect, isSlanted }) => {
        const area = transformRect(matrix, rect);
        return !result.images.some(({ rect }) => (isSlanted ? isWithin(area, rect) : isInRect(centerOf(area), rect)));
      });
      if (reading.images === false) noteScan(index, drawn, lines);
      return docxForZones(result, zones);
    },
  };
}

export type ExportReader = ReturnType<typeof createExportReader>;

/** A redacted cell may have lost its tag, and those behind it their column: there, the lines around the cells tell more. */
function tagsInForce(tags: PageTags, { runs, bars, upright }: ReadText, { lines }: DrawnMarks): PageTags {
  const cellAt = bars.size ? cellFinder(findDrawnTables(lines)) : undefined;
  if (!cellAt) return tags;
  const isDrawn = ({ mcid, glyphs: [glyph], style }: TextFragment) => {
    const [x, y] = startOf(glyph, style, upright);
    return mcid === undefined || !tags.get(mcid)?.cell || !!cellAt(x + 1, y + 1);
  };
  if (!runs.every(isDrawn)) return tags;
  return new Map(Array.from(tags, ([mcid, { cell: _, ...content }]) => [mcid, content]));
}

/** Whether we could read it, by the texts found on the page. */
const isRead = ({ unreadable, doubts }: PageText, texts: readonly { text: string }[]) =>
  texts.length ? !isUnreadableText(texts.map(({ text }) => text).join('')) : !unreadable && !doubts.has('stream');

/** Whether the page is a scan. A header, if it has one, is seen in the picture. */
function isScan(lines: readonly DocxLine[], { width, height }: UprightPage) {
  const inside = withinEdges([0, 0, width, height]);
  const texts = lines.flatMap(line =>
    line.segments.flatMap(segment => (isInRect(placeOfSegment(line, segment), inside) ? segment.text : [])),
  );
  return texts.join('').length <= MOST_ON_A_SCAN;
}

/** To find the lines of a picture takes many times as long as to read its text. Notes beside a text need none. */
const FEWEST_ROWS = 2;
const FIGURE = /^[^\p{L}]*\d[^\p{L}]*$/u;
const isLikeRow = ({ segments }: DocxLine) =>
  segments.length > 2 || segments.slice(1).some(({ text }) => FIGURE.test(text));

const wordBoxes = (line: DocxLine) => line.segments.map(segment => boxOfSegment(line, segment));

const isWithin = (rect: Rect, region: Rect) =>
  rect[0] >= region[0] - 1 && rect[1] >= region[1] - 1 && rect[2] <= region[2] + 1 && rect[3] <= region[3] + 1;
