// A form may come into a document page by page: the later ones go on under the names of the first.
import { groupBy } from '../../../shared/groupBy';
import { fingerprint } from '../../pdf/fingerprint';
import { asList, inheritedAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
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
  /** The same for all copies of a file, and for pages taken out of it. */
  id: string | undefined;
  /** Of each page with fields, where they stand, by the names that the form gives them. */
  places: readonly ReadonlyMap<string, string>[];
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
  return { group, fields, id, places: [...byPage.values()] };
}

export const under = (group: string | undefined, part: FormPart): FormPart => ({
  ...part,
  group,
  fields: group ? new Map(Array.from(part.fields, ([name, held]) => [`${group}.${name}`, held])) : part.fields,
});

/**
 * The coming part among others of its form, which have none of its pages yet, and the same answers in the fields that they
 * share with it. Undefined when there are none, or when its names are taken by something else.
 */
export function findRest(
  coming: FormPart,
  present: readonly FormPart[],
  isOther: (name: string, held: readonly FieldOfForm[]) => boolean,
): FormPart | undefined {
  if (!coming.id || !coming.places.length) return undefined;
  const same = present.filter(({ id, places }) => id === coming.id && places.length);
  for (const [group, parts] of groupBy(same, part => part.group)) {
    if (hasPageOf(coming, parts)) continue;
    const own = under(group, coming);
    const fits = ([name, held]: [string, readonly FieldOfForm[]]) => {
      const known = parts.flatMap(({ fields }) => fields.get(name) ?? []);
      return known.length ? answerIn(known) === answerIn(held) : !isOther(name, held);
    };
    if ([...own.fields].every(fits)) return own;
  }
  return undefined;
}

/**
 * A page is known by its fields and their places; a few may have been added to it. Where it has none of its own, as in the
 * head of each page, no answer could be lost.
 */
function hasPageOf(coming: FormPart, parts: readonly FormPart[]): boolean {
  const present = parts.flatMap(({ places }) => places);
  const isOwn = (name: string) => present.filter(page => page.has(name)).length === 1;
  return coming.places.some(page =>
    present.some(
      other =>
        page.size * 2 > other.size &&
        [...page].every(([name, places]) => other.get(name) === places) &&
        [...page.keys()].some(isOwn),
    ),
  );
}

const answerIn = (held: readonly FieldOfForm[]) =>
  JSON.stringify([...new Set(held.map(field => ticked(field) ?? fingerprint(inheritedAt(field.dict, 'V'))))]);

/** Some files say only in its boxes what a field answers. */
export const ticked = ({ dict, widgets }: FieldOfForm) =>
  inheritedAt(dict, 'V') ? undefined : widgets.map(widget => nameAt(widget.dict, 'AS')).find(on => on && on !== 'Off');
