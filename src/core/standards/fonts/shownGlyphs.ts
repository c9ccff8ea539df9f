import { dictAt, nameAt, numberAt, numbersAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { bytesToNumber } from '../../pdf/strings';
import { readCidMetrics } from '../../pdfFonts/cidMetrics';
import { cidOf } from '../../pdfFonts/cmap';
import { readCMaps } from '../../pdfFonts/compositeFont';
import { baseEncoding, simpleFontGlyphNames } from '../../pdfFonts/encodings';
import { glyphText, LIGATURES } from '../../pdfFonts/glyphText';
import type { FontUse } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';
import type { TrueTypeProgram } from './programs/trueTypeProgram';
import { type Program, programOf } from './readProgram';
import { cidFontOf, descriptorOf } from './usedFonts';

export interface ShownGlyph {
  code: number;
  /** As `FontUse` has it. */
  how: number;
  /** In the program: 0 is the sign for a missing letter. Undefined when the program lacks what the font names. */
  glyph: number | undefined;
  /** By which a composite font knows it. */
  cid?: number;
  /** In thousandths of the font size, as the font's dictionary says; undefined when it doesn't. */
  width: number | undefined;
}

const SYMBOLIC = 4;
export const isSymbolic = (font: PDFDict) => ((numberAt(descriptorOf(font), 'Flags') ?? 0) & SYMBOLIC) !== 0;

const knownGlyphs = () => new Map<PDFDict, readonly ShownGlyph[]>();

/** What is shown of the program of a font; nothing of one that can't be read. */
export function shownGlyphs({ font, codes }: FontUse, seen: Inspection): readonly ShownGlyph[] {
  const known = seen.once(knownGlyphs);
  const program = programOf(font, seen);
  if (!program || program.kind === 'damaged') return [];
  const glyphs = known.get(font) ?? readGlyphs(font, codes, program);
  known.set(font, glyphs);
  return glyphs;
}

/** After a change of the font. */
export const forgetGlyphs = (font: PDFDict, seen: Inspection) => seen.once(knownGlyphs).delete(font);

type Sound = Exclude<Program, { kind: 'damaged' }>;

function readGlyphs(font: PDFDict, codes: FontUse['codes'], program: Sound): ShownGlyph[] {
  const read = nameAt(font, 'Subtype') === 'Type0' ? compositeGlyphs(font, program) : simpleGlyphs(font, program);
  return Array.from(codes, ([code, how]) => ({ code, how, ...read(code) }));
}

type Read = (code: number) => Pick<ShownGlyph, 'glyph' | 'cid' | 'width'>;

function compositeGlyphs(font: PDFDict, program: Sound): Read {
  const cidFont = cidFontOf(font);
  const cmaps = cmapsOf(font);
  const metrics = readCidMetrics(cidFont, false);
  // Outlines that are a program by themselves number their glyphs on their own.
  const map = program.kind === 'Compact' ? undefined : readableBytes(streamAt(cidFont, 'CIDToGIDMap'));
  return code => {
    const cid = cmaps.reduce<number | undefined>((found, cmap) => found ?? cidOf(cmap, code), undefined) ?? 0;
    const mapped = map && bytesToNumber(map, 2 * cid, 2 * cid + 2);
    const glyph = mapped === undefined ? program.glyphOfCid(cid) : mapped < program.glyphCount ? mapped : undefined;
    return { glyph, cid, width: metrics(cid).width };
  };
}

function cmapsOf(font: PDFDict) {
  try {
    return readCMaps(objectAt(font, 'Encoding'));
  } catch {
    // Named, but not known: a finding of its own.
    return readCMaps(undefined);
  }
}

function simpleGlyphs(font: PDFDict, program: Sound): Read {
  const widths = numbersAt(font, 'Widths');
  const first = numberAt(font, 'FirstChar') ?? 0;
  const missing = numberAt(dictAt(font, 'FontDescriptor'), 'MissingWidth') ?? 0;
  const glyphOf = 'maps' in program && program.maps.length ? trueTypeGlyphs(font, program) : namedGlyphs(font, program);
  return code => ({ glyph: glyphOf(code), width: widths && (widths[code - first] ?? missing) });
}

function namedGlyphs(font: PDFDict, program: Sound) {
  const names = simpleFontGlyphNames(font);
  return (code: number) => (names[code] === undefined ? 0 : program.glyphNamed(names[code]));
}

const [MACINTOSH, WINDOWS] = [1, 3];
/** Where symbolic fonts put their codes. */
const SYMBOL_CODES = [0, 0xf000, 0xf100, 0xf200];

/** The two ways in which readers find the glyphs of a TrueType program. */
export function glyphWays(program: TrueTypeProgram) {
  const mapOf = (platform: number, encoding: number) =>
    program.maps.find(map => map.platform === platform && map.encoding === encoding)?.glyphs;
  const [symbols, roman, unicode] = [mapOf(WINDOWS, 0), mapOf(MACINTOSH, 0), mapOf(WINDOWS, 1)];
  const romanNames = baseEncoding('MacRomanEncoding');
  return {
    hasCharacters: unicode !== undefined,
    byCode(code: number) {
      for (const start of SYMBOL_CODES) {
        const glyph = symbols?.get(start + code);
        if (glyph) return glyph;
      }
      return roman?.get(code);
    },
    byName(name: string | undefined) {
      if (!name) return undefined;
      return unicode?.get(characterNamed(name)) || roman?.get(romanNames.indexOf(name)) || program.glyphNamed(name);
    },
  };
}

/** As standards ask it: by the font's flag. */
function trueTypeGlyphs(font: PDFDict, program: TrueTypeProgram) {
  const { byCode, byName } = glyphWays(program);
  const names = simpleFontGlyphNames(font);
  const isByCode = isSymbolic(font) || !objectAt(font, 'Encoding');
  return (code: number) => {
    if (isByCode) return byCode(code) || byName(names[code]) || 0;
    // A code without a name is that of no letter, whatever the program has there.
    return byName(names[code]) || (names[code] && byCode(code)) || 0;
  };
}

/** -1 when the name says nothing. */
export function characterNamed(name: string) {
  const text = glyphText(name);
  return (LIGATURES.get(text) ?? text).codePointAt(0) ?? -1;
}
