import { dictsIn, reachableRefs } from '../pdf/cleanup';
import { asDict, asStream, dictAt, entriesOf, nameAt, numberAt, objectAt, setEntries } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { decodeNameText } from '../pdf/textString';
import { withoutSubsetTag } from '../pdfFonts/fontNames';
import { hasFontProgram } from '../pdfFonts/fontPrograms';
import { lettersOfCodes } from './lettersOfCodes';
import { faceNamed } from './systemFaceOf';
import { createSimpleFontWriter } from './writeSimpleFont';

export interface EmbeddedFont {
  /** As the document calls it. */
  original: string;
  /** The font of the computer which took its place. */
  family: string;
}

const SIMPLE = ['Type1', 'MMType1', 'TrueType'];
const [SYMBOLIC, NON_SYMBOLIC] = [4, 32];

/**
 * Gives the fonts that an opened document only names the programs of those that this computer has. What was written with
 * them stays where it is; a font that would look different is left alone. `areAnswersFinal`: nobody is to fill in the form
 * any more.
 */
export async function embedMissingFonts(
  doc: PDFDocument,
  accepts: (name: string) => boolean = () => true,
  areAnswersFinal = false,
): Promise<{ embedded: EmbeddedFont[] }> {
  const write = createSimpleFontWriter(doc.context);
  // Readers write new answers with them, in any letters.
  const form = areAnswersFinal ? undefined : dictAt(doc.catalog, 'AcroForm');
  const ofForm = new Set(entriesOf(dictAt(dictAt(form, 'DR'), 'Font')).map(([, font]) => font));

  async function programFor(dict: PDFDict) {
    const original = originalName(dict);
    const found = accepts(original) ? await faceFor(dict) : null;
    const entries = found && write(found.face, found.letters, { flags: flagsOf(dict), isWhole: ofForm.has(dict) });
    return entries && { entries, font: { original, family: found.face.font.familyName ?? original } };
  }

  const embedded: EmbeddedFont[] = [];
  /** Many programs write the same font anew for each page. */
  const known = new Map<string, Awaited<ReturnType<typeof programFor>>>();
  for (const dict of missingFonts(doc)) {
    const key = `${ofForm.has(dict)} ${contentOf(dict)}`;
    const program = known.get(key) ?? (known.has(key) ? null : await programFor(dict));
    known.set(key, program);
    if (!program) continue;
    setEntries(dict, program.entries);
    embedded.push(program.font);
  }
  return { embedded };
}

const originalName = (dict: PDFDict) => withoutSubsetTag(decodeNameText(nameAt(dict, 'BaseFont') ?? ''));
const flagsOf = (dict: PDFDict) => numberAt(dictAt(dict, 'FontDescriptor'), 'Flags') ?? 0;

/** The face of this computer that can take the place of a font without a program. */
async function faceFor(dict: PDFDict) {
  const [original, flags] = [originalName(dict), flagsOf(dict)];
  const isSymbolic = (flags & SYMBOLIC) !== 0 && (flags & NON_SYMBOLIC) === 0 && !objectAt(dict, 'Encoding');
  if (isSymbolic || isOfSigns(dict)) return null;
  const weight = numberAt(dictAt(dict, 'FontDescriptor'), 'FontWeight') ?? 0;
  const face = await faceNamed(original, flags, weight);
  const letters = face && lettersOfCodes(dict, face.font);
  return letters && { face, letters };
}

/** Their signs are drawn instead. */
const isOfSigns = (dict: PDFDict) => /^(?:symbol|zapfdingbats)/i.test(originalName(dict));

/** The fonts of a form that can't be embedded: the file lacks them, and so does this computer. */
export async function unknownFormFonts(doc: PDFDocument): Promise<ReadonlySet<PDFDict>> {
  const unknown = new Set<PDFDict>();
  const resources = dictAt(dictAt(doc.catalog, 'AcroForm'), 'DR');
  for (const [, font] of entriesOf(dictAt(resources, 'Font'))) {
    const dict = asDict(font);
    if (dict && isMissing(dict) && !isOfSigns(dict) && !(await faceFor(dict))) unknown.add(dict);
  }
  return unknown;
}

const contentOf = (dict: PDFDict) =>
  dict.entries().map(([key, value]) => `${key} ${asStream(dict.lookup(key)) ? value : dict.lookup(key)}`);

/** Simple ones without a program, in the order of their objects. */
function missingFonts(doc: PDFDocument): PDFDict[] {
  const objects = [...reachableRefs(doc)]
    .sort((a, b) => a.objectNumber - b.objectNumber)
    .flatMap(ref => doc.context.lookup(ref) ?? []);
  return dictsIn(objects).filter(isMissing);
}

const isMissing = (dict: PDFDict) =>
  (nameAt(dict, 'Type') ?? 'Font') === 'Font' &&
  !!nameAt(dict, 'BaseFont') &&
  SIMPLE.includes(nameAt(dict, 'Subtype') ?? '') &&
  !hasFontProgram(dictAt(dict, 'FontDescriptor'));
