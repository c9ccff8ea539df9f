/*
 * Finds an installed face by the font's name and checks every shown code against it, by text and
 * by advance width. Only when all of them fit does it cut a subset, give its glyphs the widths of
 * the document and build a table from codes to glyphs. The font itself changes in the last step
 * alone, so each early return of an empty list leaves it as it was.
 */
import { nameAt, numberAt, setEntries } from '../../../pdf/objects';
import { decodeNameText } from '../../../pdf/textString';
import { readCidMetrics } from '../../../pdfFonts/cidMetrics';
import { withoutSubsetTag } from '../../../pdfFonts/fontNames';
import { bigEndian16, sfntTable, viewOf, withTables } from '../../../pdfFonts/sfnt';
import type { EmbeddedFont } from '../../../systemFonts/embedMissingFonts';
import { trueTypeSubset } from '../../../systemFonts/fontProgram';
import { glyphOf, WIDTH_TOLERANCE } from '../../../systemFonts/lettersOfCodes';
import { faceNamed } from '../../../systemFonts/systemFaceOf';
import { FLAGS, inThousandths, metrics, postscriptName, subsetTag } from '../../../systemFonts/writeFont';
import type { FontUse } from '../../inspection/fontUses';
import { codeTexts } from '../codeTexts';
import { cidFontOf, descriptorOf } from '../usedFonts';

/** Other letters change with their neighbours: a text doesn't tell which of their glyphs is shown. */
const STEADY = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Common}]+$/u;

/** Gives a composite font without a program the letters that pages show, if this computer has them as they were. */
export async function embedComposite({ font, codes }: FontUse): Promise<EmbeddedFont[]> {
  const [cidFont, descriptor] = [cidFontOf(font)?.clone(), descriptorOf(font)];
  // With Identity-H a code is also the CID, which is why the glyph map below can be indexed by
  // code.
  if (nameAt(font, 'Encoding') !== 'Identity-H' || nameAt(cidFont, 'Subtype') !== 'CIDFontType2' || !cidFont) return [];
  const original = withoutSubsetTag(decodeNameText(nameAt(font, 'BaseFont') ?? ''));
  const face = await faceNamed(original, numberAt(descriptor, 'Flags') ?? 0, numberAt(descriptor, 'FontWeight') ?? 0);
  if (!face?.subset || 'CFF ' in face.font) return [];

  const textOf = codeTexts(font);
  const metricsOf = readCidMetrics(cidFont, false);
  const glyphs = [0];
  const widths = [0];
  const places: number[] = [];
  for (const code of codes.keys()) {
    const text = textOf(code) ?? '';
    // A text of blanks alone, such as a no-break space, trims to nothing and is looked up as a
    // plain space.
    const glyph = STEADY.test(text) ? glyphOf(face.font, text.trim() || ' ') : undefined;
    const { width } = metricsOf(code);
    // One code without a glyph, or with a width too far off, gives up the whole font.
    if (!glyph || Math.abs(inThousandths(face.font, glyph.advanceWidth) - width) > WIDTH_TOLERANCE) return [];
    // Place 0 belongs to .notdef, so a place that is not 0 means a shown code.
    places[code] = glyphs.length;
    glyphs.push(glyph.id);
    // From thousandths to the units of the face: 500 at 2048 units per em becomes 1024.
    widths.push(Math.round((width * face.font.unitsPerEm) / 1000));
  }

  const { bytes, glyphOfCode } = trueTypeSubset(face.font, glyphs);
  const hmtx = sfntTable(bytes, 'hmtx')?.slice() ?? new Uint8Array();
  // A record has four bytes, advance first; the bearing in the other two stays.
  for (const [place, glyph] of glyphOfCode.entries()) if (place) viewOf(hmtx).setUint16(4 * glyph, widths[place] ?? 0);
  const program = withTables(bytes, { hmtx });
  // Codes that are not shown are holes in the list and lead to glyph 0. Codes 3 and 5 give six
  // entries, of which only those two are filled.
  const map = bigEndian16(Array.from(places, place => (place ? (glyphOfCode[place] ?? 0) : 0)));
  const { context } = font;
  const BaseFont = `${subsetTag(`${glyphs} ${widths} ${map}`)}+${postscriptName(face.font)}`;
  const look = metrics(face.font);
  const FontDescriptor = context.register(
    context.obj({
      Type: 'FontDescriptor',
      FontName: BaseFont,
      ...look,
      Flags: look.Flags | FLAGS.symbolic,
      FontFile2: context.register(context.flateStream(program, { Length1: program.length })),
    }),
  );
  // These entries go to the clone, so another font that shares the old descendant keeps it
  // unchanged.
  setEntries(cidFont, { BaseFont, FontDescriptor, CIDToGIDMap: context.register(context.flateStream(map)) });
  setEntries(font, { BaseFont, DescendantFonts: [context.register(cidFont)] });
  return [{ original, family: face.font.familyName ?? original }];
}
