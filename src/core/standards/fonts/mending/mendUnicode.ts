/*
 * Writes a new ToUnicode map for a font, gathering the text of each shown code from several
 * sources in order of trust. Real text of the old map comes first, then what codeTexts says, then
 * glyph names for simple fonts, and last the program's own maps or names. The new map replaces the
 * old one even if codesTellText then answers that some text is still not told.
 */
import type { Standard } from '../../../metadata/standard';
import { nameAt, setEntry, streamAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import { simpleFontGlyphNames } from '../../../pdfFonts/encodings';
import { glyphText } from '../../../pdfFonts/glyphText';
import { parseCMap } from '../../../pdfFonts/parseCMap';
import { loadFont } from '../../../pdfFonts/readFont';
import { dingbatTable } from '../../../pdfFonts/symbolFonts';
import { toUnicode } from '../../../pdfFonts/toUnicode';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { codeTexts } from '../codeTexts';
import { programOf } from '../readProgram';
import { shownGlyphs } from '../shownGlyphs';
import { codesTellText, isRealText } from '../unicodeFaults';
import { glyphTexts } from './glyphTexts';

/** Tells the text of a font's codes, as far as its encoding, its names or its program know it. */
export function mendUnicode(use: FontUse, seen: Inspection, standard: Standard): boolean {
  const { font, codes } = use;
  const isComposite = nameAt(font, 'Subtype') === 'Type0';
  // The new map is written with two bytes for each code of a composite font, which is right for
  // the Identity encodings.
  if (isComposite && !/^Identity-[HV]$/.test(nameAt(font, 'Encoding') ?? '')) return false;

  const map = readableBytes(streamAt(font, 'ToUnicode'));
  const texts: string[] = [];
  for (const [code, text] of map ? parseCMap(map).toUnicode : []) {
    // Entries beyond the code length or without real text are dropped, so that the sources below
    // can fill the gap.
    if (code < (isComposite ? 0x10000 : 0x100) && isRealText(text)) texts[code] = text;
  }
  const known = codeTexts(font);
  const textOfGlyph = glyphTexts(programOf(font, seen));
  const glyphs = new Map(shownGlyphs(use, seen).map(({ code, glyph }) => [code, glyph]));
  const letters = isComposite ? [] : letterNames(font);
  for (const code of codes.keys()) {
    const own = known(code);
    // Text from the old map stays. A code that no source knows gets an empty text.
    texts[code] ??= own && isRealText(own) ? own : (letters[code] ?? textOfGlyph(glyphs.get(code)) ?? '');
  }
  // Array.from also visits the holes between codes, which a plain map would skip and leave
  // undefined.
  const cmap = toUnicode(
    Array.from(texts, text => text ?? ''),
    isComposite ? 2 : 1,
  );
  setEntry(font, 'ToUnicode', font.context.register(font.context.flateStream(cmap)));
  return codesTellText(use, seen, standard);
}

/** By names that not every reader knows, or that some fonts use for other letters than most. */
function letterNames(font: PDFDict): (string | undefined)[] {
  // The list is indexed by code, as the names are; undefined leaves a code to the program.
  const names = simpleFontGlyphNames(font);
  const baseFont = nameAt(font, 'BaseFont') ?? '';
  if (/dingbats/i.test(baseFont)) return names.map(name => dingbatTable().get(name ?? ''));
  if (nameAt(font, 'Subtype') !== 'Type3')
    return names.map(name => (name === TEX_CIRCLE ? '◯' : glyphText(name ?? '')) || undefined);
  // Bitmap fonts call each letter by its code.
  return names.map((name, code) =>
    /^a?\d+$/.test(name ?? '') ? loadFont(font).decode(Uint8Array.of(code))[0]?.unicode : undefined,
  );
}
const TEX_CIRCLE = 'circlecopyrt';
