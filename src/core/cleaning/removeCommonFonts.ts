import { deleteEntries, dictAt, entryAt, nameAt, numberAt, setEntries, setEntry } from '../pdf/objects';
import { PDFDict, type PDFDocument } from '../pdf/pdflib';
import { withoutSubsetTag } from '../pdfFonts/fontNames';
import { FONT_PROGRAMS } from '../pdfFonts/fontPrograms';

const STYLES = 'Bold|Italic|BoldItalic';

/** What every Windows has, under all the names that documents give it. */
export const COMMON_FONTS = [
  `Arial(-?(${STYLES}))?(MT)?`,
  'Helvetica(-(Bold|Oblique|BoldOblique))?',
  `(TimesNewRoman|CourierNew)(PS)?(MT)?(,?-?(${STYLES}))?(MT)?`,
  `Times-(Roman|${STYLES})`,
  'Courier(-(Bold|Oblique|BoldOblique))?',
  `Calibri(,?-?(${STYLES}|Light))?`,
  `(Cambria|Verdana|Georgia|TrebuchetMS)(,?-?(${STYLES}))?`,
  'Tahoma(,?-?Bold)?',
  `SegoeUI(,?-?(${STYLES}|Light|Semibold))?`,
].map(forms => new RegExp(`^(?:${forms})$`, 'i'));

export const isCommonFont = (name: string) => COMMON_FONTS.some(forms => forms.test(name));

/** With these, the codes of a text say by themselves which letters they are. */
export const SIMPLE_ENCODINGS = ['WinAnsiEncoding', 'MacRomanEncoding', 'StandardEncoding'];

const SYMBOLIC = 4;

/** Takes the programs of fonts out of the file that readers can replace by the installed ones, and says of how many. */
export function removeCommonFonts({ context }: PDFDocument, isMeant: (name: string) => boolean): number {
  let count = 0;
  for (const [, font] of context.enumerateIndirectObjects()) {
    if (!(font instanceof PDFDict) || nameAt(font, 'Type') !== 'Font' || !isReplaceable(font)) continue;
    const name = withoutSubsetTag(nameAt(font, 'BaseFont') ?? '');
    const descriptor = dictAt(font, 'FontDescriptor');
    if (!descriptor || !FONT_PROGRAMS.some(key => entryAt(descriptor, key)) || !isMeant(name)) continue;
    // Another font may share the old one, and need its program.
    const bare = descriptor.clone();
    deleteEntries(bare, ...FONT_PROGRAMS);
    setEntry(bare, 'FontName', name);
    setEntries(font, { BaseFont: name, FontDescriptor: context.register(bare) });
    count++;
  }
  return count;
}

function isReplaceable(font: PDFDict) {
  const encoding = entryAt(font, 'Encoding') ? nameAt(font, 'Encoding') : 'WinAnsiEncoding';
  const flags = numberAt(dictAt(font, 'FontDescriptor'), 'Flags') ?? 0;
  return (
    ['TrueType', 'Type1'].includes(nameAt(font, 'Subtype') ?? '') &&
    SIMPLE_ENCODINGS.includes(encoding ?? '') &&
    !(flags & SYMBOLIC)
  );
}
