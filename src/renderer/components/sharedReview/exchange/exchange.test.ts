import { expect, test } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { ReviewFile } from '../../../../bridge/sharedReview';
import type { Annotation, Stamp } from '../../../../core/comments/annotation';
import { rotatePages } from '../../../../core/document/pageList';
import { authorState } from '../../../state/comments/author';
import { addComment, binaries, changeComment } from '../../../state/comments/comments';
import { reviewExchange, reviewSession } from '../../../state/sharedReview/session';
import { addAnswer, setReview } from '../../comments/discussComment';
import { exchangePages } from './livePages';
import { syncComments } from './syncComments';

const REVIEW = `/OPdfReview(${JSON.stringify({ folder: '/commun', id: 'abcdefgh' }).replace(/[()\\]/g, '\\$&')})`;
const GUEST = '<</Type/Annot/Subtype/Square/Rect[10 10 60 60]/T(Carl)/Contents(Vieux)/M(D:20250101120000Z)>>';
const FILE = handmade('A B C', { catalog: REVIEW, B: '/Annots[@guest]', guest: GUEST });

/** Windows that meet in one folder. */
function commonFolder() {
  const files = new Map<string, string | Uint8Array>();
  let mtime = 0;
  const times = new Map<string, number>();
  const write = (path: string, data: string | Uint8Array) => {
    files.set(path, data);
    times.set(path, ++mtime);
  };
  const inFolder = (folder: string) =>
    [...files].flatMap(([path, data]) => {
      const name = path.slice(folder.length + 1);
      return path.startsWith(`${folder}/`) && !name.includes('/') ? [{ path, name, data }] : [];
    });

  async function join(author: string, bytes: Uint8Array) {
    const played = playDocuments([], {
      async reviewSync(_folder, id, author, json) {
        const said = inFolder(`Relecture ${id}`).map(
          ({ data }): ReviewFile => ({ author: JSON.parse(String(data)).author, updated: '', json: String(data) }),
        );
        if (json) write(`Relecture ${id}/${author}.json`, json);
        return said;
      },
      reviewFileWrite: async (_folder, path, data) => write(path, data),
      reviewFileRead: async (_folder, path) => files.get(path) ?? null,
      reviewFileList: async (_folder, path) =>
        inFolder(path).map(({ path, name, data }) => ({ name, mtime: times.get(path) ?? 0, size: data.length })),
    });
    const { app, state } = played;
    app.set(authorState, { author });
    const open = async (bytes: Uint8Array) => {
      await played.open(`/${author}.pdf`, bytes);
      await expect.poll(() => state().commentsRead).toBe(true);
      app.set(reviewSession, { joined: true });
    };
    await open(bytes); const comments = () =>
      state().pages.flatMap(({ id, annotations }) => annotations.map(comment => ({ id, comment })));
    return {
      ...played,
      open,
      built: async () => (await app.doc.build()).bytes,
      place(contents: string) {
        const found = comments().find(({ comment }) => comment.contents === contents);
        return { pageId: found?.id ?? '', annotationId: found?.comment.id ?? '' };
      },
      find: (contents: string) => comments().find(({ comment }) => comment.contents === contents)?.comment,
      seen: () =>
        state().pages.map(({ annotations, rotation }) =>
          [
            ...annotations.map(({ contents, replies = [], review }) =>
              [contents, ...replies.map(reply => reply.contents), review?.state].filter(Boolean).join(' > '),
            ),
            ...(rotation ? [rotation] : []),
          ].join(', '),
        ),
    };
  }
  return { files, join };
}
type Participant = Awaited<ReturnType<ReturnType<typeof commonFolder>['join']>>;

async function syncAll(...all: Participant[]) {
  for (let round = 0; round < 3; round++) {
    for (const { app } of all) {
      await exchangePages(app); await syncComments(app);
      expect(app.get(reviewExchange).error).toBe('');
    }
  }
}

const date = '2026-01-01T10:00:00.000Z';
const COMMON = { author: 'Anne', created: date, modified: date, color: [1, 0, 0], opacity: 1 } as const;
const PNG = Uint8Array.from(
  atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='),
  letter => letter.charCodeAt(0),
);

test('what is said arrives with its pictures, and nothing is missing or doubled once all have saved and opened again', async () => {
  const { files, join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  const [first, second] = anne.state().pages.map(({ id }) => id);
  const image = { format: 'png', binary: binaries.keep(PNG) } as const;
  const stamp: Stamp = {
    ...COMMON,
    kind: 'stamp',
    id: 's',
    contents: 'Vu',
    rect: [9, 9, 50, 50],
    rotation: 0,
    label: 'Vu',
    image,
  };
  addComment(anne.app, first ?? '', stamp);
  addComment(anne.app, second ?? '', {
    ...COMMON,
    kind: 'note',
    id: 'n',
    contents: 'Montant ?',
    at: [20, 90],
  } as Annotation);
  await syncAll(anne, bob);
  expect([...files.keys()].filter(path => path.includes('/pieces/'))).toHaveLength(1);
  expect(binaries.get((bob.find('Vu') as Stamp).image?.binary ?? '')).toEqual(PNG);

  addAnswer(bob.app, bob.place('Montant ?'), 'exact');
  // Another program has given this one no name that both could know.
  addAnswer(bob.app, bob.place('Vieux'), 'toujours vrai');
  setReview(bob.app, bob.place('Vu'), 'accepted');
  await syncAll(anne, bob);
  const expected = ['Vu > accepted', 'Vieux > toujours vrai, Montant ? > exact', ''];
  expect([anne.seen(), bob.seen()]).toEqual([expected, expected]);

  for (const participant of [anne, bob]) await participant.open(await participant.built());
  expect([anne.seen(), bob.seen()]).toEqual([expected, expected]);
  await syncAll(anne, bob);
  expect([anne.seen(), bob.seen()]).toEqual([expected, expected]);
  expect([anne.state().dirty, bob.state().dirty]).toEqual([false, false]);
});

test('what others have said is no step, and is still to be saved', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  const [page] = bob.state().pages;
  addComment(bob.app, page?.id ?? '', {
    ...COMMON,
    author: 'Bob',
    kind: 'note',
    id: 'b',
    contents: 'Bob',
    at: [9, 9],
  } as Annotation);
  await syncAll(bob, anne);
  const { dirty, canUndo, pristine } = anne.state();
  expect([dirty, canUndo, pristine]).toEqual([true, false, false]);
  changeComment(anne.app, anne.place('Vieux'), comment => ({ ...comment, contents: 'Neuf' }));
  anne.app.doc.undo();
  await syncAll(bob, anne);
  expect([anne.seen(), bob.seen()]).toEqual([
    ['Bob', 'Vieux', ''],
    ['Bob', 'Vieux', ''],
  ]);
});

test('live pages come with their file where the copies differ, and keep their comments', async () => {
  const { join } = commonFolder();
  const anne = await join('Anne', FILE);
  const bob = await join('Bob', await anne.built());
  await syncAll(anne, bob);
  addComment(bob.app, bob.state().pages[1]?.id ?? '', {
    ...COMMON,
    author: 'Bob',
    kind: 'note',
    id: 'b',
    contents: 'Bob',
    at: [9, 9],
  } as Annotation);
  const turned = new Set([anne.state().pages[1]?.id ?? '']);
  anne.app.doc.update(pages => rotatePages(pages, turned, 90));
  await syncAll(anne, bob);
  const expected = ['', 'Vieux, Bob, 90', ''];
  expect([anne.seen(), bob.seen()]).toEqual([expected, expected]);
  expect(bob.state().sources.length).toBe(2);

  await bob.open(await bob.built());
  await syncAll(anne, bob);
  // The page of the new file is turned itself.
  expect(bob.seen()).toEqual(['', 'Vieux, Bob', '']);
  expect(anne.seen()).toEqual(expected);
});
