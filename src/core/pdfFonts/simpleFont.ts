import { dictAt, nameAt, numberAt, numbersAt, objectAt, textAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { blankOutlines } from './blankOutlines';
import { encodeGreedy, reverseMap } from './encodeGreedy';
import { type GlyphNames, simpleFontGlyphNames } from './encodings';
import type { DecodedGlyph, FontCodec, FontFacts } from './fontInfo';
import { glyphText } from './glyphText';
import { STANDARD_NAME, standardMetrics } from './standardFonts';
import { dingbatTable, symbolTable } from './symbolFonts';
import { isLacking, isUntold } from './untold';

const UNKNOWN_WIDTH = 500;

/** A font of one byte for each glyph: Type 1, TrueType and Type 3. */
export function simpleCodec(dict: PDFDict, facts: FontFacts, toUnicode: ReadonlyMap<number, string>): FontCodec {
  const isCounted = isNumberedAnew(dict, facts);
  const names = isCounted ? [] : simpleFontGlyphNames(dict);
  // A font that has no glyph for the space draws nothing for it all the same.
  if (names[32] === '.notdef') names[32] = 'space';
  const encoding = nameAt(dict, 'Encoding') ?? nameAt(dictAt(dict, 'Encoding'), 'BaseEncoding');
  /** The codes that WinAnsiEncoding leaves free show a bullet (ISO 32000-1, D.2). */
  const isBullet = (code: number) => encoding === 'WinAnsiEncoding' && code > 126 && !names[code];
  const widthOf = readWidths(dict, facts, names);
  const signs = symbolTable(facts.baseFont);
  const dingbats = /dingbats/i.test(facts.baseFont) ? dingbatTable() : undefined;

  /** What the font itself says of a code; undefined when the code has no name. */
  function ownText(code: number) {
    const name = names[code];
    if (facts.type3 && isNumbered(name, code)) return String.fromCharCode(code);
    return signs?.get(code) ?? (name === undefined ? undefined : (dingbats?.get(name) ?? glyphText(name)));
  }

  /** The glyphs of a Type 1 subset, if it lists them. */
  const held = new Set(textAt(dictAt(dict, 'FontDescriptor'), 'CharSet')?.split('/').slice(1));

  const isBlank = blankOutlines(dictAt(dict, 'FontDescriptor'));
  /** Where the codes are the numbers of the glyphs, that of the space draws nothing. */
  const isSpace = (code: number) => isCounted && widthOf(code).width > 0 && isBlank(code);

  const glyphs: (DecodedGlyph | undefined)[] = new Array(256).fill(undefined);
  function glyphOf(code: number): DecodedGlyph {
    const known = glyphs[code];
    if (known) return known;
    const listed = toUnicode.get(code);
    const { width, guessed } = widthOf(code);
    // Some lists give a control for it, or for what the font lacks: most often a narrow space.
    const isGap = !!listed && (names[code] === 'space' ? isUntold(listed) : isLacking(code, listed, width));
    const unicode =
      (isGap ? ownText(code) || ' ' : listed) ??
      ownText(code) ??
      (isBullet(code) ? '•' : undefined) ??
      (isSpace(code) ? ' ' : code >= 32 && code <= 126 && !isCounted ? String.fromCharCode(code) : '');
    glyphs[code] = { code, bytes: 1, raw: Uint8Array.of(code), unicode, width, vertical: undefined, guessed };
    return glyphs[code];
  }

  function canDraw({ code, unicode, width }: DecodedGlyph, used?: ReadonlySet<number>) {
    const blank = unicode.trim() === '';
    if (facts.type3) return blank ? width > 0 : objectAt(dictAt(dict, 'CharProcs'), names[code] ?? '') !== undefined;
    // A subset names all codes, as its texts may, but holds only the glyphs that its document has needed. Not all say so.
    const isListed = held.size ? held.has(names[code] ?? '') : toUnicode.has(code);
    if ((facts.subset || facts.embedded) && !isListed && !used?.has(code)) return false;
    return !facts.embedded || blank || width > 0;
  }

  let reverse: Map<string, number> | undefined;
  return {
    vertical: false,
    em: facts.type3 ? type3Em(dict) : 1,
    decode(bytes) {
      const decoded = new Array<DecodedGlyph>(bytes.length);
      for (let at = 0; at < bytes.length; at++) decoded[at] = glyphOf(bytes[at] as number);
      return decoded;
    },
    encode(text, used) {
      reverse ??= reverseMap([
        ...[...toUnicode].filter(([code]) => code <= 255),
        // A code that the map gives another text draws that one, whatever its name.
        ...names.map((_, code) => [code, toUnicode.get(code) ? '' : (ownText(code) ?? '')] as const),
      ]);
      const codes = encodeGreedy(text, reverse);
      if (!codes?.every(code => canDraw(glyphOf(code), used))) return null;
      return { codes, widths: codes.map(code => glyphOf(code).width) };
    },
    codeBytes: codes => Uint8Array.from(codes),
  };
}

/** Office programs count the glyphs of a subset from 1, some from 33: such codes mean nothing by themselves. */
function isNumberedAnew(dict: PDFDict, { subset, embedded }: FontFacts) {
  if (!subset || !embedded || nameAt(dict, 'Subtype') !== 'TrueType' || objectAt(dict, 'Encoding')) return false;
  const first = numberAt(dict, 'FirstChar') ?? 0;
  const widths = numbersAt(dict, 'Widths') ?? [];
  const controls = widths.slice(1 - Math.min(first, 1), 32 - first);
  // Other programs list all codes, with one width for those that draw nothing.
  const areLetters = widths.length < 127 || new Set(controls).size > 1;
  return first === 33 || (first <= 1 && !!controls[0] && areLetters);
}

/** TeX's bitmap fonts call each glyph by its code, "a65"; their letters stand where Latin-1 has them. */
const isNumbered = (name: string | undefined, code: number) =>
  ((code >= 32 && code <= 126) || code >= 192) && (name === `a${code}` || name === `${code}`);

function readWidths(dict: PDFDict, facts: FontFacts, names: GlyphNames) {
  const widths = numbersAt(dict, 'Widths');
  if (widths) {
    const first = numberAt(dict, 'FirstChar') ?? 0;
    const missing = numberAt(dictAt(dict, 'FontDescriptor'), 'MissingWidth') ?? 0;
    const scale = facts.type3 ? type3Scale(dict) : 1;
    return (code: number) => ({ width: (widths[code - first] ?? missing) * scale, guessed: false });
  }

  const metrics = standardMetrics(facts.baseFont, facts.family, facts.bold, facts.italic);
  const standard = !facts.embedded && !facts.type3 && STANDARD_NAME.test(facts.baseFont);
  return (code: number) => {
    const width: unknown = metrics.getWidthOfGlyph(names[code] ?? '');
    return typeof width === 'number' && width > 0
      ? { width, guessed: !standard }
      : { width: UNKNOWN_WIDTH, guessed: true };
  };
}

/** From the units of a Type 3 font to thousandths of the font size. */
const type3Scale = (dict: PDFDict) => 1000 * (numbersAt(dict, 'FontMatrix')?.[0] ?? 0.001);

/**
 * A Type 3 font chooses its own units, and need not be as high as its size: bitmap fonts count pixels and are set at a
 * size of 1 or 0.12. Widths far from those of letters betray that; a letter is about half as wide as its font is high.
 */
function type3Em(dict: PDFDict) {
  const widths = numbersAt(dict, 'Widths')?.filter((width): width is number => width !== undefined && width > 0) ?? [];
  const mean = (Math.abs(type3Scale(dict)) * widths.reduce((sum, width) => sum + width, 0)) / widths.length;
  return mean > 0 && (mean < 180 || mean > 2000) ? mean / 500 : 1;
}
