import type { DocumentExtras } from '../document/extras';
import { changePages } from '../document/pageList';
import type { PageRef } from '../document/pageRef';
import { type Bookmark, targetText } from './bookmarks';
import type { LinkTarget } from './linkTarget';

interface State {
  pages: readonly PageRef[];
  extras: DocumentExtras;
}

/** An attachment or a named destination has another name: what the user has made to lead there goes on doing so. */
export function renameTarget(
  { pages, extras }: State,
  kind: 'attachment' | 'dest',
  before: string,
  name: string,
): State {
  const isIt = (target: LinkTarget | undefined) => target?.kind === kind && target.name === before;
  const renamed = <Target extends LinkTarget | undefined>(target: Target): Target =>
    isIt(target) ? { ...target, name } : target;

  function follow(bookmark: Bookmark): Bookmark {
    const { action, then, attachment, origin } = bookmark;
    const children = bookmark.children.map(follow);
    const isAttachment = kind === 'attachment' && attachment === before;
    const leadsThere = isAttachment || [action, ...(then ?? [])].some(isIt);
    if (!leadsThere)
      return children.some((child, at) => child !== bookmark.children[at]) ? { ...bookmark, children } : bookmark;
    const moved = {
      ...bookmark,
      children,
      ...(isAttachment && { attachment: name }),
      ...(action && { action: renamed(action) }),
      ...(then && { then: then.map(renamed) }),
    };
    // The file's own action follows by itself.
    const isUnedited = origin?.target === targetText(bookmark);
    return origin && isUnedited ? { ...moved, origin: { ...origin, target: targetText(moved) } } : moved;
  }

  return {
    pages: changePages(
      pages,
      ({ newLinks }) =>
        newLinks.some(({ target, then = [] }) => [target, ...then].some(isIt)) && {
          newLinks: newLinks.map(link => ({
            ...link,
            target: renamed(link.target),
            ...(link.then && { then: link.then.map(renamed) }),
          })),
        },
    ),
    extras: extras.outline ? { ...extras, outline: extras.outline.map(follow) } : extras,
  };
}
