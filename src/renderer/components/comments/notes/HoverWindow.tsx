/*
 * Shows the author, text and replies of the comment under the pointer in a small window beside it.
 * The pointer state gives an id, which is looked up among the comments of this page, and the
 * preferences then decide whether the window appears. Texts written on the page itself, and
 * comments with neither words nor replies, get none. The hooks all run before the first return, as
 * React needs them in the same order each time.
 */
import type { CSSProperties } from 'react';
import type { Annotation } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { hexOf } from '../../../../core/geometry/color';
import { transformRect } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { commentPrefs } from '../../../state/comments/commentPrefs';
import { commentsUi } from '../../../state/comments/comments';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { pointing } from '../selecting/pointing';
import { besideComment, useRoomBeside } from './besideComment';
import { NoteText } from './NoteText';

// In pixels.
const GAP = 8;
const WIDTH = 240;

/** What the comment under the pointer says, for who has asked for that. */
export function HoverWindow(frame: PageFrame) {
  const { page, toLayer } = frame;
  const room = useRoomBeside(frame);
  const { hoverOpen } = useSlice(commentPrefs);
  // Undefined on every page but the one under the pointer, so at most that page goes on to look
  // for a comment.
  const hovered = useSlice(pointing, ({ hovered }) => (hovered?.pageId === page.id ? hovered.annotationId : undefined));
  const popups = useSlice(commentsUi, ui => ui.popups);
  const isWriting = useSlice(commentsUi, ({ editor }) => !!editor);
  const comment = hovered && page.annotations.find(({ id }) => id === hovered);
  if (!comment || hoverOpen === 'off' || isWriting || !hasMore(comment)) return null;
  // With the note windows open, a note would show its text twice. The choice `notMarkups` leaves
  // out comments that have `quads`.
  if ((popups && comment.kind === 'note') || (hoverOpen === 'notMarkups' && 'quads' in comment)) return null;

  // The bounds are in the measure of the page, the window is placed in pixels of the layer: its
  // top is that of the comment.
  const box = transformRect(toLayer, annotationBounds(comment));
  const left = besideComment(box, WIDTH, GAP, room);
  const style = { '--own-colour': hexOf(comment.color), left, top: box[1], width: WIDTH };
  return (
    <div className="note-window hover" style={style as CSSProperties}>
      <header>{comment.author || t('Anonyme')}</header>
      <div className="note-text">
        <NoteText comment={comment} />
      </div>
    </div>
  );
}

/** Than is seen on the page. */
const hasMore = ({ kind, contents, replies }: Annotation) =>
  kind !== 'freetext' && kind !== 'callout' && (!!contents.trim() || !!replies?.length);
