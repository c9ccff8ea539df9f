import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { undo } from '../../../../core/document/history';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { sourceLookup } from '../../../state/document/document';
import { type CopiedClause, clauseClipboard } from '../../../state/typing/clauseClipboard';
import { textEditing } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import { typingFeature } from '../../comments/typing/feature';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { paragraphBox } from '../../textEditing/paragraphBox';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { textOfBox } from '../objects/textOfBox';
import { openEditor } from '../openEditor';
import { EDITOR_TYPING } from '../paragraphs/editorTyping';
import { runTool } from '../tools';
import { partedNotes } from './partedNotes';

const TEXT = 'BT /F 12 Tf 20 170 Td (Titre) Tj 0 -30 Td (Premier texte) Tj ET';
/** « Dernier texte » refers to a note, with its mark above the line. Over the note is a rule. */
const noted = (mark: string, note: string) =>
  `<<>> stream ${TEXT} BT /F 12 Tf 20 80 Td (Dernier texte) Tj /F 7 Tf 68.7 4 Td (${mark}) Tj ET
   BT /F 8 Tf 20 14 Td (${mark} ${note}) Tj ET 20 27 40 0.5 re f`;

function clipboardData() {
  const held = new Map<string, string>();
  return {
    setData: (type: string, text: string) => held.set(type, text),
    getData: (type: string) => held.get(type),
  } as unknown as DataTransfer;
}

/** Pages in the advanced editor, with a paragraph box and its clipboard. */
async function edit(Atext: string, Btext: string) {
  const played = playDocuments([typingFeature, textEditingFeature, advancedEditorFeature], {
    listFonts: async () => [],
  });
  const { app, open, state } = played;
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>';
  await open('/a.pdf', handmade('A B', { font, resources: '<</Font<</F @font>>>>', Atext, Btext }));
  openEditor(app);
  /** Opens the paragraph of a page that begins so, and answers how long it is. */
  async function type(index: number, text: string) {
    const page = state().pages[index];
    const source = page && app.get(sourceLookup)(page.sourceId);
    const block = source && (await pageTextBlocks(source, index)).find(({ flowText }) => flowText.startsWith(text));
    if (!block) throw new Error(`There is no "${text}".`);
    openParagraph(app, page.id, block);
    return block.flowText.length;
  }
  const settled = () => vi.waitFor(() => expect(app.get(textFlow).coming).toBeNull());
  const written = () =>
    (app.get(textEditing).typed?.history.present.along?.(state().pages) ?? state().pages).map(({ textEdits }) =>
      textEdits.map(({ text }) => text),
    );
  return { ...played, box: paragraphBox(app, EDITOR_TYPING), data: clipboardData(), type, settled, written };
}

/** The last text of the first page is cut, and pasted into the second text of the other one, in which `typedOn` is typed at once. */
async function move(Atext: string, Btext: string, typedOn = '') {
  const edited = await edit(Atext, Btext);
  const { box, data, type, settled } = edited;
  const end = await type(0, 'Dernier');
  box.copy([0, end], data);
  box.type([0, end], '');
  const at = await type(1, 'Premier');
  box.paste([at, at], data);
  if (typedOn) box.type([0, 0], typedOn);
  await settled();
  return edited;
}

/** Another tab, which shares the clipboard. */
function playTab() {
  const channel = new BroadcastChannel('ostrel-pdf.copied-clause');
  onTestFinished(() => channel.close());
  const heard: (CopiedClause | null)[] = [];
  channel.onmessage = ({ data }) => data !== 'ask' && heard.push(data);
  return { heard, tell: (clause: CopiedClause) => channel.postMessage(clause) };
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

test('footnotes whose numbers are raised, as office programs write them, come and count on like others', async () => {
  const raised = (mark: string, note: string) =>
    `<<>> stream ${TEXT} BT /F 12 Tf 20 80 Td (Dernier texte) Tj /F 7 Tf 68.7 4 Td (${mark}) Tj ET
     BT /F 4.64 Tf 20 16.6 Td (${mark}) Tj /F 8 Tf 2.6 -2.6 Td (${note}) Tj ET 20 27 40 0.5 re f`;
  const { written } = await move(raised('1', '3e civ., 4 juin 2020.'), raised('2', '12 rue Foch.'));
  expect(written()).toEqual([
    ['', ''],
    expect.arrayContaining(['Premier texteDernier texte1', '13e civ., 4 juin 2020.\n212 rue Foch.']),
  ]);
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

test.each([
  [
    'cut',
    [
      ['', ''],
      ['1 Bail du 5 mai.', 'Dernier texte1'],
    ],
  ],
  ['copied', [[], []]],
] as const)('a clause that is %s and pasted in another tab', async (how, expected) => {
  const { app, box, data, type, settled, written } = await edit(
    noted('1', 'Acte du 4 juin.'),
    noted('2', 'Bail du 5 mai.'),
  );
  const { heard, tell } = playTab();
  const end = await type(0, 'Dernier');
  box.copy([0, end], data);
  if (how === 'cut') box.type([0, end], '');
  await vi.waitFor(() => expect(heard.at(-1)?.notes).toMatchObject([{ at: 13, note: { mark: '1' } }]));
  finishTyping(app);
  tell({ ...(heard.at(-1) as CopiedClause), isElsewhere: true });
  await vi.waitFor(() => expect(app.get(clauseClipboard).clause?.isElsewhere).toBe(true));
  await settled();
  expect(written()).toEqual(expected.map(texts => (texts.length ? expect.arrayContaining([...texts]) : [])));
});

test('a clause of another tab brings its footnote, and that tab is told; where it could not be read, the user is', async () => {
  const { app, box, data, type, settled, written, state } = await edit(
    noted('1', 'Acte du 4 juin.'),
    noted('2', 'Bail du 5 mai.'),
  );
  const { heard, tell } = playTab();
  box.copy([0, await type(0, 'Dernier')], data);
  await vi.waitFor(() => expect(heard.at(-1)?.notes).toHaveLength(1));
  const clause = { ...(heard.at(-1) as CopiedClause), id: 'other' };
  tell(clause);
  await vi.waitFor(() => expect(app.get(clauseClipboard).clause?.id).toBe('other'));
  await type(1, 'Premier');
  box.paste([0, 0], data);
  await settled();
  expect(written()[1]).toEqual(expect.arrayContaining(['2 Acte du 4 juin.\n3 Bail du 5 mai.']));
  await vi.waitFor(() => expect(heard.at(-1)).toMatchObject({ id: 'other', isElsewhere: true }));

  tell({ ...clause, notes: 'unread' });
  await vi.waitFor(() => expect(app.get(clauseClipboard).clause?.notes).toBe('unread'));
  await type(0, 'Premier');
  box.paste([0, 0], data);
  await settled();
  finishTyping(app);
  expect(partedNotes(app)).toEqual(new Set([state().pages[0]?.id]));
});

test('a clause that is pasted in a text box keeps its formats, also on its way back; that its footnote stays is told', async () => {
  const { app, box, data, type, settled, state } = await edit(
    noted('1', 'Acte du 4 juin.'),
    noted('2', 'Bail du 5 mai.'),
  );
  box.copy([0, await type(1, 'Dernier')], data);
  await vi.waitFor(() => expect(app.get(clauseClipboard).clause?.notes).toHaveLength(1));
  runTool(app, 'textBox');
  const field = textOfBox(app);
  field.paste([0, 0], data);
  const spans = [{ start: 13, end: 14, style: { script: 'super' } }];
  expect(app.get(boxInHand).typed?.history.present.box).toMatchObject({ text: 'Dernier texte2', spans });
  field.copy([8, 14], data);
  finishTyping(app);
  expect(partedNotes(app)).toEqual(new Set([state().pages[0]?.id]));

  await type(0, 'Premier');
  box.paste([0, 0], data);
  await settled();
  expect(app.get(textEditing).typed?.history.present.edit).toMatchObject({
    text: 'texte2Premier texte',
    charStyles: [{ start: 5, end: 6, style: { script: 'super' } }],
  });
});

test('a copied amount is not joined by the number of its note', async () => {
  const text = `<<>> stream ${TEXT} BT /F 12 Tf 20 80 Td (Total 1 200,00) Tj /F 7 Tf 76.7 4 Td (2) Tj ET`;
  const { box, data, type } = await edit(text, `<<>> stream ${TEXT}`);
  box.copy([0, await type(0, 'Total')], data);
  expect(data.getData('text/plain')).toBe('Total 1 200,00²');
  const at = await type(1, 'Premier');
  box.paste([at, at], data);
  expect(box.present()?.text).toBe('Premier texteTotal 1 200,002');
});
