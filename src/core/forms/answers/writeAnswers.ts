import { deleteEntries, flagAt, type LiteralDict, numberAt, setEntries, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { type Box, boxesOf } from '../file/boxes';
import { formOf } from '../file/fieldTree';
import { isBox } from '../file/fieldType';
import { type FieldOfForm, holdersOf } from '../file/formFields';
import { readFacts } from '../file/readField';
import { answerAt, type FormValues, isSameAnswer, isTicked } from '../formValue';
import type { FieldFacts } from '../formWidget';
import { acceptedAnswer } from './acceptedAnswer';
import { addMissingLooks } from './addMissingLooks';
import type { PenFor } from './answerPen';
import { showStates } from './drawStates';
import { showAnswer } from './showAnswer';

/**
 * Writes answers into the fields of a document, with the pictures that other readers show of them. Gives the names of
 * those that could not be filled in. A field that isn't there has gone with its page, and is no failure.
 */
export function writeAnswers(
  doc: PDFDocument,
  fields: readonly FieldOfForm[],
  values: FormValues,
  penFor: PenFor,
): string[] {
  const form = formOf(doc);
  const failed = new Set<string>();
  let hasChanged = false;
  for (const field of fields) {
    const given = answerAt(values, field.name);
    if (given === undefined) continue;
    const boxes = boxesOf(field);
    const facts = readFacts(field, boxes, numberAt(form, 'Q'));
    // The standard forbids to store a password: it is only sent.
    if (facts.password || isSameAnswer(facts.value, given)) continue;
    const value = acceptedAnswer(facts, given);
    if (value === undefined) failed.add(field.name);
    else fill(field, { ...facts, value }, boxes, form, penFor);
    hasChanged ||= value !== undefined;
  }

  // XFA data would hold the old answers, which some readers show before those of the fields.
  if (hasChanged) deleteEntries(form, 'XFA');
  if (hasChanged && flagAt(form, 'NeedAppearances')) {
    addMissingLooks(fields, form, penFor, true);
    deleteEntries(form, 'NeedAppearances');
  }
  return Object.keys(values).filter(name => failed.has(name));
}

function fill(field: FieldOfForm, facts: FieldFacts, boxes: readonly Box[], form: PDFDict | undefined, penFor: PenFor) {
  const { dict, widgets } = field;
  // /RV is a formatted text with the old answer, and some writers repeat /V in each widget.
  for (const widget of widgets) deleteEntries(widget.dict, 'RV', 'V', 'I');
  deleteEntries(dict, 'RV');
  if (isBox(dict)) {
    const state =
      boxes.find(({ answer }) => isTicked(answer, facts.value))?.state ?? (facts.value === true ? 'Yes' : 'Off');
    for (const holder of holdersOf(field)) setEntry(holder, 'V', state);
    showStates(boxes, facts.value, form, facts.type === 'radio');
  } else {
    setEntries(dict, storedText(facts));
    for (const widget of widgets) showAnswer(widget.dict, facts, form, penFor);
  }
}

function storedText({ type, value, options }: FieldFacts): LiteralDict {
  if (type === 'text') return { V: textString(String(value).replaceAll('\n', '\r')) };
  const chosen = [value].flat().map(String);
  const ranks = chosen.map(text => options.findIndex(option => option.value === text)).sort((a, b) => a - b);
  return {
    V: chosen.length > 1 ? chosen.map(textString) : chosen[0] === undefined ? undefined : textString(chosen[0]),
    I: (ranks[0] ?? -1) < 0 ? undefined : ranks,
  };
}
