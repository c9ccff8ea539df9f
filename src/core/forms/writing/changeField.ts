import { dictAt, entryAt, inheritedAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { changedFeatures } from '../fields/changedFeatures';
import type { FieldFeatures, FormField } from '../fields/formField';
import { onState } from '../file/boxes';
import { isBox } from '../file/fieldType';
import { fieldOf } from '../file/formFields';
import { changeAnswer, kidsOf, showChoice } from './boxStates';
import type { DrawnField } from './drawFields';
import { writeCommon } from './fieldEntries';
import { writeLookEntries } from './fieldLook';
import { type WidgetTools, writeWidget } from './widgetEntries';

type Feature = keyof FieldFeatures;

const OWN_LOOK: readonly Feature[] = ['turn', 'appearance', 'fontSize', 'align', 'checkStyle', 'label', 'icon'];
const COMMON_LOOK: readonly Feature[] = ['comb', 'password', 'options', 'optionValues'];
/** Features that change how an answer is shown. */
const ANSWER_LOOK: readonly Feature[] = ['multiline', 'inputFormat', 'format'];

/** Writes into a field of the file what the user has changed, and nothing else. Gives the widgets that look different. */
export function changeField(
  doc: PDFDocument,
  form: PDFDict,
  widget: PDFDict,
  record: FormField,
  tools: WidgetTools,
): DrawnField[] {
  const changed = changedFeatures(record);
  const field = fieldOf(widget);
  const has = (features: readonly Feature[]) => features.some(feature => changed.has(feature));
  writeWidget(widget, record, changed, tools);
  writeLookEntries(widget, form, record, changed);
  if (changed.has('exportValue') && isBox(field)) {
    changeAnswer(field, widget, record.exportValue ?? '');
    showChoice(field);
  }
  writeCommon(doc, field, record, changed, onState(widget) ?? 'Yes');

  const isAnswered = !!inheritedAt(field, 'V');
  const isComb = record.comb || record.read?.comb;
  if (has(COMMON_LOOK) || (isAnswered && has(ANSWER_LOOK)) || (isComb && has(['maxLength', 'multiline']))) {
    const widgets = kidsOf(field);
    return (widgets.length ? widgets : [widget]).map(widget => ({ widget }));
  }
  return has(OWN_LOOK) || isResized(record, widget) ? [{ widget, record }] : [];
}

/** Readers stretch the pictures of boxes, and of some nothing else tells how they look. */
function isResized({ rect, read }: FormField, widget: PDFDict): boolean {
  const sizeOf = ([x1, y1, x2, y2] = rect) => [x2 - x1, y2 - y1] as const;
  const [[width, height], [oldWidth, oldHeight]] = [sizeOf(rect), sizeOf(read?.rect)];
  const isSame = Math.abs(width - oldWidth) < 0.01 && Math.abs(height - oldHeight) < 0.01;
  const isTold = ['BC', 'BG', 'CA'].some(key => entryAt(dictAt(widget, 'MK'), key));
  return !isSame && (isTold || !isBox(widget));
}
