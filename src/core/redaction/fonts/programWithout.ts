import { joinBytes } from '../../../shared/joinBytes';
import { deleteEntries, dictAt, nameAt, numberAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { cffGlyphs } from '../../pdfFonts/cffEncoding';
import { baseEncoding, simpleFontGlyphNames } from '../../pdfFonts/encodings';
import { emptyShapes } from './compactGlyphs';
import { type EmbeddedFont, glyphsOfCodes } from './embeddedFont';
import { emptyGlyphs } from './trueTypeGlyphs';
import { withoutLetters } from './type1Letters';

/** The codes of each font that shares a program. */
export type Codes = readonly (readonly [EmbeddedFont, ReadonlySet<number>])[];

/** The program of these fonts without the letters that only removed text had. Throws for one of a rare kind. */
export function programWithout(removed: Codes, used: Codes): PDFDict | PDFStream {
  const [[{ key, program, dict }]] = removed as [Codes[number]];
  if (key === 'CharProcs') return withoutDrawings(dict, removed, used);
  const without = { FontFile: withoutNames, FontFile2: withoutGlyphs, FontFile3: withoutShapes }[key];
  return without(program as PDFStream, removed, used);
}

function goneNames(removed: Codes, used: Codes): Set<string> {
  const namesOf = (codes: Codes) =>
    codes.flatMap(([{ dict }, codes]) => {
      const names = simpleFontGlyphNames(dict);
      return Array.from(codes, code => names[code] ?? '');
    });
  const stays = new Set(namesOf(used)).add('.notdef');
  return new Set(namesOf(removed).filter(name => !stays.has(name)));
}

function withoutDrawings(font: PDFDict, removed: Codes, used: Codes): PDFDict {
  const drawings = dictAt(font, 'CharProcs')?.clone() as PDFDict;
  deleteEntries(drawings, ...goneNames(removed, used));
  return drawings;
}

function withoutGlyphs(program: PDFStream, removed: Codes, used: Codes): PDFStream {
  const bytes = streamBytes(program);
  const glyphsOf = (codes: Codes) => codes.flatMap(([font, codes]) => [...glyphsOfCodes(font, bytes, codes)]);
  const left = emptyGlyphs(bytes, glyphsOf(removed), glyphsOf(used));
  return program.dict.context.flateStream(left, { Length1: left.length });
}

function withoutNames(program: PDFStream, removed: Codes, used: Codes): PDFStream {
  const bytes = streamBytes(program);
  const [end1 = 0, length2 = 0] = [numberAt(program.dict, 'Length1'), numberAt(program.dict, 'Length2')];
  const gone = goneNames(removed, used);
  const [clear, encrypted] = withoutLetters(bytes.subarray(0, end1), bytes.subarray(end1, end1 + length2), gone);
  const rest = bytes.subarray(end1 + length2);
  const lengths = { Length1: clear.length, Length2: encrypted.length, Length3: rest.length };
  return program.dict.context.flateStream(joinBytes([clear, encrypted, rest]), lengths);
}

function withoutShapes(program: PDFStream, removed: Codes, used: Codes): PDFStream {
  const { dict } = program;
  if (nameAt(dict, 'Subtype') === 'OpenType') throw new Error('an OpenType font');
  const bytes = streamBytes(program);
  const font = cffGlyphs(
    bytes,
    baseEncoding('StandardEncoding').filter(name => name !== undefined),
  );
  const glyphsOf = (codes: Codes) =>
    codes.flatMap(([{ cidFont, dict }, codes]) => {
      if (cidFont) return Array.from(codes, code => (font.isNumbered ? font.ids.indexOf(code) : code));
      const names = simpleFontGlyphNames(dict);
      return Array.from(codes, code => font.names.indexOf(names[code] ?? ''));
    });
  const stays = new Set(glyphsOf(used));
  const gone = glyphsOf(removed).filter(glyph => glyph > 0 && !stays.has(glyph));
  return dict.context.flateStream(emptyShapes(bytes, font, new Set(gone)), { Subtype: nameAt(dict, 'Subtype') });
}
