// Where everything stands in a visible signature. The file and the preview are both drawn from it.
import type { Rgb } from '../geometry/color';
import type { Size } from '../geometry/geometry';
import { drawnText, type FontPiece, fontPieces, pieceWidth } from '../pdfFonts/fontPieces';
import { standardFont } from '../pdfFonts/standardFonts';
import { startOf } from '../pdfFonts/startOf';
import type { StandardStyle } from '../systemFonts/drawPiece';
import type { SignatureLookOptions } from './request';
import { previewLines, type SignatureLine, type SignatureLines } from './signatureLines';

/** In points, from the lower left corner and upwards, as the signature is read. */
export interface AppearanceLayout {
  logo: Box | null;
  /** Of the handwritten signature. */
  image: Box | null;
  texts: AppearanceText[];
}

export interface Box extends Size {
  x: number;
  y: number;
}

export interface AppearanceText {
  /** Of its baseline. */
  y: number;
  size: number;
  font: StandardStyle;
  color: Rgb;
  pieces: (FontPiece & { x: number; width: number })[];
}

/** Of the logo, which lies behind everything. */
export const LOGO_OPACITY = 0.25;

const INK: Rgb = [0.1, 0.1, 0.1];
const LARGE_NAME_INK: Rgb = [0.1, 0.1, 0.3];
const LARGEST_TEXT = 11;
const READABLE_TEXT = 7;
const SMALLEST_TEXT = 4;
// As parts of the text size.
const LINE_HEIGHT = 1.22;
const DESCENT = 0.22;
const NAME_SCALE = 1.25;
/** Of the width: what the handwritten signature or the large name has. */
const SIDE = 0.42;

/** `pictures` are as large as their pixels. */
export function appearanceLayout(
  { width, height }: Size,
  lines: SignatureLines,
  look: SignatureLookOptions,
  pictures: { logo?: Size; image?: Size },
): AppearanceLayout {
  const margin = Math.max(2, 0.06 * Math.min(width, height));
  const inner: Box = { x: margin, y: margin, width: width - 2 * margin, height: height - 2 * margin };
  const side: Box = { ...inner, x: look.rtl ? (1 - SIDE) * width : margin, width: SIDE * width - margin };
  const largeName = !pictures.image && look.nameGraphic ? drawnText(lines.name).trim() : '';
  const textWidth = pictures.image || largeName ? (1 - SIDE) * width - 2 * margin : inner.width;
  const textBox: Box = {
    ...inner,
    x: look.rtl ? margin : width - margin - textWidth,
    width: Math.max(1, textWidth),
  };
  return {
    logo: pictures.logo ? fitted(pictures.logo, inner) : null,
    image: pictures.image ? fitted(pictures.image, side) : null,
    texts: [
      ...(largeName ? [largeText(largeName, side, !!look.rtl)] : []),
      ...textBlock(previewLines(look, lines), textBox, !!look.rtl),
    ],
  };
}

/** As large as the box allows, in its middle. */
function fitted(picture: Size, box: Box): Box {
  const scale = Math.max(0, Math.min(box.width / picture.width, box.height / picture.height));
  const [width, height] = [picture.width * scale, picture.height * scale];
  return { x: box.x + (box.width - width) / 2, y: box.y + (box.height - height) / 2, width, height };
}

function largeText(name: string, box: Box, atRight: boolean): AppearanceText {
  const font: StandardStyle = { family: 'helvetica', bold: true, italic: true };
  const size = Math.max(SMALLEST_TEXT, Math.min(0.6 * box.height, box.width / widthOf(name, font, 1)));
  const y = box.y + (box.height - 0.7 * size) / 2;
  return { y, size, font, color: LARGE_NAME_INK, pieces: placed(shortened(name, font, size, box), box, atRight) };
}

interface Row {
  text: string;
  font: StandardStyle;
  /** Of the text size. */
  scale: number;
}

function textBlock(lines: readonly SignatureLine[], box: Box, atRight: boolean): AppearanceText[] {
  const { rows, size } = fittedRows(
    lines.map(({ text, bold }) => ({
      text: drawnText(text),
      font: { family: 'helvetica', bold, italic: false },
      scale: bold ? NAME_SCALE : 1,
    })),
    box,
  );
  let y = box.y + (box.height + heightOf(rows) * size) / 2;
  return rows.map(({ text, font, scale }) => {
    const own = size * scale;
    y -= LINE_HEIGHT * own;
    return {
      y: y + DESCENT * own,
      size: own,
      font,
      color: INK,
      pieces: placed(shortened(text, font, own, box), box, atRight),
    };
  });
}

/** At a text size of one point. */
const heightOf = (rows: readonly Row[]) => rows.reduce((sum, { scale }) => sum + LINE_HEIGHT * scale, 0);

/** As large as possible. One long reason would make all the rest too small to read: it goes on in further rows. */
function fittedRows(rows: readonly Row[], { width, height }: Box): { rows: readonly Row[]; size: number } {
  const inOneLine = rows.map(({ text, font, scale }) => width / widthOf(text, font, scale));
  const size = Math.min(LARGEST_TEXT, height / heightOf(rows), ...inOneLine);
  if (size >= READABLE_TEXT) return { rows, size };
  for (let size = READABLE_TEXT; size > SMALLEST_TEXT; size -= 0.5) {
    const broken = rows.flatMap(row => brokenRow(row, width / size));
    const fits = broken.every(({ text, font, scale }) => widthOf(text, font, scale * size) <= width);
    if (fits && heightOf(broken) * size <= height) return { rows: broken, size };
  }
  return { rows, size: Math.max(SMALLEST_TEXT, size) };
}

/** Between words. `width` is that of the box at a text size of one point. */
function brokenRow({ text, ...row }: Row, width: number): Row[] {
  const lines: string[] = [];
  for (const word of text.split(' ')) {
    const longer = lines.length ? `${lines.at(-1)} ${word}` : word;
    if (lines.length && widthOf(longer, row.font, row.scale) <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines.map(text => ({ text, ...row }));
}

type Measured = FontPiece & { width: number };

const measured = (text: string, font: StandardStyle, size: number): Measured[] =>
  fontPieces(text).map(piece => ({ ...piece, width: pieceWidth(piece, standardFont(font), size) }));

const widthOf = (text: string, font: StandardStyle, size: number) => total(measured(text, font, size));
const total = (pieces: readonly Measured[]) => pieces.reduce((sum, { width }) => sum + width, 0);

/** What was made to fit may come out wider by what numbers are rounded. */
const ROUNDING = 1e-6;

/** The text, or as much of it as fits before "…". */
function shortened(text: string, font: StandardStyle, size: number, { width }: Box): Measured[] {
  const fits = (part: string) => widthOf(part, font, size) <= width + ROUNDING;
  const cut = (part: string) => `${part.trimEnd()}…`;
  return measured(fits(text) ? text : cut(startOf(text, part => fits(cut(part)))), font, size);
}

function placed(pieces: readonly Measured[], box: Box, atRight: boolean) {
  let end = atRight ? box.x + box.width - total(pieces) : box.x;
  return pieces.map(piece => {
    const x = end;
    end += piece.width;
    return { ...piece, x };
  });
}
