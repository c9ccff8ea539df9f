import { place } from '../../content/writeContent';
import type { BinaryId } from '../../document/binaries';
import { fitInto } from '../../document/geometry';
import { asName, asStream, deleteEntries, inheritedAt, numberAt, setEntries, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef, PDFStream } from '../../pdf/pdflib';
import { uprightMatrix } from '../../pictures/embedPicture';
import { answerFonts } from '../answers/answerFonts';
import { answerPens } from '../answers/answerPen';
import { drawStates } from '../answers/drawStates';
import { fieldFrame } from '../answers/fieldFrame';
import { showAnswer } from '../answers/showAnswer';
import { writeLook } from '../answers/writeLook';
import type { FormField } from '../fields/formField';
import { formOf } from '../file/fieldTree';
import { fieldType } from '../file/fieldType';
import { fieldOf } from '../file/formFields';
import { readFacts } from '../file/readField';
import type { FormValue } from '../formValue';
import { ownDict } from './fieldLook';

/** A widget that needs a new picture. */
export interface DrawnField {
  ref: PDFRef;
  widget: PDFDict;
  record: FormField;
  /** Of a box, while it is on. */
  state: string;
}

export interface DrawTools {
  /** Nothing for one that is lost. */
  pictureOf?(id: BinaryId): Promise<PDFRef | undefined>;
  /** Hears of letters that no font has. */
  onMissing?(letter: string): void;
}

export async function drawFields(doc: PDFDocument, drawn: readonly DrawnField[], { pictureOf, onMissing }: DrawTools) {
  const form = formOf(doc);
  const alignment = numberAt(form, 'Q');
  const fields = drawn.map(({ widget, record }) => {
    const field = { name: record.id, dict: fieldOf(widget), widgets: [] };
    return { ...field, facts: readFacts(field, [], alignment) };
  });
  const texts = drawn.map(({ record }, at): [string, FormValue] => [
    record.id,
    record.kind === 'button' ? (record.label ?? '') : (fields[at]?.facts.value ?? ''),
  ]);
  const penFor = answerPens(form, await answerFonts(doc, fields, Object.fromEntries(texts), onMissing));

  for (const [at, { widget, record, state }] of drawn.entries()) {
    const facts = fields[at]?.facts;
    const type = fieldType(widget);
    deleteEntries(widget, 'AP');
    if (type === 'checkbox' || type === 'radio') {
      drawStates({ widget, state, answer: state }, form, type === 'radio');
      setEntry(widget, 'AS', asName(inheritedAt(widget, 'V')) === state ? state : 'Off');
    } else if (type === 'signature') setEntry(widget, 'AP', { N: writeLook(widget, fieldFrame(widget), []) });
    else {
      const icon = record.icon && (await pictureOf?.(record.icon));
      if (icon) drawIcon(widget, icon);
      else if (facts) showAnswer(widget, facts, form, penFor);
    }
  }
}

/** Of an icon alone (ISO 32000-1, table 189). */
const ICON_ONLY = 1;

/** In place of the caption, as large as it fits. */
function drawIcon(widget: PDFDict, image: PDFRef) {
  const { context } = widget;
  const stream = asStream(context.lookup(image)) as PDFStream;
  const upright = uprightMatrix(stream);
  const sides = [numberAt(stream.dict, 'Width') ?? 1, numberAt(stream.dict, 'Height') ?? 1] as const;
  const [width, height] = upright[0] ? sides : [sides[1], sides[0]];
  const icon = context.stream([place([width, 0, 0, height, 0, 0]), place(upright), '/Image Do'].join('\n'));
  const Resources = { XObject: { Image: image } };
  setEntries(icon.dict, { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, width, height], Resources });
  const Icon = context.register(icon);

  const frame = fieldFrame(widget);
  const [left, bottom, right, top] = frame.inside;
  const fitting = fitInto(width, height, right - left, top - bottom);
  const scale = fitting.width / width;
  const [x, y] = [(left + right - fitting.width) / 2, (bottom + top - fitting.height) / 2];
  const look = writeLook(widget, frame, [place([scale, 0, 0, scale, x, y]), '/Icon Do'], { XObject: { Icon } });
  setEntry(widget, 'AP', { N: look });
  const marks = ownDict(widget, 'MK');
  setEntries(marks, { I: Icon, TP: ICON_ONLY });
  setEntry(widget, 'MK', marks);
}
