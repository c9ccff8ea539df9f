import { expect, test } from 'vitest';
import { collection, face, fontFile, type Name, nameTable } from '../../../test/fixtures/fonts';
import { sfntTable, tableRecords } from '../pdfFonts/sfnt';
import { extractFace, readFontFaces } from './fontFiles';

/** Also tells how many bytes were asked for. A file that ends too early has no faces. */
async function readFrom(file: Uint8Array) {
  let asked = 0;
  const faces = await readFontFaces(async (offset, length) => {
    asked += length;
    if (offset + length > file.length) throw new Error('cut off');
    return file.subarray(offset, offset + length);
  }).catch(() => []);
  return { faces, asked };
}

function patched(file: Buffer, at: number, value: number) {
  file.writeUint32BE(value, at);
  return file;
}

const mac: Name = [1, 0, 0, 1, 'Mac é'];
const french: Name = [3, 1, 1036, 1, ' Français '];
const english: Name = [3, 1, 1033, 1, 'English'];

test.each<[Name[], string | undefined]>([
  [[mac, [0, 3, 0, 1, 'Unicode']], 'Mac é'],
  [[mac, french], 'Français'],
  [[mac, french, english], 'English'],
  [[[3, 1, 1033, 1, ' '], french], 'Français'],
  [[[3, 2, 1033, 1, 'Shift JIS']], undefined],
  [[[3, 1, 1033, 4, 'Full name']], undefined],
])('the names %j give the family %s', async (names, family) => {
  const { faces } = await readFrom(fontFile({ name: nameTable(names) }));
  expect(faces[0]?.family).toBe(family);
});

test.each([
  ['Regular', {}, { bold: false, italic: false, embeddable: true, noSubset: false }],
  ['GRAS Italique', {}, { bold: true, italic: true }],
  ['Oblique', {}, { bold: false, italic: true }],
  ['Fett', { fsSelection: 32 }, { bold: true, italic: false }],
  ['Kursiv', { fsSelection: 1 }, { bold: false, italic: true }],
  ['Regular', { fsType: 2 }, { embeddable: false }],
  ['Regular', { fsType: 512 }, { embeddable: false }],
  ['Regular', { fsType: 256 + 4 }, { embeddable: true, noSubset: true }],
])('the style %s with %j is %j', async (style, os2, expected) => {
  expect((await readFrom(fontFile(face('A', style, os2)))).faces).toMatchObject([expected]);
});

test('the faces of a collection keep their places, and their outlines are not read', async () => {
  const large = { ...face('A'), glyf: new Uint8Array(100_000) };
  const { faces, asked } = await readFrom(collection(large, { glyf: new Uint8Array(4) }, face('A', 'Bold')));
  expect(faces).toMatchObject([
    { index: 0, bold: false },
    { index: 2, bold: true },
  ]);
  expect(asked).toBeLessThan(1000);
});

test.each([
  ['another kind of file', patched(fontFile(face('A')), 0, 0x774f4646)],
  ['billions of faces', patched(collection(face('A')), 8, 0xffffffff)],
  ['65,535 tables', patched(fontFile(face('A')), 4, 0xffff0000)],
  ['a name table of 4 GB', patched(fontFile({ name: face('A').name }), 24, 0xffffffff)],
])('%s: no face, and little is asked for', async (_, file) => {
  const { faces, asked } = await readFrom(file);
  expect(faces).toEqual([]);
  expect(asked).toBeLessThan(200_000);
});

test('a single font without bitmaps is handed out as it is', () => {
  const file = fontFile(face('A'));
  expect(extractFace(file, 0)).toBe(file);
});

const bold = face('A', 'Extra');
test.each([
  ['a font with bitmaps', fontFile({ EBDT: new Uint8Array(3), ...bold }), 0],
  ['a face of a collection', collection(face('A'), bold), 1],
])('%s is written anew with its own tables, aligned', (_, file, index) => {
  const alone = extractFace(file, index);
  expect(Buffer.from(alone).toString('hex', 0, 12)).toBe('000100000003002000010010');
  expect(tableRecords(alone)).toMatchObject([
    { tag: 'OS/2', checksum: 0xc0ffee, offset: 60 },
    { tag: 'glyf', offset: 124 },
    { tag: 'name', offset: 132 },
  ]);
  for (const [tag, table] of Object.entries(bold)) expect(sfntTable(alone, tag)).toEqual(new Uint8Array(table));
});

test.each([
  [collection(face('A')), 1, 'Police absente de la collection.'],
  [collection(face('A')), -1, 'Police absente de la collection.'],
  [collection(face('A')).subarray(0, -1), 0, 'Fichier de police tronqué.'],
  [patched(collection(face('A')), 12, 0xffffffff), 0, 'Fichier de police tronqué.'],
  [patched(collection(face('A')), 40, 0xffffffff), 0, 'Fichier de police tronqué.'],
])('a face that is not in the file is refused (%#)', (file, index, message) => {
  expect(() => extractFace(file, index)).toThrow(message);
});

test('wherever a font is cut off, what is left of a table is found', () => {
  const file = fontFile({ cmap: Buffer.from('abc') });
  const left = Array.from({ length: file.length + 1 }, (_, end) => sfntTable(file.subarray(0, end), 'cmap')?.length);
  expect(left).toEqual([...Array(29).fill(undefined), 1, 2, 3]);
});
