import { expect, test } from 'vitest';
import { emptyPdf } from '../../../test/fixtures/pdf';
import { readAttachments } from '../attachments/readAttachments';
import { openPdf } from '../pdf/openPdf';
import { latin1Bytes } from '../pdf/strings';
import { joinEmail } from './joinEmail';

test('attachments become pages in their order, or files where that fails', async () => {
  const pdf = emptyPdf();
  const broken = latin1Bytes('%PDF-1.4 and no more');
  const text = latin1Bytes('text');
  const part = (name: string, file: number, pages?: number) => ({ name, contentType: '', file, pages });
  const { bytes, attached, converted } = await joinEmail(
    pdf,
    'The subject',
    [part('a.pdf', 0, 0), part('b.pdf', 1, 1), part('c.txt', 2, 0), part('same.txt', 2), part('same.txt', 2)],
    [pdf, broken, text],
  );
  expect({ attached, converted }).toEqual({ attached: 3, converted: 2 });
  const doc = await openPdf(bytes);
  expect([doc.getPageCount(), doc.getTitle()]).toEqual([3, 'The subject']);
  expect(readAttachments(doc).map(({ name }) => name)).toEqual(['b.pdf', 'same (2).txt', 'same.txt']);
});
