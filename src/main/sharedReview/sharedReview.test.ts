import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { type ReviewFile, sharedReviewMembers } from '../../bridge/sharedReview';
import { sessionFile } from '../../core/sharedReview/reviewFiles';
import { serve } from '../shell/serve';
import { createFolderTurns } from './folderTurns';
import { createSharedReview, explained } from './handlers';

const ID = 'abcdefgh';
const REVIEW = `Relecture ${ID}`;

let [common, profile] = ['', ''];
beforeEach(() => {
  [common, profile] = [temporaryFolder(), temporaryFolder()];
});

/** The program, started anew over the same profile, whose user gives these answers. */
function startCore(...answers: number[]) {
  const shell = new FakeShell();
  const message = vi.fn(async () => answers.shift() ?? 2);
  const dialogs = { message, pickFolder: async () => common };
  serve(shell, sharedReviewMembers, createSharedReview(profile, dialogs));
  const page = shell.createView();
  Object.assign(page, { window: {} });
  const ask = (name: keyof typeof sharedReviewMembers, ...values: unknown[]) => shell.ask(page, name, ...values);
  /** Chooses the folder, and begins the review there. */
  async function begin() {
    await ask('reviewFolderPick', 'Dossier', '');
    await ask('reviewFileWrite', common, sessionFile(ID), '{}');
  }
  return { ask, message, begin };
}

describe('a common folder', () => {
  test('that the user has not agreed to is left alone, and he is asked once', async () => {
    const { ask, message } = startCore(2, 0);
    const refusals = [
      ask('reviewSync', common, ID, 'Anne', []),
      ask('reviewPublish', common, ID, 'Anne', '{}'),
      ask('reviewFileWrite', common, `${REVIEW}/a.json`, 'a'),
      ask('reviewFileRead', common, `${REVIEW}/a.json`),
      ask('reviewFileList', common, `${REVIEW}/presence`),
    ];
    for (const refusal of refusals) await expect(refusal).rejects.toThrow('pas accepté');
    expect(await Promise.all([1, 2].map(() => ask('reviewFolderAgree', common, false)))).toEqual([null, null]);
    expect(await ask('reviewFolderAgree', common, false)).toBeNull();
    expect([message.mock.calls.length, readdirSync(common)]).toEqual([1, []]);
    expect(await ask('reviewFolderAgree', common, true)).toBe(common);
    await ask('reviewFileWrite', common, sessionFile(ID), 'a');
    expect(await startCore().ask('reviewFileRead', common, sessionFile(ID), false)).toBe('a');
  });

  test('has another path for each workstation, and is found there; one that only looks like it gets nothing', async () => {
    const named = temporaryFolder();
    const { ask } = startCore(0);
    await expect(ask('reviewFolderFind', named, ID)).rejects.toThrow('pas accepté');
    await ask('reviewFolderAgree', named, false);
    for (const refused of [
      ask('reviewFolderFind', named, ID),
      ask('reviewSync', named, ID, 'Anne', []),
      ask('reviewPublish', named, ID, 'Anne', '{}'),
      ask('reviewFileWrite', named, `${REVIEW}/presence/Anne.json`, '{}'),
    ])
      await expect(refused).rejects.toThrow(`La relecture n’est pas dans « ${named} »`);
    expect(readdirSync(named)).toEqual([]);

    // Whoever began the review, whose folder is the same by another path.
    await startCore().begin();
    const chosen = startCore(1);
    expect(await chosen.ask('reviewFolderAgree', join(named, 'D'), false)).toBe(common);
    expect(await startCore().ask('reviewFolderFind', named, ID)).toBe(common);
  });

  test.each([
    ['UNKNOWN', 'introuvable ou hors d’atteinte'],
    ['EDQUOT', 'est plein'],
    ['EACCES', 'refuse l’écriture ou la lecture (EACCES)'],
    [undefined, 'as it was'],
  ])('that fails with %s says so', (code, told) => {
    const cause = Object.assign(new Error('as it was'), code && { code });
    expect(explained(cause, common).message).toContain(told);
  });

  test('whose name would put words into the question is none', async () => {
    const { ask, message } = startCore(0, 0, 0);
    for (const name of ['a\n\nVotre dossier habituel', 'a\u202eb', 'a'.repeat(600)])
      expect(await ask('reviewFolderAgree', join(common, name), true)).toBeNull();
    expect(message).not.toHaveBeenCalled();
  });

  test.each([
    'a.json',
    `${REVIEW}/../../x.json`,
    `${REVIEW}/.x.json`,
    'Relecture abc/x.json',
    `${REVIEW}/a/b/c/d.json`,
    `${REVIEW}/x.exe`,
    `${REVIEW}\\x.json`,
  ])('takes no %s', async path => {
    const { ask } = startCore();
    await ask('reviewFolderPick', 'Dossier', '');
    await expect(ask('reviewFileWrite', common, path, 'a')).rejects.toThrow('Dossier de relecture invalide');
    expect(readdirSync(common)).toEqual([]);
  });

  test('has whole files only, whoever writes them at once', async () => {
    const { ask, begin } = startCore();
    await begin();
    const path = `${REVIEW}/presence/Anne.json`;
    const texts = Array.from({ length: 20 }, (_, at) => String(at).repeat(100_000));
    await Promise.all(texts.map(text => ask('reviewFileWrite', common, path, text)));
    expect(texts).toContain(readFileSync(join(common, path), 'utf8'));
    writeFileSync(join(common, REVIEW, 'presence/notes.txt'), '');
    expect(await ask('reviewFileList', common, `${REVIEW}/presence`)).toMatchObject([{ name: 'Anne.json' }]);
    expect(await ask('reviewFileList', common, REVIEW)).toEqual([]);
    await ask('reviewFileRemove', common, path);
    await ask('reviewFileRemove', common, path);
    expect(existsSync(join(common, path))).toBe(false);
  });

  test('gives what all have published, and nobody writes over another', async () => {
    const { ask, begin } = startCore();
    await begin();
    const publish = (author: string) =>
      ask('reviewPublish', common, ID, author, JSON.stringify({ author, comments: [], more: 'x'.repeat(400_000) }));
    const sync = async (known: string[] = []) => (await ask('reviewSync', common, ID, 'Anne', known)) as ReviewFile[];
    const authors = (files: ReviewFile[]) =>
      files.flatMap(({ json }) => (json ? (JSON.parse(json).author as string) : [])).toSorted();
    expect(await sync()).toEqual([]);
    await publish('Élodie');
    // Somebody else's, by whatever chance.
    const name = readdirSync(join(common, REVIEW)).find(name => name.endsWith('.json')) ?? '';
    writeFileSync(join(common, REVIEW, name), '{"author":"Bob","comments":[]}');
    await publish('Élodie');
    await publish('Carl');
    const first = await sync();
    expect(authors(first)).toEqual(['Bob', 'Carl', 'Élodie']);
    const stamps = first.map(({ stamp }) => stamp);
    expect(authors(await sync(stamps))).toEqual([]);
    await publish('Carl');
    expect(authors(await sync(stamps))).toEqual(['Carl']);
    // More than a page takes at once: the rest is for its next question.
    for (const author of ['A', 'B', 'C', 'D', 'E', 'F']) await publish(author);
    const given: ReviewFile[][] = [];
    while (!given.length || given.at(-1)?.length)
      given.push((await sync(given.flat().map(({ stamp }) => stamp))).filter(({ json }) => json !== null));
    expect(given.length).toBeGreaterThan(2);
    expect(authors(given.flat())).toEqual('A,B,Bob,C,Carl,D,E,F,Élodie'.split(','));
  });

  test('that is away says so, and is not taken for an empty one', async () => {
    const { ask } = startCore(0);
    const away = join(common, 'serveur');
    await ask('reviewFolderAgree', away, false);
    await expect(ask('reviewSync', away, ID, 'Anne', [])).rejects.toThrow('introuvable');
    await expect(ask('reviewFileWrite', away, `${REVIEW}/a.json`, 'a')).rejects.toThrow('introuvable');
    expect(existsSync(away)).toBe(false);
    mkdirSync(away);
    await ask('reviewFileWrite', away, sessionFile(ID), '{}');
    expect(await ask('reviewSync', away, ID, 'Anne', [])).toEqual([]);
  });
});

test('a server that hangs gets one request at a time, and whoever waits is told', async () => {
  const inTurn = createFolderTurns(50);
  let started = 0;
  let answer = () => {};
  const hang = () => {
    started++;
    return new Promise<void>(resolve => {
      answer = resolve;
    });
  };
  const asked = [1, 2, 3].map(() => inTurn('/serveur', hang));
  for (const request of asked) await expect(request).rejects.toThrow('ne répond pas');
  await expect(inTurn('/serveur', hang)).rejects.toThrow('ne répond pas');
  expect([started, await inTurn('/autre', async () => 'là')]).toEqual([1, 'là']);
  answer();
  await expect.poll(() => inTurn('/serveur', async () => 'là').catch(() => '')).toBe('là');
});
