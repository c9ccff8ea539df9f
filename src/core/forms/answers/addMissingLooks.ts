import { isString } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { dictAt, numberAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streamBytes';
import { boxesOf } from '../file/boxes';
import type { FieldOfForm } from '../file/formFields';
import { readFacts } from '../file/readField';
import { isEmptyAnswer } from '../formValue';
import type { PenFor } from './answerPen';
import { drawStates } from './drawStates';
import { showAnswer } from './showAnswer';

/**
 * Where a form has asked readers to draw its fields: gives a picture to those that have none, or one that can't be right.
 * Readers know fewer formats than whoever has filled the form in, so all other pictures stay.
 */
export function addMissingLooks(fields: readonly FieldOfForm[], form: PDFDict | undefined, penFor: PenFor) {
  for (const field of fields) {
    const boxes = boxesOf(field);
    const facts = readFacts(field, boxes, numberAt(form, 'Q'));
    for (const box of boxes) drawStates(box, form, facts.type === 'radio');
    if (boxes.length || facts.type === 'signature') continue;
    for (const { dict } of field.widgets) {
      const look = streamAt(dictAt(dict, 'AP'), 'N');
      const isRight =
        look && (facts.type === 'button' || facts.password || showsText(look) === !isEmptyAnswer(facts.value));
      // Some files hold a password, which nobody is to read.
      if (!isRight) showAnswer(dict, facts.password ? { ...facts, value: '' } : facts, form, penFor);
    }
  }
}

const BLANK = new Set([0, 0x20]);

const showsText = (look: PDFStream) =>
  parseContent(readableBytes(look) ?? new Uint8Array()).some(({ args }) =>
    args.flat().some(arg => isString(arg) && !arg.v.every(byte => BLANK.has(byte))),
  );
