/*
 * Draws a note as a card with its author and text, placed by the matrix of the page. With a
 * `pageId` the card also gets a button to delete the note and a grip. The grip changes one size
 * that all cards share, not that of this note: it goes to the shared state, from where the cards
 * get it again. The state of the pointer and of the editor is read in the controls alone, so cards
 * without them don't depend on it.
 */
import { type CSSProperties, memo, type PointerEvent } from 'react';
import type { Note } from '../../../../core/comments/annotation';
import { hexOf } from '../../../../core/geometry/color';
import { applyMatrix } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { commentsUi, removeComment } from '../../../state/comments/comments';
import { POSTIT_DEFAULT, setPostitSize } from '../../../state/comments/postit';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { IconButton } from '../../kit/controls/Button';
import { followPointer } from '../../kit/gestures/followPointer';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { Grip } from '../Grip';
import { hintOf, pointing } from '../selecting/pointing';

interface NoteCardProps {
  note: Note;
  toLayer: PageFrame['toLayer'];
  selected?: boolean;
  /** Of the page, for a card with its buttons. */
  pageId?: string | undefined;
}

export const NoteCard = memo(({ note, toLayer, selected, pageId }: NoteCardProps) => {
  const { id, at, author, contents, color, opacity } = note;
  // Handed on as CSS variables, not as `left` and `top`, so the style sheet has the last word on
  // the place.
  const [x, y] = applyMatrix(toLayer, at);
  const style = { '--x': `${x}px`, '--y': `${y}px`, '--own-colour': hexOf(color), opacity };
  return (
    <div
      className={classes('note-card', selected && 'selected')}
      data-id={id}
      title={hintOf(note)}
      style={style as CSSProperties}
    >
      <div className="note-card-text">
        <b>{author || t('Note')}</b>
        {contents && `\n${contents}`}
      </div>
      {pageId && <CardControls note={note} pageId={pageId} />}
    </div>
  );
});

function CardControls({ note, pageId }: { note: Note; pageId: string }) {
  const app = useAppWindow();
  // The delete button goes away while a comment is dragged or written; the grip stays.
  const isBusy = useSlice(pointing, ({ dragged }) => !!dragged);
  const isWriting = useSlice(commentsUi, ({ editor }) => !!editor);

  function resize(press: PointerEvent<HTMLElement>) {
    const card = press.currentTarget.closest<HTMLElement>('.note-card');
    if (!card) return;
    // Measured on the element, since the stored height may be unset while the card is as high as
    // its text.
    const { offsetWidth, offsetHeight } = card;
    // Counts from the size and pointer at the press, so moves don't add up: a card 200 wide,
    // pressed at x = 500 and now at 530, becomes 230.
    const sizeAt = ({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>) => ({
      width: offsetWidth + clientX - press.clientX,
      height: offsetHeight + clientY - press.clientY,
    });
    // Keeps a press without a move, as in the double click that resets the size, from storing the
    // measured height as a chosen one.
    let isMoved = false;
    followPointer(press, {
      move(event) {
        isMoved = true;
        setPostitSize(sizeAt(event));
      },
      // Passes `true` just once, with the final size; without a release event nothing is passed.
      end: release => isMoved && release && setPostitSize(sizeAt(release), true),
    });
  }

  return (
    <>
      {!note.locked && !isBusy && !isWriting && (
        <IconButton
          className="note-control note-trash"
          icon="delete"
          label={t('Supprimer cette note')}
          title={t('Supprimer cette note (Suppr)')}
          tabIndex={-1}
          onMouseDown={press => press.preventDefault()}
          onClick={click => {
            // Keeps the click from what lies around the button, where it would count as a click on
            // the card.
            click.stopPropagation();
            removeComment(app, { pageId, annotationId: note.id });
          }}
        />
      )}
      <Grip
        className="note-control note-grip"
        title={t('Tirer pour changer la taille des notes')}
        onPress={resize}
        onDoubleClick={() => setPostitSize(POSTIT_DEFAULT, true)}
      />
    </>
  );
}
