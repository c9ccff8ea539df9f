import { addResource } from '../content/resources';
import { formatName, operator } from '../content/writeContent';
import type { Point } from '../geometry/geometry';
import type { PDFDict, PDFFont } from '../pdf/pdflib';
import type { FontPiece } from '../pdfFonts/fontPieces';
import type { StandardFamily } from '../pdfFonts/standardFonts';
import type { FontsFor } from './fontsFor';

/** The name under which what is being drawn finds a font. */
export interface TextFonts {
  fontsFor: FontsFor;
  nameOf(font: PDFFont): string;
}

/** Each font gets one name in the resources with which the texts are drawn. They must be of this content alone. */
export function fontsIn(resources: PDFDict, fontsFor: FontsFor): TextFonts {
  const names = new Map<PDFFont, string>();
  return {
    fontsFor,
    nameOf(font) {
      const name = names.get(font) ?? addResource(resources, 'Font', font.ref);
      names.set(font, name);
      return name;
    },
  };
}

export interface StandardStyle {
  family: StandardFamily;
  bold: boolean;
  italic: boolean;
}

interface Piece extends FontPiece {
  /** Where its baseline begins. */
  at: Point;
  width: number;
  size: number;
  font: StandardStyle;
}

/** Operators for one piece of a line. A foreign piece is stretched to its width. */
export function drawPiece({ at, width, size, font, ...piece }: Piece, { fontsFor, nameOf }: TextFonts): string[] {
  const parts = fontsFor(piece, font);
  const natural = parts.reduce((sum, part) => sum + part.width * size, 0);
  const stretch = piece.foreign && natural > 0 ? width / natural : 1;
  return [
    `BT ${operator('Tz', 100 * stretch)} ${operator('Td', ...at)}`,
    ...parts.map(
      part => `${formatName(nameOf(part.font))} ${operator('Tf', size)} ${part.font.encodeText(part.text)} Tj`,
    ),
    'ET',
  ];
}
