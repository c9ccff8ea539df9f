// Footnotes: a sign in the text leads to each, and they stand together below it.
import type { DocxLine, DocxPage, TextPiece } from '../pages/exportPage';
import type { Note } from './exportStructure';
import { bottomOfLine } from './places/lineRoom';
import { joinRuns, lineRuns } from './runs';

/** A piece that leads to a note. */
export interface MarkPiece extends TextPiece {
  note?: Note;
}

const MARK = /^(?:\d{1,3}|[*†‡§]{1,3}|[a-z])$/;
/** Of the page: a longer line above notes is none of theirs. */
const LONGEST_RULE = 0.45;

export const markOf = ({ segments: [segment] }: DocxLine): string | undefined => {
  const [piece] = segment?.pieces ?? [];
  const text = piece?.text.trim() ?? '';
  return piece?.script === 'super' && MARK.test(text) ? text : undefined;
};

interface PageWithoutNotes {
  page: DocxPage;
  /** Where they end. */
  lowest?: number;
}

/** The page without the notes at its foot, which are now where a sign leads to them. */
export function takeNotes(page: DocxPage): PageWithoutNotes {
  const { lines } = page;
  const from = firstOfNotes(lines);
  const text = lines.slice(0, from);
  const notes = notesOf(lines.slice(from));
  if (!notes.length || !notes.every(({ mark }) => text.some(line => hasMark(line, mark)))) return { page };
  const [above, first, last] = [text.at(-1), lines[from], lines.at(-1)] as [DocxLine, DocxLine, DocxLine];
  const rules = page.rules.filter(({ y, x1, x2 }) => y > above.y || y < first.y || x2 - x1 > LONGEST_RULE * page.width);
  const left = new Map(notes.map(note => [note.mark, note]));
  return { page: { ...page, rules, lines: text.map(line => withNotes(line, left)) }, lowest: bottomOfLine(last) };
}

/** They begin with the first sign after which there are only notes. */
function firstOfNotes(lines: readonly DocxLine[]): number {
  let from = lines.length;
  for (let index = lines.length - 1; index > 0; index--) {
    const line = lines[index] as DocxLine;
    const below = lines[index + 1];
    if (line.segments.length > 1 || (below && line.y - below.y > 2.2 * line.size)) break;
    if (markOf(line)) from = index;
  }
  return from;
}

function notesOf(lines: readonly DocxLine[]): Note[] {
  const notes: Note[] = [];
  for (const line of lines) {
    const mark = markOf(line);
    if (!mark) {
      joinRuns(notes.at(-1)?.runs ?? [], lineRuns(line, false));
      continue;
    }
    const [, ...runs] = lineRuns(line, false);
    const [first] = runs;
    if (first) runs[0] = { ...first, text: first.text.trimStart() };
    notes.push({ mark, runs, size: line.size });
  }
  return notes;
}

const isMark = (piece: TextPiece, mark: string) => piece.script === 'super' && piece.text.trim() === mark;

const hasMark = ({ segments }: DocxLine, mark: string) =>
  segments.some(({ pieces = [] }) => pieces.some(piece => isMark(piece, mark)));

/** The first sign leads to the note, others repeat it. */
function withNotes(line: DocxLine, left: Map<string, Note>): DocxLine {
  if (!left.size) return line;
  const segments = line.segments.map(segment => {
    if (!segment.pieces?.some(({ script }) => script === 'super')) return segment;
    const pieces = segment.pieces.map((piece): MarkPiece => {
      const note = piece.script === 'super' ? left.get(piece.text.trim()) : undefined;
      if (!note) return piece;
      left.delete(note.mark);
      return { ...piece, note };
    });
    return { ...segment, pieces };
  });
  return { ...line, segments };
}
