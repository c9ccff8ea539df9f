/*
 * Checks what a font's dictionary and descriptor say of the font, in part against its embedded
 * program. The checks of subtype, names and widths read the dictionaries alone. The check of the
 * glyph list reads the program too, and compares its CIDs with the bits of CIDSet, or its glyph
 * names with CharSet. How strict that is depends on the standard: A-1 asks for the list in subset
 * fonts only, while other families accept a missing list but want a present one to be right.
 */
import { familyOf, type Standard } from '../../metadata/standard';
import { listAt, nameAt, numberAt, streamAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { bytesToNumber } from '../../pdf/strings';
import { SUBSET_TAG } from '../../pdfFonts/fontNames';
import { STANDARD_NAME } from '../../pdfFonts/standardFonts';
import type { FontUse } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';
import type { GlyphProgram } from './programs/glyphProgram';
import { programOf } from './readProgram';
import { shownGlyphs } from './shownGlyphs';
import { cidFontOf, descriptorOf, hasProgram } from './usedFonts';

const SUBTYPES = ['Type0', 'Type1', 'MMType1', 'Type3', 'TrueType'];
const CID_SUBTYPES = ['CIDFontType0', 'CIDFontType2'];
const PROGRAM_SUBTYPES = ['Type1C', 'CIDFontType0C', 'OpenType'];

/** Whether a font's dictionary has what every font needs. */
export function isDescribed(font: PDFDict) {
  const kind = nameAt(font, 'Subtype') ?? '';
  if (nameAt(font, 'Type') !== 'Font' || !SUBTYPES.includes(kind)) return false;
  if (kind !== 'Type3' && !nameAt(font, 'BaseFont')) return false;
  if (!namesItsProgram(font)) return false;
  // Such a font passes without FirstChar, LastChar and Widths, which the last lines ask of other
  // simple fonts.
  const isStandard = kind === 'Type1' && !hasProgram(font) && STANDARD_NAME.test(nameAt(font, 'BaseFont') ?? '');
  if (kind === 'Type0') {
    const cidFont = cidFontOf(font);
    const isKnown = CID_SUBTYPES.includes(nameAt(cidFont, 'Subtype') ?? '');
    return isKnown && nameAt(cidFont, 'Type') === 'Font' && !!nameAt(cidFont, 'BaseFont');
  }
  if (isStandard) return true;
  const [first, last] = [numberAt(font, 'FirstChar'), numberAt(font, 'LastChar')];
  // Both ends count: codes 32 to 126 need 95 widths.
  return first !== undefined && last !== undefined && listAt(font, 'Widths')?.length === last - first + 1;
}

/** Whether a font with one code for each letter says how wide they are, as every embedded one has to. */
export const listsItsWidths = ({ font }: FontUse) =>
  nameAt(font, 'Subtype') === 'Type0' || !hasProgram(font) || listAt(font, 'Widths') !== undefined;

function namesItsProgram(font: PDFDict) {
  const subtype = nameAt(streamAt(descriptorOf(font), 'FontFile3')?.dict, 'Subtype');
  // A font without FontFile3, or whose FontFile3 has no Subtype, passes.
  return subtype === undefined || PROGRAM_SUBTYPES.includes(subtype);
}

/** Whether the list of a font's letters names all that its program has. */
export function listsItsGlyphs(use: FontUse, seen: Inspection, standard: Standard) {
  const { font } = use;
  const program = programOf(font, seen);
  const kind = nameAt(font, 'Subtype');
  // With no readable program there is nothing to compare, so the list isn't blamed.
  if (!program || program.kind === 'damaged' || kind === 'TrueType' || kind === 'Type3') return true;
  const descriptor = descriptorOf(font);
  const names = [nameAt(font, 'BaseFont'), nameAt(cidFontOf(font), 'BaseFont'), nameAt(descriptor, 'FontName')];
  // A subset tag in one of the three names is enough.
  const isNeeded = familyOf(standard) === 'A-1' && names.some(name => SUBSET_TAG.test(name ?? ''));
  if (kind === 'Type0') {
    const set = streamAt(descriptor, 'CIDSet');
    const bits = readableBytes(set);
    if (!set || (familyOf(standard) === 'A-1' && !isNeeded)) return !isNeeded;
    const cids = cidsOf(font, program, familyOf(standard) !== 'A-1');
    // Each CID has one bit, the highest of a byte first: CID 10 is in byte 1 under the mask 128 >>
    // 2 = 32. A CID past the end of the set counts as not listed.
    return cids.every(cid => (bits?.[cid >> 3] ?? 0) & (128 >> (cid & 7)));
  }
  const listed = textAt(descriptor, 'CharSet');
  if (listed === undefined || (familyOf(standard) === 'A-1' && !isNeeded)) return !isNeeded;
  const listedNames = new Set(listed.match(/[^/\s]+/g));
  // Only families other than A-1 get here without need. Equal counts together with every name
  // found mean that the list has no extra names either.
  if (!isNeeded) return program.names.length === listedNames.size && program.names.every(name => listedNames.has(name));
  // Part 1 is content with those that pages show.
  const shown = new Set(shownGlyphs(use, seen).map(({ glyph }) => glyph));
  return program.names.every(name => listedNames.has(name) || !shown.has(program.glyphNamed(name)));
}

/** The numbers of all letters that the program of a composite font has. Later parts also count the places of empty ones. */
export function cidsOf(font: PDFDict, program: GlyphProgram, withEmpty = false): readonly number[] {
  // The map holds two bytes for each CID, so 6 bytes cover CIDs 0 to 2. A CID counts if the glyph
  // it leads to is in the program; without a map the program's own numbers are taken as they are.
  const map = readableBytes(streamAt(cidFontOf(font), 'CIDToGIDMap'));
  const cids = (withEmpty && program.places) || program.cids;
  if (!map) return cids;
  const drawn = new Set(cids);
  const all = Array.from({ length: map.length >> 1 }, (_, cid) => cid);
  return all.filter(cid => drawn.has(bytesToNumber(map, 2 * cid, 2 * cid + 2)));
}
