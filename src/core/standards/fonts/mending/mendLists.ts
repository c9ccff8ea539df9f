// The lists of a font's letters: part 1 wants right ones for subsets, later parts and PDF/UA do without.
import { deleteEntries, nameAt } from '../../../pdf/objects';
import { PDFString } from '../../../pdf/pdflib';
import { dictsOf } from '../../inspection/dicts';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { cidsOf } from '../descriptionFaults';
import { programOf } from '../readProgram';
import { shownGlyphs } from '../shownGlyphs';
import { describe } from './changeProgram';

/**
 * FontName marks the descriptors; a dictionary without it keeps entries of these names.
 */
export function dropLists(seen: Inspection) {
  for (const dict of seen.once(dictsOf))
    if (nameAt(dict, 'FontName') !== undefined) deleteEntries(dict, 'CharSet', 'CIDSet');
}

/**
 * Simple fonts get a CharSet of names, as "/A/B", and composite ones a CIDSet. Without a readable
 * program nothing is written.
 */
export function mendLists(use: FontUse, seen: Inspection): boolean {
  const { font } = use;
  const program = programOf(font, seen);
  if (!program || program.kind === 'damaged') return false;
  if (nameAt(font, 'Subtype') !== 'Type0') {
    describe(font, seen, { CharSet: PDFString.of(program.names.map(name => `/${name}`).join('')) });
    return true;
  }
  // CID 0 is put in by hand, so the list is not empty even for a font without letters.
  const cids = [0, ...cidsOf(font, program), ...shownGlyphs(use, seen).map(({ cid }) => cid ?? 0)];
  // One bit for each CID, highest bit first: if 10 is the highest, two bytes are enough, and 10
  // sets the bit 32 in the second.
  const bits = new Uint8Array((cids.reduce((most, cid) => Math.max(most, cid), 0) >> 3) + 1);
  for (const cid of cids) bits[cid >> 3] = (bits[cid >> 3] as number) | (128 >> (cid & 7));
  describe(font, seen, { CIDSet: font.context.register(font.context.flateStream(bits)) });
  return true;
}
