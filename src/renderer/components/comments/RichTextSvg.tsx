import type { Callout, FreeText } from '../../../core/comments/annotation';
import { placedText } from '../../../core/comments/text/placedText';
import { CSS_FAMILY } from '../../../core/objects/cssFamily';
import { uprightFrame } from './uprightFrame';

/** The text of a box or callout, in the same places as in the saved file. */
export function RichTextSvg({ comment }: { comment: FreeText | Callout }) {
  const { pieces, strokes } = placedText(comment);
  return (
    <g transform={uprightFrame(comment).transform} className="comment-text" fill="currentColor" stroke="none">
      {pieces.map(({ text, x, y, width, size, font, foreign }) => (
        <text
          key={`${x} ${y}`}
          x={x}
          y={y}
          fontFamily={CSS_FAMILY[font.family]}
          fontSize={size}
          fontWeight={font.bold ? 700 : undefined}
          fontStyle={font.italic ? 'italic' : undefined}
          // The screen has these letters in a font of its own.
          {...(foreign && { textLength: width, lengthAdjust: 'spacingAndGlyphs' })}
        >
          {text}
        </text>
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
