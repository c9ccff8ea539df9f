import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { parseNumber } from '../formats/parseNumber';
import type { FieldFacts } from '../formWidget';
import { textShown } from './showAnswer';
import { letters, textOfLook } from './textOfLook';

/** Whether the picture of a widget says what its field answers. */
export function showsAnswer(widget: PDFDict, look: PDFStream, facts: FieldFacts): boolean {
  // What is chosen among the rows of a list is told by no letter.
  if (facts.type === 'choice' && !facts.combo) return false;
  const shown = textOfLook(widget, look);
  if (shown === undefined) return false;
  return shown === letters(textShown(widget, facts).text) || (facts.customScripts && saysNumber(shown, facts.value));
}

/** A script has given the number a format that only it knows: "302,80F" says 302.8. */
function saysNumber(shown: string, answer: FieldFacts['value']): boolean {
  const [, number] = /^[^-−–(\d]*([-−–(]?\d[\d.,'’]*\)?)\D*$/.exec(shown) ?? [];
  return number !== undefined && parseNumber(number) === parseNumber(String(answer));
}
