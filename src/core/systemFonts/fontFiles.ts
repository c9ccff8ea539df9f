import { t } from '../i18n';
import { directorySize, HEADER_SIZE, TRUETYPE_VERSION, tableRecords, tagAt, viewOf, writeSfnt } from '../pdfFonts/sfnt';
import { faceNames, LONGEST_NAME_TABLE } from './faceNames';

export interface FontFaceInfo {
  family: string;
  style: string;
  bold: boolean;
  italic: boolean;
  /** From 100 (thin) over 400 (regular) to 900 (black). */
  weight: number;
  /** From 1 (narrowest) over 5 (normal) to 9. */
  width: number;
  /** The place in its collection; 0 for a single font. */
  index: number;
  /** The licence lets a document hold its outlines. */
  embeddable: boolean;
  /** The licence wants it embedded whole. */
  noSubset: boolean;
  /** Of a kind that a PDF file can hold: not so for pictures of emoji, nor for variable PostScript outlines. */
  hasOutlines: boolean;
}

/** Gives exactly these bytes of a file, or fails. */
export type ReadBytes = (offset: number, length: number) => Promise<Uint8Array>;

/** Bitmaps for small sizes on a screen, as in Calibri and Cambria: of no use in a PDF file. */
export const BITMAP_TABLES: readonly string[] = ['EBDT', 'EBLC', 'EBSC'];
export const OUTLINE_TABLES: readonly string[] = ['glyf', 'CFF '];

export const REGULAR_WEIGHT = 400;
export const BOLD_WEIGHT = 700;
export const NORMAL_WIDTH = 5;

// Far above what real files have (some hundred faces, some thirty tables): a larger count is damage.
const MOST_FACES = 2048;
const MOST_TABLES = 256;

const OS2_SIZE = 64;
const LICENCE = { restricted: 2, noSubset: 256, bitmapOnly: 512 };
const SELECTION = { italic: 1, bold: 32 };

export const truncatedFont = () => new Error(t('Fichier de police tronqué.'));

/** The faces of a TrueType, OpenType or collection file, from a few small pieces of it. Any other file has none. */
export async function readFontFaces(read: ReadBytes): Promise<FontFaceInfo[]> {
  const faces: FontFaceInfo[] = [];
  for (const [index, offset] of (await faceOffsets(read)).entries()) {
    const face = await readFace(read, offset, index);
    if (face) faces.push(face);
  }
  return faces;
}

/** Of the face at this place in its file; empty when it has none. */
export async function readFaceTable(read: ReadBytes, index: number, tag: string): Promise<Uint8Array> {
  const offset = (await faceOffsets(read))[index] ?? 0;
  const records = tableRecords(await read(offset, directorySize(await read(offset, HEADER_SIZE))));
  const record = records.find(record => record.tag === tag);
  return record ? read(record.offset, record.length) : new Uint8Array();
}

async function faceOffsets(read: ReadBytes) {
  const header = await read(0, HEADER_SIZE);
  const kind = tagAt(header, 0);
  if (kind === 'OTTO' || kind === 'true' || viewOf(header).getUint32(0) === TRUETYPE_VERSION) return [0];

  const count = viewOf(header).getUint32(8);
  if (kind !== 'ttcf' || count > MOST_FACES) return [];
  const offsets = viewOf(await read(HEADER_SIZE, 4 * count));
  return Array.from({ length: count }, (_, index) => offsets.getUint32(4 * index));
}

async function readFace(read: ReadBytes, offset: number, index: number): Promise<FontFaceInfo | null> {
  const header = await read(offset, HEADER_SIZE);
  if (viewOf(header).getUint16(4) > MOST_TABLES) return null;
  const records = tableRecords(await read(offset, directorySize(header)));

  const names = records.find(({ tag }) => tag === 'name');
  if (!names) return null;
  const { family, style } = faceNames(await read(names.offset, Math.min(names.length, LONGEST_NAME_TABLE)));
  if (!family) return null;

  const record = records.find(({ tag, length }) => tag === 'OS/2' && length >= OS2_SIZE);
  const os2 = viewOf(record ? await read(record.offset, OS2_SIZE) : new Uint8Array(OS2_SIZE));
  const fsType = os2.getUint16(8);
  const fsSelection = os2.getUint16(62);
  const bold = /bold|gras/i.test(style) || (fsSelection & SELECTION.bold) !== 0;
  return {
    family,
    style,
    bold,
    italic: /italic|oblique|italique/i.test(style) || (fsSelection & SELECTION.italic) !== 0,
    weight: os2.getUint16(4) || (bold ? BOLD_WEIGHT : REGULAR_WEIGHT),
    width: os2.getUint16(6) || NORMAL_WIDTH,
    index,
    embeddable: (fsType & (LICENCE.restricted | LICENCE.bitmapOnly)) === 0,
    noSubset: (fsType & LICENCE.noSubset) !== 0,
    hasOutlines: records.some(({ tag }) => OUTLINE_TABLES.includes(tag)),
  };
}

/** One face as a font file of its own. A single font that loses no table is returned as it is. */
export function extractFace(file: Uint8Array, index: number, without = BITMAP_TABLES): Uint8Array {
  if (file.length < HEADER_SIZE) throw truncatedFont();
  const isCollection = tagAt(file, 0) === 'ttcf';
  const face = isCollection ? file.subarray(offsetInCollection(file, index)) : file;
  if (face.length < HEADER_SIZE || face.length < directorySize(face)) throw truncatedFont();

  const records = tableRecords(face);
  const kept = records.filter(({ tag }) => !without.includes(tag));
  if (!isCollection && kept.length === records.length) return file;

  // Two tables may share their bytes; records that claim the file many times over would fill the memory.
  const claimed = kept.reduce((sum, { length }) => sum + length, 0);
  if (claimed > 2 * file.length || kept.some(({ offset, length }) => offset + length > file.length)) {
    throw truncatedFont();
  }
  return writeSfnt(viewOf(face).getUint32(0), file, kept);
}

function offsetInCollection(file: Uint8Array, index: number) {
  const view = viewOf(file);
  if (index < 0 || index >= view.getUint32(8)) throw new Error(t('Police absente de la collection.'));
  const at = HEADER_SIZE + 4 * index;
  if (at + 4 > file.length) throw truncatedFont();
  return view.getUint32(at);
}
