/*
 * Changes the advance widths inside a font program to those that the font's dictionary gives.
 * wantedWidths first collects the glyphs that differ, or refuses when codes contradict each other.
 * TrueType programs get new hmtx and hhea tables here, while other kinds rewrite themselves
 * through withWidths and are stored by writeWidths. In both cases hasRightWidths has the last
 * word.
 */
import { nameAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { streamBytes } from '../../../pdf/streams/streamBytes';
import { sfntTable, viewOf } from '../../../pdfFonts/sfnt';
import { type FontUse, VISIBLE } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { hasRightWidths } from '../programFaults';
import { programOf, programStream } from '../readProgram';
import { shownGlyphs } from '../shownGlyphs';
import { changeTables, describe } from './changeProgram';
import { tellParts } from './mendProgram';

/** Text stands where the font's dictionary puts it, so the program follows. */
export function mendWidths(use: FontUse, seen: Inspection): boolean {
  const { font } = use;
  const program = programOf(font, seen);
  const stream = programStream(font)?.stream;
  const wanted = wantedWidths(use, seen);
  if (!program || program.kind === 'damaged' || !stream || !wanted) return false;
  // A kind that cannot rewrite its widths gives undefined here, which writeWidths answers with
  // false.
  if (program.kind !== 'TrueType')
    return writeWidths(font, seen, program.withWidths?.(wanted)) && hasRightWidths(use, seen);
  const bytes = streamBytes(stream);
  const [head, hhea, hmtx] = ['head', 'hhea', 'hmtx'].map(tag => sfntTable(bytes, tag));
  if (!head || !hhea || !hmtx) return false;

  const unitsPerEm = viewOf(head).getUint16(18);
  // The count in hhea may be larger than the table, so the four-byte records that hmtx has room
  // for limit it.
  const count = Math.min(viewOf(hhea).getUint16(34), hmtx.length >> 2);
  // A damaged program may have lost its widths, or name glyphs that it does not have.
  if (!count || Math.max(...wanted.keys()) >= program.glyphCount) return false;
  // Each glyph gets a width of its own; those at the end shared one.
  const written = new Uint8Array(4 * program.glyphCount);
  const [from, to] = [viewOf(hmtx), viewOf(written)];
  for (let glyph = 0; glyph < program.glyphCount; glyph++) {
    // After the full records come bearings alone. With a count of 3, glyph 5 has its bearing at 4
    // * 3 + 2 * 2 = 16 and takes its advance from record 2.
    const bearing = glyph < count ? 4 * glyph + 2 : 4 * count + 2 * (glyph - count);
    to.setUint16(4 * glyph, from.getUint16(4 * Math.min(glyph, count - 1)));
    to.setUint16(4 * glyph + 2, bearing + 2 <= hmtx.length ? from.getUint16(bearing) : 0);
  }
  // Widths are in thousandths: 600 at 2048 units per em is written as 1229. The cap keeps a huge
  // one from wrapping around in 16 bits.
  for (const [glyph, width] of wanted)
    to.setUint16(4 * glyph, Math.min(Math.round((width * unitsPerEm) / 1000), 0xffff));
  const counted = hhea.slice();
  // Must match the new table, or readers would take the later records for bearings.
  viewOf(counted).setUint16(34, program.glyphCount);
  changeTables(font, seen, { hhea: counted, hmtx: written });
  return hasRightWidths(use, seen);
}

/** Of the glyphs that are wrong. Undefined when two codes show one glyph, each with a width of its own. */
function wantedWidths(use: FontUse, seen: Inspection): ReadonlyMap<number, number> | undefined {
  const program = programOf(use.font, seen);
  const shown = new Map<number, number>();
  const wanted = new Map<number, number>();
  for (const { glyph, width, how } of shownGlyphs(use, seen)) {
    if (!glyph || width === undefined || !(how & VISIBLE)) continue;
    const before = shown.get(glyph) ?? width;
    // Codes with widths 500 and 500.5 may share a glyph, those with 500 and 520 may not.
    if (Math.abs(before - width) > 1 || width < 0) return undefined;
    shown.set(glyph, width);
    const own = program && program.kind !== 'damaged' ? program.widthOf(glyph) : undefined;
    // A glyph whose own width is unknown counts as 0 wide, so it is wanted unless the dictionary's
    // width is at most 1.
    if (Math.abs((own ?? 0) - width) > 1) wanted.set(glyph, width);
  }
  return wanted;
}

/**
 * The new program goes under the same key as the old one and keeps its Subtype.
 */
function writeWidths(font: PDFDict, seen: Inspection, program: Uint8Array | undefined): boolean {
  const before = programStream(font);
  if (!program || !before) return false;
  const { context } = font;
  const stream = context.flateStream(program, { Subtype: nameAt(before.stream.dict, 'Subtype') });
  // The new stream has no lengths of its parts yet, and a Type 1 program needs them.
  if (before.key === 'FontFile') tellParts(stream);
  describe(font, seen, { [before.key]: context.register(stream) });
  return true;
}
