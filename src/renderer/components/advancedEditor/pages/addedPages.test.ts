import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { changePage } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { displaySize } from '../../../../core/geometry/pageSize';
import type { NewLink } from '../../../../core/links/newLink';
import { openPdf } from '../../../../core/pdf/openPdf';
import { type TextBlock, textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { selectTyped } from '../../textEditing/typeParagraph';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';
import { undoInEditor } from '../undo';
import { insertPage } from './insertPage';
import { setPaper } from './paper';

const FONT = '<</Type/Font/Subtype/Type1/BaseFont/Times-Roman/Encoding/WinAnsiEncoding>>';
const PDF = handmade('A B', {
  font: FONT,
  bold: '<</Type/Font/Subtype/Type1/BaseFont/Times-Bold/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font/B @bold>>>>',
  B: '/Rotate 90',
  Atext: `<<>> stream BT /F 12 Tf 20 150 Td (reste ici puis ) Tj /B 12 Tf (gras) Tj /F 12 Tf ( et fin) Tj
    0 -40 Td (suite) Tj 0 -95 Td (page 1 sur 2) Tj ET 20 90 40 4 re f`,
});

async function play(pdf = PDF) {
  const played = playDocuments([textEditingFeature, advancedEditorFeature], { listFonts: async () => [] });
  await played.open('/a.pdf', pdf);
  openEditor(played.app);
  const { app, state } = played;
  const sizes = () =>
    state().pages.map(page => {
      const size = sizeIn(app.doc.source(page.sourceId), page);
      const { width, height } = displaySize(
        size ?? { view: [0, 0, 0, 0], rotate: 0, width: 0, height: 0 },
        page.rotation,
      );
      return `${Math.round(width)}×${Math.round(height)}`;
    });
  return { ...played, sizes };
}

test('a page break takes all that follows along, as it looks, and one undo brings it back', async () => {
  const { app, state, sizes } = await play();
  const block = textBlocks(readPageText((await openPdf(PDF)).getPage(0))).find(({ flowText }) =>
    /^reste/.test(flowText),
  );
  const before = state().pages;
  const link: NewLink = { id: 'l', rect: [20, 105, 50, 120], target: { kind: 'url', url: 'https://exemple.fr' } };
  app.doc.update(pages => changePage(pages, before[0]?.id ?? '', () => ({ newLinks: [link] })));
  const marked = state().pages;
  openParagraph(app, before[0]?.id ?? '', block as TextBlock);
  selectTyped(app, [9, 9]);
  await insertPage(app, 'break');

  expect(sizes()).toEqual(['300×200', '300×200', '200×300']);
  const [first, second] = state().pages;
  expect([first?.newLinks, second?.newLinks.length]).toEqual([[], 1]);
  const { bytes } = await app.doc.build(undefined, {});
  const pages = (await openPdf(bytes)).getPages();
  // Nor does the new page hold the foot once more, where a clip hides it.
  const letters = pages
    .slice(0, 2)
    .map(page => readPageText(page).allRuns.flatMap(run => run.cells.map(cell => cell.text)));
  expect(letters.map(texts => texts.join('').split('sur').length - 1)).toEqual([1, 1]);
  const texts = pages.map(page => textBlocks(readPageText(page)).map(text => text.flowText));
  expect(texts.slice(0, 2)).toEqual([
    ['reste ici', 'page 1 sur 3'],
    ['page 2 sur 3', 'puis gras et fin', 'suite'],
  ]);

  undoInEditor(app);
  expect(state().pages).toEqual(marked);
});

test('a page that a break has made hands its header and footer on when it is broken itself, also in the next visit', async () => {
  const page = (number: number, texts: string) =>
    `<<>> stream BT /F 12 Tf 20 170 Td (Mairie de Vesoul) Tj ${texts} ET BT /F 12 Tf 100 10 Td (${number}) Tj ET`;
  const texts = ['un', 'deux', 'trois'].map(text => `0 -40 Td (Texte ${text}) Tj`).join(' ');
  const fonts = { font: FONT, resources: '<</Font<</F @font>>>>' };
  const pages = { Atext: page(1, texts), Btext: page(2, '0 -70 Td (Annexe) Tj') };
  const { app, state } = await play(handmade('A B', { ...fonts, ...pages }));
  for (const [at, text] of ['deux', 'trois'].entries()) {
    openEditor(app);
    const { id, sourceId, pageIndex } = state().pages[at] as PageRef;
    const blocks = await pageTextBlocks(app.doc.source(sourceId) as DocumentSource, pageIndex);
    const block = blocks.find(({ flowText }) => flowText.includes(text)) as TextBlock;
    openParagraph(app, id, block);
    selectTyped(app, [0, 0]);
    await insertPage(app, 'break');
    await finish(app);
  }
  const { bytes } = await app.doc.build(undefined, {});
  const lines = pdfReaders(bytes)
    .pages()
    .map(text => text.split(/\n+/).join(', '));
  expect(lines).toEqual(
    ['Texte un', 'Texte deux', 'Texte trois', 'Annexe'].map((text, at) => `Mairie de Vesoul, ${text}, ${at + 1}`),
  );
});

test('a page break in a table takes its rows along, with their rules', async () => {
  const rows = ['un', 'deux', 'trois', 'quatre'].map(
    (text, row) =>
      `BT /F 12 Tf 24 ${145 - 20 * row} Td (Ligne ${text}) Tj 150 0 Td (${row} kg) Tj ET 20 ${140 - 20 * row} 200 20 re S`,
  );
  const Atext = `<<>> stream BT /F 12 Tf 20 175 Td (Devis) Tj ET ${rows.join(' ')}`;
  const { app, state } = await play(handmade('A', { font: FONT, resources: '<</Font<</F @font>>>>', Atext }));
  const [page] = state().pages as [PageRef];
  const blocks = await pageTextBlocks(app.doc.source(page.sourceId) as DocumentSource, 0);
  openParagraph(app, page.id, blocks.find(({ flowText }) => flowText.includes('trois')) as TextBlock);
  selectTyped(app, [0, 0]);
  await insertPage(app, 'break');
  const { bytes } = await app.doc.build(undefined, {});
  const lines = pdfReaders(bytes)
    .pages()
    .map(text => text.split(/\n+/).join(', '));
  expect(lines).toEqual(['Devis, Ligne un, 0 kg, Ligne deux, 1 kg', 'Ligne trois, 2 kg, Ligne quatre, 3 kg']);
});

test('the editor ends only once a page break is done that was asked for', async () => {
  const { app, state } = await play();
  const before = state().pages;
  void insertPage(app, 'break');
  await finish(app);
  expect([state().beforeDraft, state().pages.length]).toEqual([undefined, 3]);
  app.doc.undo();
  expect(state().pages).toEqual(before);
});

test('a paper size counts as one sees the page, for added pages too', async () => {
  const { app, state, sizes } = await play();
  await insertPage(app, 'blank');
  const added = state().pages;
  expect(sizes()[1]).toBe('595×842');
  setPaper(app, { width: 420, height: 595 }, 'all');
  expect(sizes()).toEqual(['420×595', '420×595', '420×595']);

  // What has that size already is left alone.
  const { snapshot } = state();
  setPaper(app, { width: 420, height: 595 }, 'all');
  expect(state().snapshot).toBe(snapshot);
  undoInEditor(app);
  expect(state().pages).toBe(added);
});
