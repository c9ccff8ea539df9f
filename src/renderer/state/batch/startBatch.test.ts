/*
 * Plays whole batches through startBatch with runBatch replaced by a mock, so that each test
 * decides which statuses, numbers and questions come back. What counts is what startBatch makes of
 * them: the journal entry, the state of the dialog, the files it passes on, and the open-run
 * record from which resumeRun restores a broken run. Storage is an in-memory IndexedDB, and a
 * runBatch promise that never settles plays the part of a tab that has gone.
 */
import 'fake-indexeddb/auto';
import '../../../../test/webLocks';
import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { DEFAULT_SEQUENCE } from '../../../core/batch/sequence';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import { type BatchWatch, runBatch } from '../../pdf/batch/runBatch';
import { status } from '../frame/status';
import {
  batchChoices,
  batchFiles,
  batchRefusal,
  batchRun,
  beginBatch,
  changeSettings,
  closeBatch,
  keepLocked,
  toRun,
} from './batch';
import { batchJournal } from './batchJournal';
import { withFiles, withRange } from './fileList';
import { brokenRun, openRuns, resumeRun } from './openRuns';
import { startBatch } from './startBatch';

// Vitest lifts this above the imports, so startBatch gets the mock too. It returns nothing until a
// test gives it an implementation.
vi.mock(import('../../pdf/batch/runBatch'), () => ({ runBatch: vi.fn() }));

test('the journal keeps what has to be checked, of each file and of what they became together', async () => {
  const { app } = playWindow([], { setInBatch() {} });
  beginBatch(app);
  changeSettings(app, { folder: '/out' });
  const files = ['a', 'b', 'c', 'd'].map(name => ({ name, location: `/in/${name}` }));
  app.set(batchFiles, withFiles(app.get(batchFiles), files));
  const done = { state: 'done', name: '(réuni)', location: '' } as const;
  // The fourth file gets no status at all, which is how it comes to be 'skipped' in the journal.
  // The combined file has a location, so that becomes its result rather than its name.
  vi.mocked(runBatch).mockImplementation(async (_platform, _files, _options, _target, { onStatus, onCombined }) => {
    onStatus(0, { ...done, note: '2 occurrence(s)', toCheck: '' });
    onStatus(1, { ...done, note: '1 fichier joint', toCheck: '1 fichier joint' });
    onStatus(2, { state: 'failed', error: 'illisible' });
    onCombined?.({ state: 'done', name: 'Lot.pdf', location: '/out/Lot.pdf', note: 'x · y', toCheck: 'y' });
    return [];
  });
  await startBatch(app);
  expect(await batchJournal.load()).toMatchObject([
    {
      files: [
        { name: 'a', state: 'done', toCheck: '' },
        { name: 'b', state: 'done', toCheck: '1 fichier joint' },
        { name: 'c', state: 'failed', error: 'illisible' },
        { name: 'd', state: 'skipped' },
      ],
      combined: { name: 'Lot.pdf', state: 'done', result: '/out/Lot.pdf', toCheck: 'y' },
    },
  ]);
});

test('the batch has ended while its user still writes the message, and whoever works elsewhere hears what came of it', async () => {
  const setInBatch = vi.fn();
  const unasked = () => {};
  let send = unasked;
  // Stays pending until the test calls send, like a message window that is still open.
  const mailDocuments = () =>
    new Promise<{ result: 'sent'; names: string[] }>(resolve => {
      send = () => resolve({ result: 'sent', names: ['a.pdf'] });
    });
  const { app } = playWindow([], { setInBatch, mailDocuments });
  beginBatch(app);
  changeSettings(app, { mail: true });
  app.set(batchFiles, withFiles(app.get(batchFiles), [{ name: 'a', location: '/in/a' }]));
  vi.mocked(runBatch).mockResolvedValue([{ name: 'a.pdf', content: new Blob(['a']) }]);
  const run = startBatch(app);
  // Once send has been replaced, startBatch is waiting inside sendResults, and all that it does
  // before mailing has to be visible already.
  await vi.waitFor(() => expect(send).not.toBe(unasked));
  expect([app.get(batchRun).phase, setInBatch.mock.lastCall]).toEqual(['finished', [false]]);
  // From here on the dialog no longer shows the last sentence about the mail, so the next one has
  // to go to the status bar.
  closeBatch(app);
  send();
  await run;
  expect(app.get(status).message).toContain('remis à votre messagerie');
});

test('a PDF among files that become one stays as it is, with its signatures, unless something is to be done to all', async () => {
  const { app } = playWindow([]);
  beginBatch(app);
  changeSettings(app, { folder: '/out' });
  const files = ['signé.pdf', 'lettre.docx'].map(name => ({ name, location: `/in/${name}` }));
  app.set(batchFiles, withFiles(app.get(batchFiles), files));
  vi.mocked(runBatch).mockResolvedValue([]);
  // Reads the second argument of the latest call, the files as startBatch passes them on. The flag
  // is absent on files that aren't kept, hence the default.
  const kept = async () => {
    await startBatch(app);
    return vi.mocked(runBatch).mock.lastCall?.[1].map(({ isKept = false }) => isKept);
  };
  expect(await kept()).toEqual([true, false]);
  // Grayscale changes the content of every PDF, so the signed one loses its exemption. The .docx
  // never had one, as only files named as PDFs can be kept.
  changeSettings(app, { grayscale: true });
  expect(await kept()).toEqual([false, false]);
});

test('after a power cut, it is known what was done, and the rest goes on with the same choices and the next numbers', async () => {
  const { app } = playWindow([]);
  beginBatch(app);
  changeSettings(app, { folder: '/out', headerFooter: DEFAULT_HEADER_FOOTER });
  const files = ['a', 'b', 'c'].map(name => ({ name, location: `/in/${name}` }));
  app.set(batchFiles, withRange(withFiles(app.get(batchFiles), files), '/in/c', { pages: '2', except: '' }));
  let watch: BatchWatch | undefined;
  vi.mocked(runBatch).mockImplementation((_platform, _files, _options, _target, given) => {
    watch = given;
    // Never settles, so startBatch gets neither to the journal entry nor to removing the record of
    // the open run.
    return new Promise(() => {});
  });
  // The lock of a tab that has gone is free.
  const request = vi.spyOn(navigator.locks, 'request').mockResolvedValue(undefined);
  void startBatch(app);
  await vi.waitUntil(() => watch);
  request.mockRestore();
  const done = { state: 'done', name: 'a', location: '/out/a', note: '' } as const;
  // Numbers are noted as the total given so far: 0 + 3 = 3 after the first file, then 3 + 2 = 5
  // after the second. The resumed run therefore starts at 6, although no status ever came for the
  // second file.
  await watch?.onNumbered?.(0, { before: 0, pages: 3 });
  watch?.onStatus(0, { ...done, numbered: { before: 0, pages: 3 } });
  await watch?.onNumbered?.(1, { before: 3, pages: 2 });
  // File states reach the store through a short timer, so the record has to be polled until the
  // first one is there.
  await vi.waitUntil(async () => (await openRuns.load())[0]?.files[0]?.state === 'done');

  const next = playWindow([]).app;
  const run = await brokenRun();
  expect(run?.files).toMatchObject([
    { name: 'a', state: 'done', result: '/out/a', numbers: { first: 'VEXA-000001', last: 'VEXA-000003' } },
    { name: 'b', state: 'begun' },
    { name: 'c', state: 'begun' },
  ]);
  if (run) await resumeRun(next, run);
  expect(next.get(toRun)).toEqual(files.slice(1));
  expect(next.get(batchFiles).ranges.get('/in/c')).toEqual({ pages: '2', except: '' });
  // The second file may have been written.
  expect(next.get(batchChoices).settings).toMatchObject({ folder: '/out', headerFooter: { bates: { start: 6 } } });
  // Resuming moves the run from the open ones to the journal with its files unchanged, so it isn't
  // offered a second time.
  expect([await brokenRun(), (await batchJournal.load())[0]?.files]).toEqual([undefined, run?.files]);
});

test.each([true, false])(
  'words to redact are never stored as they are, and none is left out after a power cut (keyring: %s)',
  async hasKeyring => {
    const { app } = playWindow([], {
      // Without a keyring the lock gives null, and a '?' is stored in place of the words. Decoding
      // that with atob throws, which resumeRun takes as words that have to be given again.
      recoveryLock: async secret => (hasKeyring ? btoa(secret) : null),
      recoveryUnlock: async form => atob(form),
    });
    beginBatch(app);
    const redact = { ...DEFAULT_SEQUENCE.redact, on: true, terms: 'Goffic ; Astignac', masks: 'AA-999' };
    changeSettings(app, { folder: '/out', redact });
    app.set(batchFiles, withFiles(app.get(batchFiles), [{ name: 'a', location: '/in/a' }]));
    vi.mocked(runBatch).mockImplementation(() => new Promise(() => {}));
    // The spy lets writes through and records them, so the check below covers each value handed to
    // the database from here on, not just the final state.
    const put = vi.spyOn(IDBObjectStore.prototype, 'put');
    const request = vi.spyOn(navigator.locks, 'request').mockResolvedValue(undefined);
    void startBatch(app);
    await vi.waitUntil(async () => (await openRuns.load()).length);
    request.mockRestore();
    expect(JSON.stringify(put.mock.calls)).not.toMatch(/Goffic|AA-999/);

    const [run] = await openRuns.load();
    if (run) await resumeRun(app, run);
    expect(app.get(batchChoices).settings.redact).toEqual(hasKeyring ? redact : { ...redact, terms: '', masks: '' });
    // Only the terms are typed again. Without a keyring the masks are still missing, and the batch
    // must be refused until they are back too.
    const given = { ...app.get(batchChoices).settings.redact, terms: 'Goffic' };
    changeSettings(app, { redact: given });
    expect(app.get(batchRefusal)).toBe(
      hasKeyring ? '' : 'Tapez de nouveau les masques à caviarder : ils n’ont pas été gardés.',
    );
    changeSettings(app, { redact: { ...given, masks: 'AA-999' } });
    expect(app.get(batchRefusal)).toBe('');
  },
);

test('nobody has to be there for a protected file: all of them are passed, and can be done afterwards', async () => {
  const { app } = playWindow([]);
  beginBatch(app);
  changeSettings(app, { folder: '/out' });
  const files = ['a', 'b', 'c'].map(name => ({ name, location: `/in/${name}` }));
  app.set(batchFiles, withFiles(app.get(batchFiles), files));
  vi.mocked(runBatch).mockImplementation(async (_platform, _files, _options, _target, { askPassword, onStatus }) => {
    // Faked only now, once startBatch has reached runBatch, so that its earlier loading and saving
    // run on real timers.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // Not awaited: the call runs as far as its promise at once, so the timer is set and the
    // question shown before the clock is moved.
    const asked = askPassword?.('a', false);
    vi.advanceTimersByTime(299_000);
    // Starts the 300 s anew. After another 299 s, 598 s have gone by in all and the question is
    // still open; one more second completes the 300 and passes it.
    app.get(batchRun).question?.wait();
    vi.advanceTimersByTime(299_000);
    expect(app.get(batchRun).question).not.toBeNull();
    vi.advanceTimersByTime(1000);
    vi.useRealTimers();
    // The second question is answered with null without being shown, since running out of time
    // passes all later files as well.
    expect([await asked, await askPassword?.('b', false)]).toEqual([null, null]);
    onStatus(0, { state: 'failed', error: 'mot de passe', isLocked: true });
    onStatus(1, { state: 'failed', error: 'illisible' });
    onStatus(2, { state: 'done', name: 'c', location: '/out/c', note: '' });
    return [];
  });
  await startBatch(app);
  // Of the two failed files only the locked one is left to run. Both stay in the list, while the
  // finished one leaves it.
  keepLocked(app);
  expect([app.get(toRun), app.get(batchFiles).files]).toEqual([[files[0]], files.slice(0, 2)]);
});
