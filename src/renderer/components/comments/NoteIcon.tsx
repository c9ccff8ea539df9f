import type { Note } from '../../../core/comments/annotation';
import { NOTE_ICON_PATHS } from '../../../core/comments/noteIcons';
import { annotationBounds } from '../../../core/comments/shape/bounds';

/** The badge that stands for a note where its card is not shown. */
export function NoteIcon({ note }: { note: Note }) {
  const [x, y] = annotationBounds(note);
  return (
    <>
      <rect
        x={x + 0.5}
        y={y + 0.5}
        width={19}
        height={19}
        rx={3}
        fill="currentColor"
        stroke="#000"
        strokeOpacity={0.4}
      />
      <path
        // Icons are drawn with y downwards.
        transform={`matrix(1 0 0 -1 ${x} ${y + 20})`}
        d={NOTE_ICON_PATHS[note.icon ?? 'Note']}
        fill="none"
        stroke="#fff"
        strokeWidth={1.5}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </>
  );
}
