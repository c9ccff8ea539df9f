import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { savingMembers } from '../../bridge/saving';
import type { FileVersion } from '../../core/saving/fileVersion';
import { reserveArray } from '../largeArrays';
import { serve } from '../shell/serve';
import { systemFiles } from './fileOps';
import { createSavingHandlers } from './handlers';
import { documentQueue } from './writeQueue';

const AGAIN = 'Enregistrement interrompu : recommencez.';
/** In bytes: the core gives the memory of such a piece back at once. */
const LARGE = 1 << 20;
const INCOMPLETE = 'Enregistrement interrompu : contenu reçu incomplet.';

let shell: FakeShell;
let page: FakeView;
let path: string;
let openAt: 'inOtherWindow' | undefined;
beforeEach(() => {
  openAt = undefined;
  shell = new FakeShell();
  page = shell.createView();
  path = join(temporaryFolder(), 'acte.pdf');
  writeFileSync(path, 'former');
  serve(
    shell,
    savingMembers,
    createSavingHandlers(
      view => {
        if (view !== page) throw new Error('follower');
      },
      async () => openAt,
      shell.dialogs,
    ),
  );
});
afterEach(() => void vi.useRealTimers());

const bytes = (text: string) => new Uint8Array(Array.from(text, letter => letter.charCodeAt(0)));
const begin = (size: unknown, to: unknown = path, pdf: unknown = true) => shell.ask(page, 'saveBegin', to, size, pdf);
const send = (token: unknown, text: unknown, from = page) =>
  shell.ask(from, 'saveChunk', token, typeof text === 'string' ? bytes(text) : text);
const commit = (token: unknown, from = page) => shell.ask(from, 'saveCommit', token);

test('a document comes in pieces, replaces the file when it is complete, and leaves the memory', async () => {
  const token = await begin(5 + LARGE);
  const piece = reserveArray(LARGE).fill(32);
  await send(token, '%PDF-');
  await send(token, piece);
  expect(readFileSync(path, 'utf8')).toBe('former');
  expect(await commit(token)).toMatchObject({ ok: true, attempts: 1, inPlace: false });
  expect(readFileSync(path, 'utf8')).toBe(`%PDF-${' '.repeat(LARGE)}`);
  expect(piece).toHaveLength(0);
  await expect(commit(token)).rejects.toThrow(AGAIN);
});

test.each([
  ['rapport.pdf', 1],
  [null, 1],
  ['/rapport.pdf', 2 ** 32 + 1],
  ['/rapport.pdf', -1],
  ['/rapport.pdf', 1.5],
  ['/rapport.pdf', '1'],
])('a save to %j of %j bytes is refused', async (to, size) => {
  await expect(begin(size, to)).rejects.toThrow('Enregistrement refusé : emplacement ou taille invalide.');
});

test('4 GiB are accepted, and a window that follows another saves nothing', async () => {
  expect(await begin(2 ** 32)).toMatch(/^[\da-f-]{36}$/);
  await expect(shell.ask(shell.createView(), 'saveBegin', path, 1, true)).rejects.toThrow('follower');
});

test('another page can do nothing with a token, and its owner still commits', async () => {
  const other = shell.createView();
  const token = await begin(5);
  await expect(send(token, '%', other)).rejects.toThrow(AGAIN);
  await send(token, '%PDF-');
  await expect(commit(token, other)).rejects.toThrow(AGAIN);
  await shell.ask(other, 'saveAbort', token);
  expect(await commit(token)).toMatchObject({ ok: true });
});

test.each([
  ['more than was announced', '%PDF-1', INCOMPLETE, AGAIN],
  ['less than was announced', '%PDF', undefined, INCOMPLETE],
  ['no bytes', { length: 5 }, INCOMPLETE, AGAIN],
])('%s ends the save, and nothing is written', async (_, sent, refusal, answer) => {
  const token = await begin(5);
  const sending = send(token, sent);
  if (refusal) await expect(sending).rejects.toThrow(refusal);
  await expect(commit(token)).rejects.toThrow(answer);
  await expect(commit(token)).rejects.toThrow(AGAIN);
  expect(readFileSync(path, 'utf8')).toBe('former');
});

test.each<[what: string, happens: (token: unknown) => unknown]>([
  ['gives up', token => shell.ask(page, 'saveAbort', token)],
  ['closes', () => page.close()],
  ['is loaded again', () => page.loaded.emit()],
  ['has lost its process', () => page.kill()],
  ['has sent nothing for five minutes', () => vi.advanceTimersByTime(300_000)],
])('the save of a page that %s is forgotten, with its memory', async (_, happens) => {
  vi.useFakeTimers();
  const token = await begin(2 * LARGE);
  vi.advanceTimersByTime(299_999);
  const piece = reserveArray(LARGE);
  await send(token, piece);
  vi.advanceTimersByTime(299_999);
  await send(token, '1');
  await happens(token);
  expect(piece).toHaveLength(0);
  await expect(send(token, '2')).rejects.toThrow(AGAIN);
});

test('a failed write is told in a box when its page has closed, and the program waits until it is read', async () => {
  const token = await begin(4);
  await send(token, 'text');
  let read = () => {};
  const message = vi.spyOn(shell.dialogs, 'message').mockReturnValue(
    new Promise(resolve => {
      read = () => resolve(0);
    }),
  );
  const committed = commit(token);
  page.close();
  await vi.waitFor(() => expect(message).toHaveBeenCalled());
  expect(message.mock.lastCall?.[1].message).toMatch(
    /^Enregistrement impossible : .* « acte.pdf » .* rien n’a été écrit/,
  );
  expect(documentQueue.active()).toBe(1);
  read();
  await committed;
  expect(documentQueue.active()).toBe(0);
});

test('a file that is open elsewhere is not written, nor one that is no longer what was expected', async () => {
  const save = async () => {
    const token = await shell.ask(page, 'saveBegin', path, 5, true, expected);
    await send(token, '%PDF-');
    return commit(token);
  };
  const expected = (await shell.ask(page, 'fileVersion', path)) as FileVersion;
  openAt = 'inOtherWindow';
  expect(await save()).toMatchObject({ ok: false, cause: 'inOtherWindow' });
  openAt = undefined;
  writeFileSync(path, 'theirs');
  expect(await save()).toMatchObject({ ok: false, cause: 'changed', found: { size: 6 } });
  expect(readFileSync(path, 'utf8')).toBe('theirs');
});

test('a failed write is an answer that tells the cause; only PDF files are checked as such', async () => {
  const save = async (to: string, pdf: boolean) => {
    const token = await begin(4, to, pdf);
    await send(token, 'text');
    return commit(token);
  };
  const refused = { ok: false, cause: 'invalid', code: 'EBADPDF' };
  const upper = path.replace('.pdf', '.PDF');
  expect(await save(upper, true)).toEqual({ ...refused, path: upper });
  expect(await save(`${path}.txt`, true)).toMatchObject({ ok: true });
  expect(await save(path, false)).toMatchObject({ ok: true });
  expect(readdirSync(join(path, '..')).sort()).toEqual(['acte.pdf', 'acte.pdf.txt']);
});

test('a server that no longer answers keeps nobody waiting who is about to save', async () => {
  const version = (await shell.ask(page, 'fileVersion', path)) as FileVersion;
  const stat = vi.spyOn(systemFiles, 'stat').mockReturnValue(new Promise(() => {}));
  onTestFinished(() => void vi.restoreAllMocks());
  vi.useFakeTimers();
  const answers = Promise.allSettled([
    shell.ask(page, 'hasChanged', path, version),
    shell.ask(page, 'fileVersion', path),
  ]);
  // By then the file is closed again: Windows removes no folder with an open one.
  await vi.waitFor(() => expect(stat).toHaveBeenCalledTimes(2));
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await answers).toMatchObject([
    { reason: { code: 'ETIMEDOUT' } },
    { reason: { message: expect.stringMatching(/^Le dossier réseau « .* » ne répond pas/) } },
  ]);
});
