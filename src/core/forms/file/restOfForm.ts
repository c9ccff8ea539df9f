// A form may come into a document page by page: the later ones go on under the names of the first.
import { groupBy } from '../../../shared/groupBy';
import { fingerprint } from '../../pdf/fingerprint';
import { asList, inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { actionScript } from './fieldScripts';
import { fieldType } from './fieldType';
import type { FieldOfForm } from './formFields';

/** A file, and which of its pages the document has or gets: all, if it doesn't say. They count from 0. */
export interface FormPages {
  doc: PDFDocument;
  pages?: ReadonlySet<number> | undefined;
  /** Above its fields, once they stand beside others. */
  group?: string | undefined;
}

export type FieldsByName = ReadonlyMap<string, readonly FieldOfForm[]>;

/** What a document has of a form. */
export interface FormPart {
  group: string | undefined;
  /** By their full names. */
  fields: FieldsByName;
  /** Copies of a file, and pages taken out of it, have the same `id`. */
  id: string | undefined;
  /** Of each page with fields, where they stand, by the names that the form gives them. */
  places: ReadonlyMap<number, ReadonlyMap<string, string>>;
  pageCount: number;
}

export function partOf({ doc, pages, group }: FormPages, fields: FieldsByName): FormPart {
  const [first] = asList(doc.context.lookup(doc.context.trailerInfo.ID)) ?? [];
  const id = first && fingerprint(first);
  const byPage = new Map<number, Map<string, string>>();
  for (const [name, held] of id ? fields : []) {
    const own = group ? name.slice(group.length + 1) : name;
    for (const { dict, pageIndex } of held.flatMap(({ widgets }) => widgets)) {
      if (pages && !pages.has(pageIndex)) continue;
      const places = byPage.get(pageIndex) ?? new Map<string, string>();
      byPage.set(pageIndex, places.set(own, (places.get(own) ?? '') + fingerprint(objectAt(dict, 'Rect'))));
    }
  }
  return { group, fields, id, places: byPage, pageCount: doc.getPageCount() };
}

const nameUnder = (group: string | undefined, name: string) => (group ? `${group}.${name}` : name);

export const under = (group: string | undefined, part: FormPart): FormPart => ({
  ...part,
  group,
  fields: new Map(Array.from(part.fields, ([name, held]) => [nameUnder(group, name), held])),
});

/**
 * The coming part among others of its form, which have none of its pages yet, and the same answers in the fields that they
 * share with it. Undefined when there are none, or when its names are taken by something else. `answered` are the names of
 * fields that have been answered in the document.
 */
export function findRest(
  coming: FormPart,
  present: readonly FormPart[],
  isOther: (name: string, held: readonly FieldOfForm[]) => boolean,
  answered: ReadonlySet<string>,
): FormPart | undefined {
  if (!coming.id || !coming.places.size) return undefined;
  const same = present.filter(({ id, places }) => id === coming.id && places.size);
  for (const [group, parts] of groupBy(same, part => part.group)) {
    if (parts.some(part => hasPageOf(coming, part))) continue;
    const shown = new Set(parts.flatMap(({ places }) => Array.from(places.values(), page => [...page.keys()]).flat()));
    const fits = ([ownName, held]: [string, readonly FieldOfForm[]]) => {
      const name = nameUnder(group, ownName);
      const known = parts.flatMap(({ fields }) => fields.get(name) ?? []);
      if (!known.length) return !isOther(name, held);
      // The answer of a page that has left the document would come back on the new one.
      const isLeft = answered.has(name) && !shown.has(ownName) && !held.some(({ dict }) => actionScript(dict, 'C'));
      return !isLeft && factsOf(known, group) === factsOf(held);
    };
    if ([...coming.fields].every(fits)) return under(group, coming);
  }
  return undefined;
}

/**
 * A page is known by its fields and their places; a few may have been added to it. Those that have nothing but the head of
 * each page are told apart by their numbers, in copies of one file.
 */
function hasPageOf(coming: FormPart, present: FormPart): boolean {
  const areNumbered = coming.pageCount === present.pageCount;
  return [...coming.places].some(([index, page]) =>
    [...present.places].some(
      ([other, there]) =>
        (index === other || !areNumbered) &&
        page.size * 2 > there.size &&
        [...page].every(([name, places]) => there.get(name) === places),
    ),
  );
}

const TRIGGERS = ['K', 'F', 'V', 'C'] as const;

/**
 * A text that is the same for fields which work alike and have one answer. Scripts name the fields of a group with it.
 */
const factsOf = (held: readonly FieldOfForm[], group = '') =>
  JSON.stringify([
    ...new Set(
      held.flatMap(field => [
        fieldType(field.dict),
        ...TRIGGERS.map(trigger => actionScript(field.dict, trigger).replaceAll(group && `${group}.`, '')),
        ...['MaxLen', 'Opt'].map(key => fingerprint(inheritedAt(field.dict, key))),
        ticked(field) ?? fingerprint(inheritedAt(field.dict, 'V')),
      ]),
    ),
  ]);

/** Some files say only in its boxes what a field answers. */
export const ticked = ({ dict, widgets }: FieldOfForm) =>
  inheritedAt(dict, 'V') ? undefined : widgets.map(widget => nameAt(widget.dict, 'AS')).find(on => on && on !== 'Off');
