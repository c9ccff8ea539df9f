import { gzipSync } from 'node:zlib';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { classIdOf, readCfb } from '../../core/compoundFiles/readCfb';
import { writeCfb } from '../../core/compoundFiles/writeCfb';
import { cleanDocument } from './cleanDocument';

const LINK = '<svg><image href="file:///secret.png"/></svg>';
const CLEAN = '<svg><image href=""/></svg>';

test('links go from every part of a package that can hold them, and the others stay as they are', async () => {
  const late = ' '.repeat(5000) + LINK;
  const inner = zipSync({ 'a.xml': strToU8(LINK) });
  const wide = new Uint8Array(Buffer.from(`\ufeff${LINK}`, 'utf16le'));
  const packed = zipSync({
    mimetype: [strToU8('application/x'), { level: 0 }],
    'a.svg': strToU8(LINK),
    'b.svgz': gzipSync(LINK),
    'c.png': strToU8(late),
    'd.docx': inner,
    'e.xml': wide,
    'f.png': Uint8Array.of(0x89, 0x50, 1, 2, 3),
  });
  const parts = unzipSync(await cleanDocument(packed));
  expect(Object.keys(parts)).toEqual(['mimetype', 'a.svg', 'b.svgz', 'c.png', 'd.docx', 'e.xml', 'f.png']);
  const text = (name: string) => strFromU8(parts[name] ?? new Uint8Array());
  expect([text('mimetype'), text('a.svg'), text('b.svgz'), text('c.png').trim()]).toEqual([
    'application/x',
    CLEAN,
    CLEAN,
    CLEAN,
  ]);
  expect(strFromU8(unzipSync(parts['d.docx'] as Uint8Array)['a.xml'] as Uint8Array)).toBe(CLEAN);
  expect(Buffer.from(parts['e.xml'] as Uint8Array).toString('utf16le')).toBe(`\ufeff${CLEAN}`);
  expect(parts['f.png']).toEqual(Uint8Array.of(0x89, 0x50, 1, 2, 3));

  const page = zipSync({ 'word/a.htm': strToU8('<p style="background:url(http://x/a.png)">') });
  expect(strFromU8(unzipSync(await cleanDocument(page))['word/a.htm'] as Uint8Array)).toBe(
    '<p style="background:url()">',
  );

  const harmless = zipSync({ 'a.xml': strToU8(CLEAN) });
  expect(await cleanDocument(harmless)).toBe(harmless);
});

const pair = (...numbers: number[]) => new Uint8Array(Uint16Array.from(numbers).buffer);
const textOf = (file: Uint8Array, stream: string) => Buffer.from(readCfb(file).get(stream) ?? []).toString('latin1');

test('the fields of an old Word document load nothing, and the others stay', async () => {
  const [header, lists] = [new Uint8Array(0x300), new Uint8Array(40)];
  header.set(pair(0xa5ec, 193));
  header.set(pair(0x200), 10);
  // A list of four marks: a field for a page's number, then one for a picture.
  header.set([6, 0, 0, 0, 28, 0, 0, 0], 0x9a + 8 * 16);
  lists.set([0x13, 33, 0x15, 0, 0x13, 67, 0x15, 0], 6 + 20);
  const file = writeCfb(new Map(Object.entries({ WordDocument: header, '1Table': lists })), new Uint8Array(16).fill(7));
  const cleaned = await cleanDocument(file);
  expect(readCfb(cleaned).get('1Table')).toEqual(lists.with(31, 35));
  expect(classIdOf(cleaned)).toEqual(classIdOf(file));
});

/** The properties of a drawing whose picture has this name. */
const drawing = (name: string) => {
  const text = Buffer.from(`${name}\0`, 'utf16le');
  return Buffer.concat([pair(0x23, 0xf00b, 12 + text.length, 0, 0x4104, 1, 0, 0xc105, text.length, 0), text]);
};
/** A picture of Word that is a file of this name. */
const linked = (name: string) =>
  Buffer.concat([pair(0, 0, 68, 102), Buffer.alloc(60), Uint8Array.of(name.length), Buffer.from(name)]);

test.each([
  ['a drawing', drawing],
  ['a picture of Word', linked],
])('%s of an old document is no file elsewhere, though its name lies in two places', async (_what, picture) => {
  const fileOf = (name: string) => {
    const bytes = picture(name);
    // The end of a sector is in the middle of the name.
    const stream = Buffer.concat([Buffer.alloc(512 + 10 - bytes.length, 1), bytes, Buffer.alloc(4096, 2)]);
    return writeCfb(new Map([['Data', stream]]));
  };
  const file = fileOf('\\\\ailleurs\\partage\\a.png');
  const cleaned = await cleanDocument(file);
  expect(cleaned.length).toBe(file.length);

  // The second sector of the stream changes places with the sixth.
  const torn = file.slice();
  const first = torn.indexOf(1, 512 + 100) >> 9;
  torn.set(file.subarray(512 * (first + 5), 512 * (first + 6)), 512 * (first + 1));
  torn.set(file.subarray(512 * (first + 1), 512 * (first + 2)), 512 * (first + 5));
  const view = new DataView(torn.buffer);
  const table = 512 * (1 + view.getUint32(76, true));
  for (const [from, to] of [
    [0, 5],
    [5, 2],
    [4, 1],
    [1, 6],
  ] as const)
    view.setUint32(table + 4 * (first - 1 + from), first - 1 + to, true);
  expect(textOf(torn, 'Data')).toBe(textOf(file, 'Data'));

  const harmless = fileOf('a.png');
  expect(await cleanDocument(harmless)).toBe(harmless);
  for (const bytes of [cleaned, await cleanDocument(torn)])
    expect(textOf(bytes, 'Data').replaceAll('\0', '')).not.toMatch(/ailleurs|partage|png/);
});
