import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { Desktop } from '../../../bridge/contract';
import type { AddedImage, AddedObject, AddedText } from '../../../core/addedObjects/addedObject';
import { rotatePages } from '../../../core/document/pageList';
import type { Point, Rect } from '../../../core/geometry/geometry';
import { addObject } from '../../../core/opening/pageEdits';
import { pngFile } from '../../../core/pdf/pngFile';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import type { DocumentSource } from '../../pdf/opening/source';
import { objectsUi, objectTyping, selectObjects } from '../../state/addedObjects';
import { viewOfPage } from '../../state/comments/comments';
import { selection } from '../../state/selection';
import { dropTyping, finishForSave, finishTyping, hasUnsaved } from '../../state/typing/typing';
import { placedGuides } from '../../state/viewer/viewAids';
import { viewPosition } from '../../state/viewer/viewer';
import { save } from '../files/saving/save';
import { messageFile } from '../files/sending/messageFile';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { coverArea } from './coverArea';
import { copySelected, moveSelected, pasteObjects, placeObjects, removeSelected, stackSelected } from './editObjects';
import { pasteCopied } from './pasteCopied';
import { bytesOf, changePicture, imageObject, insertImageFile } from './pictures';
import { changeStyle } from './typing/changeStyle';
import { beginText, openText } from './typing/openText';
import { formatTyped, selectTyped, typeText } from './typing/typeText';

const shape = (id: string, x: number): AddedObject => ({
  id,
  kind: 'shape',
  shape: 'arrow',
  rect: [x, 50, x + 20, 60],
  rotation: 0,
  width: 1,
  stroke: [0, 0, 0],
  opacity: 1,
});
const text: AddedText = {
  id: 't',
  kind: 'text',
  rect: [10, 100, 60, 118],
  rotation: 0,
  text: 'un deux',
  style: DEFAULT_TEXT_STYLE,
};

async function play(pickImages?: Desktop['pickImages']) {
  const played = playDocuments([{ typing: objectTyping }], { ...(pickImages && { pickImages }) });
  const { app, state } = played;
  await played.open('/a.pdf', richPdf());
  const pageId = (at: number) => state().pages[at]?.id ?? '';
  const objectsOn = (at: number) => state().pages.at(at)?.objects ?? [];
  const places = (at = 0) => objectsOn(at).map(({ id, rect }) => `${id.slice(0, 8)} ${rect[0]}`);
  return { ...played, app, pageId, objectsOn, places };
}

test('several objects are moved, stacked, copied and removed, each in one step of undo', async () => {
  const { app, pageId, places } = await play();
  placeObjects(app, pageId(0), [shape('a', 10), shape('b', 40), shape('c', 70)]);
  selectObjects(app, pageId(0), ['a', 'b']);
  moveSelected(app, [5, 0]);
  expect(places()).toEqual(['a 15', 'b 45', 'c 70']);
  stackSelected(app, 'front');
  expect(places()).toEqual(['c 70', 'a 15', 'b 45']);

  await copySelected(app, false);
  pasteObjects(app, pageId(0));
  expect(places()).toEqual(['c 70', 'a 15', 'b 45', 'opdf-obj 25', 'opdf-obj 55']);
  pasteObjects(app, pageId(1));
  expect([places(1), app.get(selection).objects?.pageId]).toEqual([['opdf-obj 25', 'opdf-obj 55'], pageId(1)]);
  removeSelected(app);
  expect(places(1)).toEqual([]);

  for (let step = 0; step < 5; step++) app.doc.undo();
  expect(places()).toEqual(['a 10', 'b 40', 'c 70']);
});

test('copied objects come to another tab with their pictures, unless another program has copied a picture since', async () => {
  const { app, pageId, objectsOn } = await play();
  let held: ClipboardItem[] = [];
  vi.stubGlobal('ClipboardItem', function item(content: Record<string, Blob>) {
    return { types: Object.keys(content), getType: async (type: string) => content[type] };
  });
  const write = async (items: ClipboardItem[]) => {
    held = items;
  };
  vi.stubGlobal('navigator', { clipboard: { write, read: async () => held } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const picture = pngFile(2, 1, { bytes: Uint8Array.of(10, 0), count: 1 });
  const image = imageObject({ format: 'png', bytes: picture }, [10, 10, 30, 20] satisfies Rect, 0);
  placeObjects(app, pageId(0), [text, image]);
  await copySelected(app, false);

  // As in a tab that has copied nothing.
  app.set(objectsUi, { clipboard: null });
  await pasteCopied(app, pageId(1));
  const [pastedText, pastedImage] = objectsOn(1) as [AddedText, AddedImage];
  expect(pastedText).toMatchObject({ text: 'un deux', rect: text.rect, style: text.style });
  expect([pastedImage.rect, bytesOf(pastedImage)]).toEqual([image.rect, picture]);

  const [type = ''] = held[0]?.types ?? [];
  held = [new ClipboardItem({ [type]: new Blob(['{"objects":[{"kind":"text"}]}']) })];
  app.set(objectsUi, { clipboard: null });
  await pasteCopied(app, pageId(1));
  expect(objectsOn(1)).toHaveLength(2);

  selectObjects(app, pageId(0), [text.id]);
  await copySelected(app, false);
  held = [new ClipboardItem({ 'image/png': new Blob([new Uint8Array(picture)]) })];
  app.set(viewPosition, { current: 1 });
  await pasteCopied(app, pageId(1));
  expect(objectsOn(1).map(({ kind }) => kind)).toEqual(['text', 'image', 'image']);
});

test('a large picture comes upright to the middle of a turned page, and takes at most half of it', async () => {
  const bytes = pngFile(600, 300, { bytes: new Uint8Array(600 * 300), count: 1 });
  const { app, pageId, objectsOn, said } = await play(async () => [{ path: '/plan.png', name: 'plan.png', bytes }]);
  app.doc.update(pages => rotatePages(pages, new Set([pageId(0)]), 90));
  app.set(viewPosition, { current: 0 });
  await insertImageFile(app);
  expect(said()).toBe('Image insérée : déplacez-la, ou agrandissez-la avec la poignée en bas à droite.');
  // The page is 300 × 200 points, shown as 200 × 300.
  expect(objectsOn(0)).toMatchObject([{ kind: 'image', rotation: 90, format: 'png', rect: [125, 50, 175, 150] }]);
});

test('what may not be removed is not cut', async () => {
  const { app, pageId, places, state } = await play();
  const [source] = state().sources as [DocumentSource];
  Object.assign(source, { rights: { modifying: false } });
  app.doc.update(pages => addObject(pages, pageId(0), shape('a', 10)));
  selectObjects(app, pageId(0), ['a']);
  await copySelected(app, true);
  expect([places(), app.get(objectsUi).clipboard]).toEqual([['a 10'], null]);
});

test('a picture that was edited elsewhere comes back to its page, wherever that is by then', async () => {
  const { app, pageId, objectsOn, reverse } = await play();
  const image = imageObject({ format: 'png', bytes: new Uint8Array([1]) }, [0, 0, 9, 9] satisfies Rect, 0);
  const home = pageId(0);
  placeObjects(app, home, [image]);
  reverse();
  expect(changePicture(app, home, image.id, { format: 'jpg', bytes: new Uint8Array([2]) })).toBe(true);
  expect([objectsOn(0), objectsOn(-1)]).toMatchObject([[], [{ format: 'jpg', rect: image.rect }]]);
  app.doc.undo();
  app.doc.undo();
  app.doc.undo();
  expect(changePicture(app, home, image.id, { format: 'jpg', bytes: new Uint8Array([2]) })).toBe(false);
});

test('a typed text is unsaved at once, joins the document as one step, and goes when it is emptied', async () => {
  const { app, pageId, objectsOn } = await play();
  placeObjects(app, pageId(0), [text]);
  openText(app, pageId(0), text);
  selectTyped(app, [3, 7]);
  formatTyped(app, { bold: true });
  typeText(app, [7, 7], ' trois');
  expect([app.get(hasUnsaved), objectsOn(0)]).toEqual([true, [text]]);
  finishTyping(app);
  const [typed] = objectsOn(0) as [AddedText];
  expect(typed).toMatchObject({ text: 'un deux trois', spans: [{ start: 3, end: 13, style: { bold: true } }] });
  // Its upper left corner stays.
  expect([typed.rect[0], typed.rect[3]]).toEqual([10, 118]);

  await changeStyle(app, { size: 24, bold: false });
  expect(objectsOn(0)).toMatchObject([{ style: { size: 24, bold: false } }]);
  expect((objectsOn(0)[0] as AddedText).spans).toBeUndefined();
  app.doc.undo();
  expect(objectsOn(0)).toEqual([typed]);

  openText(app, pageId(0), typed);
  typeText(app, [0, typed.text.length], ' ');
  finishTyping(app);
  expect(objectsOn(0)).toEqual([]);
});

test.each([0, 90])('a text that reaches the edge of a page turned by %d° goes on in a next line', async rotation => {
  const { app, pageId, objectsOn, state } = await play();
  const [, , width = 0, height = 0] = viewOfPage(app, pageId(0)) ?? [];
  const at: Point = rotation ? [100, height - 60] : [width - 60, 100];
  beginText(app, { page: state().pages[0], rotation } as PageFrame, at);
  typeText(app, [0, 0], 'Reçu le 3 mai');
  finishTyping(app);
  expect(objectsOn(0)).toMatchObject([{ text: 'Reçu le 3\nmai' }]);
});

test('a text goes on in a next line at the right margin of a new document, unless it starts beyond', async () => {
  const { app, pageId, objectsOn, state } = await play();
  const [, , width = 0] = viewOfPage(app, pageId(0)) ?? [];
  app.set(placedGuides, { guides: [{ id: 'marge3', axis: 'v', pos: width - 100 }] });
  for (const left of [width - 160, width - 90]) {
    beginText(app, { page: state().pages[0], rotation: 0 } as PageFrame, [left, 100]);
    typeText(app, [0, 0], 'Reçu le 3 mai');
    finishTyping(app);
  }
  expect(objectsOn(0)).toMatchObject([{ text: 'Reçu le 3\nmai' }, { text: 'Reçu le 3 mai' }]);
});

test('one goes on typing after a save, though that opens a protected document again', async () => {
  const { app, open, objectsOn, idle, state } = await play();
  await open('/b.pdf', protectedByQpdf(richPdf(), '', ['256']));
  beginText(app, { page: state().pages[0], rotation: 0 } as PageFrame, [10, 100]);
  const saveNow = async () => {
    app.command('save');
    await idle();
  };
  await saveNow();
  expect([objectsOn(0), !!app.get(objectsUi).typed]).toEqual([[], true]);

  typeText(app, [0, 0], 'un');
  const { sources } = state();
  await saveNow();
  expect(state().sources).not.toEqual(sources);
  expect([objectsOn(0), app.get(hasUnsaved)]).toMatchObject([[{ text: 'un' }], false]);
  typeText(app, [2, 2], ' deux');
  expect(app.get(hasUnsaved)).toBe(true);
  await saveNow();
  expect(objectsOn(0)).toMatchObject([{ text: 'un deux' }]);
  typeText(app, [7, 7], ' trois');
  dropTyping(app);
  expect(objectsOn(0)).toMatchObject([{ text: 'un deux' }]);

  // Redacting the page makes its texts a part of it.
  openText(app, state().pages[0]?.id ?? '', objectsOn(0)[0] as AddedText);
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [[0, 0, 9, 9]] })));
  void finishForSave(app);
  expect(app.get(objectsUi).typed).toBeNull();
});

test('a white cover is no redaction: each save and each message tells that what lies below stays, also on a later day', async () => {
  const { app, pageId, open, files, said, idle } = await play();
  await open('/a.pdf', handmade('Dupont'));
  expect(coverArea(app, { pageId: pageId(0), rect: [10, 10, 90, 60] })).toBe(true);
  expect(said()).toMatch(/^Zone couverte de blanc : ce qui est dessous reste dans le fichier/);
  const kept = 'mais ce que 1 cache blanc recouvre reste dans le fichier';
  await save(app, 'save');
  expect(said()).toContain(`Enregistré, ${kept}`);

  await open('/b.pdf', files.get('/a.pdf') as Uint8Array);
  await idle();
  await app.run('', async inner => expect((await messageFile(inner))?.lacks).toContain(kept));
});
