import 'fake-indexeddb/auto';
import '../../../../test/webLocks';
import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { runBatch } from '../../pdf/batch/runBatch';
import { status } from '../frame/status';
import { batchFiles, batchRun, beginBatch, changeSettings, closeBatch } from './batch';
import { batchJournal } from './batchJournal';
import { withFiles } from './fileList';
import { startBatch } from './startBatch';

vi.mock(import('../../pdf/batch/runBatch'), () => ({ runBatch: vi.fn() }));

test('the journal keeps what has to be checked, of each file and of what they became together', async () => {
  const { app } = playWindow([], { setInBatch() {} });
  beginBatch(app);
  changeSettings(app, { folder: '/out' });
  const files = ['a', 'b', 'c', 'd'].map(name => ({ name, location: `/in/${name}` }));
  app.set(batchFiles, withFiles(app.get(batchFiles), files));
  const done = { state: 'done', name: '(réuni)', location: '' } as const;
  vi.mocked(runBatch).mockImplementation(async (_platform, _files, _options, _target, { onStatus, onCombined }) => {
    // What is left of the run when the program ends now.
    expect(await batchJournal.load()).toMatchObject([{ folder: '/out', files: files.map(() => ({ state: 'begun' })) }]);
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
  await vi.waitFor(() => expect(send).not.toBe(unasked));
  expect([app.get(batchRun).phase, setInBatch.mock.lastCall]).toEqual(['finished', [false]]);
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
  const kept = async () => {
    await startBatch(app);
    return vi.mocked(runBatch).mock.lastCall?.[1].map(({ isKept = false }) => isKept);
  };
  expect(await kept()).toEqual([true, false]);
  changeSettings(app, { grayscale: true });
  expect(await kept()).toEqual([false, false]);
});
