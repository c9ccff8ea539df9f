import { expect, test, vi } from 'vitest';
import { draw } from '../../../test/draw';
import { playWindow } from '../../../test/playWindow';
import { ErrorBoundary } from './ErrorBoundary';

function Broken(): never {
  throw new TypeError('x is null');
}

test('a window that cannot be drawn says why, counts as shown, and leads to the other tabs and to a new try', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const told = { interfaceReady: vi.fn(), logError: vi.fn(), retryInterface: vi.fn(), activateTab: vi.fn() };
  const tabs = [{ id: 7, title: 'b.pdf', dirty: true, hasDoc: true, active: false }];
  const { app } = playWindow([], { ...told, tabsList: async () => ({ tabs, windows: [] }) });
  localStorage.setItem('quorvin-pdf.theme', 'dark');
  const host = draw(
    app,
    <ErrorBoundary>
      <Broken />
    </ErrorBoundary>,
  );
  await vi.waitFor(() => expect(host.textContent).toMatch(/TypeError: x is null.*b\.pdf/));

  for (const button of host.querySelectorAll('button'))
    if (/b\.pdf|par défaut/.test(button.textContent)) button.click();
  expect(Object.values(told).map(({ mock }) => mock.calls.length)).toEqual([1, 2, 1, 1]);
  expect(localStorage.getItem('quorvin-pdf.theme')).toBeNull();
});
