import { byText } from '../../shared/byText';
import { compact, unlessEmpty } from '../../shared/compact';
import { type View, viewTop } from '../document/linkTarget';
import { firstPlaces, type PageRef } from '../document/pageRef';
import { t } from '../i18n';
import { byCodeUnits } from '../pdf/strings';

/** As a file has it. */
export interface NamedDest {
  name: string;
  pageIndex: number;
  view: View;
}

/** As the document has it. */
export interface PlacedDestination {
  name: string;
  pageId: string;
  view?: View;
  /** The name that its file has for it, once it was given another here. */
  readAs?: string;
}

/** For names that are typed here: those of a file are carried whatever they are. */
export const validDestName = (name: string) => name !== '' && name.length <= 127 && name === name.trim();

/** Whether a name can stand between brackets as it is, as links from other files expect. */
export const isPlainName = (name: string) => /^[ -'*-[\]-~]*$/.test(name);

/** By the bytes that they are written as: UTF-16 comes after ASCII. */
export const compareNames = (a: string, b: string) =>
  Number(isPlainName(b)) - Number(isPlainName(a)) || byCodeUnits(a, b);

export function uniqueDestName(base: string, existing: Iterable<string>): string {
  const taken = new Set(existing);
  const stem = base.replace(/\s+/g, ' ').trim().slice(0, 100).trimEnd() || t('Destination');
  let name = stem;
  for (let number = 2; taken.has(name); number++) name = `${stem} (${number})`;
  return name;
}

/**
 * The named destinations of the opened files on the document's pages. Of two with one name, that of the earlier file.
 */
export function destinationsFromSources(
  sources: readonly { sourceId: string; items: readonly NamedDest[] }[],
  pages: readonly PageRef[],
): PlacedDestination[] {
  const pageIdOf = firstPlaces(pages);
  const placed = new Map<string, PlacedDestination>();
  for (const { sourceId, items } of sources) {
    for (const { name, pageIndex, view } of items) {
      const pageId = pageIdOf(sourceId, pageIndex);
      if (pageId && !placed.has(name)) placed.set(name, compact({ name, pageId, view: unlessEmpty(view) }));
    }
  }
  return [...placed.values()];
}

/** By place: page after page, and on each from the top down. */
export function sortDestinations(
  list: readonly PlacedDestination[],
  by: 'name' | 'place',
  pageNumberOf: (pageId: string) => number | undefined,
): PlacedDestination[] {
  const page = ({ pageId }: PlacedDestination) => pageNumberOf(pageId) ?? Number.MAX_VALUE;
  const top = ({ view }: PlacedDestination) => viewTop(view) ?? Number.MAX_VALUE;
  return list.toSorted((a, b) => (by === 'place' && (page(a) - page(b) || top(b) - top(a))) || byText(a.name, b.name));
}
