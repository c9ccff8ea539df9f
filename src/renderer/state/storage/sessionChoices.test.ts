import { expect, test, vi } from 'vitest';

function startPage() {
  vi.resetModules();
  return import('./sessionChoices');
}

test('a choice holds in the pages that are open and in those that start later, until one forgets it', async () => {
  const [first, second] = [await startPage(), await startPage()];
  first.setSessionChoice('deletePages');
  const third = await startPage();
  const chosen = () => [first, second, third].map(page => page.sessionChoice('deletePages'));
  await expect.poll(chosen).toEqual([true, true, true]);

  // The answers to the pages that have started are still on their way.
  await new Promise(resolve => setTimeout(resolve, 200));
  third.clearSessionChoices();
  await expect.poll(chosen).toEqual([false, false, false]);
});
