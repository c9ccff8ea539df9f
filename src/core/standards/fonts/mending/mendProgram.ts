import type { Standard } from '../../../metadata/standard';
import { nameAt, numberAt, objectAt, setEntries, setEntry, streamAt } from '../../../pdf/objects';
import { type PDFDict, type PDFStream, PDFString } from '../../../pdf/pdflib';
import { readableBytes, streamBytes } from '../../../pdf/streams/streamBytes';
import { sfntTable } from '../../../pdfFonts/sfnt';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { hasSoundProgram } from '../programFaults';
import { encryptedPlace } from '../programs/type1Program';
import { programOf, programStream } from '../readProgram';
import { forgetGlyphs, type ShownGlyph, shownGlyphs } from '../shownGlyphs';
import { cidFontOf, descriptorOf, usedFonts } from '../usedFonts';
import { describe } from './changeProgram';
import { embedCMap } from './embedCMap';

/** Part 1 doesn't know OpenType: its outlines are a program by themselves. */
export function mendProgram(use: FontUse, seen: Inspection, standard: Standard): boolean {
  const { font } = use;
  const program = programStream(font);
  if (!program || programOf(font, seen)?.kind !== 'OpenType') return false;
  const outlines = sfntTable(streamBytes(program.stream), 'CFF ');
  if (!outlines || nameAt(font, 'Subtype') === 'TrueType') return false;
  const isComposite = nameAt(font, 'Subtype') === 'Type0';
  const Subtype = isComposite ? 'CIDFontType0C' : 'Type1C';
  const { context } = font;
  const shown = shownGlyphs(use, seen);
  if (isComposite && !areClear(font, shown)) return false;
  describe(font, seen, {
    [program.key]: undefined,
    FontFile3: context.register(context.flateStream(outlines.slice(), { Subtype })),
  });
  return (!isComposite || numberAsProgram(use, seen, shown)) && hasSoundProgram(use, seen, standard);
}

/** Some readers take numbers without a table for those of the glyphs, others for those that the outlines give them. */
function areClear(font: PDFDict, shown: readonly ShownGlyph[]) {
  const cidFont = cidFontOf(font);
  if (nameAt(cidFont, 'Subtype') !== 'CIDFontType2' || streamAt(cidFont, 'CIDToGIDMap')) return true;
  return shown.every(({ cid, glyph }) => cid === glyph);
}

/**
 * Outlines that are a program by themselves have their own numbers for glyphs, and no table leads to them. Answers whether
 * the codes lead to them now.
 */
function numberAsProgram(use: FontUse, seen: Inspection, shown: readonly ShownGlyph[]): boolean {
  const { font } = use;
  const program = programOf(font, seen);
  const cidFont = cidFontOf(font)?.clone();
  if (!cidFont || !program || program.kind === 'damaged') return false;
  setEntries(cidFont, { Subtype: 'CIDFontType0', CIDToGIDMap: undefined });
  setEntry(font, 'DescendantFonts', [font.context.register(cidFont)]);
  const numbers = new Map(shown.map(({ code, glyph }) => [code, glyph ? (program.cids[glyph - 1] ?? 0) : 0]));
  forgetGlyphs(font, seen);
  if (shown.every(({ code, cid }) => numbers.get(code) === cid)) return true;

  const widths = new Map(shown.map(({ code, width = 0 }) => [numbers.get(code) ?? 0, width]));
  // A glyph may have had several numbers, each with a width of its own.
  const isClear = shown.every(({ code, width = 0 }) => widths.get(numbers.get(code) ?? 0) === width);
  if (!isClear || objectAt(cidFont, 'W2')) return false;
  const CIDSystemInfo = { Registry: PDFString.of('Adobe'), Ordering: PDFString.of('Identity'), Supplement: 0 };
  setEntries(cidFont, { W: Array.from(widths, ([number, width]) => [number, [width]]).flat(), CIDSystemInfo });
  return embedCMap(use, code => numbers.get(code));
}

/** Puts right what programs and their descriptions say of themselves, which readers pass over. */
export function tidyPrograms(seen: Inspection) {
  for (const { font } of usedFonts(seen)) {
    const descriptor = descriptorOf(font);
    if (descriptor) setEntries(descriptor, { Type: 'FontDescriptor' });
    const program = programStream(font);
    if (program?.key === 'FontFile') tellParts(program.stream);
    if (program?.key === 'FontFile2') {
      const length = readableBytes(program.stream)?.length;
      if (length !== numberAt(program.stream.dict, 'Length1')) setEntries(program.stream.dict, { Length1: length });
    }
  }
}

/** A Type 1 program has a clear part, an encrypted one and an end of zeros. */
export function tellParts(stream: PDFStream) {
  const bytes = readableBytes(stream);
  const lengths = ['Length1', 'Length2', 'Length3'].map(key => numberAt(stream.dict, key) ?? 0);
  if (!bytes || (lengths[1] && lengths.reduce((sum, length) => sum + length, 0) === bytes.length)) return;
  const place = encryptedPlace(bytes);
  if (!place) return;
  const { start, end } = place;
  setEntries(stream.dict, { Length1: start, Length2: end - start, Length3: bytes.length - end });
}
