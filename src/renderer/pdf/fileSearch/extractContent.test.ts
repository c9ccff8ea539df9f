import '../../../../test/engineInNode';
import { expect, test } from 'vitest';
import { widget } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { findInText } from '../../../core/search/findInPage';
import { FULL_CONTENT, LEGACY_CONTENT } from '../../../core/search/indexedKinds';
import { extractIndexedContent } from './extractContent';

test('a file gives all that can be searched in it, but for what is typed unseen', async () => {
  const file = richPdf('A', {
    A1text: `<<>> stream BT /F 20 Tf 20 150 Td (Mam) Tj /F 21 Tf (mouth en deli-) Tj 0 -30 Td (beration) Tj ET`,
    doc: '<</T(doc)/Kids[@p1 @p2 @pin @visa]>>',
    pin: widget('/T(code)/Parent @doc/FT/Tx/Ff 8192/V(1234)'),
    visa: widget('/T(visa)/Parent @doc/FT/Sig/V<</Name(Anne)/Reason(Accord)/M(D:20260131235900+14)>>'),
    A1: '/Annots[@note @nom @pin @visa]',
  });
  const content = await extractIndexedContent(file, FULL_CONTENT);
  expect(content).toEqual({
    pages: ['Mammouth en deli-\nberation', 'A2'],
    props: {
      title: 'Rapport',
      author: 'Durand',
      keywords: 'a;b',
      creator: 'Writer',
      created: new Date(2000, 0, 1).toISOString(),
      custom: { Service: 'Voirie' },
    },
    comments: ['vu', 'secret remark'],
    bookmarks: [
      { title: 'Partie', page: 2 },
      { title: 'Intro', page: 1 },
      { title: 'Titre secret', page: null },
      { title: 'Fin secret', page: 2 },
      { title: 'Titre seul', page: null },
      { title: 'Script', page: null },
    ],
    attachments: ['facture.xml'],
    signatures: ['doc.visa — signé par Anne — Accord — 31/01/2026'],
    fields: ['doc.p1.nom : Dupont', 'doc.p2.secret : secret answer'],
  });
  expect(findInText(content.pages[0] as string, ['délibération'])).toHaveLength(1);
  expect(Object.keys(await extractIndexedContent(file, LEGACY_CONTENT))).toEqual(['pages', 'props', 'comments']);
});

test('a reading that is stopped says so, and what is no PDF fails', async () => {
  const stopped = extractIndexedContent(richPdf(), FULL_CONTENT, AbortSignal.abort());
  await expect(stopped).rejects.toThrow(new DOMException('Indexation arrêtée', 'AbortError'));
  await expect(extractIndexedContent(new Uint8Array(9), FULL_CONTENT)).rejects.toThrow();
});
