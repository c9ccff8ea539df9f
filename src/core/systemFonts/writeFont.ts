// The PDF objects of an embedded face: a composite font with two-byte codes (ISO 32000, 9.7 to 9.9).
import type { Font, Glyph } from 'fontkit';
import { type PDFContext, type PDFObject, type PDFRef, PDFString } from '../pdf/pdflib';
import { bigEndian16 } from '../pdfFonts/sfnt';
import { toUnicode } from '../pdfFonts/toUnicode';
import { fontProgram } from './fontProgram';

export type WrittenGlyph = Pick<Glyph, 'id' | 'codePoints' | 'advanceWidth'>;

export interface WrittenFace {
  font: Font;
  /** The face's file, when no glyph may be left out. */
  wholeFile: Uint8Array | null;
  /** By code. */
  glyphs: WrittenGlyph[];
}

/** Enters a part of the font in the document, in place of the one that had this name. */
export type PutPart = (part: string, object: PDFObject) => PDFRef;

export const FLAGS = { fixedPitch: 1, serif: 2, symbolic: 4, nonSymbolic: 32, italic: 64 };

/** The font's own name, as far as every reader takes it. */
export const postscriptName = (font: Font) => font.postscriptName?.replace(/[^\w.-]/g, '').slice(0, 63) || 'Font';

/** Returns the font dictionary. */
export function writeFont(context: PDFContext, { font, wholeFile, glyphs }: WrittenFace, put: PutPart) {
  const glyphIds = glyphs.map(glyph => glyph.id);
  const program = fontProgram(font, glyphIds, wholeFile);
  const cmap = toUnicode(glyphs.map(glyph => String.fromCodePoint(...glyph.codePoints)));
  const name = wholeFile ? postscriptName(font) : `${subsetTag(`${glyphIds} ${cmap}`)}+${postscriptName(font)}`;
  const stream = (part: string, content: string | Uint8Array, entries = {}) =>
    put(part, context.flateStream(content, entries));

  const descriptor = context.obj({
    Type: 'FontDescriptor',
    FontName: name,
    ...metrics(font),
    ...(program.kind === 'CFF'
      ? { FontFile3: stream('program', program.bytes, { Subtype: 'CIDFontType0C' }) }
      : { FontFile2: stream('program', program.bytes, { Length1: program.bytes.length }) }),
    // PDF/A-1 wants a subset to list its codes.
    ...(!wholeFile && { CIDSet: stream('codes', firstBits(glyphs.length)) }),
  });
  const cidFont = context.obj({
    Type: 'Font',
    BaseFont: name,
    ...(program.kind === 'CFF'
      ? { Subtype: 'CIDFontType0' }
      : { Subtype: 'CIDFontType2', CIDToGIDMap: stream('glyphOfCode', bigEndian16(program.glyphOfCode)) }),
    CIDSystemInfo: { Registry: PDFString.of('Adobe'), Ordering: PDFString.of('Identity'), Supplement: 0 },
    FontDescriptor: put('descriptor', descriptor),
    W: [0, glyphs.map(glyph => inThousandths(font, glyph.advanceWidth))],
  });
  return context.obj({
    Type: 'Font',
    Subtype: 'Type0',
    BaseFont: name,
    Encoding: 'Identity-H',
    DescendantFonts: [put('cidFont', cidFont)],
    ToUnicode: stream('toUnicode', cmap),
  });
}

export const inThousandths = (font: Font, units: number) => Number(((units * 1000) / font.unitsPerEm).toFixed(4));

export function metrics(font: Font) {
  const { post } = font as { post?: { italicAngle: number; isFixedPitch: number } };
  const { minX, minY, maxX, maxY } = font.bbox;
  return {
    Flags: FLAGS.symbolic | (post?.isFixedPitch ? FLAGS.fixedPitch : 0) | (post?.italicAngle ? FLAGS.italic : 0),
    FontBBox: [minX, minY, maxX, maxY].map(units => inThousandths(font, units)),
    ItalicAngle: post?.italicAngle ?? 0,
    Ascent: inThousandths(font, font.ascent),
    Descent: inThousandths(font, font.descent),
    CapHeight: inThousandths(font, font.capHeight || font.ascent),
    // Stands for "unknown".
    StemV: 0,
  };
}

/**
 * Six capitals from what the subset holds (FNV-1a). Readers and printers take two subsets of one name for the same,
 * also when an earlier save or another document has brought one of them.
 */
export function subsetTag(content: string) {
  let hash = 0x811c9dc5;
  for (let at = 0; at < content.length; at++) hash = Math.imul(hash ^ content.charCodeAt(at), 0x01000193) >>> 0;
  let tag = '';
  for (let place = 0; place < 6; place++) {
    tag += String.fromCharCode(65 + (hash % 26));
    hash = Math.floor(hash / 26) + place * 7919;
  }
  return tag;
}

const firstBits = (count: number) =>
  Uint8Array.from({ length: Math.ceil(count / 8) }, (_, at) => 0xff00 >> Math.min(count - 8 * at, 8));
