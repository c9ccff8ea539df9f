import { applyLinear, applyMatrix, IDENTITY, type Matrix } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { isBold, isVisible } from '../../text/fragmentStyle';
import { isBlank } from '../../text/lines/cells';
import type { PageText, TextFragment } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import type { LayoutRun } from './layoutLines';

/** The upright text of a page, that of recognised scans too. */
export const pageLayoutRuns = (page: PDFPage) => layoutRuns(salvagePageText(page));

/** The text that is upright where `toReading` leads from page space, and its places there. */
export const layoutRuns = ({ runs, allRuns }: PageText, toReading = IDENTITY): LayoutRun[] =>
  [...runs, ...allRuns.filter(({ style }) => !isVisible(style))].flatMap(run => layoutRun(run, toReading) ?? []);

function layoutRun({ style, glyphs, cells, stream, op }: TextFragment, toReading: Matrix): LayoutRun | undefined {
  const text = cells.map(cell => cell.text).join('');
  const [along, up] = applyLinear(toReading, style.u);
  if (Math.abs(up) > 0.02 || along <= 0 || isBlank(text)) return undefined;
  const last = glyphs.at(-1) ?? glyphs[0];
  const [x1, y] = applyMatrix(toReading, glyphs[0].origin);
  const run = {
    x1,
    x2: applyMatrix(toReading, last.origin)[0] + last.advance,
    y,
    size: style.fs,
    text,
    bold: isBold(style),
  };
  return stream === '' ? { ...run, op } : run;
}
