import { invertMatrix, multiplyMatrices, type Rect, transformRect } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import type { TextFragment } from '../../text/pageText';
import type { DocxLine, DocxSegment } from './exportPage';
import { type PageTags, pageLines } from './pageLines';
import { boxOfSegment, endOf } from './segments';
import { otherTurns, type UprightPage, writingOf } from './uprightPage';

interface TurnedText {
  line: DocxLine;
  segment: DocxSegment;
  rect: Rect;
}

/** Shares of the text size: lines nearer to each other than this are one text, and ends that differ by less stand together. */
const [SAME_TEXT, SAME_END] = [0.5, 1];

/**
 * Text that runs up or down the page, as text that runs to the right at its lower end: there, turned headings of columns
 * stand over these in one line.
 */
export function turnedLines(page: PDFPage, upright: UprightPage, runs: readonly TextFragment[], tags?: PageTags) {
  const texts = otherTurns(page, upright, writingOf(runs)).flatMap(other => {
    const toPage = multiplyMatrices(invertMatrix(other.matrix), upright.matrix);
    return pageLines(runs, other, tags).flatMap(line =>
      line.segments.map(
        (segment): TurnedText => ({ line, segment, rect: transformRect(toPage, boxOfSegment(line, segment)) }),
      ),
    );
  });
  const rows: [TurnedText, ...TurnedText[]][] = [];
  for (const text of texts.sort((a, b) => a.rect[0] - b.rect[0])) {
    const row = rows.find(([first]) => isBeside(first, text));
    if (row) row.push(text);
    else rows.push([text]);
  }
  return rows.map(lineOf);
}

function isBeside({ line, rect: [, bottom, , top] }: TurnedText, { rect: [, y1, , y2] }: TurnedText) {
  const most = SAME_END * line.size;
  return [bottom - y1, top - y2, (bottom + top - y1 - y2) / 2].some(distance => Math.abs(distance) < most);
}

function lineOf(row: readonly [TurnedText, ...TurnedText[]]): DocxLine {
  const [{ line }] = row;
  const segments: DocxSegment[] = [];
  for (const { segment, rect } of row) {
    const last = segments.at(-1);
    const [x1, , x2] = rect;
    if (last && x1 - last.x - last.width < SAME_TEXT * line.size) {
      last.text += ` ${segment.text}`;
      last.width = x2 - last.x;
      if (segment.pieces)
        last.pieces?.push(...segment.pieces.map((piece, at) => (at ? piece : { ...piece, text: ` ${piece.text}` })));
    } else {
      const { y: _, size: __, ...same } = segment;
      segments.push({ ...same, x: x1, width: x2 - x1, ...(same.pieces && { pieces: [...same.pieces] }) });
    }
  }
  const { tag: _, ...look } = line;
  return { ...look, y: Math.min(...row.map(({ rect }) => rect[1])), segments };
}

/** The lines with these, from the top down. Turned headings join the one that stands beside them. */
export function withTurnedLines(lines: readonly DocxLine[], turned: readonly DocxLine[]): DocxLine[] {
  const all = [...lines];
  for (const row of turned) {
    const beside = all.findIndex(
      ({ y, size, segments }) =>
        row.segments.length > 1 && Math.abs(y - row.y) < size / 2 && segments.every(segment => isFree(row, segment)),
    );
    const heading = all[beside];
    if (heading) {
      const segments = [...heading.segments, ...row.segments].sort((a, b) => a.x - b.x);
      all[beside] = { ...heading, segments };
    } else all.push(row);
  }
  return all.sort((a, b) => b.y - a.y);
}

const isFree = ({ segments }: DocxLine, place: DocxSegment) =>
  segments.every(segment => endOf(segment) <= place.x || endOf(place) <= segment.x);
