import { stat } from 'node:fs/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { codedError } from '../saving/writeError';
import { isSourceGone } from './sources';

vi.mock(import('node:fs/promises'), async original => ({ ...(await original()), stat: vi.fn() }));

test('no file is gone because the server that is away takes long to say so', async () => {
  const away = codedError('ENOENT', 'no such folder');
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  vi.mocked(stat)
    .mockRejectedValueOnce(away)
    .mockReturnValueOnce(new Promise((_, reject) => setTimeout(reject, 10_000, away)));
  const answer = isSourceGone('/serveur/avis.docx');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await answer).toBe(false);
});
