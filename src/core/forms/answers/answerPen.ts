import { formatName, hexString, operator } from '../../content/writeContent';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { drawnText, fontPieces, isRightToLeft } from '../../pdfFonts/fontPieces';
import { seenPieces } from '../../pdfFonts/fromRightToLeft';
import { fontDictOf, readFont } from '../../pdfFonts/readFont';
import { nearestStandard, standardFont } from '../../pdfFonts/standardFonts';
import { fontsIn } from '../../systemFonts/drawPiece';
import type { FontsFor } from '../../systemFonts/fontsFor';
import { type AnswerStyle, answerStyle, fontsNamed, writtenStyle } from './answerStyle';
import { type FontHeights, fontHeights } from './fontHeights';

/** Writes in the font of a field, and what that lacks in others. */
export interface AnswerPen extends Pick<AnswerStyle, 'size' | 'color'> {
  /** What its operators need: all that it writes shares them. */
  resources: PDFRef;
  heights: FontHeights;
  /** At a text size of one point. */
  widthOf(text: string): number;
  /** Operators for a text that begins where the one before it ends. */
  show(text: string, size: number): string[];
}

/** What one font shows of a text. */
interface Shown {
  fontName: string;
  string: string;
  width: number;
}

const EVERY_CODE: ReadonlySet<number> = new Set(Array.from({ length: 256 }, (_, code) => code));

export type PenFor = (widget: PDFDict) => AnswerPen;

/** For the widgets of a form. Most fields of a form write alike, and so with one pen. None writes in an `unusable` font. */
export function answerPens(
  form: PDFDict | undefined,
  fontsFor: FontsFor,
  unusable: ReadonlySet<PDFDict> = new Set(),
): PenFor {
  const styles = new Map<string, AnswerStyle>();
  const pens = new Map<string, AnswerPen>();
  return widget => {
    const written = writtenStyle(widget, form);
    const style = styles.get(written) ?? answerStyle(written);
    styles.set(written, style);
    const own = ownFont(style.fontName, widget, form, unusable);
    const key = `${written} ${own?.entry}`;
    const pen = pens.get(key) ?? createPen(widget.context, style, own, fontsFor);
    pens.set(key, pen);
    return pen;
  };
}

interface OwnFont {
  entry: PDFObject | undefined;
  font: FontInfo;
}

function createPen(context: PDFContext, style: AnswerStyle, own: OwnFont | undefined, fontsFor: FontsFor): AnswerPen {
  const { fontName, size, color, similar } = style;
  const font = own?.font;
  const resources = context.obj({ Font: own ? { [fontName]: own.entry } : {} }) as PDFDict;
  const { nameOf } = fontsIn(resources, fontsFor);

  function shownByOwn(text: string): Shown | undefined {
    if (!font || isRightToLeft(text)) return undefined;
    // A form brings its fonts for answers that nobody knows yet, so one that is no subset has all its letters.
    const encoded = font.encode(text, font.subset ? undefined : EVERY_CODE);
    if (!encoded) return undefined;
    const bytes = font.codeBytes(encoded.codes);
    // Without their widths, other readers draw letters one upon the other.
    if (font.decode(bytes).some(({ guessed }) => guessed)) return undefined;
    const width = encoded.widths.reduce((sum, width) => sum + width, 0) / 1000;
    return { fontName, string: hexString(bytes), width };
  }

  const shownByOthers = (text: string, pieces = fontPieces(text)): Shown[] =>
    pieces
      .flatMap(piece => fontsFor(piece, font ?? similar))
      .map(({ font, text, width }) => ({ fontName: nameOf(font), string: String(font.encodeText(text)), width }));

  const known = new Map<string, readonly Shown[]>();
  function shown(text: string): readonly Shown[] {
    const before = known.get(text);
    if (before) return before;
    const drawn = drawnText(text).replaceAll('\xa0', ' ');
    const whole = shownByOwn(drawn);
    const parts = whole
      ? [whole]
      : isRightToLeft(drawn)
        ? seenPieces(drawn).flatMap(piece => shownByOwn(piece.text) ?? shownByOthers(piece.text, [piece]))
        : stretches(drawn, word => !!shownByOwn(word)).flatMap(
            stretch => shownByOwn(stretch) ?? shownByOthers(stretch),
          );
    known.set(text, parts);
    return parts;
  }

  return {
    resources: context.register(resources),
    size,
    color,
    heights: font
      ? fontHeights(fontDictOf(font), nearestStandard(font.baseFont, font.family, font.bold, font.italic))
      : fontHeights(undefined, standardFont(similar)),
    widthOf: text => shown(text).reduce((sum, { width }) => sum + width, 0),
    show: (text, size) =>
      shown(text).map(({ fontName, string }) => `${formatName(fontName)} ${operator('Tf', size)} ${string} Tj`),
  };
}

function ownFont(
  name: string,
  widget: PDFDict,
  form: PDFDict | undefined,
  unusable: ReadonlySet<PDFDict>,
): OwnFont | undefined {
  const fonts = fontsNamed(name, widget, form);
  if (fonts.some(({ dict }) => unusable.has(dict))) return undefined;
  for (const { entry, dict } of fonts) {
    try {
      return { entry, font: readFont(dict) };
    } catch {
      // Another one has its letters.
    }
  }
  return undefined;
}

/** Cut between words where the field's font and others take turns. */
function stretches(text: string, isOwn: (word: string) => boolean): string[] {
  const found: { text: string; own: boolean }[] = [];
  for (const word of text.match(/\S+\s*|\s+/g) ?? []) {
    const [last, own] = [found.at(-1), isOwn(word)];
    if (last?.own === own) last.text += word;
    else found.push({ text: word, own });
  }
  return found.map(stretch => stretch.text);
}
