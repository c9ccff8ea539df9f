import { CSS_FAMILY } from '../../../../core/addedObjects/cssFamily';
import type { FontPiece } from '../../../../core/pdfFonts/fontPieces';
import type { StandardStyle } from '../../../../core/systemFonts/drawPiece';

interface FontPieceSvgProps extends FontPiece {
  x: number;
  y: number;
  width: number;
  size: number;
  font: StandardStyle;
  fill?: string;
}

/** A piece of text in the same place, and as wide, as in the file. */
export const FontPieceSvg = ({ text, x, y, width, size, font, foreign, fill }: FontPieceSvgProps) => (
  <text
    x={x}
    y={y}
    fill={fill}
    fontFamily={CSS_FAMILY[font.family]}
    fontSize={size}
    fontWeight={font.bold ? 700 : undefined}
    fontStyle={font.italic ? 'italic' : undefined}
    // The screen has these letters in a font of its own.
    {...(foreign && { textLength: width, lengthAdjust: 'spacingAndGlyphs' })}
  >
    {text}
  </text>
);
