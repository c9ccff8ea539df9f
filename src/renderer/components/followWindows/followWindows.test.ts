import { expect, onTestFinished, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { FollowPage, FollowState } from '../../../bridge/followWindows';
import type { Annotation } from '../../../core/comments/annotation';
import { shownComments } from '../../../core/comments/shownComments';
import type { PageRef } from '../../../core/document/pageRef';
import { Signal } from '../../../shared/signal';
import { addComment, binaries, replaceComments } from '../../state/comments/comments';
import { documentState } from '../../state/document/document';
import { currentView } from '../../state/files/openingView';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { finishTyping } from '../../state/typing/typing';
import { zoomTo } from '../../state/viewer/viewer';
import { advancedEditorFeature } from '../advancedEditor/feature';
import { insertTextBox } from '../advancedEditor/objects/insertTextBox';
import { typeInBox } from '../advancedEditor/objects/typeBox';
import { openEditor } from '../advancedEditor/openEditor';
import { addFiles } from '../files/incoming/addFiles';
import { followWindowsFeature } from './feature';
import { followOrigin } from './followOrigin';

async function play(bytes = handmade('A B C')) {
  const [requests, states] = [new Signal<[number]>(), new Signal<[FollowState]>()];
  const sent: FollowState[] = [];
  const followRelease = vi.fn();
  const origin = playDocuments([followWindowsFeature, advancedEditorFeature], {
    onFollowRequest: requests.on,
    followRelease,
    followSend(_, state) {
      sent.push(state);
      states.emit(structuredClone(state));
    },
  });
  await origin.open('/a.pdf', bytes);
  zoomTo(origin.app, 2);
  const follower = playDocuments([], {
    onFollowState: states.on,
    async followStart() {
      requests.emit(2);
      return { copy: 2 };
    },
  });
  onTestFinished(followOrigin(follower.app));
  const inStep = () => vi.waitFor(() => expect(follower.state().pages).toEqual(origin.state().pages));
  await inStep();
  return { origin, follower, sent, states, inStep, followRelease };
}

test('a follow window starts in the view of its origin, and is sent each file and each page once', async () => {
  const { origin, follower, sent, inStep, followRelease } = await play();
  expect(follower.app.get(currentView).zoom).toBe(2);
  const shape = ({ sources, pages, extras }: FollowState) => [
    sources.filter(({ bytes }) => bytes).length,
    pages.filter(page => typeof page !== 'string').length,
    !!extras,
  ];

  origin.select(0);
  for (let count = 0; count < 9; count++) origin.app.command('rotateRight');
  await inStep();
  await addFiles(origin.app, [{ name: 'b.pdf', bytes: handmade('D E') }]);
  await inStep();
  origin.reverse();
  await inStep();
  expect(sent.map(shape)).toEqual([
    [1, 3, true],
    [0, 1, false],
    [1, 2, false],
    [0, 0, false],
  ]);

  expect(followRelease).not.toHaveBeenCalled();
  origin.app.doc.close();
  expect(followRelease).toHaveBeenCalledOnce();
});

test('it also shows what the advanced editor has put on the pages so far', async () => {
  const { origin, follower } = await play();
  openEditor(origin.app);
  insertTextBox(origin.app);
  typeInBox(origin.app, [0, 0], 'Vu');
  finishTyping(origin.app);
  await vi.waitFor(() => expect(follower.state().pages[0]?.objects).toMatchObject([{ text: 'Vu' }]));
});

test('it knows what was redacted: a copy that is made of it may still tell that', async () => {
  const { origin, follower } = await play();
  origin.app.set(redactionTraces, { removed: ['Dupont'] });
  origin.reverse();
  await vi.waitFor(() => expect(follower.app.get(redactionTraces).removed).toEqual(['Dupont']));
});

test('a letterhead is sent once, whatever else changes', async () => {
  const { origin, follower, sent } = await play();
  const letterhead = { name: 'Papier.pdf', bytes: handmade('P'), pageCount: 1, pageIndex: 0, pageByPage: false };
  const overlay = { ...letterhead, range: { from: 1, to: 0 }, behind: true };
  origin.app.doc.updateExtras(extras => ({ ...extras, overlay }));
  await vi.waitFor(() => expect(follower.state().extras.overlay).toEqual(overlay));
  const received = follower.state().extras.overlay?.bytes;
  origin.app.doc.updateExtras(extras => ({ ...extras, info: { ...extras.info, title: 'Acte' } }));
  await vi.waitFor(() => expect(follower.state().extras.info.title).toBe('Acte'));
  // Its picture is drawn once for the same bytes.
  expect(follower.state().extras.overlay?.bytes).toBe(received);
  expect(sent.map(({ binaries = [] }) => binaries.length)).toEqual([0, 1, 0]);
});

test('one that has lost track asks for the whole document again', async () => {
  const { sent, states, inStep } = await play();
  states.emit({ full: false, sources: [], pages: ['inconnue'], title: '' });
  await vi.waitFor(() => expect(sent.map(({ full }) => full)).toEqual([true, true]));
  await inStep();
});

test('of a changed page only the comments that have changed are sent, with the pictures that layers draw', async () => {
  const remark = '<</Subtype/Square/Rect[0 0 9 9]/AP<</N @look>>>>';
  const look = '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f 0 0 9 9 re f 0 0 9 9 re f';
  const { origin, follower, sent, inStep } = await play(
    handmade('A', { A: '/Annots[@first @second]', first: remark, second: remark, look }),
  );
  const { app } = origin;
  await vi.waitFor(() => expect(follower.state().pages[0]?.annotations).toHaveLength(2));
  const [page] = app.get(documentState).pages as [PageRef];
  const [first, second] = page.annotations as [Annotation, Annotation];
  const image = { format: 'png', binary: binaries.keep(new Uint8Array([1, 2])) } as const;
  const stamp: Annotation = { ...first, id: 'neu', kind: 'stamp', rect: [0, 0, 9, 9], rotation: 0, label: '', image };
  delete stamp.origin;

  const before = sent.length;
  replaceComments(app, page.id, [{ ...second, color: [0, 0, 1] }]);
  addComment(app, page.id, stamp);
  await vi.waitFor(() => expect(sent.length).toBe(before + 1));
  const [changed] = (sent[before]?.pages ?? []) as [FollowPage];
  expect(changed.annotations).toMatchObject([first.id, { color: [0, 0, 1] }, { id: 'neu' }]);
  expect([changed.takenComments, sent[before]?.binaries?.length]).toEqual(['same', 1]);
  await inStep();
  const [shown] = follower.state().pages as [PageRef];
  expect(shownComments(shown, {}).without).toEqual(shownComments(origin.state().pages[0] as PageRef, {}).without);
  // As long as a comment is what was read, nothing has to be compared.
  expect(shown.takenComments?.[0]?.read).toBe(shown.annotations[0]);
});
