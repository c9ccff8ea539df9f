import './notes.css';
import { type CSSProperties, memo, type PointerEvent } from 'react';
import type { Annotation } from '../../../../core/comments/annotation';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { hexOf } from '../../../../core/document/color';
import { applyMatrix } from '../../../../core/document/geometry';
import { t } from '../../../i18n';
import { commentDrafts } from '../../../state/commentDrafts';
import { commentsUi, removeComment } from '../../../state/comments';
import { POSTIT_DEFAULT, setPostitSize, usePostitSize } from '../../../state/postit';
import { selection } from '../../../state/selection';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { IconButton } from '../../kit/Button';
import { classes } from '../../kit/classes';
import { followPointer } from '../../kit/followPointer';
import { Grip } from '../Grip';
import type { PageFrame } from '../pageFrame';
import { hintOf, pointing } from '../selecting/pointing';

/** In the view, a plain note is a card with its text, and no icon. */
export function NoteCards(frame: PageFrame) {
  const { page, toLayer, width } = frame;
  const { width: cardWidth, height } = usePostitSize();
  const shownOnly = useSlice(commentsUi, ui => ui.shownOnly);
  const multi = useSlice(commentsUi, ui => ui.multi);
  const lifted = useSlice(commentDrafts, drafts => (drafts.pageId === page.id ? drafts.lifted : null));
  const selected = useSlice(selection, ({ comment }) => (comment?.pageId === page.id ? comment.annotationId : null));
  const hovered = useSlice(pointing, ({ hovered }) => (hovered?.pageId === page.id ? hovered.annotationId : null));
  const isLive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const notes = page.annotations.filter(
    comment => isPlainNote(comment) && !lifted?.has(comment.id) && (!shownOnly || shownOnly.has(comment.id)),
  );

  const sizes = {
    '--page': `${width}px`,
    '--card': `${cardWidth}px`,
    '--card-height': height ? `${height}px` : 'auto',
  };
  return (
    <div className={classes('note-cards', isLive && 'live', !height && 'short')} style={sizes as CSSProperties}>
      {notes.map(note => {
        const { id } = note;
        const [x, y] = applyMatrix(toLayer, (note as Extract<Annotation, { kind: 'note' }>).at);
        const isSelected = id === selected;
        return (
          <NoteCard
            key={id}
            note={note}
            pageId={page.id}
            x={x}
            y={y}
            selected={isSelected || (!!selected && multi.has(id))}
            controls={isLive && (isSelected || id === hovered)}
          />
        );
      })}
      <DraftCards {...frame} />
    </div>
  );
}

/** It alone is drawn again while a note is moved. */
function DraftCards({ page, toLayer }: PageFrame) {
  const drafts = useSlice(commentDrafts, draft => (draft.pageId === page.id ? draft.comments : null));
  return drafts?.map(note => {
    if (note.kind !== 'note' || !isPlainNote(note)) return null;
    const [x, y] = applyMatrix(toLayer, note.at);
    return <NoteCard key={note.id} note={note} pageId={page.id} x={x} y={y} selected />;
  });
}

interface NoteCardProps {
  note: Annotation;
  pageId: string;
  /** Of its corner, in pixels of the page. */
  x: number;
  y: number;
  selected: boolean;
  controls?: boolean;
}

const NoteCard = memo(({ note, pageId, x, y, selected, controls }: NoteCardProps) => {
  const { id, author, contents, color, opacity } = note;
  const style = { '--x': `${x}px`, '--own-colour': hexOf(color), top: y, opacity };
  return (
    <div
      className={classes('note-card', selected && 'selected')}
      data-id={id}
      title={hintOf(note)}
      style={style as CSSProperties}
    >
      <b>{author || t('Note')}</b>
      {contents && <p>{contents}</p>}
      {controls && <CardControls note={note} pageId={pageId} />}
    </div>
  );
});

function CardControls({ note, pageId }: Pick<NoteCardProps, 'note' | 'pageId'>) {
  const app = useAppWindow();
  const isBusy = useSlice(pointing, ({ dragged }) => !!dragged);
  const isWriting = useSlice(commentsUi, ({ editor }) => !!editor);

  function resize(press: PointerEvent<HTMLElement>) {
    const card = press.currentTarget.closest<HTMLElement>('.note-card');
    if (!card) return;
    const { offsetWidth, offsetHeight } = card;
    const sizeAt = ({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>) => ({
      width: offsetWidth + clientX - press.clientX,
      height: offsetHeight + clientY - press.clientY,
    });
    let isMoved = false;
    followPointer(press, {
      move(event) {
        isMoved = true;
        setPostitSize(sizeAt(event));
      },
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
