import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { openFiles } from '../../../../test/engineInNode';
import { handmade, link } from '../../../../test/fixtures/handmade';
import { playWindow } from '../../../../test/playWindow';
import { duplicatePages } from '../../../core/document/copyPage';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { removeTextEdit, setObjectEdit, setTextEdit } from '../../../core/opening/pageEdits';
import { blankEdit } from '../../../core/pageObjects/objectEdit';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { makeEdit, pageTextBlocks, selectionZones } from '../../pdf/editing/pageEditing';
import { pageObjects } from '../../pdf/editing/pageObjects';
import { type PageView, pageViewFor, usePageView } from '../../pdf/editing/pageView';
import { readyPreview } from '../../pdf/editing/previews';
import { useViewAhead } from '../../pdf/editing/viewAhead';
import { enginePage } from '../../pdf/opening/engine';
import { OPS } from '../../pdf/opening/engineLibrary';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { useSlice } from '../../window/hooks';
import { viewerFeature } from './feature';

const FILE = handmade('A B Broken', {
  catalog: '/OCProperties<</OCGs[@layer]/D<</OFF[@layer]>>>>',
  layer: '<</Type/OCG/Name(Secret)>>',
  resources: '<</Font<</F @font>>/Properties<</Hidden @layer>>/XObject<</Picture @picture>>>>',
  picture: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
  Btext:
    '<<>> stream q 9 0 0 9 0 0 cm/Picture Do Q /OC/Hidden BDC 0 0 9 9 re f EMC BT /F 20 Tf 20 150 Td (Dupont) Tj ET',
  B: '/Annots[@toA]',
  toA: link('/Dest[@A/Fit]'),
  Brokentext: '<</Filter/Unknown>> stream x',
});

async function open() {
  const { app, said } = playWindow([viewerFeature]);
  await openFiles(app, FILE);
  const pageAt = (index: number) => app.get(documentState).pages[index] as PageRef;
  const source = app.doc.source(pageAt(1).sourceId) as DocumentSource;
  const [block] = await pageTextBlocks(source, 1);
  if (!block) throw new Error('no text was found');
  const write = (text: string, index = 1) =>
    app.doc.update(pages => setTextEdit(pages, pageAt(index).id, makeEdit(block, undefined, { text })));
  return { app, said, pageAt, source, block, write };
}

async function read({ pdf, pageIndex }: PageView) {
  const page = await enginePage(pdf, pageIndex);
  const { items } = await page.getTextContent();
  const { fnArray, argsArray } = await page.getOperatorList();
  const drawn = (operation: number) => argsArray.filter((_, index) => fnArray[index] === operation);
  return {
    text: items.map(item => ('str' in item ? item.str : '')).join(''),
    annotations: (await page.getAnnotations()).map(({ id }) => id),
    layers: drawn(OPS.beginMarkedContentProps).map(([, layer]) => layer.id),
    pictures: drawn(OPS.paintImageXObject).length,
  };
}

test('an edited page is drawn from a preview, which names layers and annotations as its file does', async () => {
  const { pageAt, source, write } = await open();
  const before = await read(await pageViewFor(pageAt(1), source));
  const number = expect.stringMatching(/^\d+R$/);
  expect(before).toEqual({ text: 'Dupont', annotations: [number], layers: [number], pictures: 1 });
  write('Martin');
  expect(await read(await pageViewFor(pageAt(1), source))).toEqual({ ...before, text: 'Martin' });
});

test('a picture that the file draws is found, and gone from the preview once it is deleted', async () => {
  const { app, pageAt, source } = await open();
  const [picture] = await pageObjects(source, 1);
  expect(picture).toMatchObject({ key: 'Picture#0', bbox: [0, 0, 9, 9] });
  const before = await read(await pageViewFor(pageAt(1), source));
  const deletion = { ...blankEdit('Picture#0'), deleted: true };
  app.doc.update(pages => setObjectEdit(pages, pageAt(1).id, deletion));
  expect(await read(await pageViewFor(pageAt(1), source))).toEqual({ ...before, pictures: 0 });
  vi.spyOn(console, 'error').mockReturnValue();
  expect(await pageObjects(source, 2)).toEqual([]);
  expect(console.error).toHaveBeenCalledOnce();
});

test('a page placed twice has two previews, and undo and redo find theirs again', async () => {
  const { app, pageAt, source, write } = await open();
  write('Martin');
  app.doc.update(pages => duplicatePages(pages, new Set([pageAt(1).id])).pages);
  const martin = await pageViewFor(pageAt(1), source);
  write('Petit', 2);
  const petit = await pageViewFor(pageAt(2), source);
  expect([(await read(martin)).text, (await read(petit)).text]).toEqual(['Martin', 'Petit']);
  app.doc.undo();
  expect(await pageViewFor(pageAt(2), source)).toBe(martin);
  app.doc.redo();
  expect(await pageViewFor(pageAt(2), source)).toBe(petit);
});

function TypedPage({ page, source }: { page: PageRef; source: DocumentSource }) {
  useViewAhead(page, source);
  return null;
}

test('what is prepared while a paragraph is typed is what the document then shows, and takes the place of the one before', async () => {
  const { app, pageAt, source, block } = await open();
  const before = pageAt(1);
  const made: PageView[] = [];
  const edits = ['Martin', 'Martinez'].map(text => makeEdit(block, undefined, { text }));
  const typed = edits.map(edit => setTextEdit([before], before.id, edit)[0] as PageRef);
  for (const page of typed) {
    draw(app, <TypedPage page={page} source={source} />);
    made.push(await vi.waitFor(() => readyPreview(page, source) ?? Promise.reject(new Error('none is ready'))));
  }
  app.doc.update(pages => setTextEdit(pages, before.id, edits[1] as TextEdit));
  expect(readyPreview(pageAt(1), source)).toBe(made[1]);
  await vi.waitFor(() => expect(readyPreview(typed[0] as PageRef, source)).toBeUndefined());
});

const shown: PageView[] = [];
function SecondPage({ source }: { source: DocumentSource }) {
  const view = usePageView(useSlice(documentState, ({ pages }) => pages[1]) as PageRef, source);
  if (shown.at(-1) !== view) shown.push(view);
  return null;
}

test('what is shown stays until the next preview is there', async () => {
  const { app, pageAt, source, write, block } = await open();
  draw(app, <SecondPage source={source} />);
  const [ofFile] = shown;
  flushSync(() => write('Martin'));
  expect(shown).toEqual([ofFile]);
  await vi.waitFor(() => expect(shown).toHaveLength(2));
  flushSync(() => write('Petit'));
  expect(shown).toHaveLength(2);
  await vi.waitFor(() => expect(shown).toHaveLength(3));
  expect(await Promise.all(shown.map(async view => (await read(view)).text))).toEqual(['Dupont', 'Martin', 'Petit']);
  flushSync(() => app.doc.undo());
  flushSync(() => app.doc.update(pages => removeTextEdit(pages, pageAt(1).id, block.key)));
  expect(shown.slice(3)).toEqual([shown[1], ofFile]);
});

test('a selection on an edited page means the letters that are shown', async () => {
  const { pageAt, source, write } = await open();
  const line: Rect = [0, 100, 300, 200];
  const [before] = await selectionZones(source, pageAt(1), [line]);
  write('Dupont et ses fils');
  const [after] = await selectionZones(source, pageAt(1), [line]);
  // The selected part of the line has the new length.
  expect([before, after].map(zone => Math.round(zone?.[2] ?? 0))).toEqual([84, 173]);
});

test('a page that can’t be read has no text to edit, and the status bar says so', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { said, source } = await open();
  expect(await pageTextBlocks(source, 2)).toEqual([]);
  expect(said()).toBe('Le texte de la page 3 ne peut pas être lu.');
});
