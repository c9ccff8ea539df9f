import 'fake-indexeddb/auto';
import { expect, onTestFinished, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { DEFAULT_HEADER_FOOTER } from '../../../core/decorations/headerFooter';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import { loadResume } from '../bates/resume';
import { batchChoices, batchRun, beginBatch, changeSettings, closeBatch } from './batch';
import { keepNumbers, settleNumbers } from './batchNumbers';

test('the next run of a sequence goes on after the last number of the one before, unless its user begins anew', async () => {
  const { app } = playWindow([]);
  onTestFinished(keepNumbers(app));
  const numbered = { ...DEFAULT_HEADER_FOOTER, footer: { left: '', center: '', right: '{bates}' } };
  const first = () => app.get(batchChoices).settings.headerFooter?.bates.start;
  const ask = vi.fn(async (): Promise<'goOn' | 'again' | null> => 'goOn');
  async function pickAndSettle() {
    closeBatch(app);
    beginBatch(app);
    changeSettings(app, { headerFooter: numbered });
    return settleNumbers(app, ask);
  }
  async function run(pages: number) {
    const failed: BatchFileStatus = { state: 'failed', error: 'refusé', numbered: { before: 0, pages } };
    app.set(batchRun, { statuses: new Map([['a', failed]]) });
    await vi.waitFor(async () =>
      expect([...(await loadResume()).values()]).toMatchObject([{ start: (first() ?? 0) + pages }]),
    );
  }

  expect(await pickAndSettle()).toBe(true);
  expect(ask).not.toHaveBeenCalled();
  await run(12);
  await pickAndSettle();
  expect([ask.mock.calls.length, first()]).toEqual([1, 13]);
  await run(3);
  ask.mockResolvedValueOnce('again');
  expect([await pickAndSettle(), first()]).toEqual([true, 1]);
  ask.mockResolvedValueOnce(null);
  expect(await pickAndSettle()).toBe(false);
});
