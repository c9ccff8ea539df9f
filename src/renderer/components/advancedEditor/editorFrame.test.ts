import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { restrict } from '../../../../test/playWindow';
import { openPdf } from '../../../core/pdf/openPdf';
import { buildLines } from '../../../core/text/lines/buildLines';
import { lineText } from '../../../core/text/lines/cells';
import { readPageText } from '../../../core/text/readPageText';
import { additions, changeExtras, editorUi } from '../../state/advancedEditor/editorUi';
import { textFlow } from '../../state/advancedEditor/textFlow';
import { advancedEditor } from '../../state/frame/frame';
import { startEditable } from '../../state/ocr/startEditable';
import { toolSettings } from '../../state/tools';
import { textEditing } from '../../state/typing/textEditing';
import { finishTyping, hasUnsaved } from '../../state/typing/typing';
import { viewPosition } from '../../state/viewer/viewer';
import { typingFeature } from '../comments/typing/feature';
import { keepChanges } from '../document/keepChanges';
import { frameFeature } from '../frame/feature';
import { textEditingFeature } from '../textEditing/feature';
import { typeLetters } from '../textEditing/typeParagraph';
import { advancedEditorFeature } from './feature';
import { startShape } from './objects/draw';
import { convert, openEditor } from './openEditor';
import { runTool } from './tools';

const press = (key: string, more: KeyboardEventInit = {}, target: Element = document.body) => {
  const { ctrlKey = /^[a-z=]$/.test(key) } = more;
  const event = new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true, cancelable: true, ...more });
  return !target.dispatchEvent(event);
};

/** The second page is a picture. */
const MIXED = handmade('Text Scan', {
  image: '<</Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream \xff',
  resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
  Scantext: '<<>> stream q 300 0 0 200 0 0 cm /I Do Q',
});

async function play() {
  const ran = { extract: vi.fn(), zoomIn: vi.fn(), closeAllTabs: vi.fn(), find: vi.fn() };
  const features = [frameFeature, typingFeature, textEditingFeature, advancedEditorFeature, { commands: ran }];
  const played = playDocuments(features, { listFonts: async () => [] });
  await played.open('/lettre.pdf', MIXED);
  const { app } = played;
  return { ...played, ran, editor: () => app.get(advancedEditor).editor };
}

test('keys act on the editor: none reaches what it covers, and tabs still close', async () => {
  const { app, ran, state, said, editor } = await play();
  openEditor(app);
  const { pages } = state();
  for (const key of ['e', 'f', 'a', 'd']) expect([key, press(key)]).toEqual([key, true]);
  expect(said()).toContain('Propriétés');
  press('Delete');
  editor()?.zoomTo(1);
  press('=');
  expect([editor()?.scale, state().pages === pages]).toEqual([1.25, true]);
  expect([ran.extract, ran.find, ran.zoomIn].map(command => command.mock.calls.length)).toEqual([0, 0, 0]);
  press('W', { ctrlKey: true, shiftKey: true });
  await vi.waitFor(() => expect(ran.closeAllTabs).toHaveBeenCalledOnce());
});

test('Enter leads from the pages into their text, and back to the paragraph that was left', async () => {
  const { app } = await play();
  const typed = () => app.get(textEditing).typed;
  openEditor(app);
  press('Enter');
  await vi.waitFor(() => expect(typed()?.history.present).toMatchObject({ edit: { text: 'Text' }, selected: [0, 0] }));
  finishTyping(app);
  press('Enter');
  await vi.waitFor(() => expect(typed()?.history.present.selected).toEqual([4, 4]));
});

test('Ctrl+Z undoes what was done in the editor, and in a field what is typed there', async () => {
  const { app, state } = await play();
  openEditor(app);
  changeExtras(app, extras => ({ ...extras, bands: { header: 'Page {page}', footer: '', size: 10 } }));
  const field = document.body.appendChild(document.createElement('input'));
  expect([press('z', {}, field), !!state().additions?.bands]).toEqual([false, true]);
  field.remove();
  expect([press('z'), !!state().additions?.bands]).toEqual([true, false]);
});

test('for who goes on typing after Ctrl+S the editor comes back, with the caret where it was', async () => {
  const { app, editor, state } = await play();
  const typed = () => app.get(textEditing).typed?.history.present;
  openEditor(app);
  press('Enter');
  await vi.waitFor(() => expect(typed()).toBeTruthy());
  typeLetters(app, [0, 0], 'Mon ');
  press('s');
  press('a', { ctrlKey: false });
  // Until its paragraph is there, what is typed waits, and would be lost with the tab.
  expect([document.activeElement?.localName, app.get(hasUnsaved)]).toEqual(['textarea', true]);
  await vi.waitFor(() => expect(typed()).toMatchObject({ edit: { text: 'Mon Text' }, selected: [4, 4] }));
  expect([!!editor(), state().dirty]).toEqual([true, false]);
  // Whoever closes the window now doesn't end the paragraph for which his letters wait.
  const joined = keepChanges(app, 'join');
  expect(typed()).toBeTruthy();
  // No text is drawn here that could take what waits for it.
  app.set(textEditing, { returning: null });
  await joined;
});

test('what is typed after Ctrl+S for a text that is not found again is shown whole', async () => {
  const { app } = await play();
  openEditor(app);
  press('Enter');
  await vi.waitFor(() => expect(app.get(textEditing).typed).toBeTruthy());
  press('s');
  press('a', { ctrlKey: false });
  (document.activeElement as HTMLTextAreaElement).value = 'après';
  app.doc.update(pages => pages.slice(1));
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')?.textContent).toContain('après'));
  expect(app.get(hasUnsaved)).toBe(true);
  document.querySelector<HTMLElement>('[role=dialog] button')?.click();
  await vi.waitFor(() => expect(app.get(hasUnsaved)).toBe(false));
});

test('what is asked for while the editor closes follows in its order, letters are told of, and undo takes back its work alone', async () => {
  const { app, editor, state, said, files, idle, ran } = await play();
  const saved = async () => {
    const pages = (await openPdf(files.get('/lettre.pdf') as Uint8Array)).getPages();
    return pages.flatMap(page => buildLines(readPageText(page).runs).map(({ cells }) => lineText(cells)));
  };
  app.doc.update(pages => pages.slice(0, 1));
  const { pages } = state();
  openEditor(app);
  press('Enter');
  await vi.waitFor(() => expect(app.get(textEditing).typed).toBeTruthy());
  typeLetters(app, [0, 0], 'Mon ');
  const arrival = new EventTarget();
  const coming = new Promise(arrived => arrival.addEventListener('page', arrived));
  app.set(textFlow, { coming });

  runTool(app, 'close');
  runTool(app, 'close');
  for (const key of ['s', 'z', 'z', 'g']) press(key);
  expect([press('Delete'), press('a', { ctrlKey: false })]).toEqual([true, true]);
  press('W', { ctrlKey: true, shiftKey: true });
  expect([!!editor(), state().canUndo, ran.closeAllTabs.mock.calls.length]).toEqual([true, true, 0]);
  app.set(textFlow, { coming: null });
  arrival.dispatchEvent(new Event('page'));
  await vi.waitFor(() => expect(ran.closeAllTabs).toHaveBeenCalledOnce());
  await idle();
  expect([editor(), state().pages === pages, state().canUndo, state().dirty]).toEqual([null, true, true, true]);
  expect(await saved()).toContain('Mon Text');
  await vi.waitFor(() => expect(said()).toContain('s’est fermé'));
});

test('a document that is closed on its way into the editor opens none', async () => {
  const { app, editor } = await play();
  const converting = convert(app);
  app.doc.close();
  await converting;
  expect(editor()).toBeNull();
});

test('Escape ends a drawing that is on its way', async () => {
  const { app } = await play();
  openEditor(app);
  app.set(editorUi, { drawing: { kind: 'table' }, message: 'Tracez' });
  press('Escape');
  expect(app.get(editorUi)).toMatchObject({ drawing: null, message: '' });
});

test.each(['ellipse', 'arrow'] as const)('without a pointer, Enter draws an %s', async shape => {
  const { app } = await play();
  openEditor(app);
  startShape(app, shape);
  press('Enter');
  expect([app.get(editorUi).drawing, app.get(additions).boxes]).toEqual([null, [expect.objectContaining({ shape })]]);
});

test.each([
  [0, false],
  [1, true],
])('the page in view (%i) decides whether a scan is corrected on the spot: %s', async (current, isScan) => {
  const { app } = await play();
  app.set(viewPosition, { current });
  expect([await startEditable(app), app.get(toolSettings).tool]).toEqual([isScan, isScan ? 'editText' : 'select']);
});

test.each([{ modifying: false }, { copying: false }])('who has no right to it (%o) is told so', async denial => {
  const { app, said, state, editor } = await play();
  restrict(app, denial);
  expect(app.enabled('advancedEdit')).toBe(false);
  openEditor(app);
  expect([editor(), state().beforeDraft, said()]).toEqual([null, undefined, expect.stringContaining('auteur')]);
});
