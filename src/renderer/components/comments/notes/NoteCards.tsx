/*
 * Lays the plain notes of a page over it as cards, in three layers: all of them, then the selected
 * or pointed ones again on top, then those being moved. Notes that are lifted for a move leave the
 * first two layers and come from the drafts instead. The split keeps the costly first layer still:
 * its list is kept by `useMemo`, so neither the pointer nor a move in progress draws all cards
 * again. Sizes reach the cards through CSS variables on the element around them.
 */
import './notes.css';
import { type CSSProperties, memo, useMemo } from 'react';
import type { Annotation, Note } from '../../../../core/comments/annotation';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { commentDrafts } from '../../../state/comments/commentDrafts';
import { commentsUi } from '../../../state/comments/comments';
import { usePostitSize } from '../../../state/comments/postit';
import { toolSettings } from '../../../state/tools';
import { useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { pointedIds } from '../selecting/pointing';
import { NoteCard } from './NoteCard';

/**
 * Takes null as no comments, which is what `DraftCards` passes when the drafts belong to another
 * page.
 */
const plainNotes = (comments: readonly Annotation[] | null): Note[] =>
  comments?.flatMap(comment => (comment.kind === 'note' && isPlainNote(comment) ? comment : [])) ?? [];

/** In the view, a plain note is a card with its text, and no icon. */
export function NoteCards(frame: PageFrame) {
  const { page, toLayer, width, height: pageHeight } = frame;
  const { id, annotations } = page;
  const { width: cardWidth, height } = usePostitSize();
  const shownOnly = useSlice(commentsUi, ui => ui.shownOnly);
  // Null for drafts of another page, so a move there leaves the list of this page as it is.
  const lifted = useSlice(commentDrafts, drafts => (drafts.pageId === id ? drafts.lifted : null));
  // With any other tool the cards get no controls and the element loses the class `live`.
  const isLive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const notes = useMemo(
    () => plainNotes(annotations).filter(({ id }) => !lifted?.has(id) && (!shownOnly || shownOnly.has(id))),
    [annotations, lifted, shownOnly],
  );
  // While notes are lifted the element must stay, even with an empty list: when the only note of a
  // page is moved, its draft is drawn in here.
  if (notes.length === 0 && !lifted) return null;

  // Without a chosen height the cards are as high as their text, and the class `short` is set
  // below.
  const sizes = {
    '--page-width': `${width}px`,
    '--page-height': `${pageHeight}px`,
    '--card': `${cardWidth}px`,
    '--card-height': height ? `${height}px` : 'auto',
  };
  return (
    <div className={classes('note-cards', isLive && 'live', !height && 'short')} style={sizes as CSSProperties}>
      <Cards notes={notes} toLayer={toLayer} />
      <PointedCards notes={notes} toLayer={toLayer} pageId={isLive ? id : undefined} />
      <DraftCards {...frame} />
    </div>
  );
}

interface CardsProps extends Pick<PageFrame, 'toLayer'> {
  notes: readonly Note[];
}

/** There may be thousands of cards: they know nothing of the pointer. */
const Cards = memo(({ notes, toLayer }: CardsProps) =>
  notes.map(note => <NoteCard key={note.id} note={note} toLayer={toLayer} />),
);

/** Once more and over all others, those that are selected or under the pointer. */
function PointedCards({ notes, toLayer, pageId }: CardsProps & { pageId: string | undefined }) {
  // Read here and not in the parent, so a move of the pointer draws this layer again and leaves
  // `Cards` alone.
  const { selected, active } = useSlice(pointedIds);
  return notes.map(note => {
    const { id } = note;
    if (!selected.has(id) && !active.has(id)) return null;
    const card = { note, toLayer, selected: selected.has(id) };
    // Being selected is not enough for the buttons: with b selected and c active, both are drawn
    // again, but only c gets a `pageId`.
    return <NoteCard key={id} {...card} pageId={active.has(id) ? pageId : undefined} />;
  });
}

/** What alone is drawn again while a note is moved. */
function DraftCards({ page, toLayer }: PageFrame) {
  // The drafts hold comments of other kinds too; `plainNotes` leaves those to others.
  const drafts = useSlice(commentDrafts, draft => (draft.pageId === page.id ? draft.comments : null));
  return plainNotes(drafts).map(note => <NoteCard key={note.id} note={note} toLayer={toLayer} selected />);
}
