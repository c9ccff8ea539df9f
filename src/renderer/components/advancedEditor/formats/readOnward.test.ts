import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { noteParagraphs, paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { finishTyping } from '../../../state/typing/typing';
import { typingFeature } from '../../comments/typing/feature';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { typeLetters } from '../../textEditing/typeParagraph';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';

const PAPERS = {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
  Atext: '<<>> stream BT /F 12 Tf 20 170 Td (1. Objet) Tj 0 -80 Td (Page 1) Tj ET',
  Btext: '<<>> stream BT /F 12 Tf 20 170 Td (2. Prix) Tj 0 -40 Td (Un texte.) Tj 0 -40 Td (3. Dates) Tj ET',
};

test('a list counts on on a page that nobody has seen, in the same step; one hears of it where that comes too late', async () => {
  const { app, state, open } = playDocuments([typingFeature, textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', handmade('A B', PAPERS));
  openEditor(app);
  const { pages, sources } = state();
  const [first, second] = pages as [(typeof pages)[0], (typeof pages)[0]];
  const blocks = await pageTextBlocks(sources[0] as DocumentSource, 0);
  noteParagraphs(app, first, blocks);
  const texts = () => state().pages.map(({ textEdits }) => textEdits.map(({ text }) => text));
  function addItem() {
    openParagraph(app, first.id, blocks[0] as TextBlock);
    typeLetters(app, [8, 8], '\n2. Lieu');
  }
  addItem();
  finishTyping(app);
  expect([texts(), app.get(editorUi).message]).toEqual([
    [['1. Objet\n2. Lieu'], []],
    expect.stringContaining('« 2. »'),
  ]);
  app.doc.undo();
  addItem();
  await vi.waitFor(() => expect(paragraphsOf(app.get(readParagraphs), second)).toBeDefined());
  finishTyping(app);
  expect(texts()).toEqual([['1. Objet\n2. Lieu'], ['3. Prix', '4. Dates']]);
  app.doc.undo();
  expect(texts()).toEqual([[], []]);
});
