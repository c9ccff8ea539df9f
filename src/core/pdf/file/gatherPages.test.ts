import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { joinBytes } from '../../../shared/joinBytes';
import { pageContentBytes } from '../../content/pageContent';
import { textAt } from '../objects';
import { openPdf } from '../openPdf';
import { findWord, latin1 } from '../strings';
import { gatherPages } from './gatherPages';

const NAMES = Array.from({ length: 60 }, (_, index) => `P${index}`);
const noPause = () => undefined;

test('pages that are repeated behind a file are the same, and stand together', async () => {
  const file = handmade(NAMES.join(' '), { P7: '/Note(a \\) endobj b)', P8: '/Note(plain)' });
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
