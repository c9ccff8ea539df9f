import { fullName } from '../../forms/file/fieldTree';
import { answerAt, type FormValues } from '../../forms/formValue';
import { inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { longText } from '../../pdf/streamBytes';
import { buildLines } from '../../text/buildLines';
import { isBlank } from '../../text/cells';
import { isVisible } from '../../text/fragmentStyle';
import type { PageText, ShownItem, TextCell } from '../../text/pageText';
import { asRead } from '../../text/plainText';

/**
 * What a page loses, one text for each stretch of a line. A word of which only a part goes is there whole: where it still
 * stands elsewhere, it tells that part.
 */
export function removedTexts({ runs, allRuns }: PageText, removed: ReadonlySet<ShownItem>): string[] {
  if (removed.size === 0) return [];
  const glyphs = new Set(Array.from(removed, ({ glyph }) => glyph));
  const isGone = ({ glyph }: TextCell) => glyph !== undefined && glyphs.has(glyph);
  const unseen = allRuns.filter(run => !isVisible(run.style));
  return [...buildLines(runs), ...buildLines(unseen)].flatMap(({ cells }) => {
    const stretches: TextCell[][] = [[]];
    let word: TextCell[] = [];
    const endWord = () => {
      if (word.some(isGone)) stretches.at(-1)?.push(...word);
      else if (word.length) stretches.push([]);
      word = [];
    };
    for (const cell of cells) {
      if (!isBlank(cell.text) || cell.text === '') word.push(cell);
      else {
        endWord();
        stretches.at(-1)?.push(cell);
      }
    }
    endWord();
    return stretches.map(stretch => asRead(stretch).trim()).filter(Boolean);
  });
}

/** What a comment or a field says that lay under a zone. Its answer may be one that the file hasn't yet. */
export const textsBeside = (annotation: PDFDict, answers: FormValues): string[] =>
  nameAt(annotation, 'Subtype') === 'Widget'
    ? [answerAt(answers, fullName(annotation)) ?? longText(inheritedAt(annotation, 'V')) ?? ''].map(String)
    : [longText(objectAt(annotation, 'Contents')) ?? ''];
