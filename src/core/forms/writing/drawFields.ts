import { place } from '../../content/writeContent';
import type { BinaryId } from '../../document/binaries';
import { fitInto } from '../../geometry/geometry';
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
import { onState } from '../file/boxes';
import { formOf } from '../file/fieldTree';
import { fieldType } from '../file/fieldType';
import { type FieldOfForm, fieldOf } from '../file/formFields';
import { readFacts } from '../file/readField';
import type { FieldFacts } from '../formWidget';
import { changeOwn } from './fieldLook';

/** A widget that needs a new picture. */
export interface DrawnField {
  widget: PDFDict;
  /** Tells what a button shows. */
  record?: Pick<FormField, 'label' | 'icon'>;
  /** Of a new box, while it is on. */
  state?: string;
}

export interface DrawTools {
  /** The picture of an icon; nothing for one that is lost. */
  pictureOf?(id: BinaryId): Promise<PDFRef | undefined>;
  /** Hears of letters that no font has. */
  onMissing?(letter: string): void;
  /** Hears of lost pictures. */
  onLost?(): void;
}

export async function drawFields(doc: PDFDocument, drawn: readonly DrawnField[], tools: DrawTools) {
  const form = formOf(doc);
  const alignment = numberAt(form, 'Q');
  const texts: { field: FieldOfForm; facts: FieldFacts; shown: DrawnField }[] = [];
  for (const shown of new Map(drawn.map(field => [field.widget, field])).values()) {
    const { widget, state = onState(widget) ?? 'Yes' } = shown;
    const dict = fieldOf(widget);
    const type = fieldType(dict);
    deleteEntries(widget, 'AP');
    if (type === 'signature') setEntry(widget, 'AP', { N: writeLook(widget, fieldFrame(widget), []) });
    else if (type === 'checkbox' || type === 'radio') {
      drawStates({ widget, state, answer: '' }, form, type === 'radio');
      setEntry(widget, 'AS', asName(inheritedAt(widget, 'V')) === state ? state : 'Off');
    } else {
      // The name only serves to find the field's text again.
      const field = { name: String(texts.length), dict, widgets: [] };
      texts.push({ field, facts: readFacts(field, [], alignment), shown });
    }
  }

  const answers = texts.map(({ field, facts, shown }) => [field.name, shown.record?.label ?? facts.value] as const);
  const fields = texts.map(({ field }) => field);
  const penFor = answerPens(form, await answerFonts(doc, fields, Object.fromEntries(answers), tools.onMissing));
  for (const { facts, shown } of texts) {
    const { widget, record } = shown;
    const icon = record?.icon && (await tools.pictureOf?.(record.icon));
    if (icon) drawIcon(widget, icon);
    else showAnswer(widget, facts, form, penFor);
    if (record?.icon && !icon) tools.onLost?.();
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
  changeOwn(widget, 'MK', { I: Icon, TP: ICON_ONLY });
}
