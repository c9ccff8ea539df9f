// The form of a file comes into a document that has others.
import { dictsIn } from '../../pdf/cleanup';
import {
  ancestry,
  asText,
  deleteEntries,
  itemsAt,
  nameAt,
  numberAt,
  objectAt,
  oneOrManyAt,
  setEntries,
  setEntry,
  textAt,
} from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef } from '../../pdf/pdflib';
import type { Steps } from '../../pdf/steps';
import { longText } from '../../pdf/streams/streamBytes';
import { hexText, textString } from '../../pdf/textString';
import { EXCLUDE, readActionDict } from '../actions/actionDict';
import { takesField } from '../actions/formAction';
import type { NameNow } from '../calculation/formula';
import { groupsAbove } from '../fields/fieldNames';
import { fieldNodes, formOf, isGroup, nameParents, parentField } from './fieldTree';
import { type FieldOfForm, findFields } from './formFields';
import { namesInGroup, resetOnly } from './namesInScript';

/**
 * Buttons that act on all fields, or on all but some, would empty the other forms too: from now on they name those of
 * their own. With `group`, all fields come under a field of this name, and whatever names them follows.
 */
export function* standBeside(doc: PDFDocument, group?: string): Steps<void> {
  const found = yield* findFields(doc);
  if (!found.length) return;
  const before = found.map(({ name }) => name);
  const names = new Set(before.flatMap(name => [name, ...groupsAbove(name)]));
  if (group) putUnder(doc, group, found);
  const own = group ? before.map(name => `${group}.${name}`) : before;
  const tops = [...new Set(own.map(name => groupsAbove(name)[0] ?? name))];
  // One list for all buttons: a form may have thousands of fields.
  const all = doc.context.register(doc.context.obj(tops.map(hexText)));

  for (const [, object] of doc.context.enumerateIndirectObjects()) {
    yield;
    for (const dict of dictsIn([object])) {
      if (group) renameInLists(dict, name => (names.has(name) ? `${group}.${name}` : undefined));
      if (nameAt(dict, 'S')) nameOwnFields(dict, own, all);
      const script = longText(objectAt(dict, 'JS'));
      if (!script) continue;
      const settled = resetOnly(group ? namesInGroup(script, group, names) : script, tops);
      if (settled !== script) setEntry(dict, 'JS', hexText(settled));
    }
  }
}

function nameOwnFields(dict: PDFDict, own: readonly string[], all: PDFRef) {
  const action = readActionDict(dict);
  if (action.kind !== 'reset' && action.kind !== 'submit') return;
  const { fields, except } = action;
  if (fields.length && !except) return;
  const others = except && own.filter(name => takesField(name, fields, true));
  // An empty list would mean all again.
  if (others?.length === 0) return;
  setEntries(dict, { Fields: others?.map(hexText) ?? all, Flags: (numberAt(dict, 'Flags') ?? 0) & ~EXCLUDE });
}

/** In the lists of actions, and of signatures that lock fields. */
export function renameInLists(dict: PDFDict, nameNow: NameNow) {
  const key = nameAt(dict, 'S') === 'Hide' ? 'T' : 'Fields';
  const names = oneOrManyAt(dict, key).map(item => nameNow(asText(item) ?? ''));
  if (!names.some(Boolean)) return;
  const items = itemsAt(dict, key).map((item, at) => (names[at] ? hexText(names[at]) : item));
  setEntry(dict, key, items);
}

function putUnder(doc: PDFDocument, group: string, found: readonly FieldOfForm[]) {
  const form = formOf(doc);
  const nodes = fieldNodes(doc.context, itemsAt(form, 'Fields'));
  nameParents(nodes);
  // A field without a name would pass for a widget of the group.
  const isNamed = (dict: PDFDict) => !!textAt(dict, 'T') || isGroup(dict);
  const [named, nameless] = [true, false].map(named =>
    nodes.flatMap(({ parent, ref, dict }) => (!parent && isNamed(dict) === named ? ref : [])),
  );
  const above = doc.context.register(doc.context.obj({ T: textString(group), Kids: named }));
  // Fields that the form's tree has lost are found by their pages.
  const all = [...nodes, ...found.flatMap(({ widgets }) => widgets)];
  const tops = new Set(all.map(({ dict }) => ancestry(dict).find(up => !parentField(up))));
  for (const top of tops) if (top && isNamed(top)) setEntry(top, 'Parent', above);
  if (!form) return;
  setEntry(form, 'Fields', [above, ...(nameless ?? [])]);
  // XFA data know the fields by their old names.
  deleteEntries(form, 'XFA');
}
