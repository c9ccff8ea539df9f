import { asDict, dictAt, listAt, streamAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { plainFontName } from '../../pdfFonts/fontNames';
import { sfntTable } from '../../pdfFonts/sfnt';
import { faceNames } from '../../systemFonts/faceNames';

/** The name under which a computer lists an embedded font, if its file still tells. */
export function toldFamily(font: PDFDict, baseFont: string): string | undefined {
  const descriptor = dictAt(asDict(listAt(font, 'DescendantFonts')?.[0]) ?? font, 'FontDescriptor');
  const program = readableBytes(streamAt(descriptor, 'FontFile2') ?? streamAt(descriptor, 'FontFile3'));
  const table = program && sfntTable(program, 'name');
  const { family } = faceNames(table ?? new Uint8Array());
  // Some programs write the name of the subset there.
  if (family && !family.includes('+')) return family;

  const told = textAt(descriptor, 'FontFamily')?.trim();
  const isSame = told?.includes(' ') && plainFontName(baseFont).startsWith(plainFontName(told));
  return isSame ? told : undefined;
}
