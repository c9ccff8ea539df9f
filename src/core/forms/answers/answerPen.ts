// The font, the size and the colour in which a field writes its answers (ISO 32000-1, 12.7.3.3).
import { parseDefaultAppearance } from '../../comments/file/defaultAppearance';
import { isName, isNumber } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { formatName, formatOperand, hexString, operator } from '../../content/writeContent';
import { asBytes, asDict, dictAt, entryAt, inheritedAt, objectAt, setEntry, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { drawnText, fontPieces, isRightToLeft } from '../../pdfFonts/fontPieces';
import { readFont } from '../../pdfFonts/readFont';
import { fontsIn } from '../../systemFonts/drawPiece';
import type { FontsFor } from '../../systemFonts/fontsFor';
import { type FontHeights, fontHeights } from './fontHeights';

export interface AnswerPen {
  /** 0 for one that fits the field. */
  size: number;
  /** The operator that sets it. */
  color: string;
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

/** `resources` are those of the new picture alone, and get the fonts that it uses. */
export function answerPen(
  widget: PDFDict,
  form: PDFDict | undefined,
  resources: PDFDict,
  fontsFor: FontsFor,
): AnswerPen {
  const written = asBytes(inheritedAt(widget, 'DA') ?? objectAt(form, 'DA')) ?? new Uint8Array();
  const operations = parseContent(written);
  const [nameOperand, size] = operations.findLast(({ op }) => op === 'Tf')?.args ?? [];
  const color = operations.findLast(({ op }) => ['g', 'rg', 'k'].includes(op));
  const name = isName(nameOperand) ? nameOperand.v : '';
  const font = ownFont(name, widget, form, resources);
  const style = font ?? {
    ...{ family: 'helvetica' as const, bold: false, italic: false },
    ...parseDefaultAppearance(latin1(written)).font,
  };
  const { nameOf } = fontsIn(resources, fontsFor);

  function shownByOwn(text: string): Shown | undefined {
    if (!font || isRightToLeft(text)) return undefined;
    // A form brings its fonts for answers that nobody knows yet, so one that is no subset has all its letters.
    const encoded = font.encode(text, font.subset ? undefined : EVERY_CODE);
    if (!encoded) return undefined;
    const width = encoded.widths.reduce((sum, width) => sum + width, 0) / 1000;
    return { fontName: name, string: hexString(font.codeBytes(encoded.codes)), width };
  }

  const shownByOthers = (text: string): Shown[] =>
    fontPieces(text)
      .flatMap(piece => fontsFor(piece, style))
      .map(({ font, text, width }) => ({ fontName: nameOf(font), string: String(font.encodeText(text)), width }));

  const known = new Map<string, readonly Shown[]>();
  function shown(text: string): readonly Shown[] {
    const before = known.get(text);
    if (before) return before;
    const drawn = drawnText(text).replaceAll('\xa0', ' ');
    const whole = shownByOwn(drawn);
    const parts = whole
      ? [whole]
      : stretches(drawn, word => !!shownByOwn(word)).flatMap(stretch => shownByOwn(stretch) ?? shownByOthers(stretch));
    known.set(text, parts);
    return parts;
  }

  return {
    size: isNumber(size) && size > 0 ? size : 0,
    color: color ? `${color.args.map(formatOperand).join(' ')} ${color.op}` : '0 g',
    heights: fontHeights(font, style),
    widthOf: text => shown(text).reduce((sum, { width }) => sum + width, 0),
    show: (text, size) =>
      shown(text).map(({ fontName, string }) => `${formatName(fontName)} ${operator('Tf', size)} ${string} Tj`),
  };
}

/** The font of the field's own form, of the picture that it has, or of the page. Many forms don't list all of theirs. */
function ownFont(name: string, widget: PDFDict, form: PDFDict | undefined, resources: PDFDict): FontInfo | undefined {
  const holders = [
    dictAt(form, 'DR'),
    dictAt(streamAt(dictAt(widget, 'AP'), 'N')?.dict, 'Resources'),
    asDict(inheritedAt(dictAt(widget, 'P') ?? widget, 'Resources')),
  ];
  for (const fonts of holders.map(holder => dictAt(holder, 'Font'))) {
    const dict = dictAt(fonts, name);
    if (!dict) continue;
    try {
      const font = readFont(dict);
      setEntry(resources, 'Font', { [name]: entryAt(fonts, name) });
      return font;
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
