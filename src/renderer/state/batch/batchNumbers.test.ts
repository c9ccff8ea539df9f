import 'fake-indexeddb/auto';
import '../../../../test/webLocks';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import { type BatchWatch, runBatch } from '../../pdf/batch/runBatch';
import { loadResume, saveResume } from '../bates/resume';
import { seriesOf, takeNumbers } from '../watchFolder/arrivedNumbers';
import { batchChoices, batchFiles, beginBatch, changeSettings, closeBatch } from './batch';
import { settleNumbers } from './batchNumbers';
import { withFiles } from './fileList';
import { startBatch } from './startBatch';

vi.mock(import('../../pdf/batch/runBatch'), () => ({ runBatch: vi.fn() }));

const numbered = { ...DEFAULT_HEADER_FOOTER, footer: { left: '', center: '', right: '{bates}' } };
const ask = vi.fn(async (): Promise<'goOn' | 'again' | null> => 'goOn');
const nextStarts = async () => Array.from((await loadResume()).values(), ({ start }) => start);

beforeEach(async () => {
  ask.mockClear();
  for (const name of (await loadResume()).keys()) await saveResume(name, undefined);
});

function play() {
  const { app } = playWindow([], { setInBatch() {} });
  const first = () => app.get(batchChoices).settings.headerFooter?.bates.start;
  async function pickAndSettle() {
    closeBatch(app);
    beginBatch(app);
    changeSettings(app, { headerFooter: numbered, folder: '/out' });
    app.set(
      batchFiles,
      withFiles(app.get(batchFiles), [
        { name: 'a', location: '/in/a' },
        { name: 'b', location: '/in/b' },
      ]),
    );
    return settleNumbers(app, ask);
  }
  function run(work: (claim: NonNullable<BatchWatch['claimNumbers']>, watch: BatchWatch) => Promise<unknown>) {
    vi.mocked(runBatch).mockImplementation(async (_platform, _files, _options, _target, watch) => {
      await work(watch.claimNumbers as NonNullable<BatchWatch['claimNumbers']>, watch);
      return [];
    });
    return startBatch(app);
  }
  return { first, pickAndSettle, run };
}

test('the next run of a sequence goes on after the last number of the one before, unless its user begins anew', async () => {
  const { first, pickAndSettle, run } = play();
  const give = (pages: number) =>
    run(async (claim, { onStatus }) => {
      const before = await claim(0, pages);
      onStatus(0, { state: 'done', name: 'a', note: '', location: '/out/a', numbered: { before, pages } });
      // Of this one nothing was written, and no page is missing between the numbers of the two runs.
      const lost = await claim(before + pages, 7);
      onStatus(1, { state: 'failed', error: 'introuvable', numbered: { before: lost, pages: 7 } });
    });
  expect(await pickAndSettle()).toBe(true);
  expect(ask).not.toHaveBeenCalled();
  await give(12);
  await pickAndSettle();
  expect([ask.mock.calls.length, first()]).toEqual([1, 13]);
  await give(3);
  ask.mockResolvedValueOnce('again');
  expect([await pickAndSettle(), first()]).toEqual([true, 1]);
  await give(2);
  expect(await nextStarts()).toEqual([3]);
  ask.mockResolvedValueOnce(null);
  expect(await pickAndSettle()).toBe(false);
});

test('files that arrive in the watched folder during a batch of the same sequence share no number with it', async () => {
  // All of it happens in one moment.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { pickAndSettle, run } = play();
  const arrive = (pages: number) => takeNumbers(seriesOf({ id: 'nuit' }, numbered), pages, numbered);
  await pickAndSettle();
  // While the last questions before the start are open.
  expect(await arrive(1)).toBe(0);
  await run(async (claim, { onStatus }) => {
    expect([await claim(0, 2), await arrive(4), await claim(3, 5), await arrive(1)]).toEqual([1, 3, 7, 12]);
    expect(await claim(12, 6)).toBe(13);
    onStatus(0, { state: 'done', name: 'a', note: '', location: '/out/a', numbered: { before: 1, pages: 2 } });
  });
  // What it has not used is free again, but not what stands before that on pages of others.
  expect([await nextStarts(), await arrive(1)]).toEqual([[14], 13]);
});
