// The links that a page of a file has, ready to be edited. They enter the page's record only when one is changed.
import { type PageRef, placeholderIndex } from '../document/pageRef';
import type { ReadLink } from './linkAnnotations';
import type { LinkTarget } from './linkTarget';
import type { NewLink } from './newLink';

export interface FileLinks {
  /** Those that the editor has written. */
  own: readonly ReadLink[];
  /** The same, with pages in place of names: of joined files, the names are those of the first. */
  nameless: readonly ReadLink[];
  /** Those of other programs. They have to be taken over first. */
  foreign: readonly ReadLink[];
}

type PageIdOf = (pageIndex: number) => string | undefined;

/** A page that the document lacks keeps the placeholder, which no page has. */
export const placeTarget = (target: LinkTarget, pageIdOf: PageIdOf): LinkTarget =>
  target.kind === 'page' ? { ...target, pageId: pageIdOf(placeholderIndex(target.pageId)) ?? target.pageId } : target;

const placeLink = (link: NewLink, pageIdOf: PageIdOf): NewLink => ({
  ...link,
  target: placeTarget(link.target, pageIdOf),
  ...(link.then && { then: link.then.map(target => placeTarget(target, pageIdOf)) }),
});

/** As they were read, their targets are pages of the file. */
export function placeFileLinks({ own, nameless, foreign }: FileLinks, pageIdOf: PageIdOf): FileLinks {
  const place = (links: readonly ReadLink[]) => links.map(read => ({ ...read, link: placeLink(read.link, pageIdOf) }));
  return { own: place(own), nameless: place(nameless), foreign: place(foreign) };
}

export const NO_FILE_LINKS: FileLinks = { own: [], nameless: [], foreign: [] };

export interface PageLinks {
  /** All that can be edited at once. */
  links: readonly NewLink[];
  /** Those of them that are still the file's, as `setNewLinks` wants them. */
  read: readonly ReadLink[];
  foreign: readonly ReadLink[];
}

/** Of a link that was taken, its editable twin alone. */
export function linksOfPage({ newLinks, takenLinks = [] }: PageRef, { own, foreign }: FileLinks): PageLinks {
  const taken = new Set(takenLinks.map(({ index }) => index));
  const untaken = (links: readonly ReadLink[]) => links.filter(({ index }) => !taken.has(index));
  const read = untaken(own);
  return { links: [...read.map(({ link }) => link), ...newLinks], read, foreign: untaken(foreign) };
}
