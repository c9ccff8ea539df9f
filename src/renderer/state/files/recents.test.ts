import { expect, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import { applyRecentChange } from '../../../shared/recentList';
import { recents, remember } from './recents';

test('a file is remembered through the core, whose list is kept for the next start', async () => {
  const recentsChange = vi.fn<Desktop['recentsChange']>(async (change, limit) => applyRecentChange([], change, limit));
  const { app } = playWindow([], { recentsChange });
  localStorage.setItem('quorvin-pdf.recents.max', '3');
  remember(app, 'Sans titre');
  remember(app, 'plan.pdf', '/plan.pdf');
  await expect.poll(() => playWindow().app.get(recents).list).toMatchObject([{ location: '/plan.pdf' }]);
  expect(recentsChange.mock.calls.map(([, limit]) => limit)).toEqual([15]);
});
