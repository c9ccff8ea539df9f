// Footnotes: a sign in the text leads to each, and they stand together below it.
import type { DocxLine, DocxPage, TextPiece } from '../pages/exportPage';
import type { Note } from './exportStructure';
import { bottomOfLine } from './places/lineRoom';
import { dropStart, joinRuns, lineRuns, textOf } from './runs';

/** A piece that leads to a note. */
export interface MarkPiece extends TextPiece {
  note?: Note;
}

const MARK = /^(?:\d{1,3}|[*†‡§]{1,3}|[a-z])$/;
/** Of the page: a longer line above notes is none of theirs. */
const LONGEST_RULE = 0.45;

const raisedMark = ({ segments: [segment] }: DocxLine): string | undefined => {
  const [piece] = segment?.pieces ?? [];
  const text = piece?.text.trim() ?? '';
  return piece?.script === 'super' && MARK.test(text) ? text : undefined;
};

interface PageWithoutNotes {
  page: DocxPage;
  /** Where they end. */
  lowest?: number;
}

/** The sign with which a note begins in this line. */
type MarkOf = (line: DocxLine) => string | undefined;

/** The page without the notes at its foot, which are now where a sign leads to them. */
export function takeNotes(page: DocxPage): PageWithoutNotes {
  const { lines } = page;
  const markOf = noteMarks(page);
  const from = firstOfNotes(lines, markOf);
  const text = lines.slice(0, from);
  const notes = notesOf(lines.slice(from), markOf);
  const signs = new Set(text.flatMap(signsIn));
  if (!notes.length || !notes.every(({ mark }) => signs.has(mark))) return { page };
  const [above, first, last] = [text.at(-1), lines[from], lines.at(-1)] as [DocxLine, DocxLine, DocxLine];
  const rules = page.rules.filter(({ y, x1, x2 }) => y > above.y || y < first.y || x2 - x1 > LONGEST_RULE * page.width);
  const left = new Map(notes.map(note => [note.mark, note]));
  return { page: { ...page, rules, lines: text.map(line => withNotes(line, left)) }, lowest: bottomOfLine(last) };
}

const LEVEL_MARK = /^\d{1,3}(?![\d.,)])/;

/**
 * Some office programs raise the sign in the text, and not the one before its note. Any line may begin with a number: these
 * are notes where they are in smaller letters, and have all the signs of the page, one after the other.
 */
export function noteMarks({ lines }: DocxPage): MarkOf {
  const size = lines.at(-1)?.size ?? 0;
  const isSmall = (line: DocxLine) => Math.abs(line.size - size) < 0.3;
  const referred = new Set(
    lines
      .filter(line => line.size > size + 0.3)
      .flatMap(signsIn)
      .filter(sign => LEVEL_MARK.test(sign)),
  );
  const found = new Map<DocxLine, string>();
  for (const line of lines.slice(lines.findLastIndex(line => !isSmall(line)) + 1)) {
    const mark = LEVEL_MARK.exec(line.segments[0]?.text ?? '')?.[0];
    if (mark && referred.has(mark)) found.set(line, mark);
  }
  const marks = [...found.values()];
  const areAll = marks.length === referred.size && marks.every((mark, at) => Number(mark) === Number(marks[0]) + at);
  return line => raisedMark(line) ?? (areAll ? found.get(line) : undefined);
}

/** They begin with the first sign after which there are only notes. */
function firstOfNotes(lines: readonly DocxLine[], markOf: MarkOf): number {
  let from = lines.length;
  for (let index = lines.length - 1; index > 0; index--) {
    const line = lines[index] as DocxLine;
    const below = lines[index + 1];
    if (line.segments.length > 1 || (below && line.y - below.y > 2.2 * line.size)) break;
    if (markOf(line)) from = index;
  }
  return from;
}

function notesOf(lines: readonly DocxLine[], markOf: MarkOf): Note[] {
  const notes: Note[] = [];
  for (const line of lines) {
    const mark = markOf(line);
    const runs = lineRuns(line, false);
    if (!mark) {
      joinRuns(notes.at(-1)?.runs ?? [], runs);
      continue;
    }
    const text = textOf(runs);
    const own = text.slice(text.indexOf(mark) + mark.length).trimStart();
    notes.push({ mark, runs: dropStart(runs, text.length - own.length), size: line.size });
  }
  return notes;
}

/** « m² » refers to no note. */
const UNIT = /(?:^|\P{L})[cdhkm]?m$/u;

/** The sign that a piece of a line is. */
function signAt(pieces: readonly TextPiece[], at: number): string | undefined {
  const { script, text = '' } = pieces[at] ?? {};
  return script === 'super' && !UNIT.test(pieces[at - 1]?.text ?? '') ? text.trim() : undefined;
}

const signsIn = ({ segments }: DocxLine) =>
  segments.flatMap(({ pieces = [] }) => pieces.flatMap((_, at) => signAt(pieces, at) ?? []));

/** The first sign leads to the note, others repeat it. */
function withNotes(line: DocxLine, left: Map<string, Note>): DocxLine {
  if (!left.size) return line;
  const segments = line.segments.map(segment => {
    if (!segment.pieces?.some(({ script }) => script === 'super')) return segment;
    const pieces = segment.pieces.map((piece, at, all): MarkPiece => {
      const note = left.get(signAt(all, at) ?? '');
      if (!note) return piece;
      left.delete(note.mark);
      return { ...piece, note };
    });
    return { ...segment, pieces };
  });
  return { ...line, segments };
}
