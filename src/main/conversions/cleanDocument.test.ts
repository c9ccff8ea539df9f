import { gzipSync } from 'node:zlib';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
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
