import { createContext, use, useMemo } from 'react';
import type { Annotation } from '../../../core/comments/annotation';
import { type ShownComments, shownComments } from '../../../core/comments/shownComments';
import type { PageRef } from '../../../core/document/pageRef';
import { useSlice } from '../../window/hooks';
import { useChangedWidgets } from '../forms/changedWidgets';
import { commentDrafts } from './commentDrafts';
import { commentsUi } from './comments';

/** The annotations that the page's picture on the screen lacks, by their `objectId`. */
export const MissingInPicture = createContext<readonly string[]>([]);

/** After a filter goes, so many would take longer than the picture. */
const MOST_COMING = 20;

/**
 * How the window shows the comments of a page. Only in the view they are `live`: elsewhere notes are icons, and what the
 * user has in hand is seen where it was.
 */
export function useShownComments(page: PageRef, live = false): ShownComments {
  const { annotations, takenComments, foreignRedactions, objects } = page;
  const { hidden, shownOnly } = useSlice(commentsUi);
  const lifted = useSlice(commentDrafts, drafts => (live && drafts.pageId === page.id ? drafts.lifted : null));
  const edited = useSlice(commentsUi, ({ editor }) =>
    live && editor?.pageId === page.id && editor.target === 'freetext' ? editor.existing : undefined,
  );
  const missing = use(MissingInPicture);
  const changed = useChangedWidgets(page);
  return useMemo(() => {
    const held = edited ? new Set([...(lifted ?? []), edited]) : lifted;
    const fields = {
      rects: [...changed.map(({ widget }) => widget.rect), ...objects.map(({ rect }) => rect)],
      without: changed.flatMap(({ widget, isLeftOut }) => (isLeftOut ? [widget.id] : [])),
    };
    const way = { cards: live, only: shownOnly, none: hidden, held, fields };
    const commented = { annotations, takenComments, foreignRedactions };
    const shown = shownComments(commented, way);
    const stays = new Set(shown.without);
    const coming = missing.filter(id => !stays.has(id));
    if (coming.length === 0 || coming.length > MOST_COMING) return shown;
    return shownComments(commented, { ...way, coming: new Set(coming) });
  }, [
    annotations,
    takenComments,
    foreignRedactions,
    objects,
    hidden,
    shownOnly,
    lifted,
    edited,
    live,
    missing,
    changed,
  ]);
}

/** The annotations that a picture of the page leaves out. It stays the same list as long as they do. */
export function useLeftOut(page: PageRef, live?: boolean): readonly string[] {
  const ids = useShownComments(page, live).without.join(' ');
  return useMemo(() => ids.split(' ').filter(Boolean), [ids]);
}

/** Whether the picture still shows the annotation of a comment, which is to leave it: the comment would be seen twice. */
export function useStillInPicture({ takenComments }: PageRef): (comment: Annotation) => boolean {
  const missing = use(MissingInPicture);
  return useMemo(() => {
    const gone = new Set(missing);
    const still = new Set(takenComments?.flatMap(({ index, annotationId }) => (gone.has(annotationId) ? [] : index)));
    return ({ origin }) => origin !== undefined && still.has(origin);
  }, [takenComments, missing]);
}
