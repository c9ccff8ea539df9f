import { hexOf } from '../../document/color';
import { applyLinear, applyMatrix, dot, shareInside, vectorBetween } from '../../document/geometry';
import { scan } from '../../pageObjects/scan';
import type { PDFPage } from '../../pdf/pdflib';
import { standardFont, standardTextWidth } from '../../pdfFonts/standardFonts';
import { buildBlocks } from '../../text/buildBlocks';
import { buildLines, type FragmentLine, lineWidth } from '../../text/buildLines';
import { isBlank } from '../../text/cells';
import { flowOf, lookOf, riseOf } from '../../text/flow';
import { lettersOf } from '../../text/lettersOf';
import type { PageText, TextCell } from '../../text/pageText';
import { readPageText } from '../../text/readPageText';
import { rewriteWithout } from '../../text/removeLetters';
import { setPageContent } from '../../text/rewriteContent';
import { blockInfo, type TextBlock } from '../../text/textBlocks';
import { type UprightPage, uprightPage } from '../pages/uprightPage';
import { windowsFontName } from '../pages/windowsLook';
import type { FormRun, FramedText } from './wordFormPage';

/** A line rises by no more for a degree. */
const LEVEL = Math.sin(Math.PI / 180);
/** From this share of the text size on, a gap is more than one between words. */
const WIDE_GAP = 0.8;
/** Of a space that only a gap stands for, in shares of the text size. */
const NARROW_SPACE = 0.27;
/** By more, letters are stretched. */
const MOST_SPACED = 0.08;
/** What the standard fonts can write for sure. */
const PLAIN_TEXT = /^[ -~\xa0-\xff’“”–—•…€œŒ]*$/;
/** But for errors of rounding. */
const WHOLE = 0.99;
/** The operation of the page by which a fragment with this key is drawn. */
const DRAWN_AT = /^(?:.*?@)?(\d+)/;

export interface LiftedTexts {
  upright: UprightPage;
  texts: FramedText[];
}

/**
 * Takes the texts out of a page that get frames of their own, so that none is seen twice. Others stay: those that run
 * askew, and those that an image covers.
 */
export async function liftTexts(page: PDFPage): Promise<LiftedTexts> {
  let text: PageText;
  try {
    text = readPageText(page);
  } catch {
    // What can't be written again stays as it is.
    return { upright: uprightPage(page, []), texts: [] };
  }
  const upright = uprightPage(page, text.runs);
  const isCovered = coveringImages(page);
  const gone = new Set<string>();
  const texts: FramedText[] = [];
  for (const lines of buildBlocks(buildLines(text.runs))) {
    const block = blockInfo(lines, flowOf(lines));
    const [along, rise] = applyLinear(upright.matrix, lines[0].style.u);
    const isSeen = shareInside(block.bbox, upright.view) > WHOLE && !isCovered(block);
    if (isBlank(block.text) || !isSeen || along <= 0 || Math.abs(rise) > LEVEL * along) continue;
    texts.push(framed(lines, block, upright));
    for (const run of block.runs) gone.add(run);
  }
  const letters = lettersOf(text, new Set(text.runs.filter(run => gone.has(run.key))));
  if (letters.size) await setPageContent(page, rewriteWithout(page, text, letters), text.depth);
  return { upright, texts };
}

/** Recognised text often lies under the picture of its page. */
function coveringImages(page: PDFPage) {
  const images = scan(page).objects.filter(({ kind }) => kind !== 'form');
  return ({ bbox, key }: TextBlock) => {
    const op = Number(DRAWN_AT.exec(key)?.[1]);
    return images.some(image => image.op > op && shareInside(bbox, image.bbox) > WHOLE);
  };
}

function framed(lines: readonly FragmentLine[], block: TextBlock, { matrix, unit }: UprightPage): FramedText {
  const [first = [0, 0], ...others] = lines.map(line => applyMatrix(matrix, line.origin));
  const left = Math.min(first[0], ...others.map(([x]) => x));
  const right = Math.max(...lines.map(line => applyMatrix(matrix, line.origin)[0] + lineWidth(line) * unit));
  const align = block.align === 'justify' ? 'left' : block.align;
  return {
    left,
    width: right - left,
    baseline: first[1],
    lineHeight: block.lineSpacing * unit,
    align,
    indent: align === 'left' && others.length ? first[0] - Math.min(...others.map(([x]) => x)) : 0,
    lines: lines.map(line => runsOf(line, unit)),
  };
}

type Look = Omit<FormRun, 'text' | 'spacing' | 'stretch'>;

interface Piece {
  look: Look;
  text: string;
  start: number;
  /** In points: how long it is in Word without any space between its letters. */
  natural: number;
  isGap: boolean;
}

function runsOf(line: FragmentLine, unit: number): FormRun[] {
  const cells = line.cells.slice(0, line.cells.findLastIndex(({ text }) => !isBlank(text)) + 1);
  const placeOf = ({ glyph }: TextCell) => glyph && dot(vectorBetween(line.origin, glyph.origin), line.style.u);
  const end = lineWidth(line);
  const pieces: Piece[] = [];
  let at = 0;
  for (const [index, cell] of cells.entries()) {
    const { glyph, run } = cell;
    // In Word, a tab would lead elsewhere.
    const text = cell.text.replace(/\s/g, ' ');
    at = placeOf(cell) ?? at;
    const next = cells.slice(index + 1, index + 4).find(({ glyph }) => glyph);
    const isGap = isBlank(text) && !!next && (placeOf(next) ?? at) - at > WIDE_GAP * run.style.fs;
    const look = lookAs(cell, line, unit);
    const ems = glyph ? (glyph.width * 100) / (run.style.tz || 100) / run.style.fs : text.length * NARROW_SPACE;
    const natural = ems * look.size;
    const last = pieces.at(-1);
    // A space looks like what stands before it.
    if (last && !isGap && !last.isGap && (isBlank(text) || isSame(last.look, look))) {
      last.text += text;
      last.natural += natural;
    } else pieces.push({ look, text, start: at, natural, isGap });
    at += glyph?.width ?? 0;
  }
  return pieces.flatMap(({ look, text, start, natural, isGap }, index) => {
    const room = ((pieces[index + 1]?.start ?? end) - start) * unit;
    if (!text) return [];
    const own = standardWidth(text, look) ?? natural;
    const stretch = room / own;
    // Letters that are much narrower in the page's font would lie over each other.
    return !isGap && Math.abs(stretch - 1) > MOST_SPACED
      ? { ...look, text, spacing: 0, stretch }
      : { ...look, text, spacing: (room - own) / text.length, stretch: 1 };
  });
}

/** Undefined for a font of which only the file knows how wide it is. */
function standardWidth(text: string, { font, family, bold, italic, size }: Look): number | undefined {
  const isStandard = font === windowsFontName('', family) && PLAIN_TEXT.test(text);
  return isStandard ? standardTextWidth(standardFont({ family, bold, italic }), text, size) : undefined;
}

const isSame = (a: Look, b: Look) => String(Object.values(a)) === String(Object.values(b));

function lookAs(cell: TextCell, line: FragmentLine, unit: number): Look {
  const { style } = cell.run;
  const { fontName, family, bold, italic, color } = lookOf(style);
  return {
    font: windowsFontName(fontName, family),
    family,
    // Word knows halves of points.
    size: Math.max(Math.round(style.fs * unit * 2) / 2, 1),
    bold,
    italic,
    color: hexOf(color).slice(1).toUpperCase(),
    rise: riseOf(cell, line) * unit,
  };
}
