import type { Page } from 'playwright-core';
import { popplerPages, type Word } from '../popplerWords';
import { endOf, sheetAt } from './sheets';

/** What its author has done: `find` is a text that is replaced, or that of the item or paragraph before a new one. */
export interface Edit {
  kind: 'replace' | 'item' | 'paragraph';
  find: string;
  new: string;
}

export async function makeChange(page: Page, edit: Edit, before: string, wanted: string) {
  if (edit.kind === 'replace') {
    await page.keyboard.press('Control+h');
    await page.getByRole('textbox', { name: 'Rechercher' }).fill(edit.find);
    await page.getByLabel('Remplacer par').fill(edit.new);
    await page.getByRole('button', { name: 'Remplacer tout' }).click();
    await page.getByText('1 remplacement(s).').waitFor({ timeout: 30_000 });
    await page.keyboard.press('Escape');
    return;
  }
  const { index, word, width } = lastWordBefore(edit.new, before, wanted);
  const at = await sheetAt(page, index, width);
  await page.mouse.click(...(await at(...endOf(word))));
  await page.locator('.typed-paragraph[contenteditable]').waitFor();
  // A sign may follow the word.
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.type(edit.new);
  await page.keyboard.press('Escape');
}

/** With which an item of a list begins. */
const MARK = /^(?:\d+|[a-z])[.)]$/;

/** What is new begins after this word: up to there, both files are the same. */
function lastWordBefore(text: string, before: string, wanted: string) {
  const sought = text.split(' ').slice(0, 4).join(' ');
  for (const [index, { words, size }] of (popplerPages(wanted, '') ?? []).entries()) {
    const at = words.findIndex((_, at) =>
      words
        .slice(at, at + 4)
        .map(({ text }) => text)
        .join(' ')
        .startsWith(sought),
    );
    const last = at > 0 && words.slice(0, at).findLast(({ text }) => /[\p{L}\d]/u.test(text) && !MARK.test(text));
    if (!last) continue;
    const isSame = ({ text, box }: Word) => text === last.text && Math.abs(box[1] - last.box[1]) < 1;
    const word = popplerPages(before, '')?.[index]?.words.findLast(isSame);
    if (word) return { index, word, width: size.width };
  }
  throw new Error(`« ${text} » follows nothing`);
}
