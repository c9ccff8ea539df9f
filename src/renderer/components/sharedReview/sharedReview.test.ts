import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import {
  parsePresence,
  parseSession,
  participantName,
  reviewDir,
  sessionFile,
} from '../../../core/sharedReview/reviewFiles';
import { saveAuthor } from '../../state/comments/author';
import { documentState } from '../../state/document/document';
import { reviewState } from '../../state/document/review';
import { saveCollabPrefs } from '../../state/sharedReview/collabPrefs';
import { keepReview } from '../../state/sharedReview/keptReviews';
import { reviewUi } from '../../state/sharedReview/reviewUi';
import { reviewExchange, reviewSession } from '../../state/sharedReview/session';
import {
  changeSecurity,
  chooseFolder,
  inviteToReview,
  leaveReview,
  rejoinReview,
  removeParticipant,
  startReview,
  stopReview,
  submitCode,
} from './actions';
import { begin } from './begin';

const FOLDER = '/commun';
const START = { folder: FOLDER, code: '', mode: 'normal', live: false } as const;
/** All windows of a test keep what they know in one place, where that of another workstation knows nothing of the review. */
const ELSEWHERE = { isOwn: false, folder: '' };

/** A common folder in memory, as the windows of several workstations reach it: each may have it under a path of its own. */
function commonFolder() {
  const files = new Map<string, { data: string | Uint8Array; mtime: number }>();
  const state = { isAway: false, touched: 0 };
  let time = Date.now();
  const reach = () => {
    state.touched++;
    if (state.isAway) throw new Error('ENOENT');
  };
  /** For a workstation whose user has agreed to another folder of the same path. */
  function under(place: string) {
    const check = (folder: string) => {
      if (folder !== place) throw new Error('La relecture n’est pas là');
    };
    return {
      reviewFolderPick: async () => place,
      async reviewFolderFind(folder: string) {
        check(folder);
        return folder;
      },
      reviewFolderCheck: async (folder: string) => check(folder),
      async reviewFileWrite(folder: string, path: string, data: string | Uint8Array) {
        check(folder);
        return members.reviewFileWrite(folder, path, data);
      },
      reviewFileRead: async (folder: string, path: string) =>
        folder === place ? members.reviewFileRead(folder, path) : null,
      async reviewSync(folder: string) {
        check(folder);
        return [];
      },
    };
  }
  const inFolder = (path: string) => [...files].filter(([name]) => name.replace(/\/[^/]*$/, '') === path);
  const members = {
    reviewFolderAgree: async (folder: string) => folder,
    async reviewFolderFind(folder: string, id: string) {
      await members.reviewFolderCheck(folder, id);
      return folder;
    },
    async reviewFolderCheck(_: string, id: string) {
      if (state.isAway || !files.has(sessionFile(id))) throw new Error('La relecture n’est pas là');
    },
    async reviewFileWrite(_: string, path: string, data: string | Uint8Array) {
      reach();
      files.set(path, { data, mtime: ++time });
    },
    async reviewFileRead(_: string, path: string) {
      state.touched++;
      return state.isAway ? null : (files.get(path)?.data ?? null);
    },
    async reviewFileList(_: string, path: string) {
      reach();
      return inFolder(path).map(([name, { mtime }]) => ({ name: name.slice(path.length + 1), mtime, size: 1 }));
    },
    async reviewFileRemove(_: string, path: string) {
      reach();
      files.delete(path);
    },
    async reviewSync() {
      reach();
      return [];
    },
    reviewPublish: async () => {},
  };
  return { files, state, members, under };
}

async function play(common: ReturnType<typeof commonFolder>, author: string, members = {}) {
  const window = playDocuments([], { ...common.members, ...members });
  saveAuthor(window.app, author);
  begin(window.app);
  await window.open(`/${author}.pdf`, handmade('A B'));
  const session = () => window.app.get(reviewSession);
  const join = (review = { folder: FOLDER, id: '' }) => window.app.doc.updateExtras(extras => ({ ...extras, review }));
  return { ...window, session, join, mayNotSave: () => window.app.get(reviewState).forbidsSaving };
}

/** Without waiting for the next round. */
const soon = (check: () => void) =>
  vi.waitFor(() => {
    document.dispatchEvent(new Event('visibilitychange'));
    check();
  });

const reviewOf = ({ app }: Awaited<ReturnType<typeof play>>) =>
  app.get(documentState).extras.review as { folder: string; id: string };

test('participants see each other until one leaves or is removed', async () => {
  const common = commonFolder();
  const anne = await play(common, 'Anne');
  await startReview(anne.app, START);
  keepReview(reviewOf(anne).id, ELSEWHERE);
  const bruno = await play(common, 'Bruno');
  bruno.join(reviewOf(anne));
  const seen = ({ session }: typeof anne) => session().participants.map(({ author, initiator }) => [author, initiator]);
  await soon(() => expect([seen(anne), seen(bruno)]).toEqual([[['Bruno', false]], [['Anne', true]]]));

  await removeParticipant(anne.app, 'Bruno');
  await soon(() => expect([bruno.session().absence, seen(anne)]).toEqual(['removed', []]));
  const own = `${reviewDir(reviewOf(anne).id)}/presence/Bruno.json`;
  await soon(() => expect(common.files.has(own)).toBe(false));

  await changeSecurity(anne.app, { readmit: true });
  await rejoinReview(bruno.app);
  await soon(() => expect(seen(anne)).toEqual([['Bruno', false]]));
});

test('once the review has been ended, the others hear that their comments reach its initiator no more, and may save', async () => {
  const common = commonFolder();
  const anne = await play(common, 'Anne');
  await startReview(anne.app, { ...START, mode: 'secure' });
  keepReview(reviewOf(anne).id, ELSEWHERE);
  const bruno = await play(common, 'Bruno');
  bruno.join(reviewOf(anne));
  await soon(() => expect([bruno.session().joined, bruno.mayNotSave()]).toEqual([true, true]));

  stopReview(anne.app);
  await soon(() => expect(bruno.said()).toMatch(/Anne l’a arrêtée et ne reçoit plus vos commentaires/));
  expect(bruno.mayNotSave()).toBe(false);
});

test('nothing is touched in a folder that a document names before its user agrees; a "no" can be taken back', async () => {
  const common = commonFolder();
  const answers = [null];
  const reviewFolderAgree = vi.fn(async (folder: string) => (answers.length ? (answers.pop() ?? null) : folder));
  const anne = await play(common, 'Anne', { reviewFolderAgree });
  anne.join({ folder: '//inconnu/commun', id: 'abcdefgh' });
  await soon(() => expect(anne.session().absence).toBe('refused'));
  expect(common.state.touched).toBe(0);

  await rejoinReview(anne.app);
  expect(reviewFolderAgree).toHaveBeenCalledWith('//inconnu/commun', true);
  await soon(() => expect(anne.session().joined).toBe(true));
});

test('a secure mode and a code hold while the folder is away, also for a document that is opened then', async () => {
  const common = commonFolder();
  const anne = await play(common, 'Anne');
  await startReview(anne.app, { ...START, mode: 'secure', code: 'été' });
  const review = reviewOf(anne);
  await soon(() => expect(anne.session().joined).toBe(true));
  expect(anne.mayNotSave()).toBe(false);

  common.state.isAway = true;
  keepReview(review.id, ELSEWHERE);
  const bruno = await play(common, 'Bruno');
  bruno.join(review);
  await soon(() => expect(bruno.session().needsCode).toBe(true));
  expect([bruno.mayNotSave(), bruno.session().joined]).toEqual([true, false]);
  expect([submitCode(bruno.app, 'hiver'), submitCode(bruno.app, ' été ')]).toEqual([false, true]);
  leaveReview(bruno.app);
  expect(bruno.mayNotSave()).toBe(false);
});

test('whoever has begun a review keeps his rights under another name, and is never asked for his own code', async () => {
  const common = commonFolder();
  const anne = await play(common, 'Anne');
  await startReview(anne.app, { ...START, mode: 'secure', code: 'été' });
  const review = reviewOf(anne);
  saveAuthor(anne.app, 'Anne Roux');
  await soon(() => expect([anne.session().joined, anne.mayNotSave()]).toEqual([true, false]));
  await changeSecurity(anne.app, { live: true });

  const again = await play(common, 'Anne Roux');
  again.join(review);
  await soon(() => expect([again.session().joined, again.mayNotSave()]).toEqual([true, false]));
});

test('the settings of an earlier version hold, and its initiator keeps his rights too', async () => {
  const common = commonFolder();
  const settings = { initiator: 'Anne', mode: 'secure', invited: [], removed: [], updated: '' };
  common.files.set(sessionFile('ancienne'), { data: JSON.stringify(settings), mtime: 1 });
  const anne = await play(common, 'Anne');
  anne.join({ folder: FOLDER, id: 'ancienne' });
  await soon(() => expect(anne.session().joined).toBe(true));
  saveAuthor(anne.app, 'Anne Roux');
  await soon(() => expect([anne.session().joined, anne.mayNotSave()]).toEqual([true, false]));
});

test('whoever has the common folder elsewhere hears that nothing is exchanged, and shows once where it is', async () => {
  const common = commonFolder();
  const anne = await play(common, 'Anne');
  await startReview(anne.app, START);
  keepReview(reviewOf(anne).id, ELSEWHERE);
  const bruno = await play(common, 'Bruno', common.under('E:\\Commun'));
  bruno.join(reviewOf(anne));
  const exchange = () => bruno.app.get(reviewExchange);
  await soon(() => expect(exchange()).toMatchObject({ error: 'La relecture n’est pas là', synced: null }));
  expect(bruno.said()).toContain('La relecture n’est pas là');

  await chooseFolder(bruno.app);
  await soon(() => expect(anne.session().participants.map(({ author }) => author)).toEqual(['Bruno']));
  await soon(() => expect(exchange()).toMatchObject({ error: '', synced: expect.any(Date) }));
  // He also has an old copy of it.
  const reviewFolderFind = async () => '/copie';
  const again = await play(common, 'Bruno', { ...common.under('E:\\Commun'), reviewFolderFind });
  again.join(reviewOf(anne));
  await soon(() => expect([again.session().folder, again.session().joined]).toEqual(['E:\\Commun', true]));
});

test('an invitation brings the document with its review, and those invited are noted', async () => {
  vi.stubGlobal('navigator', {
    ...navigator,
    locks: { request: async (_: string, _o: object, hold: () => unknown) => hold() },
  });
  const common = commonFolder();
  const anne = await play(common, 'Anne');
  await startReview(anne.app, START);
  await anne.app.run('', app => inviteToReview(app, ['Élodie', 'Bruno']));
  const { id } = reviewOf(anne);
  const written = (path: string) => String(common.files.get(path)?.data ?? null);
  expect(parseSession(written(`${reviewDir(id)}/session/session.json`))?.invited).toEqual(['Élodie', 'Bruno']);

  saveCollabPrefs({ folder: FOLDER, visible: true, nickname: 'Lolo' });
  const elodie = await play(common, 'Élodie');
  await soon(() => expect(elodie.app.get(reviewUi).invitations).toMatchObject([{ from: 'Anne', title: 'Anne.pdf' }]));
  const presence = `Ostrel PDF - réseau/presence/${participantName('Élodie')}.json`;
  await soon(() => expect(parsePresence(written(presence))).toMatchObject({ author: 'Élodie', nickname: 'Lolo' }));

  const { acceptInvitation } = await import('./network/acceptInvitation');
  const [invitation] = elodie.app.get(reviewUi).invitations;
  if (invitation) await acceptInvitation(elodie.app, invitation);
  expect(elodie.elsewhere).toEqual(['Anne.pdf']);
  expect([...common.files.keys()].filter(path => path.includes('invitations'))).toHaveLength(1);
});
