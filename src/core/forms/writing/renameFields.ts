// Fields of the file that have got another name.
import { dictsIn } from '../../pdf/cleanup';
import { fingerprint } from '../../pdf/fingerprint';
import {
  asName,
  asRef,
  asText,
  deleteEntries,
  dictAt,
  entryAt,
  holderOf,
  inheritedAt,
  itemsAt,
  nameAt,
  objectAt,
  setEntry,
  setList,
} from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFDocument, PDFRef } from '../../pdf/pdflib';
import { longText } from '../../pdf/streams/streamBytes';
import { decodeNameText, hexText } from '../../pdf/textString';
import type { NameNow } from '../calculation/formula';
import { countBoxes, onState } from '../file/boxes';
import { actionScript } from '../file/fieldScripts';
import { formOf, fullName } from '../file/fieldTree';
import { fieldFlags, fieldType, isBox } from '../file/fieldType';
import { FIELD_KEYS, FIELD_TRIGGERS, LOOK_KEYS } from '../file/joinFields';
import { renameInScript } from '../file/namesInScript';
import { renameInLists } from '../file/standBeside';
import { answersOf, changeAnswer, freeAnswer, kidsOf } from './boxStates';
import { changeOwn } from './fieldLook';
import type { FormNames } from './formNames';
import { addWidget } from './makeField';

export interface RenamedWidget {
  ref: PDFRef;
  name: string;
}

/** What changes its place together. */
interface Moving {
  fields: readonly PDFRef[];
  /** Where it is in the tree; empty for what has just left its field. */
  before: string;
  name: string;
  /** No other field has the old name. */
  isWhole?: true;
}

/**
 * A field of which all widgets get the same name is called so from now on, also where scripts and actions name it. Others
 * leave their field, and take its answer with them. They join a field that has their new name, if it is of the same kind,
 * and neither an answer nor a sum would be lost. Gives those that may show another answer than before.
 */
export function renameFields(doc: PDFDocument, names: FormNames, renamed: readonly RenamedWidget[]): Set<PDFRef> {
  const { context } = doc;
  const answered = new Set<PDFRef>();
  const now = new Map<string, string>();
  for (const { fields, before, name: wanted, isWhole } of releaseNames(context, names, renamed)) {
    const there = names.find(wanted);
    const isJoining = there && fields.every(field => fits(there, dictOf(context, field)));
    const name = isJoining ? wanted : names.freeName(wanted);
    if (isWhole) now.set(before, name);
    for (const field of fields) {
      if (isJoining) {
        const holder = names.holder(name);
        const widgets = widgetsOf(context, field);
        if (before) names.takeOut(field, before);
        join(dictOf(context, holder), holder, dictOf(context, field), widgets);
        if (!widgets.includes(field)) context.delete(field);
        for (const ref of widgetsOf(context, holder)) answered.add(ref);
      } else if (before) names.move(field, before, name);
      else names.add(field, name);
    }
  }
  const form = formOf(doc);
  if (form)
    setList(
      form,
      'CO',
      itemsAt(form, 'CO').filter(field => context.lookup(field)),
    );
  if (now.size) nameAnew(doc, name => now.get(name));
  return answered;
}

const dictOf = (context: PDFContext, ref: PDFRef) => context.lookup(ref) as PDFDict;

function widgetsOf(context: PDFContext, field: PDFRef) {
  const kids = itemsAt(dictOf(context, field), 'Kids').flatMap(kid => asRef(kid) ?? []);
  return kids.length ? kids : [field];
}

/** Frees the names that no widget has any more, and parts widgets from fields whose others keep their name. */
function releaseNames(context: PDFContext, names: FormNames, renamed: readonly RenamedWidget[]): Moving[] {
  const leaving = new Map<string, Map<PDFRef, string>>();
  for (const { ref, name } of renamed) {
    const before = fullName(dictOf(context, ref));
    leaving.set(before, (leaving.get(before) ?? new Map<PDFRef, string>()).set(ref, name));
  }
  const moving: Moving[] = [];
  for (const [before, widgets] of leaving) {
    const fields = names.fieldsNamed(before);
    const [name = '', ...others] = new Set(widgets.values());
    if (others.length === 0 && fields.flatMap(field => widgetsOf(context, field)).every(ref => widgets.has(ref))) {
      names.release(before, fields);
      moving.push({ fields, before, name, isWhole: true });
      continue;
    }
    for (const [ref, name] of widgets) {
      const isField = fields.includes(ref);
      if (!isField) leaveField(dictOf(context, ref), ref);
      moving.push({ fields: [ref], before: isField ? before : '', name });
    }
    const left = fields.filter(field => !widgets.has(field) && objectAt(dictOf(context, field), 'Kids') === undefined);
    const empty = left.filter(field => nameAt(dictOf(context, field), 'Subtype') !== 'Widget');
    names.release(before, [...widgets.keys(), ...empty]);
    for (const field of empty) {
      names.takeOut(field, before);
      context.delete(field);
    }
  }
  return moving;
}

/** The widget becomes a field of its own. */
function leaveField(widget: PDFDict, ref: PDFRef) {
  const field = dictAt(widget, 'Parent');
  if (!field) return;
  const kids = itemsAt(field, 'Kids');
  const rank = kids.indexOf(ref);
  const words = isBox(field) ? itemsAt(field, 'Opt') : [];
  const isOff = isBox(field) && asName(inheritedAt(field, 'V')) !== onState(widget);
  const triggers = dictAt(field, 'AA');
  if (triggers) changeOwn(widget, 'AA', Object.fromEntries(FIELD_TRIGGERS.map(key => [key, entryAt(triggers, key)])));
  for (const key of FIELD_KEYS) if (!entryAt(widget, key)) setEntry(widget, key, entryAt(holderOf(field, key), key));
  deleteEntries(widget, 'Parent', ...(isOff ? ['V'] : []));
  setList(field, 'Kids', kids.toSpliced(rank, 1));
  if (words.length) {
    setEntry(widget, 'Opt', words.slice(rank, rank + 1));
    setList(field, 'Opt', words.toSpliced(rank, 1));
    const ranks = kids.map((_, at) => at);
    countBoxes(widget, [widget], [rank]);
    countBoxes(field, kidsOf(field), ranks.toSpliced(rank, 1));
  }
}

const answerOf = (field: PDFDict) => {
  const answer = inheritedAt(field, 'V');
  return answer && (isBox(field) ? asName(answer) !== 'Off' : asText(answer) !== '') ? fingerprint(answer) : undefined;
};

function fits(there: PDFDict, coming: PDFDict): boolean {
  const isCombo = (field: PDFDict) => fieldFlags(field)('combo');
  if (fieldType(there) !== fieldType(coming) || isCombo(there) !== isCombo(coming)) return false;
  // A sum would be lost.
  const sum = actionScript(coming, 'C');
  if (sum && sum !== actionScript(there, 'C')) return false;
  const [one, other] = [answerOf(there), answerOf(coming)];
  return !one || !other || one === other;
}

function join(field: PDFDict, ref: PDFRef, coming: PDFDict, widgets: readonly PDFRef[]) {
  const given = !answerOf(field) && answerOf(coming) ? inheritedAt(coming, 'V') : undefined;
  if (given) setEntry(field, 'V', given);
  const words = itemsAt(coming, 'Opt').map(item => asText(field.context.lookup(item)));
  for (const [rank, widget] of widgets.entries()) {
    const dict = field.context.lookup(widget) as PDFDict;
    for (const key of LOOK_KEYS) setEntry(dict, key, entryAt(holderOf(dict, key), key));
    deleteEntries(dict, ...FIELD_KEYS.filter(key => !LOOK_KEYS.includes(key)));
    if (dictAt(dict, 'AA')) changeOwn(dict, 'AA', Object.fromEntries(FIELD_TRIGGERS.map(key => [key, undefined])));
    const state = onState(dict) ?? '';
    const answer = words[rank] ?? decodeNameText(state);
    const own = fieldType(field) === 'radio' ? freeAnswer(answersOf(field), answer) : answer;
    if (isBox(field)) {
      // A box may have the state of another one in its new field.
      changeAnswer(dict, dict, own);
      if (asName(given) === state) setEntry(field, 'V', onState(dict));
    }
    addWidget(field, ref, widget, own);
  }
}

/** Wherever the file names a field. */
function nameAnew({ context }: PDFDocument, nameNow: NameNow) {
  for (const [, object] of context.enumerateIndirectObjects()) {
    for (const dict of dictsIn([object])) {
      renameInLists(dict, nameNow);
      const script = longText(objectAt(dict, 'JS'));
      const settled = script && renameInScript(script, nameNow);
      if (settled && settled !== script) setEntry(dict, 'JS', hexText(settled));
    }
  }
}
