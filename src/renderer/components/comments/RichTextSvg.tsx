/*
 * Draws the font pieces and line strokes that placedText works out for a comment, in one group
 * that uprightFrame puts in place.
 */
import type { Callout, FreeText } from '../../../core/comments/annotation';
import { placedText } from '../../../core/comments/text/placedText';
import { FontPieceSvg } from '../kit/pageLayers/FontPieceSvg';
import { uprightFrame } from './uprightFrame';

/** The text of a box or callout, in the same places as in the saved file. */
export function RichTextSvg({ comment }: { comment: FreeText | Callout }) {
  // A stroke runs level from its start: x 5, y 12 and length 30 give "M5 12h30". An empty dash
  // list leaves the dash attribute out.
  const { pieces, strokes } = placedText(comment);
  return (
    <g transform={uprightFrame(comment).transform} className="comment-text" fill="currentColor" stroke="none">
      {pieces.map(piece => (
        <FontPieceSvg key={`${piece.x} ${piece.y}`} {...piece} />
      ))}
      {strokes.map(({ x, y, length, width, dash }) => (
        <path
          key={`${x} ${y}`}
          d={`M${x} ${y}h${length}`}
          stroke="currentColor"
          strokeWidth={width}
          strokeDasharray={dash.join(' ') || undefined}
        />
      ))}
    </g>
  );
}
