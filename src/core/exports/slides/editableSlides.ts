import { sameColor } from '../../geometry/color';
import { dot, type Rect, transformRect, unionOf, vectorBetween } from '../../geometry/geometry';
import { pageRotation, uprightFrame, visibleBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { boundsOfGlyphs } from '../../text/boundsOfGlyphs';
import { lettersOf } from '../../text/lettersOf';
import { type BlockLines, buildBlocks } from '../../text/lines/buildBlocks';
import { buildLines, type FragmentLine } from '../../text/lines/buildLines';
import { glyphEnd, isBlank, lineText } from '../../text/lines/cells';
import { lookOf } from '../../text/lines/flow';
import { alignmentOf } from '../../text/lines/textBlocks';
import type { PageText, TextCell } from '../../text/pageText';
import { readPageText } from '../../text/readPageText';
import { rewriteWithout } from '../../text/rewriting/removeLetters';
import { setPageContent } from '../../text/rewriting/rewriteContent';
import { findCovered } from '../pages/findCovered';
import { windowsFontOf } from '../pages/windowsLook';
import type { SlideRun, SlideText } from './slideText';

/** The text is neither filled nor stroked (ISO 32000-1, 9.3.6). */
const INVISIBLE = 3;
/** One degree. */
const UPRIGHT = Math.PI / 180;

export interface EditableSlides {
  /** The PDF without these texts. */
  textless: Uint8Array;
  /** Of each page. */
  texts: SlideText[][];
}

/**
 * Takes the texts out of the pages that become text boxes, so that none stands on a slide twice. The document is used up.
 * `ocrText` also gives the recognised text of scans.
 */
export async function editableSlides(
  doc: PDFDocument,
  ocrText = false,
  onPage: (done: number) => void = () => {},
): Promise<EditableSlides> {
  const texts: SlideText[][] = [];
  for (const page of doc.getPages()) {
    onPage(texts.length);
    texts.push(pageRotation(page) ? [] : await liftTexts(page, ocrText));
  }
  return { textless: await savePdf(doc), texts };
}

async function liftTexts(page: PDFPage, ocrText: boolean): Promise<SlideText[]> {
  let text: PageText;
  try {
    text = readPageText(page);
  } catch {
    // What can't be written again stays in the picture.
    return [];
  }
  const seen = visibleBox(page);
  const isCovered = findCovered(text, page);
  const becomesBox = (lines: BlockLines) => isUpright(lines) && contains(seen, boundsOfLines(lines)) && isKnown(lines);
  const blocks = buildBlocks(buildLines(text.runs))
    .filter(becomesBox)
    .filter(lines => !lines.some(line => line.runs.some(isCovered)));
  const unseen = ocrText ? text.allRuns.filter(run => run.style.tr === INVISIBLE) : [];
  const recognised = buildBlocks(buildLines(unseen)).filter(becomesBox);

  const lifted = new Set(blocks.flatMap(lines => lines.flatMap(line => line.runs)));
  if (lifted.size) await setPageContent(page, rewriteWithout(page, text, lettersOf(text, lifted)), text.depth);

  const frame = uprightFrame(page);
  return [
    ...blocks.map(lines => textBox(lines, frame)),
    ...recognised.map(lines => ({ ...textBox(lines, frame), hidesPicture: true })),
  ];
}

function isUpright(lines: BlockLines) {
  const [x, y] = lines[0].style.u;
  return Math.abs(Math.atan2(y, x)) < UPRIGHT && lines.some(line => !isBlank(lineText(line.cells)));
}

/** Glyphs that don't tell what they mean would be lost. */
const UNKNOWN = /\p{Co}|\ufffd|[^\P{Cc}\t]/u;
const isKnown = (lines: BlockLines) => !lines.some(({ cells }) => UNKNOWN.test(lineText(cells)));

/** How high programs place the first line of a text box, and how deep it reaches, in shares of the text size. */
const [ABOVE, BELOW] = [0.95, -0.25];

const boundsOfLines = (lines: BlockLines) =>
  lines.flatMap(line => line.runs.map(run => boundsOfGlyphs(run.glyphs, run.style, ABOVE, BELOW))).reduce(unionOf);

/** A part of a text beside the page is hidden, and must not come to light. */
const contains = ([left, bottom, right, top]: Rect, [x1, y1, x2, y2]: Rect) =>
  x1 >= left && y1 >= bottom && x2 <= right && y2 <= top;

function textBox(lines: BlockLines, { matrix, height }: ReturnType<typeof uprightFrame>): SlideText {
  const bounds = boundsOfLines(lines);
  const [left, bottom, right, top] = transformRect(matrix, bounds);
  const unit = matrix[0];
  const { u, n } = lines[0].style;
  return {
    x: left,
    y: height - top,
    width: right - left,
    height: top - bottom,
    align: alignmentOf(lines, u),
    lines: lines.map((line, index) => {
      const before = lines[index - 1]?.origin;
      const step = before && { step: unit * dot(vectorBetween(line.origin, before), n) };
      const { cells, ends } = withTabs(line);
      return { runs: runsOf(cells, unit), tabs: ends.map(end => unit * (end - bounds[0])), ...step };
    }),
  };
}

/** A tab stands for each space that is wider than a letter: what follows keeps its place. */
function withTabs({ cells }: FragmentLine) {
  const ends: number[] = [];
  const tabbed = cells.map(cell => {
    const { text, glyph, run } = cell;
    if (!glyph || !/^[\t ]$/.test(text)) return cell;
    if (glyph.advance < run.style.fs) return { ...cell, text: ' ' };
    ends.push(glyphEnd(glyph, run.style)[0]);
    return { ...cell, text: '\t' };
  });
  return { cells: tabbed, ends };
}

function runsOf(cells: readonly TextCell[], unit: number): SlideRun[] {
  const runs: SlideRun[] = [];
  for (const { text, run } of cells) {
    const { fontName: _, ...look } = lookOf(run.style);
    const styled = { text, ...look, size: run.style.fs * unit, font: windowsFontOf(run.style.font) };
    const last = runs.at(-1);
    if (last && isAlike(last, styled)) last.text += text;
    else runs.push(styled);
  }
  return runs;
}

const isAlike = (a: SlideRun, b: SlideRun) =>
  a.font === b.font &&
  a.bold === b.bold &&
  a.italic === b.italic &&
  Math.abs(a.size - b.size) < 0.05 &&
  sameColor(a.color, b.color);
