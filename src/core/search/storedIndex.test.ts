import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { note } from '../../../test/fixtures/comments';
import { handmade, outline, widget } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import type { AddedText } from '../addedObjects/addedObject';
import type { DocumentExtras } from '../document/extras';
import type { PageRef } from '../document/pageRef';
import { readLayerFacts } from '../document/readLayers';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { textBlocks } from '../text/lines/textBlocks';
import { readPageText } from '../text/readPageText';
import { DEFAULT_TEXT_STYLE } from '../textStyle/textStyle';
import { FULL_CONTENT } from './indexedKinds';
import { readBesidePages, textOfPage } from './readContent';
import { embeddedIndexOf, readEmbeddedIndex } from './storedIndex';

/** The file once it has an index of all that it says. */
async function indexed(file: Uint8Array) {
  const { doc, pages, save } = await opened(file);
  const content = { pages: doc.getPages().map(textOfPage), ...readBesidePages(doc, FULL_CONTENT) };
  const embeddedIndex = { created: '2026-01-01', pageIds: pages.map(({ id }) => id), content };
  return opened((await save(undefined, { embeddedIndex })).bytes);
}

test('the index follows the pages from save to save, and has nothing of one that is gone', async () => {
  const document = await indexed(richPdf());
  const { bytes } = await document.save([1, 0, 0]);
  expect(await embeddedIndexOf(bytes)).toMatchObject({
    pages: ['A2', 'A1', ''],
    comments: ['secret remark', 'vu', ''],
    bookmarks: expect.arrayContaining([{ title: 'Intro', page: 2 }]),
    attachments: ['facture.xml'],
    fields: ['doc.p1.nom : Dupont', 'doc.p2.secret : secret answer'],
    props: { title: 'Rapport' },
  });
  const extract = await document.save([0], {}, { isExtract: true });
  expect(await embeddedIndexOf(extract.bytes)).toMatchObject({ pages: ['A1'], attachments: [] });
  expect(extract.everything()).not.toContain('secret');
});

const TELLING = handmade('A1 A2', {
  catalog: `/Outlines @outlines/AcroForm<</Fields[@nom]>>/Names<</EmbeddedFiles<</Names[(annexe)@file]>>>>
    /OCProperties<</OCGs[@plan]/D<</OFF[@plan]>>>>`,
  info: '/Title(Titrage)',
  A1: '/Annots[@note @nom]',
  A1text: `<<>> stream BT /F 9 Tf 9 150 Td (Imprimerie) Tj ET BT /F 9 Tf 3 Tr 9 100 Td (Numerisation) Tj ET
    /OC/P BDC BT /F 9 Tf 0 Tr 9 50 Td (Calque) Tj ET EMC`,
  A2text: '<<>> stream BT /F 9 Tf 9 150 Td (Seconde) Tj ET',
  resources: '<</Font<</F @font>>/Properties<</P @plan>>>>',
  plan: '<</Type/OCG/Name(x)>>',
  note: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(Remarque)>>',
  nom: widget('/T(nom)/FT/Tx/V(Reponse)'),
  file: '<</Type/Filespec/F(Annexion)/EF<</F @data>>>>',
  data: '<</Type/EmbeddedFile>> stream x',
  ...outline(['/Title(Signetage)/Dest[@A1/Fit]']),
});

const corrected = (doc: PDFDocument, word: string) =>
  textBlocks(readPageText(doc.getPage(0)))
    .filter(({ text }) => text.includes(word))
    .map(({ key, runs, text }) => ({ id: key, runs, original: text, text: 'neuf', offset: [0, 0] as const }));

test.each<[string, string, (doc: PDFDocument) => Partial<PageRef> | null, ((doc: PDFDocument) => object)?]>([
  ['a corrected text', 'Imprimerie', doc => ({ textEdits: corrected(doc, 'Imprimerie') })],
  ['a redacted text', 'Imprimerie', () => ({ redactions: [[0, 140, 300, 170]] })],
  ['text that was read anew', 'Numerisation', () => ({ hiddenTextGone: true })],
  ['a comment', 'Remarque', () => ({ annotations: [] })],
  ['a page', 'Seconde', () => null],
  [
    'a layer',
    'Calque',
    () => ({}),
    doc => ({
      layerEdits: { s1: Object.fromEntries(Array.from(readLayerFacts(doc).keys(), key => [key, { flatten: false }])) },
    }),
  ],
  ['an answer', 'Reponse', () => ({}), () => ({ formValues: { nom: 'neuf' } })],
  ['a title', 'Titrage', () => ({}), () => ({ info: { title: 'neuf', author: '', subject: '', keywords: '' } })],
  ['a bookmark', 'Signetage', () => ({}), () => ({ outline: [] })],
  ['an attachment', 'Annexion', () => ({}), () => ({ attachments: [], attachmentSources: ['s1'] })],
])('%s that has gone is not in the index either', async (_, word, changes, extras) => {
  const { doc, page, save } = await indexed(TELLING);
  expect(JSON.stringify(readEmbeddedIndex(doc))).toContain(word);
  const changed = changes(doc);
  const { bytes, everything } = await save(
    [page(0, changed ?? {}), ...(changed ? [1] : [])],
    extras?.(doc) as Partial<DocumentExtras>,
  );
  expect(await embeddedIndexOf(bytes)).toMatchObject({
    pages: changed ? [expect.any(String), 'Seconde'] : [expect.any(String)],
  });
  expect(everything()).not.toContain(word);
});

test('what a document had none of when it got its index is found once it is there', async () => {
  const { page, save } = await indexed(
    handmade('A1', { catalog: '/AcroForm<</Fields[@nom]>>', A1: '/Annots[@nom]', nom: widget('/T(nom)/FT/Tx') }),
  );
  const { bytes } = await save([page(0, { annotations: [note] })], { formValues: { nom: 'Reponse' } });
  expect(await embeddedIndexOf(bytes)).toMatchObject({
    comments: ['Zoé : Un texte\nde deux lignes'],
    fields: ['nom : Reponse'],
  });
});

test('a text that was added to a page is found on it', async () => {
  const { page, save } = await opened(handmade('A1'));
  const text: AddedText = {
    ...{ id: 'text', kind: 'text', rect: [0, 0, 300, 200], rotation: 0 },
    ...{ text: 'Parcelle BX 0347', style: DEFAULT_TEXT_STYLE },
  };
  const { doc } = await opened((await save([page(0, { objects: [text] })])).bytes);
  expect(doc.getPages().map(textOfPage)).toEqual(['A1\nParcelle BX 0347']);
});

test('once another program has saved the file, its index is not taken over and not carried', async () => {
  const { doc } = await indexed(handmade('A1'));
  doc.setModificationDate(new Date(0));
  const stale = await opened(await savePdf(doc));
  expect(readEmbeddedIndex(stale.doc)).toMatchObject({ kind: 'ours', valid: false });
  expect((await stale.save()).everything()).not.toContain('OPdfIndex');
});
