/*
 * Draws what covers one zone as SVG: a filled box with its lines of text above it. The layout
 * comes from placedCover, and the outer group applies its matrix, so box and text share one space.
 * That space has y going up, so each piece of text is flipped back: at x 10, y 20, a letter's top
 * at -5 lands on y 25.
 */
import { CSS_FAMILY } from '../../../core/addedObjects/cssFamily';
import { hexOf } from '../../../core/geometry/color';
import type { Rect } from '../../../core/geometry/geometry';
import { coverFont, placedCover } from '../../../core/redaction/covers';
import type { RedactionStyle } from '../../../core/redaction/zones';

interface CoverProps {
  rect: Rect;
  text: string;
  style: RedactionStyle;
  /** Of the page, its own rotation included. */
  rotation: number;
}

/** What covers a zone, in page space. */
export function Cover({ rect, text, style, rotation }: CoverProps) {
  // Width and height are those of the box before the matrix turns or moves it, so the box starts
  // at 0,0.
  const { matrix, width, height, size, lines } = placedCover(rect, text, style, rotation);
  const { family, bold, italic } = coverFont(style);
  return (
    <g transform={`matrix(${matrix})`}>
      <rect width={width} height={height} fill={hexOf(style.fill)} />
      <g
        fill={hexOf(style.textColor)}
        fontFamily={CSS_FAMILY[family]}
        fontSize={size}
        fontWeight={bold ? 700 : undefined}
        fontStyle={italic ? 'italic' : undefined}
      >
        {lines.flatMap(({ y, pieces }) =>
          pieces.map(({ text, x, width, foreign }) => (
            <text
              key={`${x} ${y}`}
              transform={`matrix(1,0,0,-1,${x},${y})`}
              // The screen has these letters in a font of its own.
              {...(foreign && { textLength: width, lengthAdjust: 'spacingAndGlyphs' })}
            >
              {text}
            </text>
          )),
        )}
      </g>
    </g>
  );
}
