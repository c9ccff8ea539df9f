/*
 * Plays the typing in printed paragraphs from opening to saving, on a small document whose only
 * line changes from plain to bold and back. Letters that are being typed live in textEditing and
 * become an entry of the page's textEdits when finishTyping is called; saving and recovery copies
 * have to include them before that. The tests therefore compare three places: the open text, the
 * document state, and the words read back from written files. Ranges given to typeLetters are
 * offsets in the text as it stands at that moment.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { Desktop } from '../../../bridge/contract';
import type { Annotation } from '../../../core/comments/annotation';
import { undo } from '../../../core/document/history';
import { moveRect } from '../../../core/geometry/geometry';
import { addAnnotation } from '../../../core/opening/pageEdits';
import { openPdf } from '../../../core/pdf/openPdf';
import { addRedactions } from '../../../core/redaction/zones';
import { type TextBlock, textBlocks } from '../../../core/text/lines/textBlocks';
import { readPageText } from '../../../core/text/readPageText';
import { makeEdit } from '../../pdf/editing/pageEditing';
import { deletable } from '../../state/selection';
import { chooseTool } from '../../state/tools';
import { looksOf, replaceLetters } from '../../state/typing/letterLooks';
import { applyEdit, chosenParagraph, textEditing, textEditUi } from '../../state/typing/textEditing';
import { finishTyping, giveUpTyping } from '../../state/typing/typing';
import { typingFeature } from '../comments/typing/feature';
import { keepChanges } from '../document/keepChanges';
import { writeNow } from '../files/saving/autoSave';
import { applyRedactions } from '../redaction/applyRedactions';
import { textEditingFeature } from './feature';
import { openParagraph } from './openParagraph';
import { CORRECTING } from './paragraphBox';
import { stepBack, typeLetters } from './typeParagraph';

const blocksIn = async (pdf: Uint8Array) => textBlocks(readPageText((await openPdf(pdf)).getPage(0)));
const textIn = async (pdf?: Uint8Array) => (await blocksIn(pdf as Uint8Array)).map(({ flowText }) => flowText);

/**
 * Reads "un gras et fin": "un" is 0 to 2, and the bold "gras" 3 to 7.
 */
const MIXED = {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  bold: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font/B @bold>>>>',
  Atext: '<<>> stream BT /F 12 Tf 20 150 Td (un ) Tj /B 12 Tf (gras) Tj /F 12 Tf ( et fin) Tj ET',
};

async function play(members: Partial<Desktop> = {}) {
  // The members come after the default, so a test can replace listFonts as well.
  const played = playDocuments([typingFeature, textEditingFeature], { listFonts: async () => [], ...members });
  const pdf = handmade('A', MIXED);
  await played.open('/a.pdf', pdf);
  const [block] = await blocksIn(pdf);
  if (!block) throw new Error('no text');
  const pageId = played.state().pages[0]?.id ?? '';
  // The block is read from the file once, so each begin hands over the paragraph as it was
  // printed, whatever has been typed since.
  return { ...played, block, pageId, begin: () => openParagraph(played.app, pageId, block) };
}

test('a paragraph that is being typed is asked about before closing, is in the recovery copy, and is saved', async () => {
  const copies: Uint8Array[] = [];
  const setDirty = vi.fn();
  const { app, begin, files, idle, state } = await play({
    setDirty,
    recoveryWrite: async (_key, _meta, bytes) => void copies.push(bytes),
    recoveryClear: async () => {},
  });
  begin();
  // Opening a paragraph alone neither marks the document as changed nor writes a recovery copy.
  expect([setDirty.mock.lastCall?.[0], await writeNow(app)]).toEqual([false, false]);
  typeLetters(app, [0, 2], 'deux');
  // The second writeNow finds nothing new since the first one and writes no further copy.
  expect([setDirty.mock.lastCall?.[0], await writeNow(app), await writeNow(app)]).toEqual([true, true, false]);
  // The copy has the new word while the state has no edit yet, as the paragraph is still open.
  expect([await textIn(copies[0]), state().pages[0]?.textEdits]).toEqual([['deux gras et fin'], []]);

  // One goes on typing after a save.
  app.command('save');
  // Typed before the save has ended: the file must hold the text of the moment of the command, and
  // these letters must stay in the open paragraph.
  typeLetters(app, [4, 4], ' mots');
  await idle();
  expect(await textIn(files.get('/a.pdf'))).toEqual(['deux gras et fin']);
  finishTyping(app);
  expect(state().pages[0]?.textEdits).toMatchObject([{ text: 'deux mots gras et fin' }]);
});

test('whoever closes the document while his first letters wait for their paragraph is asked about them', async () => {
  const { app, begin, pageId } = await play();
  // A press has asked for a paragraph that is not open yet, and the key below comes in that gap.
  app.set(textEditing, { pendingOpen: { pageId, x: 30, y: 50 } });
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'd' }));
  const mayClose = keepChanges(app, 'join');
  // Longer than it takes where nothing waits.
  await new Promise(done => setTimeout(done));
  begin();
  typeLetters(app, [0, 2], 'deux');
  // Cleared last, when the letters are already in the paragraph, so that there is no moment at
  // which neither the waiting nor the typing can be seen.
  app.set(textEditing, { pendingOpen: null });
  expect(await mayClose).toBe(false);
});

test('one goes on typing after a protected document was saved, though that opens it again', async () => {
  const { app, open, files, idle, state } = await play();
  const pdf = protectedByQpdf(handmade('A', MIXED), '', ['256']);
  await open('/b.pdf', pdf);
  openParagraph(app, state().pages[0]?.id ?? '', (await blocksIn(pdf))[0] as TextBlock);
  typeLetters(app, [0, 2], 'deux');
  app.command('save');
  typeLetters(app, [4, 4], ' mots');
  // The block now reads as the first save has written it, which shows that the paragraph was
  // opened again on the saved file. Only then does the second save test that " mots" has come
  // along.
  await vi.waitFor(() => expect(app.get(textEditing).typed?.block.flowText).toBe('deux gras et fin'));
  app.command('save');
  await idle();
  expect(await textIn(files.get('/b.pdf'))).toEqual(['deux mots gras et fin']);
});

test('a paragraph that is selected is not formatted as it was before a redaction', async () => {
  const { app, begin, block, pageId } = await play();
  begin();
  finishTyping(app);
  // Finishing leaves the paragraph selected, which the redaction then has to undo.
  expect(app.get(chosenParagraph)).not.toBeNull();
  app.doc.update(pages => addRedactions(pages, pageId, [block.bbox], ''));
  await applyRedactions(app, undefined, false);
  expect([app.get(chosenParagraph), app.get(deletable)]).toEqual([null, undefined]);
});

test('a second save has what was typed before it, also where Escape comes before its turn', async () => {
  const { app, begin, files, idle, state } = await play();
  begin();
  typeLetters(app, [0, 2], 'deux');
  app.command('save');
  typeLetters(app, [4, 4], ' mots');
  app.command('save');
  // Comes in the same turn as the second command, before that save can have begun, and still must
  // not take " mots" from it.
  giveUpTyping(app);
  await vi.waitFor(() => expect(state().dirty).toBe(false));
  await idle();
  expect(await textIn(files.get('/a.pdf'))).toEqual(['deux mots gras et fin']);
});

test('without an open text, letters are refused, and the keys of the window are not', async () => {
  const { app, said } = await play();
  const viewer = document.createElement('div');
  viewer.className = 'viewer';
  document.body.append(viewer);
  // The tests of a file share one document.body, so the element would stay for the next ones.
  onTestFinished(() => viewer.remove());
  chooseTool(app, 'editText');
  // dispatchEvent returns false when a listener has called preventDefault, so the negation means
  // that the key was refused.
  const isRefused = (key: string, more: KeyboardEventInit = {}) =>
    !document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }));
  // AltGr arrives as Ctrl and Alt together, for instance on Windows. With it "@" is a letter that
  // is typed, not a shortcut.
  const altGr = { ctrlKey: true, altKey: true };
  // Tried again until it holds, since the refusal need not be in force as soon as the tool is
  // chosen.
  await vi.waitFor(() => expect(isRefused('a')).toBe(true));
  expect([isRefused('a'), isRefused(' '), isRefused('@', altGr), isRefused('a', { ctrlKey: true })]).toEqual(
    Array(4).fill(true),
  );
  expect(said()).toContain('Cliquez d’abord');
  expect([isRefused('p', altGr), isRefused('PageDown'), isRefused('f', { ctrlKey: true })]).toEqual(
    Array(3).fill(false),
  );
});

test('a paragraph that is moved takes along what is marked on it, in one step', async () => {
  const { app, block, pageId, state } = await play();
  const beside = [20, 20, 60, 30] as const;
  const mark = { id: 'm', kind: 'highlight', quads: [block.bbox, beside] } as unknown as Annotation;
  // The right and the lower edge of the paragraph, so the caret comment below stands at the end of
  // its line.
  const [, y, x] = block.bbox;
  const proposed = { id: 'p', kind: 'caret', at: [x, y + 2], size: 12 } as unknown as Annotation;
  app.doc.update(pages => addAnnotation(addAnnotation(pages, pageId, mark), pageId, proposed));
  const quads = () => state().pages[0]?.annotations.flatMap(comment => ('quads' in comment ? comment.quads : []));
  applyEdit(app, pageId, block, makeEdit(block, undefined, { offset: [10, -20] }));
  // Made from the printed block again, so its offset replaces the first one: the marks end at 10
  // and -30 in all, and not at 20 and -50.
  applyEdit(app, pageId, block, makeEdit(block, undefined, { offset: [10, -30] }));
  expect(quads()).toEqual([moveRect(block.bbox, [10, -30]), beside]);
  // The caret stood 2 above the lower edge, and 2 - 30 is -28.
  expect(state().pages[0]?.annotations[1]).toMatchObject({ at: [x + 10, y - 28] });
  // One undo for each move brings back paragraph and marks together; a separate step for the marks
  // would leave them displaced here.
  app.doc.undo();
  app.doc.undo();
  expect(quads()).toEqual([block.bbox, beside]);
});

test('what ends as it was printed makes no step, and removes the edit that there was', async () => {
  const { app, begin, state } = await play();
  const { snapshot } = state();
  begin();
  typeLetters(app, [2, 2], 'x');
  stepBack(app, undo);
  finishTyping(app);
  // Compared by identity: even an equal new snapshot would mean a step in the history that changes
  // nothing.
  expect(state().snapshot).toBe(snapshot);

  begin();
  typeLetters(app, [0, 2], 'deux');
  finishTyping(app);
  begin();
  // Typing the printed word again makes the text equal to the original, which removes the edit
  // instead of storing one without effect.
  typeLetters(app, [0, 4], 'un');
  finishTyping(app);
  expect(state().pages[0]?.textEdits).toEqual([]);
  // The removal was a step of its own, so undo brings "deux" back.
  app.command('undo');
  expect(state().pages[0]?.textEdits).toMatchObject([{ text: 'deux gras et fin' }]);
});

test('words between two changes keep their look; of overlapping formats the first counts', async () => {
  const { block } = await play();
  // Joins the letters that looksOf gives as bold, so a range that has slipped shows up as wrong
  // letters.
  const bold = (edit: Parameters<typeof looksOf>[0]) =>
    looksOf(edit, block)
      .flatMap(({ start, end, style }) => (style.bold ? edit.text.slice(start, end) : []))
      .join('');
  const once = replaceLetters(makeEdit(block, undefined, {}), block, [0, 2], 'deux');
  // No styles are stored, and yet "gras" is found bold at its new place, two letters further on.
  expect([once.charStyles, bold(once)]).toEqual([undefined, 'gras']);
  // In "deux gras et fin", 13 to 16 is "fin". The bold word now lies between two changes and
  // equals neither the start nor the end of the text.
  const twice = replaceLetters(once, block, [13, 16], 'tout');
  expect([twice.text, bold(twice)]).toEqual(['deux gras et tout', 'gras']);

  const overlapping = [
    { start: 0, end: 4, style: { bold: true } },
    { start: 0, end: 9, style: { bold: false } },
  ];
  // Both ranges cover 0 to 4, where the first wins. From 4 to 9 only the second applies, and it
  // takes the bold from "gras" although it is printed so.
  expect(bold({ ...once, charStyles: overlapping })).toBe('deux');
});

test('where the author forbids changes, no paragraph is opened, and the user hears why', async () => {
  const { app, open, state, said } = await play();
  await open('/b.pdf', protectedByQpdf(handmade('A'), '', ['256', '--modify=none']));
  // Goes through openAt, as a press on the page would, because openParagraph would pass by the
  // step that asks for permission.
  app.get(textEditUi).openAt?.(state().pages[0]?.id ?? '', 30, 50);
  expect([app.get(textEditing).pendingOpen, said()]).toEqual([null, expect.stringContaining('Modifier le texte')]);
});

test('with another tool in hand, Delete takes no paragraph that nobody sees selected', async () => {
  const { app, begin } = await play();
  chooseTool(app, 'editText');
  begin();
  finishTyping(app);
  expect(app.get(deletable)).toBe('textBlock');
  chooseTool(app, 'signature');
  // The paragraph is not given up here; what can be deleted depends on the tool in hand as well.
  expect(app.get(deletable)).toBeUndefined();
});

/**
 * 63 letters without a full stop, long enough to pass for a line that was broken at the margin.
 */
const LONG = 'La salle est ouverte tous les jours aux habitants de la commune';

// Breaks at the margin become spaces, while short lines, as in an address, stay apart. A full stop
// alone does not decide: three long sentences keep their lines, but in the fifth row the break
// after the first one goes too. Breaks at both ends are dropped, spaces there are kept, and CRLF
// becomes LF.
test.each([
  [' et de la\r\nroute ', ' et de la route '],
  ['\nMme Li\n4, allée Foch\n35000 Rennes\n', 'Mme Li\n4, allée Foch\n35000 Rennes'],
  [`${LONG} un.\r\n${LONG} deux.\r\n${LONG} trois.`, `${LONG} un.\n${LONG} deux.\n${LONG} trois.`],
  [`${LONG} et\nfin.\n${LONG} ou\nfin.`, `${LONG} et fin.\n${LONG} ou fin.`],
  [`${LONG}.\n${LONG}\nfin.`, `${LONG}. ${LONG} fin.`],
  [`${LONG}, ${LONG}, ${LONG} et\naux autres.`, `${LONG}, ${LONG}, ${LONG} et aux autres.`],
])('%j is pasted as %j', (text, pasted) => expect(CORRECTING.pasted(text)).toBe(pasted));
