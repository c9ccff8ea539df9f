// Fields of one name are one field (ISO 32000-1, 12.7.3.2). They meet where a page is placed twice or files are joined.
import { cloneDirect } from '../../pdf/cloneDirect';
import { fingerprint } from '../../pdf/fingerprint';
import {
  asName,
  asNumber,
  deleteEntries,
  dictAt,
  dictsAt,
  ensureDict,
  entryAt,
  holderOf,
  inheritedAt,
  itemsAt,
  objectAt,
  setEntry,
  setList,
  textAt,
} from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { isGroup } from './fieldTree';
import { FIELD_FLAGS } from './fieldType';

/** What belongs to the field where it is one dictionary with its widget. */
export const FIELD_KEYS = 'T TU TM FT Ff V DV DA Q Opt I TI MaxLen RV DS Lock SV Parent'.split(' ');
export const FIELD_TRIGGERS = ['K', 'F', 'V', 'C'];
export const LOOK_KEYS = ['DA', 'Q'];
const VALUE_KEYS = ['FT', 'Ff', 'V', 'DV', 'MaxLen', 'Opt'];

/** Gives the top fields. Those of one name but another value, kind or script stay apart, or something would be lost. */
export function joinFields(context: PDFContext, tops: readonly PDFRef[]): PDFRef[] {
  const joined = joinSiblings(context, tops);
  const fields = new Set<PDFObject>(joined);
  for (const ref of fields) {
    const field = context.lookup(ref) as PDFDict;
    if (!isGroup(field)) continue;
    const kids = joinSiblings(context, itemsAt(field, 'Kids') as PDFRef[]);
    setList(field, 'Kids', kids);
    for (const kid of kids) fields.add(kid);
  }
  return joined;
}

function joinSiblings(context: PDFContext, siblings: readonly PDFRef[]): PDFRef[] {
  const alike = new Map<string | PDFRef, PDFRef[]>();
  for (const ref of siblings) {
    const identity = identityOf(context.lookup(ref) as PDFDict) ?? ref;
    alike.set(identity, [...(alike.get(identity) ?? []), ref]);
  }
  return Array.from(alike.values(), refs => (refs.length === 1 ? (refs[0] as PDFRef) : merge(context, refs)));
}

/** A text that is the same for fields which can become one. */
export function identityOf(field: PDFDict): string | undefined {
  const name = textAt(field, 'T');
  if (name === undefined || isGroup(field)) return name && JSON.stringify([name]);
  const scripts = FIELD_TRIGGERS.map(key => objectAt(dictAt(field, 'AA'), key));
  const values = VALUE_KEYS.map(key => inheritedAt(field, key));
  // Some programs write that a field has no flags.
  const facts = [...values.map(value => (asNumber(value) === 0 ? undefined : value)), ...scripts];
  return JSON.stringify([name, ...facts.map(fact => fingerprint(fact))]);
}

function merge(context: PDFContext, alike: readonly PDFRef[]): PDFRef {
  const refs = alike.map(ref => apartFromWidget(context, ref));
  const fields = refs.map(ref => context.lookup(ref) as PDFDict);
  const [into, first] = [refs[0] as PDFRef, fields[0] as PDFDict];
  const holdsFields = isGroup(first);

  // What the kids inherit must not come from another file from now on.
  for (const field of fields) {
    for (const kid of dictsAt(field, 'Kids')) {
      for (const key of holdsFields ? [...LOOK_KEYS, ...VALUE_KEYS] : LOOK_KEYS) {
        setEntry(kid, key, entryAt(holderOf(kid, key), key));
      }
      setEntry(kid, 'Parent', into);
    }
  }
  deleteEntries(first, ...(holdsFields ? [...LOOK_KEYS, ...VALUE_KEYS] : ['Q']));

  if (!holdsFields)
    repeatButtons(
      first,
      fields.slice(1).flatMap(field => itemsAt(field, 'Opt')),
    );
  setList(
    first,
    'Kids',
    fields.flatMap(field => itemsAt(field, 'Kids')),
  );
  return into;
}

/** A field gets more widgets of the same values. If they are buttons, each has its element of /Opt, and ticks with its like. */
export function repeatButtons(field: PDFDict, options: readonly PDFObject[]) {
  if (asName(inheritedAt(field, 'FT')) !== 'Btn') return;
  setList(field, 'Opt', [...itemsAt(field, 'Opt'), ...options]);
  const flags = asNumber(inheritedAt(field, 'Ff')) ?? 0;
  if (flags & FIELD_FLAGS.radio) setEntry(field, 'Ff', flags | FIELD_FLAGS.inUnison);
}

/** Parts a field from the widget that it is. The widget keeps the object, which its page and the tags name. */
export function apartFromWidget(context: PDFContext, ref: PDFRef): PDFRef {
  const widget = context.lookup(ref) as PDFDict;
  if (itemsAt(widget, 'Kids').length) return ref;
  const field = context.obj({ Kids: [ref] });
  for (const key of FIELD_KEYS) setEntry(field, key, entryAt(widget, key));
  deleteEntries(widget, ...FIELD_KEYS);

  const shared = dictAt(widget, 'AA');
  if (shared) {
    const triggers = cloneDirect(shared, context);
    for (const key of FIELD_TRIGGERS)
      if (entryAt(shared, key)) setEntry(ensureDict(field, 'AA'), key, entryAt(shared, key));
    deleteEntries(triggers, ...FIELD_TRIGGERS);
    setEntry(widget, 'AA', triggers.keys().length ? triggers : undefined);
  }
  const fieldRef = context.register(field);
  setEntry(widget, 'Parent', fieldRef);
  return fieldRef;
}
