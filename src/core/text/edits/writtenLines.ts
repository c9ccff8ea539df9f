import { dot, type Rect } from '../../geometry/geometry';
import { isParted } from '../hyphens/partedWords';
import { glyphEnd, isBlank, lineText } from '../lines/cells';
import { lineWidth } from '../lines/lineWidth';
import { itemIndent, textStart } from '../lines/listItems';
import type { PageText } from '../pageText';
import { editedLines } from './letters/blockOfRuns';
import type { DocumentFonts } from './letters/documentFonts';
import { ownFonts } from './letters/ownFonts';
import type { PlacedLetter } from './lines/composer';
import { planBlock } from './planBlock';
import type { TextEdit } from './textEdit';

/** A line of a paragraph, seen from where its first line begins in the page. In points. */
export interface WrittenLine {
  /** Where it begins in the running text. */
  start: number;
  left: number;
  width: number;
  /** How far its baseline is below the first one. */
  down: number;
  /** A word is parted at its end. */
  hyphen: boolean;
  /** In an item of a list, how far from its beginning the text stands after the mark. */
  itemIndent?: number | undefined;
  /** How wide it can become, where it was written anew. */
  room?: number;
  /** From where to where each of its words reaches. */
  words?: readonly (readonly [from: number, to: number])[];
}

/** The lines that the edited paragraph will have, as it is written; null when the page has no such text. */
export async function writtenLines(
  text: PageText,
  edit: TextEdit,
  newFonts: DocumentFonts,
  pageBox: Rect,
): Promise<WrittenLine[] | null> {
  const lines = editedLines(text, edit);
  if (!lines) return null;
  const { style, composed, kept } = await planBlock(lines, edit, { text, fonts: ownFonts(text), newFonts, pageBox });
  const { u, n } = style;
  const left = Math.min(...lines.map(({ origin }) => dot(origin, u)));
  const top = dot(lines[0].origin, n);
  return [
    ...kept.map(({ line, at, down }) => ({
      start: at,
      left: dot(line.origin, u) - left,
      width: lineWidth(line),
      down: top - dot(line.origin, n) + down,
      hyphen: isParted(lineText(line.cells), edit.text, at),
      itemIndent: itemIndent(line),
      words: wordsOf(
        line.cells.map(({ text, glyph, run }) => ({
          text,
          ...(glyph && { from: dot(glyph.origin, u) - left, to: dot(glyphEnd(glyph, run.style), u) - left }),
        })),
      ),
    })),
    ...composed.map(({ at = edit.text.length, letters, start, end, across, hyphen, room }) => ({
      start: at,
      left: start - left,
      width: end - start,
      down: top - across,
      hyphen,
      itemIndent: indentIn(letters, style.fs),
      room,
      words: wordsOf(
        letters.map(({ letter: { text, width }, along }) => ({ text, from: along - left, to: along - left + width })),
      ),
    })),
  ].sort((a, b) => a.start - b.start);
}

function wordsOf(letters: readonly { text: string; from?: number; to?: number }[]) {
  const words: [from: number, to: number][] = [];
  let isInWord = false;
  for (const { text, from, to } of letters) {
    const last = words.at(-1);
    // The text of a glyph may be told by the one before it.
    const isBreak = text !== '' && isBlank(text);
    if (!isBreak && from !== undefined && to !== undefined) {
      if (isInWord && last) [last[0], last[1]] = [Math.min(last[0], from), Math.max(last[1], to)];
      else words.push([from, to]);
    }
    isInWord = !isBreak;
  }
  return words;
}

function indentIn(letters: readonly PlacedLetter[], size: number) {
  const start = textStart(
    letters.map(({ letter }) => letter),
    (at, from) => {
      const [last, first] = [letters[from], letters[at]];
      return last && first ? (first.along - last.along - last.letter.width) / size : 0;
    },
  );
  const first = letters[start ?? -1];
  return first && first.along - (letters[0]?.along ?? 0);
}
