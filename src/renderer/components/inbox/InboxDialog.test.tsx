/*
 * Draws the dialog over a list of names that the test changes while fake time runs, and checks
 * which scan gets opened.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { InboxDialog } from './InboxDialog';

test('a scan that arrives joins the list, and does not take the place of the one that is shown', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const names = ['b.pdf', 'c.pdf'];
  const opened = vi.fn(async () => {});
  draw(
    playWindow().app,
    <InboxDialog
      settings={{ folder: '/scanner', moveAfterOpen: true, notify: false }}
      isWatched={false}
      onSettings={() => {}}
      pickFolder={async () => null}
      list={async () => names.map(name => ({ name, location: `/scanner/${name}` }))}
      preview={async function* () {}}
      onOpen={opened}
      onClose={() => {}}
    />,
  );
  const buttons = () => [...document.querySelectorAll('button')];
  const listed = () => buttons().flatMap(({ textContent: name }) => (name?.endsWith('.pdf') ? name : []));
  await vi.advanceTimersByTimeAsync(100);
  expect(listed()).toEqual(['b.pdf', 'c.pdf']);
  // Goes to the top, where the dialog looks when nothing was chosen by a click.
  names.unshift('a.pdf');
  // Long enough for the folder to be looked at again without anybody asking.
  await vi.advanceTimersByTimeAsync(5000);
  expect(listed()).toEqual(['a.pdf', 'b.pdf', 'c.pdf']);
  buttons()
    .find(({ textContent }) => textContent === 'Ouvrir')
    ?.click();
  await vi.advanceTimersByTimeAsync(100);
  // b.pdf was shown first merely by default, yet it is still the one opened after a.pdf took the
  // top.
  expect(opened).toHaveBeenCalledWith({ name: 'b.pdf', location: '/scanner/b.pdf' });
});
