import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { undo } from '../../../../core/document/history';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import { textEditing } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import { typingFeature } from '../../comments/typing/feature';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { paragraphBox } from '../../textEditing/paragraphBox';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';
import { EDITOR_TYPING } from '../paragraphs/editorTyping';
import { partedNotes } from './partedNotes';

const TEXT = 'BT /F 12 Tf 20 170 Td (Titre) Tj 0 -30 Td (Premier texte) Tj ET';
/** « Dernier texte » refers to a note, with its mark above the line. Over the note is a rule. */
const noted = (mark: string, note: string) =>
  `<<>> stream ${TEXT} BT /F 12 Tf 20 80 Td (Dernier texte) Tj /F 7 Tf 68.7 4 Td (${mark}) Tj ET
   BT /F 8 Tf 20 14 Td (${mark} ${note}) Tj ET 20 27 40 0.5 re f`;

/** The last text of the first page is cut, and pasted into the second text of the other one, in which `typedOn` is typed at once. */
async function move(Atext: string, Btext: string, typedOn = '') {
  const played = playDocuments([typingFeature, textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  const { app, open, state } = played;
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>';
  await open('/a.pdf', handmade('A B', { font, resources: '<</Font<</F @font>>>>', Atext, Btext }));
  openEditor(app);
  async function type(index: number, text: string) {
    const page = state().pages[index];
    const source = page && app.get(sourceLookup)(page.sourceId);
    const block = source && (await pageTextBlocks(source, index)).find(({ flowText }) => flowText.startsWith(text));
    if (!block) throw new Error(`There is no "${text}".`);
    openParagraph(app, page.id, block);
    return block.flowText.length;
  }
  const held = new Map<string, string>();
  const data = {
    setData: (type: string, text: string) => held.set(type, text),
    getData: (type: string) => held.get(type),
  } as unknown as DataTransfer;
  const box = paragraphBox(app, EDITOR_TYPING);
  const end = await type(0, 'Dernier');
  box.copy([0, end], data);
  box.type([0, end], '');
  const at = await type(1, 'Premier');
  box.paste([at, at], data);
  if (typedOn) box.type([0, 0], typedOn);
  await vi.waitFor(() => expect(app.get(textFlow).coming).toBeNull());
  const written = () =>
    (app.get(textEditing).typed?.history.present.along?.(state().pages) ?? state().pages).map(({ textEdits }) =>
      textEdits.map(({ text }) => text),
    );
  return { ...played, box, data, written };
}

test('a clause that is cut and pasted brings its footnote to the other page, in its order; one undo takes both back', async () => {
  const { app, state, box } = await move(noted('1', 'Acte du 4 juin.'), noted('2', 'Bail du 5 mai.'));
  const typed = () => app.get(textEditing).typed?.history.present;
  const textsOn = (index: number) =>
    typed()
      ?.along?.(state().pages)
      [index]?.textEdits.map(({ text }) => text);
  expect([textsOn(0), textsOn(1)]).toEqual([
    ['', ''],
    expect.arrayContaining(['Premier texteDernier texte1', '1 Acte du 4 juin.\n2 Bail du 5 mai.']),
  ]);
  box.step(undo);
  expect([typed()?.edit.text, typed()?.along]).toEqual(['Premier texte', undefined]);
});

test('a page without footnotes gets one with the clause that refers to it', async () => {
  const { app, state } = await move(noted('1', 'Acte du 4 juin.'), `<<>> stream ${TEXT}`);
  await finish(app);
  const texts = state().pages.map(({ textEdits }) => textEdits.map(({ text }) => text));
  expect(texts).toEqual([['', ''], expect.arrayContaining(['Premier texteDernier texte1'])]);
  expect(state().pages[1]?.objects).toMatchObject([{ kind: 'shape' }, { text: '1 Acte du 4 juin.' }]);
});

test('a clause that is pasted twice into a paragraph has its footnote twice there, and none is left behind', async () => {
  const { app, box, data, written } = await move(noted('1', 'Acte du 4 juin.'), noted('2', 'Bail du 5 mai.'));
  box.paste([0, 0], data);
  await vi.waitFor(() => expect(app.get(textFlow).coming).toBeNull());
  expect(written()).toEqual([
    ['', ''],
    expect.arrayContaining(['1 Acte du 4 juin.\n2 Acte du 4 juin.\n3 Bail du 5 mai.', 'Dernier texte3']),
  ]);
});

test('all references to a footnote are numbered anew with it', async () => {
  const again = 'BT /F 12 Tf 20 110 Td (Autre texte) Tj /F 7 Tf 58 4 Td (1) Tj ET';
  const { written } = await move(noted('1', 'Acte du 4 juin.'), `${noted('1', 'Bail du 5 mai.')} ${again}`);
  expect(written()[1]).toEqual(
    expect.arrayContaining(['1 Acte du 4 juin.\n2 Bail du 5 mai.', 'Dernier texte2', 'Autre texte2']),
  );
});

test('where the footnote of a pasted clause is taken back alone, its page is named at the end', async () => {
  const { app, state, box } = await move(noted('1', 'Acte du 4 juin.'), noted('2', 'Bail du 5 mai.'), 'X');
  expect(partedNotes(app)).toEqual(new Set());
  box.step(undo);
  finishTyping(app);
  expect(partedNotes(app)).toEqual(new Set([state().pages[1]?.id]));
});
