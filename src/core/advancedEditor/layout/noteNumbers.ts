// Where each page numbers its footnotes anew, those that come to a page are its first.
import { type ContinuedText, isLeavingNote, type LeavingNote, type LeavingText } from './continuation';
import { marksIn, referenceTo } from './footnotes';

/** A number and what takes its place. */
interface Replaced {
  at: number;
  mark: string;
  by: string;
}

/** Where a note has its number; nothing where it doesn't begin there. */
export function markBegins(text: string, mark: string, from = 0): number | undefined {
  const at = text.indexOf(mark, from);
  return at >= 0 && /^\W*$/.test(text.slice(from, at)) ? at : undefined;
}

const isNumber = (mark: string) => /^\d+$/.test(mark);

/** A note can stand in several texts, of which the first begins with its number. */
export function numbersOf(texts: readonly ContinuedText[]): ReadonlyMap<LeavingText, string> {
  const notes = texts.flatMap(({ of }) => (isLeavingNote(of) && isNumber(of.mark) ? of : []));
  const marks = [...new Set(notes.map(({ mark }) => mark))];
  return new Map(notes.map(note => [note, String(marks.indexOf(note.mark) + 1)]));
}

/** A text that has come with the numbers that its notes have there. */
export function numberedAnew(text: ContinuedText, numbers: ReadonlyMap<LeavingText, string>): ContinuedText {
  const { of, lines } = text;
  const marks = marksIn(of);
  const numberOf = (note: LeavingNote, at: number | undefined): Replaced[] => {
    const by = numbers.get(note);
    return at === undefined || by === undefined ? [] : [{ at, mark: note.mark, by }];
  };
  const replaced = isLeavingNote(of)
    ? numberOf(of, markBegins(of.text, of.mark))
    : lines.flatMap(({ start, end, notes = [] }) =>
        notes.flatMap(note => {
          const own = marks.filter(({ at }) => at >= start && at < end);
          return numberOf(note, referenceTo(note.mark, own)?.at);
        }),
      );
  return replaced.sort((a, b) => b.at - a.at).reduce(withNumber, text);
}

function withNumber({ of, lines, ...place }: ContinuedText, { at, mark, by }: Replaced): ContinuedText {
  const moved = (position: number) => (position > at ? position + by.length - mark.length : position);
  const part = <Part extends { start: number; end: number }>({ start, end, ...rest }: Part) => ({
    ...rest,
    ...{ start: moved(start), end: moved(end) },
  });
  const text = of.text.slice(0, at) + by + of.text.slice(at + mark.length);
  const own = { ...of, text, spans: of.spans.map(part), lines: of.lines.map(part) } as LeavingText;
  return { ...place, of: own, lines: lines.map(part) as ContinuedText['lines'] };
}
