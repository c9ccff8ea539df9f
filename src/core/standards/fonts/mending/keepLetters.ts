import { dictOf, objectAt, storedEntries } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { programStream } from '../readProgram';
import { forgetGlyphs } from '../shownGlyphs';
import { cidFontOf, descriptorOf } from '../usedFonts';
import { areKept, readLetters } from './readLetters';

/**
 * Mends a font only if every letter that the document shows of it looks and reads as before. Any other font stays as it
 * was, so that the report names it.
 */
export async function keepLetters<Result>(
  use: FontUse,
  seen: Inspection,
  mend: () => Result | Promise<Result>,
): Promise<Result | undefined> {
  const { font } = use;
  const before = readLetters(use, seen);
  const parts = [
    font,
    cidFontOf(font),
    descriptorOf(font),
    programStream(font)?.stream.dict,
    dictOf(objectAt(font, 'Encoding')),
  ];
  const putBack = parts.flatMap(part => (part ? remember(part) : []));
  const result = await mend();
  if (areKept(before, readLetters(use, seen))) return result;
  for (const put of putBack) put();
  forgetGlyphs(font, seen);
  return undefined;
}

/** Answers what gives a dictionary the entries that it has now. */
function remember(dict: PDFDict): () => void {
  const entries = [...storedEntries(dict)];
  return () => {
    for (const key of dict.keys()) dict.delete(key);
    for (const [key, value] of entries) dict.set(key, value);
  };
}
