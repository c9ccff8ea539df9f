import type { Point, Rect } from '../../document/geometry';
import type { CellPlace, DocxLine, DocxSegment, TextPiece } from './exportPage';

/** A stretch of a line in one look. */
export interface Stretch {
  text: string;
  x: number;
  width: number;
  y?: number;
  size?: number;
  /** Absent where only the engine could read the page. */
  look?: Look;
  cell?: CellPlace | undefined;
}

export type Look = Omit<TextPiece, 'text'>;

export const endOf = ({ x, width }: Pick<DocxSegment, 'x' | 'width'>) => x + width;

/** Where a segment counts: in areas and zones. */
export const placeOfSegment = ({ y, size }: DocxLine, segment: DocxSegment): Point => [
  segment.x + segment.width / 2,
  (segment.y ?? y) + (segment.size ?? size) / 3,
];

export const boxOfSegment = ({ y, size }: DocxLine, { x, width }: DocxSegment): Rect => [
  x,
  y - 0.25 * size,
  x + width,
  y + 0.8 * size,
];

/** Shares of the text size: a gap leads to the next column from here on, or else to the next word. */
const [COLUMN_GAP, WORD_GAP] = [1.5, 0.2];

/** The stretches of a line, cut at large gaps and between the cells of a tagged table. */
export function lineSegments(stretches: readonly Stretch[], size: number): DocxSegment[] {
  const segments: DocxSegment[] = [];
  for (const stretch of stretches.toSorted((a, b) => a.x - b.x)) {
    const last = segments.at(-1);
    const gap = last ? stretch.x - last.x - last.width : Infinity;
    if (!last || gap >= COLUMN_GAP * size || !sameCell(last.cell, stretch.cell)) {
      const { text, x, y, width, look, cell } = stretch;
      const isOther = stretch.size !== undefined && Math.abs(stretch.size - size) > 0.1;
      segments.push({
        text,
        x,
        width,
        ...(y !== undefined && { y }),
        ...(isOther && { size: stretch.size }),
        ...(look && { pieces: [{ text, ...look }] }),
        ...(cell && { cell }),
      });
      continue;
    }
    const space = gap > WORD_GAP * size && !/\s$/.test(last.text) && !/^\s/.test(stretch.text) ? ' ' : '';
    last.text += space + stretch.text;
    if (last.size && stretch.size !== undefined) last.size = Math.max(last.size, stretch.size);
    last.width = Math.max(last.width, stretch.x + stretch.width - last.x);
    if (stretch.look && last.pieces) addPiece(last.pieces, space, stretch.text, stretch.look);
  }
  return segments.flatMap(segment => {
    const text = segment.text.replace(/\s+/g, ' ').trim();
    return text ? [{ ...segment, text, ...(segment.pieces && { pieces: tidyPieces(segment.pieces) }) }] : [];
  });
}

const sameCell = (a: CellPlace | undefined, b: CellPlace | undefined) =>
  a === b || (a?.table === b?.table && a?.row === b?.row && a?.column === b?.column);

function addPiece(pieces: TextPiece[], space: string, text: string, look: Look) {
  const last = pieces.at(-1);
  if (last) last.text += space;
  if (last && sameLook(last, look)) last.text += text;
  else pieces.push({ text, ...look });
}

export const sameLook = (a: Partial<Record<keyof Look, unknown>>, b: typeof a) =>
  a.font === b.font &&
  a.color === b.color &&
  a.bold === b.bold &&
  a.italic === b.italic &&
  a.script === b.script &&
  a.size === b.size;

/** With single spaces, and none at the ends. */
export function tidyPieces(pieces: readonly TextPiece[]): TextPiece[] {
  const tidy: TextPiece[] = [];
  for (const piece of pieces) {
    const text = piece.text
      .replace(/\s+/g, ' ')
      .replace(/^ /, !tidy.length || tidy.at(-1)?.text.endsWith(' ') ? '' : ' ');
    if (text) tidy.push({ ...piece, text });
  }
  const last = tidy.pop();
  const text = last?.text.trimEnd();
  return last && text ? [...tidy, { ...last, text }] : tidy;
}
