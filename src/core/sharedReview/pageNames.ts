// Ids of page records mean something in one window only. The pages of a reviewed document have names that all participants
// know; its file keeps them.
import { compact } from '../../shared/compact';
import type { Pages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';

const LONGEST = 100;

type PageName = Pick<PageRef, 'reviewName' | 'reviewStamp'>;

/** Records hold pages by their names: none may be called "constructor" or the like. */
export const isPageName = (value: unknown): value is string =>
  typeof value === 'string' && !!value && !(value in Object.prototype);
const nameOf = (value: unknown) => (isPageName(value) ? value.slice(0, LONGEST) : undefined);

/** As the file of a reviewed document has them, in the order of its pages. */
export const readPageNames = (value: unknown): PageName[] =>
  Array.isArray(value)
    ? value.map(entry => {
        const [name, stamp] = Array.isArray(entry) ? entry : [entry];
        return compact({ reviewName: nameOf(name), reviewStamp: nameOf(stamp) });
      })
    : [];

export const storedPageNames = (pages: readonly PageName[]) =>
  pages.map(({ reviewName = '', reviewStamp }) => (reviewStamp ? [reviewName, reviewStamp] : reviewName));

export type PageNamer = ReturnType<typeof createPageNamer>;

/**
 * Gives names to the pages of a document that lack one, the same in all its states. A file without names is named by the
 * places of its pages: everybody who opens it comes to the same ones. `fileId` is the source of that file.
 */
export function createPageNamer(fileId: string | undefined) {
  const byId = new Map<string, string>();
  const owners = new Map<string, string>();

  function keep(id: string, name: string) {
    byId.set(id, name);
    owners.set(name, id);
    return name;
  }
  const free = (name: string | undefined) => (name && !owners.has(name) ? name : undefined);

  function nameFor({ id, reviewName, sourceId, pageIndex, replaces = [] }: PageRef) {
    const known = byId.get(id);
    if (known) return known;
    // What others say of a page that was replaced belongs to its heir.
    const former = replaces.map(page => byId.get(page.id)).find(name => name !== undefined);
    const place = sourceId === fileId ? String(pageIndex + 1) : undefined;
    return keep(id, free(reviewName) ?? former ?? free(place) ?? crypto.randomUUID());
  }

  return (pages: Pages): Pages => {
    const named = pages.map(page => {
      const reviewName = nameFor(page);
      return page.reviewName === reviewName ? page : { ...page, reviewName };
    });
    return named.some((page, index) => page !== pages[index]) ? named : pages;
  };
}
