import { beforeEach, expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { advancedPrefs } from '../../../state/advancedEditor/advancedPrefs';
import { additions, editorUi } from '../../../state/advancedEditor/editorUi';
import { textEditing } from '../../../state/typing/textEditing';
import { finishTyping } from '../../../state/typing/typing';
import { typingFeature } from '../../comments/typing/feature';
import { textEditingFeature } from '../../textEditing/feature';
import { openParagraph } from '../../textEditing/openParagraph';
import { selectTyped, typeLetters } from '../../textEditing/typeParagraph';
import { undoInEditor } from '../undo';
import { setAlign } from './alignParagraph';
import { applyCustom, applyStyle } from './applyStyle';
import { deleteStyle, saveStyle } from './customStyles';
import { changeListLevel, toggleList } from './listMarks';
import { applyParagraph, paragraphValues } from './paragraphValues';
import { isListed, type PresentParagraph, presentParagraph } from './presentParagraph';
import { indentBy } from './setParagraph';

const HELVETICA = '/Type/Font/Subtype/Type1/Encoding/WinAnsiEncoding';
const PAPERS = {
  A: '/MediaBox[0 0 600 800]',
  B: '/MediaBox[0 0 600 800]',
  font: `<<${HELVETICA}/BaseFont/Helvetica>>`,
  bold: `<<${HELVETICA}/BaseFont/Helvetica-Bold>>`,
  resources: '<</Font<</F @font/B @bold>>>>',
  Atext: `<<>> stream BT /F 12 Tf 50 700 Td (Pi\\350ces :) Tj 0 -15 Td (statuts) Tj 0 -15 Td (bureau) Tj ET
    BT /B 12 Tf 50 600 Td (Important) Tj /F 12 Tf ( : lire) Tj ET`,
  Btext: '<<>> stream BT /F 12 Tf 50 700 Td (Fait au Mans) Tj ET',
};

async function play() {
  const played = playDocuments([typingFeature, textEditingFeature], { listFonts: async () => [] });
  const { app, open, state } = played;
  await open('/a.pdf', handmade('A B', PAPERS));
  const { pages, sources } = state();
  const found = await Promise.all(pages.map((_, index) => pageTextBlocks(sources[0] as never, index)));
  return {
    ...played,
    begin: (page: number, rank: number) => openParagraph(app, pages[page]?.id ?? '', found[page]?.[rank] as TextBlock),
    present: () => app.get(presentParagraph) as PresentParagraph,
    edits: () => state().pages.flatMap(({ textEdits }) => textEdits.map(({ text, style }) => ({ text, style }))),
  };
}

let played: Awaited<ReturnType<typeof play>>;
beforeEach(async () => {
  played = await play();
});

test('a list is made while one types; its level stays with it, and undo takes back both', () => {
  const { app, begin, present, edits, state } = played;
  begin(0, 0);
  typeLetters(app, [16, 17], '\n');
  typeLetters(app, [8, 9], '\n');
  toggleList(app, 'bullet');
  typeLetters(app, app.get(textEditing).typed?.history.present.selected ?? [0, 0], 'S');
  expect(present().edit.text).toBe('• Pièces :\n• Sstatuts\n• bureau');
  changeListLevel(app, 1);
  expect(present()).toMatchObject({ mark: { level: 2 }, edit: { style: { indent: 18 } } });
  undoInEditor(app);
  expect([present().mark.level, present().edit.style]).toEqual([undefined, undefined]);
  changeListLevel(app, 1);
  toggleList(app, 'number');
  finishTyping(app);
  expect(edits()).toEqual([{ text: 'a. Pièces :\nb. Sstatuts\nc. bureau', style: { indent: 18 } }]);
  expect(Object.values(app.get(additions).paragraphs)).toEqual([{ level: 2 }]);
  undoInEditor(app);
  expect([edits(), app.get(additions).paragraphs, state().canUndo]).toEqual([[], {}, false]);
});

test('of a paragraph in which lines are selected, only these become a list, and no longer are one', () => {
  const { app, begin, present } = played;
  begin(0, 0);
  typeLetters(app, [16, 17], '\n');
  typeLetters(app, [8, 9], '\n');
  selectTyped(app, [11, 19]);
  toggleList(app, 'number');
  expect(present().edit.text).toBe('Pièces :\n1. statuts\n2. bureau');
  expect(isListed(present(), 'number')).toBe(true);
  toggleList(app, 'number');
  expect(present().edit.text).toBe('Pièces :\nstatuts\nbureau');
});

test('a level without a list, and a command without a paragraph, say what is missing', () => {
  const { app, begin, edits } = played;
  toggleList(app, 'bullet');
  expect(app.get(editorUi).message).toContain('Cliquez d’abord');
  begin(1, 0);
  changeListLevel(app, 1);
  expect([app.get(editorUi).message, edits()]).toEqual([expect.stringContaining('posez d’abord des puces'), []]);
});

test('a style evens the letters out, and twice is as once; the usual one leaves what is printed so', () => {
  const { app, begin, present } = played;
  begin(0, 1);
  applyStyle(app, 'title');
  applyStyle(app, 'title');
  expect(present()).toMatchObject({ edit: { style: { size: 19, bold: true } }, mark: { style: 'title' } });
  applyStyle(app, 'quote');
  expect(present().edit.style).toMatchObject({ italic: true, indent: 24 });
  begin(1, 0);
  applyStyle(app, 'normal');
  expect(present().edit.style).toBeUndefined();
});

test('a changed style changes all its paragraphs in one step, also on pages out of view', async () => {
  const { app, begin, edits, present } = played;
  const style = { id: 's', name: 'Clause', italic: true };
  await saveStyle(app, style);
  begin(1, 0);
  applyCustom(app, 's');
  begin(0, 1);
  applyCustom(app, 's');
  await saveStyle(app, { ...style, italic: false, indent: 30 });
  expect(present().mark).toEqual({ style: 'custom:s' });
  finishTyping(app);
  expect(edits().map(({ style }) => [style?.italic, style?.indent])).toEqual([
    [undefined, 30],
    [undefined, 30],
  ]);
  undoInEditor(app);
  expect(edits().map(({ style }) => [style?.italic, style?.indent])).toEqual([
    [true, undefined],
    [true, undefined],
  ]);
  deleteStyle(app, style);
  expect([app.get(advancedPrefs).styles, edits().length]).toEqual([[], 2]);
});

test('a short line is aligned in its column, and goes back to where it is printed', () => {
  const { app, begin, present } = played;
  begin(1, 0);
  setAlign(app, 'right');
  expect(present().edit).toMatchObject({ style: { align: 'right' }, width: 500 });
  setAlign(app, 'left');
  finishTyping(app);
  expect(played.edits()).toEqual([]);
});

test('the dialog writes what was changed, in one step', () => {
  const { app, begin, present, edits } = played;
  begin(0, 0);
  indentBy(app, 190);
  indentBy(app, 18);
  const initial = paragraphValues(present());
  expect(initial).toMatchObject({ indent: 200, firstIndent: 0, tabInterval: 36 });
  applyParagraph(app, { indent: 200, spaceAfter: 0 }, initial);
  applyParagraph(app, { indent: 0, firstIndent: -28.346, spaceAfter: 6, tabInterval: 36.28 }, initial);
  expect(present().edit.style).toEqual({ firstIndent: -28.3, spaceAfter: 6, tabInterval: 36.3 });
  undoInEditor(app);
  finishTyping(app);
  expect(edits()).toMatchObject([{ style: { indent: 200 } }]);
});
