import { deleteEntries, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import type { FontsFor } from '../../systemFonts/fontsFor';
import { type Box, boxesOf } from '../file/boxes';
import { formOf } from '../file/fieldTree';
import type { FieldOfForm } from '../file/formFields';
import { readFacts } from '../file/readField';
import { type FormValue, type FormValues, isSameAnswer } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { writeLook } from './writeLook';

/**
 * Writes answers into the fields of a document, with the pictures that other readers show of them. Gives the names of
 * those that could not be filled in. A name that the document doesn't have is that of a page that is gone.
 */
export function writeAnswers(
  out: PDFDocument,
  fields: readonly FieldOfForm[],
  values: FormValues,
  fontsFor: FontsFor,
): string[] {
  const form = formOf(out);
  const failed = new Set<string>();
  for (const field of fields) {
    if (!Object.hasOwn(values, field.name)) continue;
    const value = values[field.name] as FormValue;
    const boxes = boxesOf(field);
    const facts = readFacts(field, boxes);
    if (facts.password || isSameAnswer(facts.value, value)) continue;
    if (!fill(field, facts, boxes, value, form, fontsFor)) failed.add(field.name);
  }
  return Object.keys(values).filter(name => failed.has(name));
}

function fill(
  field: FieldOfForm,
  facts: FieldFacts,
  boxes: readonly Box[],
  value: FormValue,
  form: PDFDict | undefined,
  fontsFor: FontsFor,
): boolean {
  const { dict, widgets } = field;
  const text = String(value);
  switch (facts.kind) {
    case 'text': {
      if (facts.maxLen && [...text].length > facts.maxLen) return false;
      setEntry(dict, 'V', textString(text.replaceAll('\n', '\r')));
      for (const { dict: widget } of widgets) writeLook(widget, form, text, facts, fontsFor);
      break;
    }
    case 'choice': {
      const option = facts.options.find(({ value }) => value === text);
      if (!option && text && !facts.editable) return false;
      setEntry(dict, 'V', textString(text));
      for (const { dict: widget } of widgets) writeLook(widget, form, option?.label ?? text, facts, fontsFor);
      break;
    }
    case 'checkbox':
    case 'radio': {
      const chosen = boxes.find(({ answer }) => (facts.kind === 'radio' ? answer === text : value === true));
      if (facts.kind === 'radio' && text && !chosen) return false;
      setEntry(dict, 'V', chosen?.state ?? 'Off');
      for (const { widget, state } of boxes) setEntry(widget, 'AS', state === chosen?.state ? state : 'Off');
      break;
    }
    default:
      return false;
  }
  deleteEntries(dict, 'RV');
  return true;
}
