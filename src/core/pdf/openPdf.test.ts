import { expect, test } from 'vitest';
import { bytesOf } from '../../../test/fixtures/textPages';
import { protectedByQpdf } from '../../../test/pdfReaders';
import { pageContentBytes } from '../content/pageContent';
import { bytesAt } from './objects';
import { openPdf } from './openPdf';
import { PDFDocument, PDFName, PDFString } from './pdflib';
import { latin1 } from './strings';

const fileOf = (header: string, ...objects: string[]) =>
  bytesOf(
    `${header}\n${objects.map((text, index) => `${index + 1} 0 obj ${text} endobj\n`).join('')}trailer <</Root 1 0 R>>`,
  );
const contentsOf = (doc: PDFDocument) => doc.getPages().map(page => latin1(pageContentBytes(page)));

test('no page is lost for a missing header or type, and no byte for a length that comes later', async () => {
  const file = fileOf(
    '',
    '<</Pages 2 0 R>>',
    '<</Kids [3 0 R 4 0 R] /Count 2>>',
    '<</Type /Page /Parent 2 0 R>>',
    '<</Parent 2 0 R /Contents 5 0 R>>',
    '<</Length 6 0 R>> stream\nq\r\nendstream',
    '2',
  );
  expect(contentsOf(await openPdf(file))).toEqual(['', 'q\r\n']);
});

test.each(['<</Type /Pages /Kids [2 0 R]>>', '<</Type /Pages>>'])('the page tree %s is refused', async tree => {
  await expect(openPdf(fileOf('%PDF-1.4', '<</Type /Catalog /Pages 2 0 R>>', tree))).rejects.toThrow('endommagé');
});

test.each([
  ['', '40'],
  ['secret', '128', '--use-aes=n'],
  ['secret', '128', '--use-aes=y', '--cleartext-metadata'],
  ['pässwört', '256', '--force-R5'],
  ['pässwört', '256'],
])('a file protected by %j with %s bits %s gives its strings and streams', async (password, ...options) => {
  const doc = await PDFDocument.create();
  const { node } = doc.addPage();
  node.set(PDFName.Contents, doc.context.register(doc.context.flateStream('(a) Tj')));
  node.set(PDFName.of('Note'), PDFString.of('\\) \\\\n'));
  const file = protectedByQpdf(await doc.save({ useObjectStreams: false }), password, options);

  const opened = await openPdf(file, password);
  expect(contentsOf(opened)).toEqual(['(a) Tj\n']);
  const savedAgain = await openPdf(await opened.save());
  expect(bytesAt(savedAgain.getPage(0).node, 'Note')).toEqual(bytesOf(') \\n'));
  await expect(openPdf(file, 'wrong')).rejects.toThrow();
});
