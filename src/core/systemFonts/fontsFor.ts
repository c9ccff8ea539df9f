import type { PDFDocument, PDFFont } from '../pdf/pdflib';
import { type FontPiece, isRightToLeft, lettersOf, plainLetter } from '../pdfFonts/fontPieces';
import { standardFont, standardTextWidth } from '../pdfFonts/standardFonts';
import { isWinAnsi } from '../pdfFonts/winAnsi';
import { fontHasGlyph, fontTextWidth, type LetterFont, type SystemFontFace } from './systemFonts';

interface Style {
  bold: boolean;
  italic: boolean;
}

/** What one font writes of a piece. */
export interface WrittenPart {
  font: PDFFont;
  text: string;
  /** At a text size of one point. */
  width: number;
}

export type FontsFor = (piece: FontPiece, style: Style & { family: string }) => WrittenPart[];

/**
 * Gives what chooses the fonts of a document that is being written, and embeds them. All who write texts ask it, so that
 * the file has each font once, with the letters that are used. `onMissing` hears of those that could not be written.
 */
export async function createFontsFor(
  out: PDFDocument,
  installed: readonly LetterFont[] = [],
  onMissing?: (letter: string) => void,
): Promise<FontsFor> {
  const faces = installed.length ? await readFaces(installed) : [];
  const embedFace = faces.length ? (await import('./embedFace')).embedFace : undefined;
  const fonts = new Map<unknown, PDFFont>();
  const once = (key: unknown, embed: () => PDFFont) => {
    const font = fonts.get(key) ?? embed();
    fonts.set(key, font);
    return font;
  };

  /** The text in another font; nothing when no font has all of it. */
  function foreignPart(text: string, style: Style): WrittenPart | undefined {
    const unlike = ({ bold, italic }: Style) => Number(bold !== style.bold) + Number(italic !== style.italic);
    const face = faces.toSorted((a, b) => unlike(a) - unlike(b)).find(face => fontHasGlyph(face, text));
    if (!face || !embedFace) return undefined;
    const font = once(face, () => embedFace(out, face.font, face.subset ? null : face.bytes));
    return { font, text, width: fontTextWidth(face, text, 1) };
  }

  function plainPart(text: string, style: Style & { family: string }): WrittenPart {
    const name = standardFont(style);
    return { font: once(name, () => out.embedStandardFont(name)), text, width: standardTextWidth(name, text, 1) };
  }

  function similarPart(letter: string, style: Style & { family: string }): WrittenPart {
    const similar = isWinAnsi(letter) ? letter : plainLetter(letter);
    if (similar === undefined) onMissing?.(letter);
    return plainPart(similar ?? '?', style);
  }

  /** From left to right. A letter that no font has is written as the one that is most like it. */
  return ({ text, foreign }, style) => {
    if (!foreign) return [plainPart(text, style)];
    return inDrawingOrder(text).flatMap(
      part =>
        foreignPart(part, style) ??
        lettersOf(part).map(letter => foreignPart(letter, style) ?? similarPart(letter, style)),
    );
  };
}

/** Without those that can't be read. */
export async function readFaces(files: readonly LetterFont[]): Promise<(LetterFont & SystemFontFace)[]> {
  const { parseFace } = await import('./parseFace');
  return files.flatMap(file => {
    try {
      return [{ ...file, font: parseFace(file.bytes) }];
    } catch {
      return [];
    }
  });
}

/** In a text that reads from right to left, numbers don't. The font library turns each part that does. */
const inDrawingOrder = (text: string) =>
  isRightToLeft(text) ? (text.match(/\d+(?:[.,:/]\d+)*|\D+/g) ?? []).reverse() : [text];
