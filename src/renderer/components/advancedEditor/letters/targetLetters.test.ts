import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import type { AppWindow } from '../../../window/appWindow';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { selectTyped } from '../../textEditing/typeParagraph';
import { advancedEditorFeature } from '../feature';
import { selectInBox, typeInBox } from '../objects/typeBox';
import { openEditor } from '../openEditor';
import { runTool } from '../tools';
import { changeLetters, restyleLetters, targetLetters } from './targetLetters';

const PAGE = {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
  Atext: '<<>> stream BT /F 12 Tf 10 50 Td (Fait au Mans) Tj ET',
};

test.each([
  [
    'a paragraph',
    async (app: AppWindow, pageId: string, blocks: readonly TextBlock[]) =>
      openParagraph(app, pageId, blocks[0] as TextBlock),
    selectTyped,
  ],
  [
    'a text box',
    async (app: AppWindow) => {
      runTool(app, 'textBox');
      typeInBox(app, [0, 0], 'Fait au Mans');
    },
    selectInBox,
  ],
])('letters of %s show a size that all of them have, and one choice gives them one', async (_, begin, select) => {
  const { app, open, state } = playDocuments([textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  await open('/a.pdf', handmade('A', PAGE));
  const { pages, sources } = state();
  openEditor(app);
  await begin(app, pages[0]?.id ?? '', await pageTextBlocks(sources[0] as never, 0));
  const shown = () => {
    const letters = app.get(targetLetters);
    return [letters?.common(({ size }) => size), letters?.have('bold')];
  };

  select(app, [0, 4]);
  changeLetters(app, () => ({ size: 20, bold: true }));
  expect(shown()).toEqual([20, true]);
  select(app, [0, 12]);
  expect(shown()).toEqual([undefined, false]);
  restyleLetters(app, { size: 20 });
  expect(shown()).toEqual([20, false]);
});
