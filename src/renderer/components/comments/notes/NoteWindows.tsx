/*
 * Opens a window for each note of a page, with its text and replies, and draws a line to the note
 * when the window stands apart. `NoteWindows` finds the box of each note and the usual place of
 * its window, in the margin or beside the note. What the user has moved, sized or folded is kept
 * by note id in `noteWindows`; drags write there and the windows are drawn again from it. Offsets
 * are kept without the zoom, sizes in pixels. `NoteWindow` is memoised, so its props are made to
 * compare as equal when nothing has changed.
 */
import { type CSSProperties, memo, type PointerEvent } from 'react';
import type { Note } from '../../../../core/comments/annotation';
import { annotationBounds, NOTE_SIZE } from '../../../../core/comments/shape/bounds';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { hexOf } from '../../../../core/geometry/color';
import { applyMatrix, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { Icon } from '../../../icons/Icon';
import { commentPrefs } from '../../../state/comments/commentPrefs';
import { commentsUi, requestEdit, selectComment } from '../../../state/comments/comments';
import { usePostitSize } from '../../../state/comments/postit';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { followPointer } from '../../kit/gestures/followPointer';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { Grip } from '../Grip';
import { besideComment, useRoomBeside } from './besideComment';
import { NoteText } from './NoteText';
import { arrangeNoteWindow, type NoteWindowState, noteWindows } from './notePlaces';

// All in pixels.
const NOTE_WINDOW_WIDTH = 200;
/**
 * Width, then height, as in the sizes that are stored.
 */
const NOTE_WINDOW_MIN = [120, 48] as const;
const NOTE_WINDOW_MAX = [640, 520] as const;
/** From the note, and from the page for those in the margin. */
const GAP = 6;
const MARGIN_GAP = 12;
/**
 * The height of the title bar, within which the line to the note ends.
 */
const HEAD = 18;
/** From a window that is nearer to its note, no line leads there. */
const LEAST_LINK = 16;
/** Less is a click. */
const LEAST_MOVE = 2;

/**
 * One shared object for all windows that nobody has arranged: a new `{}` each time would defeat
 * the memo.
 */
const ARRANGED: NoteWindowState = {};

/** The windows of all notes of a page, for who has opened them. */
export function NoteWindows(frame: PageFrame) {
  const { page, toLayer } = frame;
  const { popups, shownOnly, editor } = useSlice(commentsUi);
  const { notesInMargin } = useSlice(commentPrefs);
  const { windows } = useSlice(noteWindows);
  const { width: cardWidth } = usePostitSize();
  const room = useRoomBeside(frame);
  if (!popups) return null;
  return page.annotations.map(note => {
    // A note that is being edited has no window meanwhile, and a filter on the shown comments
    // holds for the windows too.
    if (note.kind !== 'note' || (shownOnly && !shownOnly.has(note.id)) || editor?.existing === note.id) return null;
    // A plain note is seen as a card, so its window must keep clear of the width of the card;
    // other notes have just their icon.
    const icon = isPlainNote(note) ? cardBox(frame, note, cardWidth) : transformRect(toLayer, annotationBounds(note));
    const arranged = windows.get(note.id) ?? ARRANGED;
    // Needed before the place is chosen. In the margin, a page 800 wide with a room of 1000 and a
    // window of 200 gives min(812, 800) = 800, so the window ends within the room.
    const [width] = arranged.size ?? [NOTE_WINDOW_WIDTH];
    return (
      <NoteWindow
        key={note.id}
        note={note}
        pageId={page.id}
        icon={icon.join(' ')}
        left={notesInMargin ? Math.min(frame.width + MARGIN_GAP, room - width) : besideComment(icon, width, GAP, room)}
        scale={frame.scale}
        arranged={arranged}
      />
    );
  });
}

/** Of the first lines of a card: its window stands beside it. */
function cardBox({ toLayer, width }: PageFrame, note: Note, cardWidth: number): Rect {
  const [x, top] = applyMatrix(toLayer, note.at);
  // Keeps the box on the page: a note at x = 750 on a page 800 wide, with cards of 200, gets a box
  // from 600 to 800.
  const left = clamp(x, 0, width - cardWidth);
  return [left, top, left + cardWidth, top + NOTE_SIZE];
}

interface NoteWindowProps {
  note: Note;
  pageId: string;
  /** The box of the note on the page, in pixels. */
  icon: string;
  /** The usual place of the window. */
  left: number;
  scale: number;
  arranged: NoteWindowState;
}

/**
 * The box comes as a string, since the memo compares strings by value, while an array made anew at
 * each drawing would always differ.
 */
const NoteWindow = memo(({ note, pageId, icon, left, scale, arranged }: NoteWindowProps) => {
  const app = useAppWindow();
  const { offset = [0, 0], size, folded } = arranged;
  // Undoes the `join(' ')` of the parent: left, top, right and bottom.
  const box = icon.split(' ').map(Number) as unknown as Rect;
  // The offset grows with the zoom: a drag of 30 pixels at scale 1.5 is kept as 20, and shows as
  // 40 pixels at scale 2.
  const [x, y] = [left + offset[0] * scale, box[1] + offset[1] * scale];
  // Without a chosen size the height is undefined, and the window is as high as its content.
  const [width, height] = size ?? [NOTE_WINDOW_WIDTH];
  const count = note.replies?.length;

  function move(press: PointerEvent<HTMLElement>) {
    // The fold button lies in the title bar; a press on it must not begin a drag.
    if (press.button !== 0 || (press.target as Element).closest('button')) return;
    // The header goes on getting the pointer's events when the pointer leaves it.
    press.currentTarget.setPointerCapture(press.pointerId);
    followPointer(press, {
      move(_, dx, dy) {
        if (Math.abs(dx) + Math.abs(dy) < LEAST_MOVE) return;
        // `offset` is still the one from the moment of the press, so the whole distance is added
        // to it once, not at each move.
        arrangeNoteWindow(app, note.id, { offset: [offset[0] + dx / scale, offset[1] + dy / scale] });
      },
    });
  }
  function resize(press: PointerEvent<HTMLElement>) {
    const element = press.currentTarget.closest('.note-window');
    if (!element) return;
    // Taken once at the press. It also gives a height to start from when none was chosen.
    const from = element.getBoundingClientRect();
    // Holds each side within its limits: a width of 600 pulled by 100 stops at 640, a height of 60
    // pulled up by 30 at 48.
    const side = (axis: 0 | 1, value: number) => clamp(value, NOTE_WINDOW_MIN[axis], NOTE_WINDOW_MAX[axis]);
    followPointer(press, {
      move: (_, dx, dy) =>
        arrangeNoteWindow(app, note.id, { size: [side(0, from.width + dx), side(1, from.height + dy)] }),
    });
  }

  return (
    <>
      <Link icon={box} window={[x, y, width]} color={hexOf(note.color)} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the panel has the keys */}
      <div
        className={classes('note-window', size && 'sized')}
        title={t('Double-clic : modifier la note')}
        style={
          {
            '--own-colour': hexOf(note.color),
            left: x,
            top: y,
            width,
            height: folded ? undefined : height,
          } as CSSProperties
        }
        onClick={click => {
          // The click selects the note and goes no further, so the elements around the window
          // don't act on it.
          click.stopPropagation();
          selectComment(app, { pageId, annotationId: note.id });
        }}
        onDoubleClick={() => requestEdit(app, pageId, note.id)}
      >
        <header title={t('Glisser pour déplacer la fenêtre de la note')} onPointerDown={move}>
          <button
            type="button"
            tabIndex={-1}
            title={folded ? t('Développer') : t('Réduire')}
            aria-expanded={!folded}
            onClick={click => {
              // Folding must not select the note as well. The double click is stopped for the same
              // reason: two quick folds would open the editor.
              click.stopPropagation();
              arrangeNoteWindow(app, note.id, { folded: !folded });
            }}
            onDoubleClick={click => click.stopPropagation()}
          >
            <Icon name={folded ? 'chevronRight' : 'chevronDown'} className="sign" />
          </button>
          <span>
            {note.author || t('Note')}
            {!!count && ` · ${t('{length} réponse(s)', { length: count })}`}
          </span>
        </header>
        {!folded && (
          <>
            <div className="note-text">
              <NoteText comment={note} empty={t('(vide)')} />
            </div>
            <Grip
              role="separator"
              className="note-grip"
              aria-label={t('Redimensionner la fenêtre de la note')}
              title={t('Glisser pour redimensionner la fenêtre ; double-clic : taille d’origine')}
              onPress={resize}
              onDoubleClick={click => {
                // Otherwise the double click would reach the window and open the note for editing.
                click.stopPropagation();
                // Brings back the width of 200 and the height of the text.
                arrangeNoteWindow(app, note.id, { size: undefined });
              }}
            />
          </>
        )}
      </div>
    </>
  );
});

/** Leads from a window that stands apart to its note. */
function Link({
  icon,
  window: [x, y, width],
  color,
}: {
  icon: Rect;
  window: readonly [number, number, number];
  color: string;
}) {
  // The line ends at the side of the window that faces the note: with the middle of the note at
  // 110 and a window from 132 to 332, that is the left side, 132.
  const endX = (icon[0] + icon[2]) / 2 > x + width / 2 ? x + width : x;
  // On a card the line starts as near to the window as it can, half a `NOTE_SIZE` from the edge at
  // least. In a box just `NOTE_SIZE` wide both limits meet in the middle.
  const [atX, atY] = [clamp(endX, icon[0] + NOTE_SIZE / 2, icon[2] - NOTE_SIZE / 2), (icon[1] + icon[3]) / 2];
  // As level as the title bar allows: with a bar from 50 to 68, a note at 60 gets a level line,
  // one at 90 a line that ends at 68.
  const endY = clamp(atY, y, y + HEAD);
  // Measured along the line: 12 across and 9 down make 15, so no line; 16 across and 12 down make
  // 20, so there is one.
  if (Math.hypot(endX - atX, endY - atY) <= LEAST_LINK) return null;
  return (
    <svg className="note-link" stroke={color} fill={color} aria-hidden="true">
      <path d={`M${atX} ${atY}L${endX} ${endY}`} />
      <circle cx={atX} cy={atY} r={2.5} stroke="none" />
    </svg>
  );
}
