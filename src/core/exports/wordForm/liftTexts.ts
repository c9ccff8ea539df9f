import { applyLinear, applyMatrix, type Rect, shareInside } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { lettersOf } from '../../text/lettersOf';
import { buildBlocks } from '../../text/lines/buildBlocks';
import { buildLines, type FragmentLine } from '../../text/lines/buildLines';
import { isBlank } from '../../text/lines/cells';
import { flowOf } from '../../text/lines/flow';
import { lineWidth } from '../../text/lines/lineWidth';
import { blockInfo, type TextBlock } from '../../text/lines/textBlocks';
import type { PageText } from '../../text/pageText';
import { readPageText } from '../../text/readPageText';
import { rewriteWithout } from '../../text/rewriting/removeLetters';
import { setPageContent } from '../../text/rewriting/rewriteContent';
import { findCovered } from '../pages/findCovered';
import { type UprightPage, uprightPage, writingOf } from '../pages/uprightPage';
import { gapBefore, runsOf } from './runsOf';
import type { FramedText } from './wordFormPage';

/** A line rises by no more for a degree. */
const LEVEL = Math.sin(Math.PI / 180);
/** In points. */
const SMALLEST_INDENT = 0.5;
/** But for errors of rounding. */
const WHOLE = 0.99;

export interface LiftedTexts {
  upright: UprightPage;
  texts: FramedText[];
}

/**
 * Takes the texts out of a page that get frames of their own, so that none is seen twice. Others stay: those that run
 * askew, those that something covers, and those with signs that their font alone knows. A printed box goes where one of
 * these `ticks` takes its place.
 */
export async function liftTexts(page: PDFPage, ticks: readonly Rect[]): Promise<LiftedTexts> {
  let text: PageText;
  try {
    text = readPageText(page);
  } catch {
    // What can't be written again stays as it is.
    return { upright: uprightPage(page, []), texts: [] };
  }
  const upright = uprightPage(page, writingOf(text.runs));
  const isCovered = findCovered(text, page);
  const gone = new Set<string>();
  const texts: FramedText[] = [];
  for (const lines of buildBlocks(buildLines(text.runs))) {
    const block = blockInfo(lines, flowOf(lines));
    const [along, rise] = applyLinear(upright.matrix, lines[0].style.u);
    const isSeen = shareInside(block.bbox, upright.view) > WHOLE && !lines.some(line => line.runs.some(isCovered));
    const isKnown = !block.text.includes('\ufffd');
    if (isBlank(block.text) || !isSeen || !isKnown || along <= 0 || Math.abs(rise) > LEVEL * along) continue;
    texts.push(framed(lines, block, upright, ticks));
    for (const run of block.runs) gone.add(run);
  }
  const letters = lettersOf(text, new Set(text.runs.filter(run => gone.has(run.key))));
  if (letters.size) await setPageContent(page, rewriteWithout(page, text, letters), text.depth);
  return { upright, texts };
}

function framed(
  lines: readonly FragmentLine[],
  block: TextBlock,
  { matrix, unit }: UprightPage,
  ticks: readonly Rect[],
): FramedText {
  const places = lines.map(line => applyMatrix(matrix, line.origin));
  const left = Math.min(...places.map(([x]) => x));
  const right = Math.max(...lines.map((line, index) => (places[index]?.[0] ?? 0) + lineWidth(line) * unit));
  const align = block.align === 'justify' ? 'left' : block.align;
  return {
    left,
    width: right - left,
    baseline: places[0]?.[1] ?? 0,
    lineHeight: block.lineSpacing * unit,
    align,
    lines: lines.map((line, index) => {
      const runs = runsOf(line, unit, ticks);
      const indent = align === 'left' ? (places[index]?.[0] ?? 0) - left : 0;
      return indent > SMALLEST_INDENT ? [...gapBefore(runs, indent), ...runs] : runs;
    }),
  };
}
