import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { PageRef } from '../../../../core/document/pageRef';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import type { DocumentSource } from '../../../pdf/opening/source';
import { noteParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { textFlow } from '../../../state/advancedEditor/textFlow';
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

test('a list counts on on pages that nobody has seen, before the editor ends, and one undo takes all back', async () => {
  const { app, state, open } = playDocuments([typingFeature, textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', handmade('A B', PAPERS));
  openEditor(app);
  const { pages, sources } = state();
  const [{ id } = { id: '' }] = pages;
  const blocks = await pageTextBlocks(sources[0] as DocumentSource, 0);
  noteParagraphs(app, pages[0] as PageRef, blocks);
  const texts = () => state().pages.map(({ textEdits }) => textEdits.map(({ text }) => text));
  openParagraph(app, id, blocks[0] as TextBlock);
  typeLetters(app, [8, 8], '\n2. Lieu');
  finishTyping(app);
  await app.get(textFlow).coming;
  const counted = [['1. Objet\n2. Lieu'], ['3. Prix', '4. Dates']];
  expect(texts()).toEqual(counted);
  app.doc.undo();
  expect(texts()).toEqual([[], []]);
  app.doc.redo();
  expect(texts()).toEqual(counted);
});
