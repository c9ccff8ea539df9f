import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { PlatformFile } from '../../../bridge/documents';
import { loadAttachments } from '../../state/attachments/attachments';
import { attachFiles } from './attachFiles';
import { printPortfolio } from './printPortfolio';

test('what can be printed of a portfolio becomes one document, and the rest is named', async () => {
  const opened: PlatformFile[] = [];
  const { app, open, said } = playDocuments([], {
    officeConverter: async () => null,
    openElsewhere: async documents => void opened.push(...documents.flat()),
  });
  await open('/Dossier.pdf', handmade('A', { catalog: '/Collection<<>>' }));
  await attachFiles(app, [
    { name: 'a.pdf', bytes: handmade('B C') },
    { name: 'secret.pdf', bytes: protectedByQpdf(handmade('D'), 'mot', ['256']) },
    { name: 'archive.zip', bytes: Uint8Array.of(0x50, 0x4b, 3, 4) },
    { name: 'b.pdf', bytes: handmade('E') },
  ]);
  await printPortfolio(app, await loadAttachments(app));
  expect(said()).toContain('2 fichier(s) du porte-documents réunis pour l’impression (3 page(s))');
  expect(said()).toContain('secret.pdf, archive.zip');
  expect(opened).toMatchObject([{ name: 'Dossier (impression).pdf', print: true }]);
  expect(pdfReaders(opened[0]?.bytes as Uint8Array).pages()).toEqual(['B', 'C', 'E']);
});
