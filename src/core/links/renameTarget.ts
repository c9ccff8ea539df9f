import { compact } from '../../shared/compact';
import { exchange } from '../../shared/exchange';
import { isRecord } from '../../shared/json';
import { asOwnAsBefore, type Bookmark } from '../document/bookmarks';
import type { DocumentExtras } from '../document/extras';
import { changePages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import type { PlacedDestination } from './namedDestinations';

interface State {
  pages: readonly PageRef[];
  extras: DocumentExtras;
}

/**
 * An attachment or a named destination has another name: what the user has made to lead there goes on doing so. Where
 * several have that name, `isMeant` tells the bookmarks that lead to this one, and `isId` which attachment: targets without
 * an id lead to the first.
 */
export function renameTarget(
  { pages, extras }: State,
  kind: 'attachment' | 'dest',
  before: string,
  name: string,
  isMeant: (bookmark: Bookmark) => boolean = () => true,
  isId: (id: unknown) => boolean = () => true,
): State {
  const renamed = <Data>(data: Data) =>
    exchange(data, value =>
      isRecord(value) && value.kind === kind && value.name === before && isId(value.id)
        ? { ...value, name }
        : undefined,
    );

  function follow(bookmark: Bookmark): Bookmark {
    const { action, then, attachment } = bookmark;
    const children = bookmark.children.map(follow);
    const isAttachment = kind === 'attachment' && attachment === before && isId(undefined);
    const targets = isMeant(bookmark) ? { action, then } : { then };
    const now = renamed(targets);
    if (now === targets && !isAttachment && children.every((child, at) => child === bookmark.children[at]))
      return bookmark;
    return asOwnAsBefore(
      bookmark,
      compact({ ...bookmark, ...now, ...(isAttachment && { attachment: name }), children }),
    );
  }

  return {
    pages: changePages(pages, ({ newLinks }) => {
      const links = renamed(newLinks);
      return links !== newLinks && { newLinks: links };
    }),
    extras: extras.outline ? { ...extras, outline: extras.outline.map(follow) } : extras,
  };
}

/** `list` holds the document's destinations, edited or not. Two joined files may use one name. */
export function renameDestination(
  document: State,
  list: readonly PlacedDestination[],
  old: PlacedDestination,
  name: string,
): State {
  const { pages, extras } = renameTarget(
    document,
    'dest',
    old.name,
    name,
    ({ pageId }) => !pageId || pageId === old.pageId,
  );
  const renamed = { ...old, name, readAs: old.readAs ?? old.name };
  return { pages, extras: { ...extras, destinations: list.map(entry => (entry === old ? renamed : entry)) } };
}
