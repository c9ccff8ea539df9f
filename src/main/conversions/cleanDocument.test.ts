import { gzipSync } from 'node:zlib';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { readCfb } from '../../core/compoundFiles/readCfb';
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

test('a Word document of before 2007 leads to no file elsewhere, and keeps its other fields', async () => {
  const pair = (...numbers: number[]) => new Uint8Array(Uint16Array.from(numbers).buffer);
  const [header, lists] = [new Uint8Array(0x300), new Uint8Array(40)];
  header.set(pair(0xa5ec, 193));
  header.set(pair(0x200), 10);
  // A list of four marks: a field for a page's number, then one for a picture.
  header.set([6, 0, 0, 0, 28, 0, 0, 0], 0x9a + 8 * 16);
  lists.set([0x13, 33, 0x15, 0, 0x13, 67, 0x15, 0], 6 + 20);
  const picture = (name: string) =>
    Buffer.concat([pair(0, 0, 68, 102), Buffer.alloc(60), Buffer.from(`${String.fromCharCode(name.length)}${name}`)]);
  const documentOf = (name: string, field: number) =>
    writeCfb(
      new Map([
        ['WordDocument', header],
        ['1Table', lists.with(31, field)],
        ['Data', picture(name)],
      ]),
    );

  const cleaned = readCfb(await cleanDocument(documentOf('\\\\ailleurs\\x\\a.png', 67)));
  expect([cleaned.get('1Table')?.[27], cleaned.get('1Table')?.[31]]).toEqual([33, 35]);
  expect(Buffer.from(cleaned.get('Data') ?? []).toString()).not.toContain('ailleurs');
  const harmless = documentOf('a.png', 33);
  expect(await cleanDocument(harmless)).toBe(harmless);
});
