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

  // An answer to a page that has started may still be on its way, and brings the choice back.
  function forget() {
    third.clearSessionChoices();
    return chosen();
  }
  await expect.poll(forget).toEqual([false, false, false]);
});
