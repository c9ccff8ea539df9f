import { useEffect, useMemo, useState } from 'react';
import {
  authorsOf,
  type CommentOrder,
  filterComments,
  idsOf,
  type ListedComment,
  listComments,
  NO_FILTERS,
  sortComments,
} from '../../../../core/comments/commentList';
import { commentsUi } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';

const allComments = derive(({ get }) => [get(documentState).pages], listComments);
const allAuthors = derive(({ get }) => [get(allComments)], authorsOf);

const EVERYTHING = { query: '', filters: NO_FILTERS, order: 'page' as CommentOrder, toPages: false };

export type ListChoices = typeof EVERYTHING;

/** What the panel lists, and the user's choices for it, which last as long as the panel is open. */
export function useListedComments() {
  const all = useSlice(allComments);
  const authors = useSlice(allAuthors);
  const [choices, setChoices] = useState({ ...EVERYTHING, since: '' });
  const { query, filters, order, toPages, since } = choices;
  const listed = useMemo(() => sortComments(filterComments(all, query, filters), order), [all, query, filters, order]);
  useShownOnPages(toPages ? listed : null, all, since);
  useTellListed(listed.length < all.length ? listed : null);

  const change = (changed: Partial<ListChoices>) =>
    setChoices({ ...choices, ...changed, since: new Date().toISOString() });
  const filterCount = Object.values(filters).filter(value => value !== null).length;
  return { all, authors, listed, choices, change, filterCount };
}

/** The pages show only those that are listed, and what was made `since`: one must see what one draws. */
function useShownOnPages(listed: readonly ListedComment[] | null, all: readonly ListedComment[], since: string) {
  const app = useAppWindow();
  useEffect(() => {
    const made = all.filter(({ annotation }) => annotation.created > since);
    const ids = listed && idsOf([...listed, ...made]);
    const { shownOnly } = app.get(commentsUi);
    const isSame = ids && ids.size === shownOnly?.size && [...ids].every(id => shownOnly.has(id));
    // The pages are drawn anew for another set.
    if (!isSame) app.set(commentsUi, { shownOnly: ids });
  }, [app, listed, all, since]);
  useEffect(() => () => app.set(commentsUi, { shownOnly: null }), [app]);
}

function useTellListed(listed: readonly ListedComment[] | null) {
  const app = useAppWindow();
  useEffect(() => app.set(commentsUi, { listed }), [app, listed]);
  useEffect(() => () => app.set(commentsUi, { listed: null }), [app]);
}
