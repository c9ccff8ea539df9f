import { fullName } from '../../forms/file/fieldTree';
import { answerAt, type FormValues } from '../../forms/formValue';
import { inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import { decodeTextString } from '../../pdf/textString';
import { isVisible } from '../../text/fragmentStyle';
import { buildLines } from '../../text/lines/buildLines';
import { isBlank } from '../../text/lines/cells';
import type { PageText, ShownItem, TextCell } from '../../text/pageText';
import { asRead } from '../../text/plainText';
import { LEAST } from './lostWords';

/**
 * What a page loses, one text for each stretch, which may go on over many lines. A word, a number or an address of which only
 * a part goes is there whole: where it still stands elsewhere, it tells that part. So does the part by itself, which is a text
 * of its own.
 */
export function removedTexts({ runs, allRuns }: PageText, removed: ReadonlySet<ShownItem>): string[] {
  if (removed.size === 0) return [];
  const glyphs = new Set(Array.from(removed, ({ glyph }) => glyph));
  // A zone mostly reaches into the space or the comma behind its word.
  const isGone = ({ glyph, text }: TextCell) => glyph !== undefined && glyphs.has(glyph) && (!text || TELLS.test(text));
  const losing = new Set(Array.from(removed, ({ run }) => run));
  const unseen = allRuns.filter(run => !isVisible(run.style));
  const stretches = [''];
  const cuts: string[] = [];
  for (const line of [...buildLines(runs), ...buildLines(unseen)]) {
    const { cells } = line;
    // Nearly all lines stay as they are, and only end a stretch.
    if (!line.runs.some(({ key }) => losing.has(key)) && cells.some(({ text }) => !isBlank(text))) {
      if (stretches.at(-1)) stretches.push('');
      continue;
    }
    let part: TextCell[] = [];
    const endPart = () => {
      stretches.push(`${stretches.pop()}${asRead(part)}\n`);
      part = [];
    };
    for (const word of wordsOf(cells.map(withOwnLetter))) {
      const isKept = !word.some(isGone) && word.some(({ text }) => TELLS.test(text));
      if (!isKept) {
        part.push(...word);
        const letters = word.filter(({ text }) => TELLS.test(text));
        const gone = letters.filter(isGone);
        if (gone.length >= LEAST && gone.length < letters.length) cuts.push(asRead(gone));
      } else {
        endPart();
        stretches.push('');
      }
    }
    endPart();
  }
  return [...stretches, ...cuts].map(text => text.trim()).filter(Boolean);
}

/** Of several words that the file says in the place of letters, the first letter holds all: it may stay where others go. */
function withOwnLetter(cell: TextCell): TextCell {
  const { glyph, run } = cell;
  const isPhrase = glyph?.text && run.actual && /\S\s+\S/.test(decodeTextString(run.actual.written));
  return isPhrase ? { ...cell, text: glyph.text } : cell;
}

/** Each with the spaces before it. */
const wordsOf = (cells: readonly TextCell[]) =>
  cutBetween(cells, (before, { text }) => isBlank(text) && !isBlank(before.text)).flatMap(word =>
    word.some(({ text }) => /[\d@]/.test(text))
      ? [word]
      : cutBetween(word, (before, { text }) => LETTER.test(before.text) && text !== '' && !LETTER.test(text)),
  );

const LETTER = /[\p{L}\p{M}]/u;
const TELLS = /[\p{L}\p{N}]/u;

function cutBetween(cells: readonly TextCell[], isCut: (before: TextCell, cell: TextCell) => boolean) {
  const parts: TextCell[][] = [[]];
  for (const [index, cell] of cells.entries()) {
    const before = cells[index - 1];
    if (before && isCut(before, cell)) parts.push([]);
    parts.at(-1)?.push(cell);
  }
  return parts;
}

/** What a comment or a field says that lay under a zone. Its answer may be one that the file hasn't yet. */
export const textsBeside = (annotation: PDFDict, answers: FormValues): string[] =>
  nameAt(annotation, 'Subtype') === 'Widget'
    ? [answerAt(answers, fullName(annotation)) ?? longText(inheritedAt(annotation, 'V')) ?? ''].map(String)
    : [longText(objectAt(annotation, 'Contents')) ?? ''];
