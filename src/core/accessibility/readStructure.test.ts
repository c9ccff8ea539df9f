import { expect, test } from 'vitest';
import { richPdf } from '../../../test/fixtures/richPdf';
import { openPdf } from '../pdf/openPdf';
import { claimsPdfUa, readAltTexts } from './readStructure';

test('the alternative texts that the editor has written are read by page, with what the file says of itself', async () => {
  const doc = await openPdf(richPdf());
  expect([readAltTexts(doc), claimsPdfUa(doc)]).toEqual([new Map([[1, ['logo']]]), true]);
});
