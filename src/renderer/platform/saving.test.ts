/*
 * Runs saves through the platform against a played core, some of whose methods each test replaces
 * or spies on. A save goes to the core as one begin, its pieces in turn, then a commit, or an
 * abort if it stops before that. The tests compare this traffic with the resulting files and with
 * the events that listeners get. The signal behind `onSave` belongs to the module, so listeners
 * outlive the platform of their test unless they are taken off.
 */
import { expect, test, vi } from 'vitest';
import { playPlatform } from '../../../test/playPlatform';
import { SaveFailure } from '../../core/saving/saveFailure';
import type { Platform } from './platform';
import { SAVE_CHUNK, type SaveEvent } from './saving';

/**
 * The array is returned before anything is in it, and fills while a save runs. The listener stays
 * on, so an array is compared within its own test, before later saves add to it.
 */
function listen(platform: Platform) {
  const events: SaveEvent[] = [];
  platform.onSave(event => events.push(event));
  return events;
}

test.each([
  [0, []],
  [SAVE_CHUNK, [SAVE_CHUNK]],
  [SAVE_CHUNK + 1, [SAVE_CHUNK, 1]],
])('%i bytes go in pieces of %j, one after the other', async (size, lengths) => {
  const sent: Uint8Array[] = [];
  // Goes up on entry and down only after an await. A second piece sent without waiting for the
  // first would find it at 1 and raise it to 2.
  let underWay = 0;
  const { platform } = playPlatform({
    async saveChunk(_token, piece) {
      expect(++underWay).toBe(1);
      await Promise.resolve();
      sent.push(piece);
      underWay--;
    },
  });
  const events = listen(platform);
  // The first SAVE_CHUNK bytes stay 0 and what follows is 1, so the first byte of a piece equals
  // its index: two pieces must give [0, 1], which also proves their order.
  const bytes = new Uint8Array(size).fill(1, SAVE_CHUNK);
  await platform.saveTo('/acte.pdf', bytes);
  expect(sent.map(piece => piece.length)).toEqual(lengths);
  expect(sent.map(piece => piece[0])).toEqual(lengths.map((_, index) => index));
  expect(events).toEqual([
    { phase: 'start', location: '/acte.pdf' },
    { phase: 'done', location: '/acte.pdf' },
  ]);
});

const saved = expect.objectContaining({ size: 3 });
// The ending decides on `pdf` in capitals too, but `saveFileTo` sends false even for ".pdf". The
// functions may name `bytes`, declared further down, because they run only once the module has
// been evaluated.
test.each<[string, (platform: Platform) => Promise<unknown>, answer: unknown, pdf: boolean]>([
  ['/plan.PDF', platform => platform.saveTo('/plan.PDF', bytes), saved, true],
  ['/plan.txt', platform => platform.saveTo('/plan.txt', bytes), saved, false],
  ['/plan.pdf', platform => platform.saveFileTo('/plan.pdf', bytes), saved, false],
])('a save to %s', async (path, save, answer, pdf) => {
  const { platform, core, files, picks } = playPlatform();
  const saveBegin = vi.spyOn(core, 'saveBegin');
  picks.push(path);
  expect(await save(platform)).toEqual(answer);
  expect([...files]).toEqual([[path, bytes]]);
  expect(saveBegin).toHaveBeenCalledExactlyOnceWith(path, bytes.length, pdf, undefined);
});
const bytes = new Uint8Array([1, 2, 3]);

test('a file that can’t be written fails with the sentence for the user, and no listener is in the way', async () => {
  const failed = { ok: false, cause: 'locked', code: 'EBUSY', path: '/acte.pdf', backup: '/copie' } as const;
  // The core answers a failed commit with an object instead of rejecting; the saving code turns
  // that into the SaveFailure expected below.
  const { platform } = playPlatform({ saveCommit: async () => failed });
  const reported = vi.fn();
  vi.stubGlobal('reportError', reported);
  // Added before the collecting listener, so the events reach that one only if the error thrown
  // here is caught for each listener separately.
  const off = platform.onSave(() => {
    throw new Error('a listener');
  });
  const events = listen(platform);
  // Had the save succeeded, this would hold a version, and the check for SaveFailure would fail.
  const error = await platform.saveTo('/acte.pdf', bytes).catch(error => error);
  // Left on, it would throw again during the saves of the tests that follow.
  off();
  expect(error).toBeInstanceOf(SaveFailure);
  expect(error).toMatchObject({ reason: 'locked', code: 'EBUSY', location: '/acte.pdf', backup: '/copie' });
  expect(error.message).toMatch(/« acte\.pdf » est ouvert dans un autre programme.*\/copie/);
  expect(events.map(({ phase }) => phase)).toEqual(['start', 'failed']);
  // Once for "start" and once for "failed": the listener throws at both.
  expect(reported).toHaveBeenCalledTimes(2);
});

test('a save that is cancelled before its last piece has arrived leaves the file as it was', async () => {
  const cancelling = new AbortController();
  const { platform, core, files } = playPlatform();
  // Taken before the spy replaces it; otherwise the mock would call itself without end.
  const { saveChunk } = core;
  const saveAbort = vi.spyOn(core, 'saveAbort');
  vi.spyOn(core, 'saveChunk').mockImplementation(async (...piece) => {
    await saveChunk(...piece);
    // Three bytes make a single piece, so the loop has no further round to notice this. The check
    // between the loop and the commit has to stop the save.
    cancelling.abort(new Error('annulé'));
  });
  await expect(platform.saveTo('/acte.pdf', bytes, undefined, cancelling.signal)).rejects.toThrow('annulé');
  expect([files.size, saveAbort.mock.calls.length]).toEqual([0, 1]);
});

test('when a piece is refused the core is told to drop the save', async () => {
  const refusal = new Error('Enregistrement interrompu : recommencez.');
  // The abort fails as well, and the caller must still get `refusal` itself, not this second
  // error.
  const saveAbort = vi.fn(() => Promise.reject(new Error('the line is cut')));
  const saveCommit = vi.fn();
  const { platform } = playPlatform({ saveChunk: () => Promise.reject(refusal), saveAbort, saveCommit });
  const events = listen(platform);
  await expect(platform.saveTo('/acte.pdf', bytes)).rejects.toBe(refusal);
  expect(saveAbort).toHaveBeenCalledOnce();
  expect(saveCommit).not.toHaveBeenCalled();
  expect(events).toEqual([
    { phase: 'start', location: '/acte.pdf' },
    { phase: 'failed', location: '/acte.pdf' },
  ]);
});
