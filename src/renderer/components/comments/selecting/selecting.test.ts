// What is done with selected comments besides pointing at them: `test/journeys/selectComments.test.ts` has a pointer.
import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { replacement } from '../../../../../test/fixtures/comments';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { restrict } from '../../../../../test/playWindow';
import type { Annotation, Common, Stamp } from '../../../../core/comments/annotation';
import { commentClipboard } from '../../../state/comments/commentClipboard';
import { addComment, binaries, changeComment, commentsUi, selectComment } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { selection, selectPages } from '../../../state/selection';
import { descriptionOf } from '../../../window/dispatch';
import { until } from '../../../window/slices';
import { clipboardFeature } from '../../clipboard/feature';
import { stampAllPages } from './clipboard';
import { commentSelectionFeature } from './feature';
import { toggleMulti } from './group';

const common: Common = {
  id: 'a',
  author: 'Anne',
  created: '2026-01-01T00:00:00Z',
  modified: '2026-01-01T00:00:00Z',
  contents: '',
  color: [1, 0, 0],
  opacity: 1,
};
const stamp: Stamp = { ...common, kind: 'stamp', rect: [100, 100, 140, 120], rotation: 0, label: 'VU' };
const note = (id: string): Annotation => ({ ...common, id, kind: 'note', at: [10, 50] });

/** Three pages of 300 × 200 points, the first with these comments. */
async function play(...comments: Annotation[]) {
  const played = playDocuments([commentSelectionFeature, clipboardFeature]);
  const { app, state } = played;
  await played.open('/a.pdf', handmade('A B C'));
  const pageIds = state().pages.map(({ id }) => id) as [string, string, string];
  for (const comment of comments) addComment(app, pageIds[0], comment);
  const place = (annotationId: string, page = 0) => ({ pageId: pageIds[page] as string, annotationId });
  return {
    ...played,
    place,
    select: (id: string) => selectComment(app, place(id)),
    on: (page: number) => state().pages[page]?.annotations ?? [],
    run: async (id: 'copy' | 'cut' | 'paste' | 'delete') => {
      app.command(id);
      // It is loaded at its first use.
      await import('./clipboard');
    },
  };
}

test('the user hears whose name his words bear now, and whose answers go with a comment', async () => {
  const answer = { ...common, id: 'r', author: 'Max', contents: 'Non.' };
  const { app, place, run, select, said } = await play({ ...note('a'), replies: [answer] });
  changeComment(app, place('a'), comment => ({ ...comment, contents: 'Non, le 118 est libre.' }));
  expect(said()).toContain('signés Anne');
  select('a');
  await run('delete');
  expect(said()).toContain('réponses de Max');
});

test('Delete takes what was selected last, and pressed again nothing more', async () => {
  const { app, state, run, on, select, said } = await play(note('a'), note('b'));
  selectPages(app, state().pages.slice(1));
  select('a');
  expect(descriptionOf(app, 'delete')).toBe('Supprimer le commentaire sélectionné.');
  await run('delete');
  await run('delete');
  expect([on(0).map(({ id }) => id), state().pages.length, document.querySelector('[role=dialog]')]).toEqual([
    ['b'],
    3,
    null,
  ]);

  select('b');
  selectPages(app, state().pages.slice(1));
  expect(descriptionOf(app, 'delete')).toBe('Supprimer les pages sélectionnées.');
  await run('delete');
  await answer('ces 2 pages (2, 3)', 'Supprimer');
  expect([on(0).length, state().pages.length, said()]).toMatchObject([1, 1, expect.stringContaining('2 pages')]);
});

test('a new word that a colleague proposes goes with the line through the old one, and comes back with it', async () => {
  const { app, open, state } = playDocuments([commentSelectionFeature]);
  await open('/a.pdf', replacement);
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  const kinds = () => state().pages[0]?.annotations.map(({ kind }) => kind);
  const [page] = state().pages;
  selectComment(app, { pageId: page?.id ?? '', annotationId: page?.annotations[0]?.id ?? '' });
  app.command('delete');
  expect(kinds()).toEqual([]);
  app.doc.undo();
  expect(kinds()).toEqual(['caret', 'strikeout']);

  app.doc.update(pages =>
    pages.map(page => ({
      ...page,
      annotations: page.annotations.map((comment, at) => (at === 0 ? { ...comment, locked: true } : comment)),
    })),
  );
  selectComment(app, { pageId: page?.id ?? '', annotationId: page?.annotations[0]?.id ?? '' });
  app.command('delete');
  expect(kinds()).toEqual(['caret', 'strikeout']);
});

test('a comment is copied beside itself, and to the same place of another page; nobody has judged the copy', async () => {
  const { app, run, on, select, place } = await play({
    ...stamp,
    review: { state: 'accepted', author: 'Bob', modified: '' },
    origin: 2,
  });
  select('a');
  await run('copy');
  await run('paste');
  const { paste } = await import('./clipboard');
  paste(app, place('', 1).pageId);
  const copied = [on(0)[1], on(1)[0]];
  expect(copied).toMatchObject([{ rect: [112, 88, 152, 108] }, { rect: stamp.rect }]);
  expect(copied.flatMap(comment => [comment?.review, comment?.origin])).toEqual(Array(4).fill(undefined));
  expect(app.get(selection).comment).toEqual(place(copied[1]?.id as string, 1));
  // The first copy would hide the second.
  paste(app, place('').pageId);
  expect(on(0)[2]).toMatchObject({ rect: [124, 76, 164, 96] });
});

test('what is copied can be pasted at once', async () => {
  const { app, on, select } = await play(stamp);
  select('a');
  for (const id of ['copy', 'paste', 'paste'] as const) app.command(id);
  await vi.waitFor(() => expect(on(0)).toHaveLength(3));
});

test('comments that are selected together are cut, pasted and deleted together, each time in one step', async () => {
  const { app, run, on, select, place, said } = await play(
    note('a'),
    note('b'),
    { ...note('c'), locked: true },
    note('d'),
  );
  select('a');
  toggleMulti(app, place('b'));
  await run('cut');
  expect([on(0).map(({ id }) => id), said()]).toMatchObject([['c', 'd'], expect.stringContaining('2 commentaires')]);
  await run('paste');
  await run('paste');
  expect(on(0)).toHaveLength(6);
  await run('delete');
  expect(on(0)).toHaveLength(4);
  app.doc.undo();
  expect(on(0)).toHaveLength(6);

  select('d');
  toggleMulti(app, place('c'));
  await run('delete');
  expect([on(0).some(({ id }) => id === 'd'), on(0).some(({ id }) => id === 'c'), said()]).toMatchObject([
    false,
    true,
    expect.stringContaining('Commentaire protégé'),
  ]);
});

test('what is copied in one tab is pasted in another, which only then gets its file', async () => {
  const other = new BroadcastChannel('ostrel-pdf.copied-comments');
  onTestFinished(() => other.close());
  const heard = new Promise(resolve => {
    other.onmessage = ({ data }) => data !== 'ask' && resolve(data);
  });
  const bytes = Uint8Array.of(1, 2, 3);
  const withFile = (id: string, binary: string): Annotation => ({
    ...common,
    id,
    kind: 'note',
    at: [10, 50],
    attachment: { name: 'plan.dwg', mime: '', size: 3, binary },
  });
  const own = withFile('a', binaries.keep(bytes));
  const { app, core, run, on, select, said } = await play(own);
  const kept = new Map<string, Uint8Array>();
  const copiedFileGet = vi.fn(async (id: string) => kept.get(id) ?? null);
  Object.assign(core, {
    copiedFilesAre: async () => kept.clear(),
    copiedFilePut: async (id: string, bytes: Uint8Array) => void kept.set(id, bytes),
    copiedFileGet,
  });
  select('a');
  await run('copy');
  expect(await heard).toMatchObject([{ id: 'a' }]);
  await vi.waitFor(() => expect([...kept.values()]).toEqual([bytes]));

  async function pasteFrom(comment: Annotation) {
    other.postMessage([comment]);
    await until(app, commentClipboard, ({ comments }) => comments[0]?.id === comment.id);
    await run('paste');
  }
  kept.set('elsewhere', bytes);
  await pasteFrom(withFile('b', 'elsewhere'));
  await vi.waitFor(() => expect(on(0).at(-1)).toMatchObject({ attachment: { binary: 'elsewhere' } }));
  expect([binaries.get('elsewhere'), copiedFileGet.mock.calls]).toEqual([bytes, [['elsewhere']]]);
  await pasteFrom(withFile('c', 'gone'));
  await vi.waitFor(() => expect([on(0).length, said()]).toMatchObject([2, expect.stringContaining('copiez le')]));
});

test('what may not be deleted is not cut either', async () => {
  const { app, run, on, select, said } = await play({ ...stamp, locked: true });
  select('a');
  await run('cut');
  expect([on(0).length, said()]).toMatchObject([1, expect.stringContaining('Commentaire protégé')]);
  restrict(app, { annotating: false });
  await run('cut');
  expect([on(0).length, said()]).toMatchObject([1, expect.stringContaining('L’auteur de ce document interdit')]);
  await run('paste');
  expect(said()).toContain('Rien à coller');
});

test('a stamp comes to all other pages in one step', async () => {
  const { app, on, place, said } = await play(stamp);
  await stampAllPages(app, place('a'));
  expect([on(0).length, on(1), on(2), said()]).toMatchObject([
    1,
    [{ rect: stamp.rect }],
    [{ rect: stamp.rect }],
    'Tampon reproduit sur les 2 autre(s) page(s) (Ctrl+Z pour annuler).',
  ]);
  app.doc.undo();
  expect([on(0).length, on(1), on(2)]).toEqual([1, [], []]);
});

test('comments of one page are selected together, until another one is selected alone', async () => {
  const { app, place, select } = await play(note('a'), note('b'), note('c'));
  addComment(app, place('', 1).pageId, note('d'));
  const group = () => [app.get(selection).comment?.annotationId, ...app.get(commentsUi).multi].join('');
  const steps = [
    () => select('a'),
    () => toggleMulti(app, place('b')),
    () => toggleMulti(app, place('c')),
    () => toggleMulti(app, place('a')),
    // It becomes the first, on which the others are aligned.
    () => select('b'),
    () => toggleMulti(app, place('c')),
    () => select('c'),
    () => toggleMulti(app, place('b')),
    () => toggleMulti(app, place('d', 1)),
  ];
  const seen = steps.map(step => {
    step();
    return group();
  });
  expect(seen).toEqual(['a', 'ab', 'abc', 'abc', 'bca', 'ba', 'c', 'cb', 'd']);
});

test('what the user hides is no longer selected', async () => {
  const { app, select, place } = await play(note('a'), note('b'), note('c'));
  const show = (...ids: string[]) => app.set(commentsUi, { shownOnly: new Set(ids) });
  const group = () => [app.get(selection).comment?.annotationId, ...app.get(commentsUi).multi].join('');
  select('a');
  toggleMulti(app, place('b'));
  toggleMulti(app, place('c'));
  show('a', 'c');
  expect(group()).toBe('ac');
  show('c');
  expect(group()).toBe('');
  select('c');
  app.set(commentsUi, { hidden: true });
  expect(group()).toBe('');
});
