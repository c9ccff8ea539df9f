import { create, type Font } from 'fontkit';
import { tableRecords } from '../pdfFonts/sfnt';
import { extractFace, OUTLINE_TABLES, truncatedFont } from './fontFiles';

/** A PDF font has one colour. With these tables the library hides the plain outlines, and fails to make a subset. */
const COLOUR_TABLES = ['COLR', 'CPAL', 'sbix'];

/** Fails for a face that can't be written with. The library reads tables late: it would only fail in the midst of a save. */
export function parseFace(bytes: Uint8Array): Font {
  const plain = extractFace(bytes, 0, COLOUR_TABLES);
  const outlines = tableRecords(plain).find(({ tag }) => OUTLINE_TABLES.includes(tag));
  if (!outlines || outlines.offset + outlines.length > plain.length) throw truncatedFont();

  const font = create(plain) as Font;
  const spaceWidth = font.glyphForCodePoint(0x20).advanceWidth / font.unitsPerEm;
  if (!Number.isFinite(spaceWidth)) throw new Error('the font has no metrics');
  return font;
}
