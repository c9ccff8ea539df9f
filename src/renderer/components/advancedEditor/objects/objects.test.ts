/*
 * Runs the tools for text boxes, tables, shapes, links and pictures in a played window, and checks
 * what the user's steps leave behind. Typing is held in boxInHand until it is finished, so the
 * stored boxes and the written document can differ in between. Most cases start from play(), which
 * opens a document and the editor on it; the one that only measures boxes needs no window.
 */
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { heldTexts } from '../../../../core/advancedEditor/layout/typedPart';
import { boxInHand } from '../../../state/advancedEditor/boxInHand';
import { additions, editorUi } from '../../../state/advancedEditor/editorUi';
import { writtenDocument } from '../../../state/typing/typing';
import { finish } from '../closeEditor';
import { advancedEditorFeature } from '../feature';
import { openEditor } from '../openEditor';
import { runTool } from '../tools';
import { changeBox, removeBox } from './changeBoxes';
import { finishDrawing, startShape } from './draw';
import { insertPicture } from './insertPicture';
import { shapeLook } from './looks';
import { restyleShape } from './ShapeTab';
import { insertSymbol } from './symbols';
import { textOfBox } from './textOfBox';
import { openBox, typeInBox } from './typeBox';
import { layLink } from './webLinks';

async function play() {
  const played = playDocuments([advancedEditorFeature]);
  await played.open('/lettre.pdf', handmade('Text'));
  const { app } = played;
  openEditor(app);
  return {
    ...played,
    // The stored boxes, which get the typed text only when typing ends; drawn() below already has
    // it while it is being typed.
    boxes: () => app.get(additions).boxes,
    drawn: () => app.get(writtenDocument).pages[0]?.objects ?? [],
    pageId: played.state().pages[0]?.id ?? '',
  };
}

test('what is typed in a text box is in every copy at once, and in the document as one step', async () => {
  const { app, boxes, drawn } = await play();
  runTool(app, 'textBox');
  // Each letter goes in at the current selection, which typeInBox leaves as a caret behind the
  // last letter.
  for (const letter of 'Bon jour') typeInBox(app, app.get(boxInHand).typed?.history.present.selected ?? [0, 0], letter);
  insertSymbol(app, '€');
  expect([boxes(), drawn()]).toMatchObject([[{ text: '' }], [{ text: 'Bon jour€' }]]);
  // One undo takes "jour€" back as a whole: the symbol has joined the typing step of the word
  // before it.
  runTool(app, 'undo');
  expect(drawn()).toMatchObject([{ text: 'Bon ' }]);
  // Opening a second box ends the typing in the first, which is why "Bon " is now stored.
  runTool(app, 'textBox');
  expect(boxes()).toMatchObject([{ text: 'Bon ' }, { text: '' }]);
  // The first undo takes back the new box, the second the whole typing of "Bon ", which is one
  // step of the document.
  runTool(app, 'undo');
  runTool(app, 'undo');
  expect(boxes()).toMatchObject([{ text: '' }]);
});

test('an empty text box is no change of the document', async () => {
  const { app, state } = await play();
  const { pages } = state();
  runTool(app, 'textBox');
  await finish(app);
  // Compared by identity: even an equal copy of the pages would count as a change.
  expect(state().pages).toBe(pages);
});

test('where a word is cut, Backspace takes the letter before', async () => {
  const { app } = await play();
  runTool(app, 'textBox');
  typeInBox(app, [0, 0], 'm'.repeat(30));
  const field = textOfBox(app);
  // The line feed is only in the shown text, where the word is cut to fit the box; the typed text
  // has none.
  const cut = field.present()?.text.indexOf('\n') ?? -1;
  expect(cut).toBeGreaterThan(0);
  // Both ends of this span map to the same typed position, so there would be nothing to delete;
  // type() then moves the start back by one letter. That leaves 29 of the 30 letters, with the
  // caret at cut - 1.
  field.type([cut, cut + 1], '');
  expect(app.get(boxInHand).typed?.history.present).toMatchObject({
    box: { text: 'm'.repeat(29), height: expect.closeTo(28.8) },
    selected: [cut - 1, cut - 1],
  });
});

test('a text or a table that is made narrower is as high as its lines', () => {
  const place = { id: 'b', page: 'p', x: 0, y: 0, width: 30, height: 18, size: 12 };
  const text = 'un deux trois quatre';
  const boxes = [
    { ...place, kind: 'text', text, bold: false, italic: false },
    { ...place, kind: 'table', cells: [[text]] },
  ] as const;
  // Both start 18 high; at a width of 30 the four words need more than three lines of size 12.
  for (const box of boxes) expect(heldTexts(box).height).toBeGreaterThan(3 * 12);
});

test('a box that is being typed takes its formats, and one that has gone takes nothing', async () => {
  const { app, boxes } = await play();
  runTool(app, 'textBox');
  const [box] = boxes() as [ExtraBox];
  typeInBox(app, [0, 0], 'Un');
  // The box is still being typed here, so the new size must reach the typed copy, or the end of
  // typing would overwrite it.
  changeBox(app, box.id, box => ({ ...box, size: 20 }));
  runTool(app, 'bold');
  removeBox(app, box.id);
  // The id is no longer there, and the change must not bring the box back.
  changeBox(app, box.id, box => ({ ...box, x: 0 }));
  expect(boxes()).toEqual([]);
  // This takes back the removal alone, so the box returns with its text and both formats.
  runTool(app, 'undo');
  expect(boxes()).toMatchObject([{ text: 'Un', size: 20, bold: true }]);
});

test('the next shape looks like the last one, and a line is never filled', async () => {
  const { app, boxes, pageId } = await play();
  function draw(shape: 'ellipse' | 'line') {
    startShape(app, shape);
    const { drawing } = app.get(editorUi);
    if (drawing)
      finishDrawing(app, drawing, pageId, [
        [10, 10],
        [60, 60],
      ]);
  }
  draw('ellipse');
  restyleShape(app, { fill: [1, 0, 0], lineWidth: 3 });
  // The line takes over the width of 3 but not the red fill. Its null fill must not become the
  // look of the next shape either: the second ellipse is red again.
  draw('line');
  draw('ellipse');
  expect(boxes().map(box => box.kind === 'shape' && [box.fill, box.lineWidth])).toEqual([
    [[1, 0, 0], 3],
    [null, 3],
    [[1, 0, 0], 3],
  ]);
  app.set(shapeLook, shapeLook.load());
});

test('a link lies on the selected box, and is written with it', async () => {
  const { app, drawn, boxes } = await play();
  // No box is selected yet, so there is only a message that asks for a click first.
  await layLink(app, 'https://exemple.fr/');
  expect(app.get(editorUi).message).toContain('cliquez d’abord');
  runTool(app, 'textBox');
  typeInBox(app, [0, 0], 'Site');
  await layLink(app, 'https://exemple.fr/');
  await finish(app);
  // Finishing empties the list of boxes: the text is now an object of the page, and the link
  // stands among the page's new links.
  expect([boxes(), drawn()]).toMatchObject([[], [{ text: 'Site' }]]);
  expect(app.get(writtenDocument).pages[0]?.newLinks).toMatchObject([{ target: { url: 'https://exemple.fr/' } }]);
});

test('what is no picture is told, and changes nothing', async () => {
  const { app, boxes } = await play();
  // insertPicture logs the failed read, which would otherwise clutter the output of the tests.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await insertPicture(app, { name: 'photo.png', bytes: new Uint8Array([1, 2, 3]) });
  expect([app.get(editorUi).message, boxes()]).toEqual(['Image illisible.', []]);
});

test('a table grows with the text of a cell, not with the end of a row of a spreadsheet, and Tab goes to the next one', async () => {
  const { app, boxes, pageId } = await play();
  runTool(app, 'textBox');
  const cells = [
    ['a', 'b'],
    ['c', 'd'],
  ];
  const table = { id: 't', page: pageId, kind: 'table', x: 0, y: 0, width: 100, height: 36, cells, size: 10 } as const;
  app.doc.updateBoth(document => ({ ...document, additions: { ...app.get(additions), boxes: [table] } }));
  openBox(app, 't', { cell: [0, 1] });
  // The cell holds "b" with the caret at 1; afterwards it has three lines and 5 characters, hence
  // the paste at [5, 5].
  typeInBox(app, [1, 1], '\nb\nb');
  const data = new DataTransfer();
  // The line end becomes a line feed, which is dropped at the end of what is pasted in a cell, so
  // only " 1" arrives.
  data.setData('text/plain', ' 1\r\n');
  textOfBox(app).paste([5, 5], data);
  const press = new KeyboardEvent('keydown', { key: 'Tab', cancelable: true });
  // From the last cell of the first row, Tab goes to the first of the second. Opening that cell
  // ends the typing, so the grown table is stored by the time boxes() is read.
  expect([textOfBox(app).takeKey(press), app.get(editorUi).cell]).toEqual([true, [1, 0]]);
  expect(boxes()).toMatchObject([
    {
      height: 56,
      cells: [
        ['a', 'b\nb\nb 1'],
        ['c', 'd'],
      ],
    },
  ]);
});
