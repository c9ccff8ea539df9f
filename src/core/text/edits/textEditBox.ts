/*
 * Plans the edit with planBlock and encloses in one rectangle what the plan leaves standing,
 * moves, composes anew and frames. The block's lines must be found in the page text first, as the
 * plan builds on them. Paragraphs read from a picture have no such lines and go to scanEditBox
 * instead.
 */
import type { KeepStream } from '../../content/pageContent';
import { boundsOf, type Rect, unionOf } from '../../geometry/geometry';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { boundsOfGlyphs } from '../boundsOfGlyphs';
import { readPageText } from '../readPageText';
import { isScanEdit } from '../scans/erasedAreas';
import { scanEditBox } from '../scans/writeScans';
import { editedLines } from './letters/blockOfRuns';
import { documentFonts } from './letters/documentFonts';
import { ownFonts } from './letters/ownFonts';
import { ascentOf, descentOf, planBlock, pointIn } from './planBlock';
import type { TextEdit } from './textEdit';
import { frameArea } from './writing/decorations';

/**
 * Where the edited paragraph will stand; null when it goes, or the page has changed. `keep` chooses what is read, unless
 * the page has been read already.
 */
export async function textEditBox(
  page: PDFPage,
  edit: TextEdit,
  keep?: KeepStream,
  text = readPageText(page, keep),
): Promise<Rect | null> {
  if (isScanEdit(edit)) return scanEditBox(edit, documentFonts(page.doc));
  const lines = edit.text ? editedLines(text, edit) : null;
  if (!lines) return null;
  const around = { text, fonts: ownFonts(text), newFonts: documentFonts(page.doc), pageBox: visibleBox(page) };
  const plan = await planBlock(lines, edit, around);

  const gone = new Set(plan.gone);
  // Fragments the plan doesn't remove count where they stand now.
  const staying = lines.flatMap(line => line.runs).filter(run => !gone.has(run));
  const boxOf = (run: (typeof staying)[number]) => boundsOfGlyphs(run.glyphs, run.style);
  // A composed line is known only by its ends, so its box spans ascent to descent at both. The
  // four points are turned into page points before they are enclosed, which also holds for slanted
  // lines.
  const boxes = [
    ...staying.map(boxOf),
    ...plan.moved.flatMap(({ line, by: [x, y] }) =>
      line.runs.map(boxOf).map(([x1, y1, x2, y2]): Rect => [x1 + x, y1 + y, x2 + x, y2 + y]),
    ),
    ...plan.composed.map(({ start, end, across }) =>
      boundsOf([start, end].flatMap(at => [ascentOf(plan), descentOf(plan)].map(up => pointIn(plan, at, across + up)))),
    ),
  ];
  const area = frameArea(plan);
  if (area)
    boxes.push(boundsOf([area.from, area.to].flatMap(at => [area.low, area.high].map(up => pointIn(plan, at, up)))));
  // `reduce` without a start value throws on an empty list, hence the check.
  return boxes.length ? boxes.reduce(unionOf) : null;
}
