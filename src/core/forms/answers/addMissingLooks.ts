import { parseRichTextXhtml } from '../../comments/text/richXhtml';
import { deleteEntries, dictAt, inheritedAt, numberAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import { boxesOf } from '../file/boxes';
import { type FieldOfForm, holdersOf } from '../file/formFields';
import { hasOldRanks, readFacts } from '../file/readField';
import type { FieldFacts } from '../formWidget';
import type { PenFor } from './answerPen';
import { drawStates, showStates } from './drawStates';
import { showAnswer } from './showAnswer';
import { showsAnswer } from './showsAnswer';
import { letters } from './textOfLook';

/**
 * Gives fields the pictures that they lack. Where the form has asked readers to draw them, `areAsked`, a picture may be
 * that of an older answer: it stays only if it shows the present one. Of other forms, every reader shows what is there.
 */
export function addMissingLooks(
  fields: readonly FieldOfForm[],
  form: PDFDict | undefined,
  penFor: PenFor,
  areAsked: boolean,
) {
  for (const field of fields) {
    const boxes = boxesOf(field);
    const facts = readFacts(field, boxes, numberAt(form, 'Q'));
    const isRadio = facts.type === 'radio';
    if (boxes.length) {
      // Without an answer of its own, a field has that of its boxes.
      const hasAnswer = [...holdersOf(field)].some(holder => inheritedAt(holder, 'V'));
      if (areAsked && hasAnswer) showStates(boxes, facts.value, form, isRadio);
      else for (const box of boxes) drawStates(box, form, isRadio);
    }
    if (boxes.length || facts.type === 'signature') continue;
    for (const { dict } of field.widgets) {
      const look = streamAt(dictAt(dict, 'AP'), 'N');
      const isRight =
        look && (!areAsked || facts.type === 'button' || facts.password || showsAnswer(dict, look, facts));
      // A file may hold the answer of a password field, which nobody is to read.
      if (!isRight) showAnswer(dict, facts.password ? { ...facts, value: '' } : facts, form, penFor);
    }
    if (areAsked) dropOldCopies(field, facts);
  }
}

/** Some readers believe the formatted text, or the ranks of what is chosen, even if these are older than the answer. */
function dropOldCopies({ dict, widgets }: FieldOfForm, facts: FieldFacts) {
  for (const holder of new Set([dict, ...widgets.map(widget => widget.dict)])) {
    const formatted = longText(inheritedAt(holder, 'RV'));
    const text = formatted && parseRichTextXhtml(formatted)?.map(run => run.text);
    if (text && letters(text.join('')) !== letters(String(facts.value))) deleteEntries(holder, 'RV');
    if (hasOldRanks(holder, facts)) deleteEntries(holder, 'I');
  }
}
