/*
 * Reads glyph widths, outlines and names from the tables of a TrueType or OpenType font. A font
 * with a compact program hands all but its character maps to that reader; for others the needed
 * tables are checked first, and the answers then come straight from the bytes. Names and maps are
 * read on first use and kept, while lists of glyphs are built at each access. The bytes must
 * therefore stay unchanged as long as the result is in use.
 */
import { bytesToNumber, latin1 } from '../../../pdf/strings';
import { baseEncoding } from '../../../pdfFonts/encodings';
import { sfntTable, tableRecords, viewOf } from '../../../pdfFonts/sfnt';
import { characterMaps } from '../../../redaction/fonts/trueTypeGlyphs';
import { compactProgram } from './compactProgram';
import type { GlyphProgram } from './glyphProgram';

export interface TrueTypeProgram extends GlyphProgram {
  /** From characters or codes to glyphs. */
  readonly maps: ReturnType<typeof characterMaps>;
}

const OUTLINES = ['glyf', 'loca'];
const METRICS = ['head', 'hhea', 'hmtx', 'maxp'];

/** A TrueType or OpenType program. Throws for one that readers can't draw with. */
export function trueTypeProgram(bytes: Uint8Array): TrueTypeProgram {
  const records = new Map(tableRecords(bytes).map(record => [record.tag, record]));
  const compact = sfntTable(bytes, 'CFF ');
  for (const tag of compact ? [] : [...METRICS, ...OUTLINES]) {
    const record = records.get(tag);
    // Tables cut off by the end of the file count as missing, since later reads rely on their full
    // length.
    if (!record || record.offset + record.length > bytes.length) throw new Error(`a font without its table ${tag}`);
  }
  if (compact) return { ...compactProgram(compact), maps: characterMaps(bytes) };

  const table = (tag: string) => viewOf(sfntTable(bytes, tag) as Uint8Array);
  const [hmtx, unitsPerEm, glyphCount] = [table('hmtx'), table('head').getUint16(18), table('maxp').getUint16(4)];
  // The header may promise more metrics than the table holds; each takes four bytes, so the
  // table's length sets the limit.
  const metrics = Math.min(table('hhea').getUint16(34), Math.floor(hmtx.byteLength / 4));
  if (!unitsPerEm || !metrics) throw new Error('a font without metrics');
  const ends = table('loca').byteLength / (table('head').getUint16(50) ? 4 : 2);
  // Each glyph ends where the next begins, so one place more than there are glyphs is needed.
  if (ends < glyphCount + 1) throw new Error('a font without places for all glyphs');

  let maps: ReturnType<typeof characterMaps> | undefined;
  let names: ReadonlyMap<string, number> | undefined;
  return {
    glyphCount,
    // Glyphs past the last metric share its width, as fonts of a fixed width use. An advance of
    // 1024 at 2048 units gives 500.
    widthOf: glyph => (hmtx.getUint16(4 * Math.min(glyph, metrics - 1)) * 1000) / unitsPerEm,
    isBlank: glyph => !outlinesOf(bytes)(glyph),
    glyphNamed(name) {
      names ??= namesOfGlyphs(sfntTable(bytes, 'post'));
      return names.get(name);
    },
    glyphOfCid: cid => (cid < glyphCount ? cid : undefined),
    names: [],
    get cids() {
      // Leaves out glyphs without outlines, spaces among them; places keeps those too.
      return placesOf(glyphCount).filter(outlinesOf(bytes));
    },
    get places() {
      return placesOf(glyphCount);
    },
    get maps() {
      maps ??= characterMaps(bytes);
      return maps;
    },
  };
}

/** A subset may keep the places of all glyphs, and leave most of them empty. */
const placesOf = (glyphCount: number) => Array.from({ length: glyphCount - 1 }, (_, index) => index + 1);

/** Tells which glyphs draw something. */
function outlinesOf(bytes: Uint8Array): (glyph: number) => boolean {
  const [head, loca] = [sfntTable(bytes, 'head'), sfntTable(bytes, 'loca')];
  if (!head || !loca) return () => false;
  const size = head[51] === 1 ? 4 : 2;
  // Short places are stored halved, which doesn't matter here, as they are only compared with each
  // other.
  const place = (glyph: number) => bytesToNumber(loca, size * glyph, size * (glyph + 1));
  return glyph => place(glyph + 1) > place(glyph);
}

/** The last of those that every such font may use without writing them; before stand the names of Mac OS Roman. */
const FURTHER_NAMES =
  `Lslash lslash Scaron scaron Zcaron zcaron brokenbar Eth eth Yacute yacute Thorn thorn minus multiply onesuperior
  twosuperior threesuperior onehalf onequarter threequarters franc Gbreve gbreve Idotaccent Scedilla scedilla Cacute cacute
  Ccaron ccaron dcroat`.split(/\s+/);
const WITH_NAMES = 0x20000;

function namesOfGlyphs(post: Uint8Array | null): ReadonlyMap<string, number> {
  const names = new Map<string, number>();
  if (!post || bytesToNumber(post, 0, 4) !== WITH_NAMES) return names;
  const roman = baseEncoding('MacRomanEncoding');
  // The order counts: an index below the length of this list names an entry here, and the rest
  // lead into the font's own names, starting from 0.
  const known = [
    '.notdef',
    '.null',
    'nonmarkingreturn',
    ...roman.slice(32, 127),
    ...roman.slice(128),
    ...FURTHER_NAMES,
  ];
  const count = bytesToNumber(post, 32, 34);
  const own: string[] = [];
  // Each name is a byte for its length and then its letters, so the next begins one byte further
  // than that length.
  for (let at = 34 + 2 * count; at < post.length; at += 1 + (post[at] as number)) {
    own.push(latin1(post.subarray(at + 1, at + 1 + (post[at] as number))));
  }
  // Goes backwards so that, of glyphs with the same name, the one with the lowest number is
  // written last and stays.
  for (let glyph = count - 1; glyph >= 0; glyph--) {
    const index = bytesToNumber(post, 34 + 2 * glyph, 36 + 2 * glyph);
    names.set(known[index] ?? own[index - known.length] ?? '', glyph);
  }
  return names;
}
