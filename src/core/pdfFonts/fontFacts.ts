import { dictAt, nameAt, numberAt, streamAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { bytesToNumber } from '../pdf/strings';
import { familyOfName, isTellingName } from './familyOfName';
import type { FontFacts } from './fontInfo';
import { SUBSET_TAG, withoutSubsetTag } from './fontNames';
import { hasFontProgram } from './fontPrograms';
import { sfntTable } from './sfnt';
import type { StandardFamily } from './standardFonts';

/** Bits of a descriptor's /Flags. */
const [FIXED_PITCH, SERIF, FORCE_BOLD] = [1, 2, 1 << 18];

// In TeX's names, "Medi" is a bold Times.
const BOLD_NAME = /bold|black|heavy|demi|extrab|[-,]b$|-medi$|^cmbx/i;
const ITALIC_NAME = /italic|oblique|[-,]it?$/i;

/** A font with mathematical signs may tell of the tallest of them, and some programs count in other units. */
const TALLEST_LINE = 2000;

/** `cidFont` is the descendant of a composite font. */
export function fontFacts(dict: PDFDict, cidFont: PDFDict | undefined): FontFacts {
  const subtype = nameAt(dict, 'Subtype');
  const composite = subtype === 'Type0';
  const type3 = subtype === 'Type3';
  const descriptor = dictAt(composite ? cidFont : dict, 'FontDescriptor');
  const ownName = nameAt(dict, 'BaseFont') ?? nameAt(cidFont, 'BaseFont');
  const name = (ownName ?? (type3 ? nameAt(descriptor, 'FontName') : undefined) ?? '').trim();
  const baseFont = withoutSubsetTag(name);
  const flags = numberAt(descriptor, 'Flags') ?? 0;

  // Printer drivers call their fonts "CIDFont+F1" and flag them all as serif: then the program knows better.
  const hints = isTellingName(baseFont) ? undefined : embeddedOs2(descriptor);
  const weight = numberAt(descriptor, 'FontWeight') ?? hints?.weight ?? 0;
  const ascent = numberAt(descriptor, 'Ascent') ?? 0;
  const descent = numberAt(descriptor, 'Descent') ?? 0;
  const areLines = ascent - descent <= TALLEST_LINE;

  return {
    baseFont,
    subset: !type3 && SUBSET_TAG.test(name),
    embedded: hasFontProgram(descriptor),
    composite,
    type3,
    weight,
    ascent: areLines && ascent > 0 ? ascent : 800,
    descent: areLines && descent < 0 ? descent : -200,
    family: hints?.family ?? standardFamily(baseFont, flags),
    bold: BOLD_NAME.test(baseFont) || weight >= 600 || (flags & FORCE_BOLD) !== 0,
    italic: ITALIC_NAME.test(baseFont) || Math.abs(numberAt(descriptor, 'ItalicAngle') ?? 0) > 1,
  };
}

export const standardFamily = (name: string, flags: number): StandardFamily =>
  flags & FIXED_PITCH ? 'courier' : familyOfName(name, (flags & SERIF) !== 0);

function embeddedOs2(descriptor: PDFDict | undefined) {
  const program = readableBytes(streamAt(descriptor, 'FontFile2') ?? streamAt(descriptor, 'FontFile3'));
  return program && os2Hints(program);
}

/** What the OS/2 table of a TrueType or OpenType program says of its look. */
function os2Hints(program: Uint8Array): { family: StandardFamily | undefined; weight: number } | undefined {
  const table = sfntTable(program, 'OS/2');
  if (!table || table.length < 42) return undefined;
  const [familyClass = 0, , kind, serifStyle = 0, , proportion] = table.subarray(30);

  function family(): StandardFamily | undefined {
    const latinText = kind === 2;
    if (latinText && proportion === 9) return 'courier';
    if (latinText && serifStyle >= 2) return serifStyle >= 11 ? 'helvetica' : 'times';
    if (familyClass === 8) return 'helvetica';
    return familyClass >= 1 && familyClass <= 7 ? 'times' : undefined;
  }
  return { family: family(), weight: bytesToNumber(table, 4, 6) };
}
