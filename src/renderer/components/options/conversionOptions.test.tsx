/*
 * Checks that stored Office and email conversion options are read back with defaults for unusable
 * parts, and that the controls write what the loaders then return. The interface tests draw a
 * component, change its lists through choose and compare the loader's result. Local storage is
 * shared, so it is emptied before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { loadEmailOptions } from '../../state/files/emailOptions';
import { loadOfficeOptions } from '../../state/files/officeOptions';
import { EmailOptions } from './EmailOptions';
import { OfficeOptions } from './OfficeOptions';

const OFFICE = 'ostrel.conversionOffice';
const USUAL = { comments: false, properties: false, bookmarks: 'headings', styles: [] };

beforeEach(() => localStorage.clear());

/**
 * Takes the position of an option, since the lists are driven by index here. The event must bubble
 * to reach React's listener at the root, and the wait lets the resulting render finish before the
 * next step.
 */
async function choose(select: Element | null, index: number) {
  (select as HTMLSelectElement).value = `${index}`;
  select?.dispatchEvent(new Event('change', { bubbles: true }));
  await new Promise(setImmediate);
}

// Bad parts fall back one by one: in the last row the blank style and the null are dropped, while
// the valid comments flag and the Article style survive.
test.each([
  [null, USUAL],
  ['{', USUAL],
  ['{"comments":1,"bookmarks":"all","styles":{}}', USUAL],
  [
    '{"comments":true,"styles":[{"style":" "},null,{"style":"Article","level":2}]}',
    { ...USUAL, comments: true, styles: [{ style: 'Article', level: 2 }] },
  ],
])('Office options stored as %s', (stored, options) => {
  if (stored) localStorage.setItem(OFFICE, stored);
  expect(loadOfficeOptions()).toEqual(options);
});

test('whoever takes bookmarks from styles begins with three, and adds each style once', async () => {
  const host = draw(playWindow().app, <OfficeOptions />);
  const names = () => loadOfficeOptions().styles.map(({ style, level }) => `${style}: ${level}`);
  await choose(host.querySelector('select'), 2);
  expect(names()).toEqual(['heading 1: 1', 'heading 2: 2', 'heading 3: 3']);

  const field = host.querySelector('input[placeholder]') as HTMLInputElement;
  // Only the first entry adds a style, trimmed to "Article"; the second differs just in case, and
  // the third is blank.
  for (const name of [' Article ', 'article', ' ']) {
    await type(field, name);
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    await new Promise(setImmediate);
  }
  // Index 3 stands for level 4. The first button in the list then removes heading 1, which leaves
  // three styles.
  await choose(host.querySelector('li:last-child select'), 3);
  host.querySelector<HTMLElement>('li button')?.click();
  expect(names()).toEqual(['heading 2: 2', 'heading 3: 3', 'Article: 4']);
});

test('mails can be archived, with their attachments as pages', async () => {
  const host = draw(playWindow().app, <EmailOptions />);
  const [format = null, attachments = null] = host.querySelectorAll('select');
  await choose(format, 1);
  await choose(attachments, 1);
  expect(loadEmailOptions()).toEqual({ attachments: 'pages', format: 'pdfa' });
});
