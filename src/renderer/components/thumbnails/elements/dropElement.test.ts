import { expect, test } from 'vitest';
import { openFiles } from '../../../../../test/engineInNode';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playWindow, restrict } from '../../../../../test/playWindow';
import type { AddedObject } from '../../../../core/addedObjects/addedObject';
import type { Annotation } from '../../../../core/comments/annotation';
import { addAnnotation, addObject } from '../../../../core/opening/pageEdits';
import type { PageElement } from '../../../../core/opening/pageElement';
import { binaries } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { reviewState } from '../../../state/document/review';
import type { AppWindow } from '../../../window/appWindow';
import { dropForeign, dropOwn, endDrag } from './dropElement';
import { readDrag, startDrag, takesDrag } from './elementDrag';

const attachment = { name: 'plan.txt', binary: binaries.keep(new Uint8Array([1, 2, 3])), mime: 'text/plain', size: 3 };
const note: Annotation = {
  id: 'note',
  author: 'Anne',
  created: '2026-01-01T00:00:00.000Z',
  modified: '2026-01-01T00:00:00.000Z',
  contents: 'Vu',
  color: [1, 0, 0],
  opacity: 1,
  kind: 'note',
  at: [100, 150],
  attachment,
};
const star: AddedObject = {
  id: 'star',
  kind: 'shape',
  shape: 'star',
  rect: [0, 0, 40, 40],
  rotation: 0,
  width: 1,
  opacity: 1,
};
const comment: PageElement = { kind: 'annotation', value: note };
const object: PageElement = { kind: 'object', value: star };

function dataTransfer(entries: Record<string, string> = {}) {
  const data = new Map(Object.entries(entries));
  return {
    get types() {
      return [...data.keys()];
    },
    setData: (type: string, text: string) => void data.set(type, text),
    getData: (type: string) => data.get(type) ?? '',
  } as unknown as DataTransfer;
}

/** Two windows over one core: the first has both elements on its first page, and begins to drag one. */
async function play(element: PageElement) {
  const sent = new Map<string, Uint8Array>();
  let tell = (_: 'move' | 'copy' | null) => {};
  const outcome = new Promise<'move' | 'copy' | null>(resolve => {
    tell = resolve;
  });
  const members = {
    pageClipPut: async (token: string, bytes: Uint8Array) => void sent.set(token, bytes),
    pageClipGet: async (token: string) => sent.get(token) ?? null,
    pageClipDone: async (_: string, moved: boolean) => tell(moved ? 'move' : 'copy'),
    pageClipOutcome: () => outcome,
  };
  const [from, to] = [playWindow([], members), playWindow([], members)];
  await openFiles(from.app, handmade('A B'));
  await openFiles(to.app, handmade('C'));
  const idsOf = ({ app }: typeof from) => app.get(documentState).pages.map(({ id }) => id);
  const [first = '', second = ''] = idsOf(from);
  from.app.doc.update(pages => addObject(addAnnotation(pages, first, note), first, star));
  const [target = ''] = idsOf(to);
  const data = dataTransfer();
  startDrag(from.app, data, first, { element, grab: [0, 0], rotation: 0 });
  return { from, to, second, data, tell, place: { pageId: target, at: [150, 100], copies: false } as const };
}

const held = (app: AppWindow) =>
  app.get(documentState).pages.map(({ annotations, objects }) => [...annotations, ...objects].map(({ kind }) => kind));

test.each([
  ['moved', false],
  ['copied', true],
])('in this document an element is %s in one step', async (_, copies) => {
  const { from, second } = await play(comment);
  dropOwn(from.app, { pageId: second, at: [150, 100], copies });
  expect(held(from.app)).toEqual([copies ? ['note', 'shape'] : ['shape'], ['note']]);
  from.app.doc.undo();
  expect(held(from.app)).toEqual([['note', 'shape'], []]);
});

test.each([
  ['a comment leaves', comment, false, [['shape'], []], 'Commentaire déplacé vers l’autre document.'],
  ['an object leaves', object, false, [['note'], []], 'Texte ou image déplacé vers l’autre document.'],
  ['what was copied stays in', comment, true, [['note', 'shape'], []], ''],
])('%s its document once another one has it, with its file', async (_, element, copies, left, said) => {
  const { from, to, data, place } = await play(element);
  const sent = readDrag(data);
  const leaving = endDrag(from.app);
  expect(held(from.app)[0]).toHaveLength(2);
  if (sent) await dropForeign(to.app, sent, { ...place, copies });
  await leaving;
  expect([held(to.app), held(from.app), from.said()]).toEqual([[[element.value.kind]], left, said]);
  const [arrived] = to.app.get(documentState).pages[0]?.annotations ?? [];
  if (element === comment) expect(arrived).toMatchObject({ attachment, created: note.created });
  expect(arrived?.id).not.toBe(note.id);
});

test('nothing is lost when the other window has closed, or its file does not come', async () => {
  const { from, to, data, tell, place } = await play(comment);
  const sent = readDrag(data);
  if (sent) await dropForeign(to.app, sent, place);
  expect([held(to.app), to.said()]).toEqual([[[]], 'Élément glissé non reçu : réessayez.']);
  const leaving = endDrag(from.app);
  tell(null);
  await leaving;
  expect(held(from.app)).toEqual([['note', 'shape'], []]);
});

test.each<[string, (app: AppWindow) => void, comments: boolean, objects: boolean]>([
  ['any document', () => {}, true, true],
  ['one whose author forbids comments', app => restrict(app, { annotating: false }), false, true],
  ['one whose author forbids changes', app => restrict(app, { modifying: false }), true, false],
  ['a window that follows another one', app => app.set(documentState, { following: true }), false, false],
  ['a review that does not let its user save', app => app.set(reviewState, { forbidsSaving: true }), false, false],
])('%s says while it hovers what it takes', async (_, change, ...taken) => {
  const drags = [await play(comment), await play(object)];
  for (const { to } of drags) change(to.app);
  expect(drags.map(({ to, data }) => takesDrag(to.app, data))).toEqual(taken);
});

test('what another program sends is no element', () => {
  const type = 'application/x-quorvin-pdf-element';
  const texts = ['', '{', '[]', '{"grab":[0,0],"element":{"kind":"annotation","value":{"id":1,"kind":"note"}}}'];
  expect(texts.map(text => readDrag(dataTransfer({ [type]: text })))).toEqual(texts.map(() => undefined));
});
