import { fillColor, operator, place } from '../../content/writeContent';
import type { Point } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { drawnText, type FontPiece, pieceWidth } from '../../pdfFonts/fontPieces';
import { seenPieces } from '../../pdfFonts/fromRightToLeft';
import { standardFont } from '../../pdfFonts/standardFonts';
import { drawPiece, type TextFonts } from '../../systemFonts/drawPiece';
import type { Callout, FreeText, Stamp } from '../annotation';
import { stampLayout } from '../stamps';
import { placedText } from '../text/placedText';
import type { RichSegment } from '../text/richLayout';
import { dashes, pathOf, roundedPath, strokeColor, strokeStyle } from './contentPaths';

/** The text of a box or callout. */
export function drawWritten(comment: FreeText | Callout, fonts: TextFonts): string[] {
  const { matrix, height } = localFrame(comment.rect, comment.rotation);
  const { pieces, strokes } = placedText(comment);
  return [
    place(matrix),
    fillColor(comment.color),
    ...pieces.flatMap(({ x, y, ...piece }) => drawPiece({ ...piece, at: [x, height - y] }, fonts)),
    strokeColor(comment.color),
    ...strokes.flatMap(({ x, y, length, width, dash }) => [
      operator('w', width),
      dashes(dash),
      pathOf([
        [x, height - y],
        [x + length, height - y],
      ]),
      'S',
    ]),
  ];
}

type TextStamp = Pick<Stamp, 'rect' | 'rotation' | 'label' | 'sublabel' | 'color'>;

/** A stamp without a picture. */
export function drawTextStamp({ rect, rotation, label, sublabel, color }: TextStamp, fonts: TextFonts): string[] {
  const { matrix, width, height } = localFrame(rect, rotation);
  const layout = stampLayout(label, sublabel, width, height);
  return [
    place(matrix),
    strokeStyle({ color, width: 2.5 }),
    roundedPath([1.5, 1.5, width - 1.5, height - 1.5], 6),
    'S',
    fillColor(color),
    ...layout.label.flatMap(line => drawLine(line, true, fonts)),
    ...(layout.sublabel ? drawLine(layout.sublabel, false, fonts) : []),
  ];
}

interface PlacedLine {
  text: string;
  x: number;
  y: number;
  size: number;
}

function drawLine({ text, x, y, size }: PlacedLine, bold: boolean, fonts: TextFonts) {
  const font = { family: 'helvetica', bold, italic: false } as const;
  const widthOf = (piece: FontPiece) => pieceWidth(piece, standardFont(font), size);
  const segments = seenPieces(drawnText(text)).map(piece => ({ ...piece, size, font, width: widthOf(piece) }));
  return drawSegments(segments, [x, y], fonts);
}

/** A line of text, from the beginning of its baseline. */
export function drawSegments(
  segments: readonly Omit<RichSegment, 'rise'>[],
  [x, y]: Point,
  fonts: TextFonts,
): string[] {
  let start = x;
  return segments.flatMap(({ text, foreign, font, size, width }) => {
    const at: Point = [start, y];
    start += width;
    return drawPiece({ text, foreign, at, width, size, font }, fonts);
  });
}
