import { entryAt, itemsAt, type LiteralDict, setEntries, setEntry } from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { fieldKindOf } from '../fieldKinds';
import { changedFeatures } from '../fields/changedFeatures';
import type { FormField } from '../fields/formField';
import { fieldFlags, fieldType, isBox } from '../file/fieldType';
import { answersOf, freeAnswer, stateFor } from './boxStates';
import type { DrawnField } from './drawFields';
import { type Changed, KIND_ENTRIES, writeCommon } from './fieldEntries';
import { writeLookEntries } from './fieldLook';
import { append, type FormNames } from './formNames';
import { type WidgetTools, writeWidget } from './widgetEntries';

const kindIn = (field: PDFDict) => fieldKindOf({ type: fieldType(field), combo: fieldFlags(field)('combo') });

/** For the new fields of a document, which are `all` that it gets. */
export function fieldMaker(
  doc: PDFDocument,
  form: PDFDict,
  names: FormNames,
  all: readonly FormField[],
  tools: WidgetTools,
) {
  const { context } = doc;
  const groupOf = ({ kind, name }: FormField) => `${kind} ${name}`;
  const repeated = new Set(all.flatMap(field => (field.sameAs ? groupOf(field) : [])));
  /** By the names that they wanted. */
  const placed = new Map<string, string>();
  /** Of radio buttons, by the names that they have. */
  const answers = new Map<string, Set<string>>();

  /** Radio buttons join those of their name, and what is on every page one field of the file. */
  function nameFor(record: FormField) {
    const group = groupOf(record);
    const known = placed.get(group);
    if (known !== undefined) return known;
    const there = names.find(record.name);
    const mayJoin = record.kind === 'radio' || repeated.has(group);
    const name = there && mayJoin && kindIn(there) === record.kind ? record.name : names.freeName(record.name);
    placed.set(group, name);
    return name;
  }

  function ownAnswer(name: string, wanted: string) {
    const there = names.find(name);
    const taken = answers.get(name) ?? (there ? answersOf(there) : new Set());
    const answer = freeAnswer(taken, wanted);
    answers.set(name, taken.add(answer));
    return answer;
  }

  const looks = new Map<string, LiteralDict>();
  /** Most fields of a form look alike. */
  function writeLook(widget: PDFDict, record: FormField, changed: Changed) {
    const { kind, appearance, turn, label, checkStyle, fontSize } = record;
    const look = JSON.stringify([kind, appearance, turn, label, checkStyle, fontSize]);
    const alike = looks.get(look);
    if (alike) return setEntries(widget, alike);
    writeLookEntries(widget, form, record, changed);
    looks.set(look, Object.fromEntries(['MK', 'BS', 'DA'].map(key => [key, entryAt(widget, key)])));
  }

  // What a file said of it counts no more: nothing of that is here.
  return (page: PDFPage, { read, ...made }: FormField): DrawnField & { ref: PDFRef } => {
    const record = complete(made);
    const { kind, exportValue = '', maxLength = 0, defaultValue = '' } = record;
    const name = nameFor(record);
    const holder = names.find(name) && names.holder(name);
    const answer = kind === 'radio' ? ownAnswer(name, exportValue) : exportValue;
    const state = stateFor(answer);
    const changed = changedFeatures(record);

    const widget = context.obj({ Type: 'Annot', Subtype: 'Widget', P: page.ref }) as PDFDict;
    const ref = context.register(widget);
    writeWidget(widget, record, changed, tools);
    writeLook(widget, record, changed);
    if (holder) addWidget(context.lookup(holder) as PDFDict, holder, ref, answer);
    else {
      for (const [key, value] of Object.entries(KIND_ENTRIES[kind])) setEntry(widget, key, value);
      writeCommon(doc, widget, record, changed, state);
      const isTooLong = kind === 'text' && maxLength > 0 && [...defaultValue].length > maxLength;
      if (!isTooLong) setEntry(widget, 'V', entryAt(widget, 'DV'));
      names.add(ref, name);
    }
    return { widget, record, state, ref };
  };
}

/** With all that no reader can do without. */
function complete(record: FormField): FormField {
  const { kind, visibility = 'visible' } = record;
  const answer = record.exportValue?.trim();
  switch (kind) {
    case 'dropdown':
    case 'listbox':
      return { ...record, visibility, options: record.options?.length ? record.options : ['Choix 1'] };
    case 'checkbox':
      return { ...record, visibility, exportValue: answer || 'Yes', checkStyle: record.checkStyle ?? 'check' };
    case 'radio':
      return { ...record, visibility, exportValue: answer || 'Choix', checkStyle: 'circle' };
    case 'button':
      return { ...record, visibility, label: record.label || 'Bouton' };
    default:
      return { ...record, visibility };
  }
}

/** A field may list what its boxes stand for. */
export function addWidget(field: PDFDict, ref: PDFRef, widget: PDFRef, answer: string) {
  setEntry(field.context.lookup(widget) as PDFDict, 'Parent', ref);
  append(field, 'Kids', widget);
  if (isBox(field) && entryAt(field, 'Opt')) setEntry(field, 'Opt', [...itemsAt(field, 'Opt'), textString(answer)]);
}
