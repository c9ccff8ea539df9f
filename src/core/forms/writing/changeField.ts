import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { changedFeatures } from '../fields/changedFeatures';
import type { FieldFeatures, FormField } from '../fields/formField';
import { onState } from '../file/boxes';
import { fieldOf } from '../file/formFields';
import type { TakenWidget } from '../file/takenWidgets';
import type { DrawnField } from './drawFields';
import { writeCommon } from './fieldEntries';
import { type WidgetTools, writeWidget } from './widgetEntries';

/** They don't show. */
const UNSEEN: ReadonlySet<keyof FieldFeatures> = new Set<keyof FieldFeatures>([
  'name',
  'tooltip',
  'required',
  'readOnly',
  'visibility',
  'actions',
  'defaultValue',
  'doNotScroll',
  'richText',
  'multiSelect',
  'editable',
  'action',
  'lock',
  'calculation',
]);

/** Writes into a field of the file what the user has changed, and nothing else. Gives the widgets that look different. */
export function changeField(
  doc: PDFDocument,
  form: PDFDict,
  { widget, widgetRef }: TakenWidget,
  record: FormField,
  tools: WidgetTools,
): DrawnField[] {
  const changed = changedFeatures(record);
  const state = onState(widget) ?? 'Yes';
  writeWidget(widget, form, record, changed, tools);
  writeCommon(doc, fieldOf(widget), record, changed, state);
  const isSeen = [...changed].some(feature => !UNSEEN.has(feature));
  return isSeen ? [{ ref: widgetRef, widget, record, state }] : [];
}
