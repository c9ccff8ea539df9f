/*
 * Renames a destination throughout the document: in the list of destinations, in the new links of
 * pages and in the bookmarks with their chained targets. The result is a new document object
 * around the changed parts.
 */
import { compact } from '../../shared/compact';
import { exchange } from '../../shared/exchange';
import { isRecord } from '../../shared/json';
import type { DocumentExtras } from '../document/extras';
import { changePages, type Pages } from '../document/pageList';
import { asOwnAsBefore, type Bookmark } from './bookmarks';
import type { PlacedDestination } from './namedDestinations';

/** Whether the name in the bookmark means this place: two joined files may use the same one. */
export const meansDestination = ({ pageId, action }: Bookmark, destination: PlacedDestination) =>
  action?.kind === 'dest' && action.name === destination.name && (!pageId || pageId === destination.pageId);

const isTargetNamed = (name: string, value: unknown): value is { kind: 'dest' } =>
  isRecord(value) && value.kind === 'dest' && value.name === name;

/** What led to the old name leads to the new one. `list` holds the document's destinations, edited or not. */
export function renameDestination<Document extends { pages: Pages; extras: DocumentExtras }>(
  document: Document,
  list: readonly PlacedDestination[],
  old: PlacedDestination,
  name: string,
): Document {
  const { pages, extras } = document;
  // The name from the file survives repeated renaming: after A to B to C, readAs is still A.
  const { readAs = old.name } = old;
  const renamed: PlacedDestination = { ...old, name, readAs };
  const rename = <Data>(data: Data) =>
    exchange(data, value => (isTargetNamed(old.name, value) ? { ...value, name } : undefined));

  function follow(bookmark: Bookmark): Bookmark {
    const { action, then, children } = bookmark;
    // A bookmark that means another place of the same name keeps its action. Chained targets are
    // matched by name alone.
    const renamed = rename(meansDestination(bookmark, old) ? { action, then } : { then });
    return asOwnAsBefore(bookmark, compact({ ...bookmark, ...renamed, children: children.map(follow) }));
  }

  // The entry is found by identity, so old has to be the very object in list, not a copy.
  return {
    ...document,
    pages: changePages(pages, ({ newLinks }) => {
      const links = rename(newLinks);
      // Unchanged links come back as the same object, and false then stands for no change to the
      // page.
      return links !== newLinks && { newLinks: links };
    }),
    extras: {
      ...extras,
      destinations: list.map(entry => (entry === old ? renamed : entry)),
      ...(extras.outline && { outline: extras.outline.map(follow) }),
    },
  };
}
