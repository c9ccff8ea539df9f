import { expect, test } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { ReviewFile } from '../../../../bridge/sharedReview';
import type { Annotation } from '../../../../core/comments/annotation';
import { rotatePages } from '../../../../core/document/pageList';
import { addObject } from '../../../../core/opening/pageEdits';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { settleCome } from '../../../state/advancedEditor/settleCome';
import { authorState } from '../../../state/comments/author';
import { addComment, changeComment, removeComment } from '../../../state/comments/comments';
import { setStatus, status } from '../../../state/frame/status';
import { keepReview } from '../../../state/sharedReview/keptReviews';
import { reviewExchange, reviewSession } from '../../../state/sharedReview/session';
import { typeApart, writeApart } from '../../../state/typing/commentTyping';
import { setTyped } from '../../../state/typing/typedTexts';
import { addAnswer } from '../../comments/discussComment';
import { exchangePages } from './livePages';
import { noteSaved, reviewedDocument, syncComments } from './syncComments';

const REVIEW = `/OPdfReview(${JSON.stringify({ folder: '/commun', id: 'abcdefgh' }).replace(/[()\\]/g, '\\$&')})`;
const GUEST = '<</Type/Annot/Subtype/Square/Rect[10 10 60 60]/T(Carl)/Contents(Vieux)/M(D:20250101120000Z)>>';
const FILE = handmade('A B C', { catalog: REVIEW, B: '/Annots[@guest]', guest: GUEST });

/** Windows that meet in one folder. */
function commonFolder() {
  const files = new Map<string, string | Uint8Array>();
  /** Those that can't be read just now. */
  const held = new Set<string>();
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
      reviewSync: async (_folder, id, _author, known) =>
        inFolder(`Relecture ${id}`).map(({ path, data }): ReviewFile => {
          const stamp = `${path} ${times.get(path)}`;
          return { stamp, updated: '', json: known.includes(stamp) ? null : String(data) };
        }),
      reviewPublish: async (_folder, id, author, json) => write(`Relecture ${id}/${author}.json`, json),
      reviewFileWrite: async (_folder, path, data) => write(path, data),
      reviewFileRead: async (_folder, path) => (held.has(path) ? null : (files.get(path) ?? null)),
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
    await open(bytes);
    // All keep what they know in one place: what his own workstation knows is nothing yet.
    keepReview('abcdefgh', { names: [] });
    reviewedDocument(app);
    const comments = () =>
      state().pages.flatMap(({ id, annotations }) => annotations.map(comment => ({ id, comment })));
    return {
      ...played,
      open,
      built: async () => (await app.doc.build()).bytes,
      place(contents: string) {
        const found = comments().find(({ comment }) => comment.contents === contents);
        return { pageId: found?.id ?? '', annotationId: found?.comment.id ?? '' };
      },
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
  return { files, held, join };
}
type Participant = Awaited<ReturnType<ReturnType<typeof commonFolder>['join']>>;

async function syncAll(...all: Participant[]) {
  for (let round = 0; round < 3; round++) {
    for (const { app } of all) {
      await exchangePages(app);
      await syncComments(app);
      expect(app.get(reviewExchange).error).toBe('');
    }
  }
}

const date = '2026-01-01T10:00:00.000Z';
const COMMON = { author: 'Anne', created: date, modified: date, color: [1, 0, 0], opacity: 1 } as const;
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

test('what its author has taken back and saved while the folder was away does not come back', async () => {
  const { join } = commonFolder();
  const [carl, bob] = [await join('Carl', FILE), await join('Bob', FILE)];
  await syncAll(carl, bob);
  removeComment(carl.app, carl.place('Vieux'));
  const saved = await carl.built();
  carl.app.doc.markSaved({ name: 'Carl.pdf', location: '/Carl.pdf' });
  noteSaved(carl.app);
  carl.app.doc.close();
  await carl.open(saved);
  await syncAll(carl, bob);
  expect([carl.seen(), bob.seen()]).toEqual([
    ['', '', ''],
    ['', '', ''],
  ]);
});

test('whoever changes his name still corrects, removes and sends what he has said before', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  const write = (contents: string) =>
    addComment(anne.app, anne.state().pages[0]?.id ?? '', {
      ...COMMON,
      author: anne.app.get(authorState).author,
      kind: 'note',
      id: contents,
      contents,
      at: [9, 9],
    } as Annotation);
  for (const contents of ['un', 'deux']) write(contents);
  await syncAll(anne, bob);
  write('trois');
  anne.app.set(authorState, { author: 'Anne Roux' });
  await syncAll(anne, bob);
  expect(bob.seen()[0]).toBe('un, deux, trois');
  changeComment(anne.app, anne.place('un'), comment => ({ ...comment, contents: 'Un' }));
  removeComment(anne.app, anne.place('deux'));
  write('quatre');
  await syncAll(anne, bob);
  for (const { seen } of [anne, bob]) expect(seen()[0]).toBe('Un, trois, quatre');

  const saved = await anne.built();
  anne.app.doc.close();
  await anne.open(saved);
  removeComment(anne.app, anne.place('Un'));
  await syncAll(anne, bob);
  for (const { seen } of [anne, bob]) expect(seen()[0]).toBe('trois, quatre');

  // While the folder is away.
  removeComment(anne.app, anne.place('trois'));
  const later = await anne.built();
  anne.app.doc.markSaved({ name: 'Anne.pdf', location: '/Anne.pdf' });
  noteSaved(anne.app);
  anne.app.doc.close();
  await anne.open(later);
  await syncAll(anne, bob);
  for (const { seen } of [anne, bob]) expect(seen()[0]).toBe('quatre');
});

test('whoever changes his name between two openings still removes what he has said before', async () => {
  const { join } = commonFolder();
  const [carl, bob] = [await join('Carl', FILE), await join('Bob', FILE)];
  await syncAll(carl, bob);
  const saved = await carl.built();
  carl.app.doc.close();
  carl.app.set(authorState, { author: 'Carl Roux' });
  await carl.open(saved);
  removeComment(carl.app, carl.place('Vieux'));
  await syncAll(carl, bob);
  for (const { seen } of [carl, bob]) expect(seen()).toEqual(['', '', '']);
});

test('whoever has closed his document without saving, and changes his name, still corrects what comes back', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  const note = { ...COMMON, kind: 'note', id: 'a', contents: 'Anne', at: [9, 9] } as Annotation;
  addComment(anne.app, anne.state().pages[0]?.id ?? '', note);
  await syncAll(anne, bob);
  anne.app.doc.close();
  anne.app.set(authorState, { author: 'Anne Roux' });
  await anne.open(FILE);
  await syncAll(anne, bob);
  changeComment(anne.app, anne.place('Anne'), comment => ({ ...comment, contents: 'Corrigé' }));
  await syncAll(anne, bob);
  for (const { seen } of [anne, bob]) expect(seen()).toEqual(['Corrigé', 'Vieux', '']);
});

test('what its author has taken back does not come back from a folder that was copied before', async () => {
  const { files, join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  addComment(anne.app, anne.state().pages[0]?.id ?? '', {
    ...COMMON,
    kind: 'note',
    id: 'a',
    contents: 'Anne',
    at: [9, 9],
  } as Annotation);
  await syncAll(anne, bob);
  const copy = new Map(files);
  removeComment(anne.app, anne.place('Anne'));
  await syncAll(anne, bob);
  for (const [path, data] of copy) files.set(path, data);
  for (const { app } of [anne, bob]) app.set(reviewSession, { folder: '/copie' });
  await syncAll(anne, bob);
  for (const { seen } of [anne, bob]) expect(seen()).toEqual(['', 'Vieux', '']);
});

test('whoever changes the words of another hears that they stay in his document, once', async () => {
  const { join } = commonFolder();
  const [carl, bob] = [await join('Carl', FILE), await join('Bob', FILE)];
  await syncAll(carl, bob);
  const rewrite = (contents: string) =>
    changeComment(bob.app, bob.place(bob.seen()[1] ?? ''), comment => ({ ...comment, contents }));
  rewrite('Neuf');
  await syncAll(carl, bob);
  expect([bob.said(), carl.seen()[1]]).toEqual([expect.stringContaining('Carl est l’auteur'), 'Vieux']);
  setStatus(bob.app, '');
  rewrite('Tout neuf');
  await syncAll(carl, bob);
  expect(bob.said()).not.toContain('Carl');

  changeComment(carl.app, carl.place('Vieux'), comment => ({ ...comment, contents: 'Révisé' }));
  await syncAll(carl, bob);
  await answer('un commentaire que vous aviez changé', 'Copier le texte');
  expect([await navigator.clipboard.readText(), bob.seen()[1]]).toEqual(['Tout neuf', 'Révisé']);
});

test('live pages keep what two have done on them at once', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  await syncAll(anne, bob);
  const box = { kind: 'shape', shape: 'ellipse', rotation: 0, width: 1, opacity: 1 } as const;
  for (const [{ app, state }, id, left] of [[anne, 'a', 10] as const, [bob, 'b', 90] as const]) {
    const rect = [left, 10, left + 50, 60] as const;
    app.doc.update(pages => addObject(pages, state().pages[0]?.id ?? '', { ...box, id, rect }));
  }
  bob.app.doc.update(pages => rotatePages(pages, new Set([bob.state().pages[0]?.id ?? '']), 90));
  await syncAll(anne, bob);
  for (const { state } of [anne, bob]) {
    const [page] = state().pages;
    expect([page?.objects.map(({ id }) => id).sort(), page?.rotation]).toEqual([['a', 'b'], 90]);
  }
  bob.app.doc.undo();
  bob.app.doc.undo();
  await syncAll(anne, bob);
  for (const { state } of [anne, bob]) expect(state().pages[0]?.objects.map(({ id }) => id)).toEqual(['a']);
});

test('live pages keep what two have done on them who publish it in the same moment', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  await syncAll(anne, bob);
  const box = { kind: 'shape', shape: 'ellipse', rotation: 0, width: 1, opacity: 1 } as const;
  for (const [{ app, state }, id] of [[anne, 'a'] as const, [bob, 'b'] as const])
    app.doc.update(pages => addObject(pages, state().pages[0]?.id ?? '', { ...box, id, rect: [10, 10, 60, 60] }));
  await Promise.all([exchangePages(anne.app), exchangePages(bob.app)]);
  await syncAll(anne, bob);
  for (const { state } of [anne, bob])
    expect(
      state()
        .pages[0]?.objects.map(({ id }) => id)
        .sort(),
    ).toEqual(['a', 'b']);
});

test('the texts that two correct at once are all kept, though the one has the file that the other has saved', async () => {
  const { join } = commonFolder();
  const anne = await join('Anne', FILE);
  const bob = await join('Bob', await anne.built());
  await syncAll(anne, bob);
  for (const [{ app }, id] of [[anne, 'a'] as const, [bob, 'b'] as const]) {
    const edit = { id, runs: [id], original: id, text: 'x', offset: [0, 0] } as const;
    app.doc.update(pages => pages.map((page, index) => (index ? page : { ...page, textEdits: [edit] })));
  }
  await syncAll(anne, bob);
  // The page of the other file is read first.
  await expect.poll(() => bob.state().commentsRead).toBe(true);
  await syncAll(anne, bob);
  for (const { state } of [anne, bob])
    expect(
      state()
        .pages[0]?.textEdits.map(({ id }) => id)
        .sort(),
    ).toEqual(['a', 'b']);
});

test('text that has come from the page before stays on a live page, though one is about to change it while the other adds to it', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  const add = ({ app, state }: Participant, id: string) => {
    const text = {
      kind: 'text',
      id,
      rotation: 0,
      rect: [10, 10, 90, 30],
      text: id,
      style: DEFAULT_TEXT_STYLE,
    } as const;
    app.doc.update(pages => addObject(pages, state().pages[0]?.id ?? '', text));
  };
  add(anne, 'p7-0');
  await syncAll(anne, bob);
  await settleCome(anne.app, 'Modifier le texte');
  add(bob, 'b');
  await syncAll(bob, anne);
  for (const { state } of [anne, bob]) expect(state().pages[0]?.objects.map(({ id }) => id)).toEqual(['p7-0', 'b']);
});

test('pages that are changed before the first round go to the others', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  anne.app.doc.update(pages => rotatePages(pages, new Set([anne.state().pages[2]?.id ?? '']), 90));
  await syncAll(anne, bob);
  expect(bob.seen()).toEqual(['', 'Vieux', '90']);
});

test('what one has done to live pages before stays for the others while the folder holds his file back', async () => {
  const { held, join } = commonFolder();
  const rotate = ({ app, state }: Participant, page: number) =>
    app.doc.update(pages => rotatePages(pages, new Set([state().pages[page]?.id ?? '']), 90));
  const before = await join('Anne', FILE);
  await exchangePages(before.app);
  rotate(before, 0);
  await exchangePages(before.app);

  const anne = await join('Anne', FILE);
  held.add('Relecture abcdefgh/etat/Anne.json');
  rotate(anne, 2);
  await exchangePages(anne.app).catch(() => {});
  held.clear();
  const bob = await join('Bob', FILE);
  await syncAll(anne, bob);
  expect(bob.seen()).toEqual(['90', 'Vieux', '90']);
});

test('whoever writes on a page that another deletes can copy his words', async () => {
  const { join } = commonFolder();
  const [anne, bob] = [await join('Anne', FILE), await join('Bob', FILE)];
  await syncAll(anne, bob);
  const note = { ...COMMON, kind: 'note', id: 'b', contents: '', at: [9, 9] } as Annotation;
  typeApart(bob.app, bob.state().pages[0]?.id ?? '', note);
  writeApart(bob.app, 'À revoir');
  anne.app.doc.update(pages => pages.slice(2));
  await syncAll(anne, bob);
  await answer('Anne a supprimé la page où vous écriviez ce commentaire', 'Copier le texte');
  expect([await navigator.clipboard.readText(), bob.state().pages.length]).toEqual(['À revoir', 1]);
});

test('whoever answers a comment that its author deletes meanwhile can copy his words', async () => {
  const { join } = commonFolder();
  const [carl, bob] = [await join('Carl', FILE), await join('Bob', FILE)];
  await syncAll(carl, bob);
  const old = bob.place('Vieux');
  addAnswer(bob.app, old, 'Pas si vieux');
  setTyped(bob.app, 'answers', old.annotationId, 'Et puis');
  removeComment(carl.app, carl.place('Vieux'));
  await syncAll(carl, bob);
  await answer('Son auteur a supprimé un commentaire auquel vous répondiez', 'Copier le texte');
  expect([await navigator.clipboard.readText(), bob.seen()]).toEqual(['Pas si vieux\n\nEt puis', ['', '', '']]);
});

test('whoever has answered a comment that its author deletes later hears of it', async () => {
  const { join } = commonFolder();
  const [carl, bob] = [await join('Carl', FILE), await join('Bob', FILE)];
  addAnswer(bob.app, bob.place('Vieux'), 'Pas si vieux');
  await syncAll(carl, bob);
  removeComment(carl.app, carl.place('Vieux'));
  await syncAll(carl, bob);
  expect(bob.app.get(status).message).toContain(
    'Carl a supprimé un commentaire, et avec lui votre réponse « Pas si vie',
  );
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
});
