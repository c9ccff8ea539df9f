// Readers take fields of one full name for one field. In a document of several files, a form whose fields are not those
// of the others comes under a group of its own: "formulaire2.prix". So does one more copy of a form: it is filled in for
// someone else, whose answers would take the place of the first ones.
import { fingerprint } from '../../pdf/fingerprint';
import { objectAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import type { Steps } from '../../pdf/steps';
import { groupsAbove } from '../fields/fieldNames';
import { formOf } from './fieldTree';
import { type FieldOfForm, findFields, holdersOf } from './formFields';
import { identityOf } from './joinFields';
import { type FieldsByName, type FormPages, type FormPart, findRest, partOf, ticked, under } from './restOfForm';
import { standBeside } from './standBeside';

/** Users read it in lists of fields, and the files keep it. */
const GROUP = 'formulaire';

/** Of each file that comes into a document, by its rank. None for a form that can share its fields with the others. */
export type FormGroups = readonly (string | undefined)[];

/**
 * `present` are the files that the document has already, as `standBeside` has left them. `taken` are the names of fields
 * that differ from every file: they were made here, renamed, or answered since.
 */
export function* chooseGroups(
  coming: readonly FormPages[],
  present: readonly FormPages[] = [],
  taken: readonly string[] = [],
): Steps<FormGroups> {
  // To find the fields of a long document takes a while, and one that is alone has nothing to share.
  if (coming.length === 1 && present.length === 0 && taken.length === 0) return [undefined];
  const fields = new Map<string, readonly FieldOfForm[]>(taken.map(name => [name, []]));
  const groups = new Set(taken.flatMap(groupsAbove));
  const answered = new Set(taken);

  const there: FormPart[] = [];
  function add(form: FormPart) {
    there.push(form);
    for (const [name, held] of form.fields) {
      if (!fields.has(name)) fields.set(name, held);
      for (const above of groupsAbove(name)) groups.add(above);
    }
  }
  function isOther(name: string, held: readonly FieldOfForm[]) {
    const known = fields.get(name);
    if (known) return identity(known) !== identity(held);
    return groups.has(name) || groupsAbove(name).some(above => fields.has(above));
  }

  function isCopy(own: FieldsByName) {
    const isThere = ([name, held]: [string, readonly FieldOfForm[]]) => {
      const there = fields.get(name)?.flatMap(placesOf);
      return !!there && held.flatMap(placesOf).every(place => there.includes(place));
    };
    return own.size > 0 && [...own].every(isThere);
  }

  const forms: FormPart[] = [];
  for (const file of coming) forms.push(partOf(file, yield* fieldsByName(file.doc)));
  if (forms.some(({ fields }) => fields.size))
    for (const file of present) add(partOf(file, yield* fieldsByName(file.doc)));
  const chosen: (string | undefined)[] = [];
  for (const form of forms) {
    const rest = findRest(form, there, isOther, answered);
    if (rest) {
      add(rest);
      chosen.push(rest.group);
      continue;
    }
    let isApart = isCopy(form.fields);
    for (const [name, held] of form.fields) {
      yield;
      isApart ||= isOther(name, held);
      if (isApart) break;
    }
    let number = 2;
    while (groups.has(`${GROUP}${number}`) || fields.has(`${GROUP}${number}`)) number++;
    const group = isApart ? `${GROUP}${number}` : undefined;
    add(under(group, form));
    chosen.push(group);
  }
  return chosen;
}

function* fieldsByName(doc: PDFDocument): Steps<Map<string, FieldOfForm[]>> {
  const byName = new Map<string, FieldOfForm[]>();
  for (const field of yield* findFields(doc)) {
    const held = byName.get(field.name);
    if (held) held.push(field);
    else byName.set(field.name, [field]);
  }
  return byName;
}

const identity = (held: readonly FieldOfForm[]) =>
  JSON.stringify(held.flatMap(field => [...new Set(Array.from(holdersOf(field), identityOf)), ticked(field)]));

const placesOf = ({ widgets }: FieldOfForm) => widgets.map(({ dict }) => fingerprint(objectAt(dict, 'Rect')));

const ready = new WeakSet<PDFDocument>();

/** Readies the files to be one document. */
export function* applyGroups(docs: readonly PDFDocument[], groups: FormGroups): Steps<void> {
  const areSeveral = docs.filter(formOf).length > 1;
  for (const [at, doc] of docs.entries()) {
    if (ready.has(doc) || !(groups[at] || areSeveral)) continue;
    ready.add(doc);
    yield* standBeside(doc, groups[at]);
  }
}
