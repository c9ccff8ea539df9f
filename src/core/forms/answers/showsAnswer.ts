import { asDict, dictAt, inheritedAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { salvageFormText } from '../../text/readPageText';
import { parseNumber } from '../formats/parseNumber';
import type { FieldFacts } from '../formWidget';
import { textShown } from './showAnswer';

/** Lines are broken anywhere, and gaps may stand for spaces. */
export const letters = (text: string) => text.normalize('NFKC').replace(/\s/g, '');

/** Whether the picture of a widget says what its field answers. */
export function showsAnswer(widget: PDFDict, look: PDFStream, facts: FieldFacts): boolean {
  // What is chosen among the rows of a list is told by no letter.
  if (facts.type === 'choice' && !facts.combo) return false;
  const ofPage = asDict(inheritedAt(dictAt(widget, 'P') ?? widget, 'Resources'));
  const { runs, doubts } = salvageFormText(look, ofPage);
  if (doubts.has('font')) return false;
  const glyphs = runs.flatMap(run => run.glyphs);
  const shown = letters(glyphs.map(({ text }) => text || '\ufffd').join(''));
  return shown === letters(textShown(widget, facts).text) || (facts.customScripts && saysNumber(shown, facts.value));
}

/** A script has given the number a format that only it knows: "302,80F" says 302.8. */
function saysNumber(shown: string, answer: FieldFacts['value']): boolean {
  const [, number] = /^[^-−–(\d]*([-−–(]?\d[\d.,'’]*\)?)\D*$/.exec(shown) ?? [];
  return number !== undefined && parseNumber(number) === parseNumber(String(answer));
}
