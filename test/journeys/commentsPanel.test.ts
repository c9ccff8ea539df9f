/*
 * Drives the comments panel of a viewer whose ten pages are filled with notes by script. openPanel
 * prepares the document and the open list, and hands back locators that find a note by its id. An
 * id joins the index of the page and the rank of the note on it, so 9-98 is the last but one of a
 * hundred notes on the last page. The tests watch what scrolling, typing, saving and outside
 * changes do to the rows and the focus.
 */
import { expect, test } from 'vitest';
import { numberedPages, openViewer as open } from '../viewerPage/driveViewer';

/** As many notes on each page of the document. */
async function openPanel(count: number) {
  const viewer = await open(numberedPages(10), { query: '?frame&everything' });
  const { page, command } = viewer;
  await page.evaluate(count => {
    const note = (id: string) => {
      // The rank decides the length, so rows differ in height: 0-0 has no further line, 0-1 has
      // one, 0-7 has two and 0-5 none again.
      const lines = Array.from({ length: Number(id.split('-')[1]) % 5 }, () => 'une ligne').join('\n');
      const date = '2026-01-01T10:00:00Z';
      const common = {
        // Of nobody else: the words of others are not changed by the way.
        author: '',
        created: date,
        modified: date,
        color: [1, 0, 0] as const,
        opacity: 1,
      };
      return { ...common, id, kind: 'note' as const, at: [300, 700] as const, contents: `${id}\n${lines}` };
    };
    // Kept on the window because a later call of evaluate cannot reach what this one declares.
    Object.assign(window, { note });
    const notes = (at: number) => Array.from({ length: count }, (_, rank) => note(`${at}-${rank}`));
    window.probe.app.doc.update(pages => pages.map((page, at) => ({ ...page, annotations: notes(at) })));
  }, count);
  await command('toggleComments');
  await page.locator('.comment-row').first().waitFor();
  // The space before the id keeps 0-1 from also matching an id that merely ends in it, and the
  // child selectors leave out text fields that lie deeper in the row.
  const text = (id: string) => page.locator(`[data-row$=" ${id}"] > article > textarea`);
  return { ...viewer, list: page.locator('.comment-list'), text };
}

test('of thousands of comments few are in the page, and those in view stay there while others are read', async () => {
  const { page, list, text, settled } = await openPanel(500);
  await list.evaluate(element => element.scrollTo(0, element.scrollHeight / 2));
  await settled();
  // The document has 5000 notes at this point.
  expect(await page.locator('.comment-row').count()).toBeLessThan(40);

  // Takes the first row that begins more than 100 pixels below the top of the list, so that it is
  // not one cut off by the edge. Its id is the second word of data-row.
  const inView = await list.evaluate(element => {
    const { top } = element.getBoundingClientRect();
    const seen = [...element.querySelectorAll<HTMLElement>('[data-row*=" "]')].find(
      row => row.getBoundingClientRect().top > top + 100,
    );
    return seen?.dataset.row?.split(' ')[1] ?? '';
  });
  const before = await text(inView).boundingBox();
  // The new notes go to the second page, far above the middle of the list. Their 200 rows would
  // push the row in view down if the scroll position did not follow.
  await page.evaluate(() => {
    const { note } = window as unknown as { note(id: string): never };
    const more = Array.from({ length: 200 }, (_, rank) => note(`more-${rank}`));
    window.probe.app.doc.update(pages =>
      pages.map((page, at) => (at === 1 ? { ...page, annotations: [...more, ...page.annotations] } : page)),
    );
  });
  await settled();
  expect(await text(inView).boundingBox()).toEqual(before);
});

test('one goes on typing after a save, and when the list is scrolled away; the arrows lead through the list', async () => {
  const { page, list, text, settled } = await openPanel(100);
  const contents = () =>
    page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).pages[0]?.annotations[0]?.contents);
  await text('0-0').click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('un');
  await page.keyboard.press('Control+s');
  // The save has to write what was typed into the document without taking the focus from the
  // field, as the typing further down goes on without another click.
  expect(await contents()).toBe('0-0\nun');
  // Far enough to carry the first row out of view while its text is still being edited.
  await list.evaluate(element => element.scrollTo(0, 5000));
  await settled();
  await page.keyboard.type(' deux');
  await page.keyboard.press('Control+Enter');
  expect(await contents()).toBe('0-0\nun deux');

  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('End');
  await page.keyboard.press('ArrowUp');
  const focused = page.locator('.comment-row:focus');
  expect(await focused.getAttribute('aria-current')).toBe('true');
  // End leads to 9-99 and the arrow one row back. The text is polled because the row may take a
  // moment to be filled.
  await expect.poll(() => focused.locator('textarea').first().inputValue()).toMatch(/^9-98/);
});

test('a click right after typing finds its button, though the row has grown by then', async () => {
  const { page, text } = await openPanel(1);
  await text('0-0').click();
  await page.keyboard.type('mot');
  await page.getByRole('button', { name: 'Répondre' }).click();
  await page.keyboard.type('réponse');
  // Both fields are read: the second word must have gone to the reply and not into the note.
  expect([await text('0-0').inputValue(), await page.getByPlaceholder('Votre réponse').inputValue()]).toEqual([
    expect.stringContaining('mot'),
    'réponse',
  ]);
});

test('Ctrl+A marks the text that has the focus, however one came there, and never the whole window', async () => {
  const { page, text } = await openPanel(2);
  const marked = () => page.evaluate(() => getSelection()?.toString());
  await text('0-0').click();
  // A click with Shift is another way for the focus to arrive. Note 0-1 has one further line,
  // which the marked text must include.
  await text('0-1').click({ modifiers: ['Shift'] });
  await page.keyboard.press('Control+a');
  expect(await marked()).toBe('0-1\nune ligne');
  // From another field of the row, focused by script, Ctrl+A must still leave no more than the
  // text of that note marked.
  await page.locator('.comment-row input').first().focus();
  await page.keyboard.press('Control+a');
  expect(await marked()).toBe('0-1\nune ligne');
});
