import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { allDicts, collectGarbage, replaceRefs } from './cleanup';
import { infoOf, itemsAt, nameAt } from './objects';
import { openPdf } from './openPdf';
import type { PDFRef } from './pdflib';

test('references are replaced once, and what nothing leads to any more is collected', async () => {
  const objects = { info: '/List[@a @b]', a: '<</Is/a/Inner<</Is/inner/Back @a>>>>', b: '<</Is/b>>', c: '<</Is/c>>' };
  const doc = await openPdf(handmade('A1', { ...objects, catalog: '/C @c' }));
  const left = () => allDicts(doc).flatMap(dict => nameAt(dict, 'Is') ?? []);
  const [a, b] = itemsAt(infoOf(doc), 'List') as [PDFRef, PDFRef];
  expect([collectGarbage(doc), left()]).toEqual([0, ['a', 'inner', 'b', 'c']]);

  const c = itemsAt(doc.catalog, 'C')[0] as PDFRef;
  replaceRefs(
    doc,
    new Map([
      [a, b],
      [b, c],
    ]),
  );
  expect(itemsAt(infoOf(doc), 'List')).toEqual([b, c]);
  expect([collectGarbage(doc), left()]).toEqual([1, ['b', 'c']]);
});
