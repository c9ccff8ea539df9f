import { dictsIn, reachableRefs } from '../pdf/cleanup';
import { dictAt, entriesOf, nameAt, numberAt, objectAt, setEntries } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { decodeNameText } from '../pdf/textString';
import { lettersOfCodes } from './lettersOfCodes';
import { faceNamed } from './systemFaceOf';
import { createSimpleFontWriter } from './writeSimpleFont';

export interface EmbeddedFont {
  /** As the document calls it. */
  original: string;
  /** That of the computer which took its place. */
  family: string;
}

const SIMPLE = ['Type1', 'MMType1', 'TrueType'];
const PROGRAMS = ['FontFile', 'FontFile2', 'FontFile3'];
const [SYMBOLIC, NON_SYMBOLIC] = [4, 32];

/**
 * Gives the fonts that an opened document only names the programs of those that this computer has. What was written with
 * them stays where it is; a font that would look different is left alone.
 */
export async function embedMissingFonts(
  doc: PDFDocument,
  accepts: (name: string) => boolean = () => true,
): Promise<{ embedded: EmbeddedFont[] }> {
  const embedded: EmbeddedFont[] = [];
  const write = createSimpleFontWriter(doc.context);
  // Readers write new answers with them, in any letters.
  const ofForm = new Set(
    entriesOf(dictAt(dictAt(dictAt(doc.catalog, 'AcroForm'), 'DR'), 'Font')).map(([, font]) => font),
  );

  for (const dict of missingFonts(doc)) {
    const descriptor = dictAt(dict, 'FontDescriptor');
    const flags = numberAt(descriptor, 'Flags') ?? 0;
    const original = decodeNameText(nameAt(dict, 'BaseFont') ?? '').replace(/^[A-Z]{6}\+/, '');
    const isSymbolic = (flags & SYMBOLIC) !== 0 && (flags & NON_SYMBOLIC) === 0 && !objectAt(dict, 'Encoding');
    if (isSymbolic || /^(?:symbol|zapfdingbats)/i.test(original) || !accepts(original)) continue;

    const face = await faceNamed(original, flags, numberAt(descriptor, 'FontWeight') ?? 0);
    const letters = face && lettersOfCodes(dict, face.font);
    const written = letters && write(face, letters, { flags, isWhole: ofForm.has(dict) });
    if (!written) continue;
    setEntries(dict, written);
    embedded.push({ original, family: face.font.familyName ?? original });
  }
  return { embedded };
}

/** Simple ones without a program, in the order of their objects. */
function missingFonts(doc: PDFDocument): PDFDict[] {
  const objects = [...reachableRefs(doc)]
    .sort((a, b) => a.objectNumber - b.objectNumber)
    .flatMap(ref => doc.context.lookup(ref) ?? []);
  return dictsIn(objects).filter(dict => {
    if (nameAt(dict, 'Type') !== 'Font' || !SIMPLE.includes(nameAt(dict, 'Subtype') ?? '')) return false;
    const descriptor = dictAt(dict, 'FontDescriptor');
    return !PROGRAMS.some(key => objectAt(descriptor, key));
  });
}
