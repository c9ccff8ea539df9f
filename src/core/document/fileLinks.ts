// The links that a page of a file has, ready to be edited. They enter the page's record only when one is changed.

import type { ReadLink } from '../links/linkAnnotations';
import type { NewLink } from '../links/newLink';
import { storedId } from './attachment';
import type { LinkTarget } from './linkTarget';
import { type PageRef, placeholderIndex } from './pageRef';

export interface FileLinks {
  /** Links that the editor has written. */
  own: readonly ReadLink[];
  /** `own` with pages in place of names: of joined files, the names are those of the first. */
  nameless: readonly ReadLink[];
  /** Links of other programs. They have to be taken over first. */
  foreign: readonly ReadLink[];
}

type PageIdOf = (pageIndex: number) => string | undefined;

/** A target as a file tells it, in the document. A page that this lacks keeps the placeholder, which no page has. */
export function placeTarget(target: LinkTarget, sourceId: string, pageIdOf: PageIdOf): LinkTarget {
  if (target.kind === 'page') return { ...target, pageId: pageIdOf(placeholderIndex(target.pageId)) ?? target.pageId };
  return target.kind === 'attachment' && target.id
    ? { ...target, id: storedId({ sourceId, rank: placeholderIndex(target.id) }) }
    : target;
}

/** As they were read, their targets are places in the file. */
export function placeFileLinks({ own, nameless, foreign }: FileLinks, sourceId: string, pageIdOf: PageIdOf): FileLinks {
  const placed = (target: LinkTarget) => placeTarget(target, sourceId, pageIdOf);
  const placeLink = (link: NewLink): NewLink => ({
    ...link,
    target: placed(link.target),
    ...(link.then && { then: link.then.map(placed) }),
  });
  const place = (links: readonly ReadLink[]) => links.map(read => ({ ...read, link: placeLink(read.link) }));
  return { own: place(own), nameless: place(nameless), foreign: place(foreign) };
}

export const NO_FILE_LINKS: FileLinks = { own: [], nameless: [], foreign: [] };

export interface PageLinks {
  /** All that can be edited at once. */
  links: readonly NewLink[];
  /** The links of the file that nobody has changed, as `setNewLinks` wants them. */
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
