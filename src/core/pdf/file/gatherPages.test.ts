import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { joinBytes } from '../../../shared/joinBytes';
import { pageContentBytes } from '../../content/pageContent';
import { textAt } from '../objects';
import { openPdf } from '../openPdf';
import { findWord, latin1, latin1Bytes } from '../strings';
import { gatherPages } from './gatherPages';

const NAMES = Array.from({ length: 60 }, (_, index) => `P${index}`);
const noPause = () => undefined;

const plain = handmade(NAMES.join(' '), { P7: '/Note(a \\) endobj b)', P8: '/Note(plain)' });

/** The same file, whose table is a stream as newer programs write it. */
function withStreamTable(file: Uint8Array) {
  const start = latin1(file).lastIndexOf('xref\n0');
  const tail = latin1(file.subarray(start));
  const offsets = Array.from(tail.matchAll(/^(\d{10}) 00000 n/gm), ([, offset]) => Number(offset));
  const rows = [0, ...offsets, start].flatMap((offset, row) => [row && 1, offset >> 16, offset >> 8, offset]);
  const trailer = /<<\/Size \d+(.*)>>/.exec(tail)?.[1];
  const dict = `<</Type/XRef/W[1 3 0]/Length ${rows.length}/Size ${offsets.length + 2}${trailer}>>`;
  return joinBytes([
    file.subarray(0, start),
    latin1Bytes(`${offsets.length + 1} 0 obj\n${dict}\nstream\n`),
    Uint8Array.from(rows),
    latin1Bytes(`\nendstream\nendobj\nstartxref\n${start}\n%%EOF\n`),
  ]);
}

test.each([
  ['a table', plain],
  ['a table in a stream', withStreamTable(plain)],
])('pages that are repeated behind a file with %s are the same, and stand together', async (_, file) => {
  const gathered = await gatherPages(file, noPause);
  const whole = joinBytes([file, gathered ?? new Uint8Array()]);

  // Of the first ones only that is needed whose end is in doubt.
  const PAGE = '/Type/Page/Parent';
  for (let at = findWord(file, PAGE); at >= 0; at = findWord(file, PAGE, at + 1))
    if (!latin1(file.subarray(at, at + 80)).includes('endobj b')) whole.fill(0x20, at, at + 40);
  const pages = (await openPdf(whole)).getPages();
  expect(pages.map(page => latin1(pageContentBytes(page)).match(/\((\w+)\)/)?.[1])).toEqual(NAMES);
  expect(pages.slice(7, 9).map(({ node }) => textAt(node, 'Note'))).toEqual(['a ) endobj b', 'plain']);
});

test.each([
  ['few pages', handmade('A B')],
  ['a damaged table', joinBytes([handmade(NAMES.join(' ')), new TextEncoder().encode('startxref\n12\n%%EOF')])],
  ['nothing of a PDF', new Uint8Array(99)],
])('a file with %s stays as it is', async (_, file) => {
  expect(await gatherPages(file, noPause)).toBeUndefined();
});
