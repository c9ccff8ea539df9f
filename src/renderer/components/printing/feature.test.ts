import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { printingFeature } from './feature';
import { printPages } from './printPages';

vi.mock('./PrintPreview', () => ({ PrintPreview: () => null }));
vi.mock('./printPages');

// In a file of its own: the dialog loads once.
test('Enter prints at the very moment when the dialog appears', async () => {
  const { app, open } = playDocuments([printingFeature]);
  await open('/a.pdf', handmade('A'));
  flushSync(() => app.command('print'));
  new MutationObserver((_, observer) => {
    if (!document.querySelector('[role=dialog]')) return;
    observer.disconnect();
    const press = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(press);
  }).observe(document.body, { childList: true, subtree: true });
  await expect.poll(() => vi.mocked(printPages).mock.calls.length).toBe(1);
});
