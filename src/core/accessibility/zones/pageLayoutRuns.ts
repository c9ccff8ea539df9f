import type { PDFPage } from '../../pdf/pdflib';
import { isBlank } from '../../text/cells';
import { isBold, isVisible } from '../../text/fragmentStyle';
import type { TextFragment } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import type { LayoutRun } from './layoutLines';

/** The upright text of a page, that of recognised scans too. */
export function pageLayoutRuns(page: PDFPage): LayoutRun[] {
  const { runs, allRuns } = salvagePageText(page);
  return [...runs, ...allRuns.filter(({ style }) => !isVisible(style))].flatMap(run => layoutRun(run) ?? []);
}

function layoutRun({ style, glyphs, cells, stream, op }: TextFragment): LayoutRun | undefined {
  const text = cells.map(cell => cell.text).join('');
  if (Math.abs(style.u[1]) > 0.02 || style.u[0] <= 0 || isBlank(text)) return undefined;
  const last = glyphs.at(-1) ?? glyphs[0];
  const run = {
    x1: glyphs[0].origin[0],
    x2: last.origin[0] + last.advance,
    y: glyphs[0].origin[1],
    size: style.fs,
    text,
    bold: isBold(style),
  };
  return stream === '' ? { ...run, op } : run;
}
