// The form of a file comes into a document that has others.
import { allDicts } from '../../pdf/cleanup';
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
} from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { longText } from '../../pdf/streamBytes';
import { hexText, textString } from '../../pdf/textString';
import { EXCLUDE, readActionDict } from '../actions/actionDict';
import { takesField } from '../actions/formAction';
import { fieldNodes, formOf, nameParents, parentField } from './fieldTree';
import { fieldOf, formFields } from './formFields';
import { namesInGroup, resetOnly } from './namesInScript';

/** "doc" and "doc.page" for "doc.page.nom". */
export function groupsAbove(name: string): string[] {
  const groups: string[] = [];
  for (let end = name.indexOf('.'); end > 0; end = name.indexOf('.', end + 1)) groups.push(name.slice(0, end));
  return groups;
}

/**
 * Buttons that act on all fields, or on all but some, would empty the other forms too: from now on they name those of
 * their own. With `group`, all fields come under a field of this name, and whatever names them follows.
 */
export function standBeside(doc: PDFDocument, group?: string) {
  const fields = formFields(doc).map(({ name }) => name);
  if (!fields.length) return;
  const tops = [...new Set(fields.map(name => groupsAbove(name)[0] ?? name))];
  const names = new Set(fields.flatMap(name => [name, ...groupsAbove(name)]));
  for (const dict of allDicts(doc)) {
    nameOwnFields(dict, fields, tops);
    if (group) nameInGroup(dict, group, names);
    const script = longText(objectAt(dict, 'JS'));
    if (!script) continue;
    const own = resetOnly(script, tops);
    const settled = group ? namesInGroup(own, group, names) : own;
    if (settled !== script) setEntry(dict, 'JS', hexText(settled));
  }
  if (group) putUnder(doc, group);
}

function nameOwnFields(dict: PDFDict, fields: readonly string[], tops: readonly string[]) {
  const action = readActionDict(dict);
  if (action.kind !== 'reset' && action.kind !== 'submit') return;
  const { fields: named, except } = action;
  if (named.length && !except) return;
  const own = except ? fields.filter(name => takesField(name, named, true)) : tops;
  // An empty list would mean all again.
  if (own.length) setEntries(dict, { Fields: own.map(hexText), Flags: (numberAt(dict, 'Flags') ?? 0) & ~EXCLUDE });
}

/** In the lists of actions, and of signatures that lock fields. */
function nameInGroup(dict: PDFDict, group: string, names: ReadonlySet<string>) {
  const key = nameAt(dict, 'S') === 'Hide' ? 'T' : 'Fields';
  const texts = oneOrManyAt(dict, key).map(asText);
  if (!texts.some(text => text !== undefined && names.has(text))) return;
  const items = itemsAt(dict, key).map((item, at) => {
    const text = texts[at];
    return text !== undefined && names.has(text) ? hexText(`${group}.${text}`) : item;
  });
  setEntry(dict, key, items);
}

function putUnder(doc: PDFDocument, group: string) {
  const form = formOf(doc);
  const nodes = fieldNodes(doc.context, itemsAt(form, 'Fields'));
  nameParents(nodes);
  // Those that the form's tree has lost are found by their pages.
  const placed = formFields(doc).flatMap(({ widgets }) => widgets.map(({ dict }) => fieldOf(dict)));
  const listed = nodes.flatMap(node => (node.parent ? [] : node.ref));
  const above = doc.context.register(doc.context.obj({ T: textString(group), Kids: listed }));
  const tops = [...nodes.map(({ dict }) => dict), ...placed].map(dict => ancestry(dict).find(up => !parentField(up)));
  for (const top of new Set(tops)) if (top) setEntry(top, 'Parent', above);
  if (!form) return;
  setEntry(form, 'Fields', [above]);
  // It knows the fields by their old names.
  deleteEntries(form, 'XFA');
}
