/*
 * Picks a place in a PDF with pdftotext and types a fixed sentence there in the editor.
 * addSentence walks a few pages outward from the middle one, takes from longParagraphs the blocks
 * that look like running text, and clicks at the end of a word in the middle of the one nearest to
 * half the page's height. The first page that has such a block ends the search.
 */
import { execFileSync } from 'node:child_process';
import type { Page } from 'playwright-core';
import { popplerPages, type Word } from '../popplerWords';
import { endOf, sheetAt } from './sheets';

export const SENTENCE =
  ' Cette phrase a été ajoutée après coup, comme on le fait dans un bureau à la fin de la journée.';

/** In the middle of the paragraph that is nearest to the middle of a page in the middle of the file. */
export async function addSentence(page: Page, file: string) {
  const pages = popplerPages(file, '') ?? [];
  const middle = Math.floor((pages.length - 1) / 2);
  // With 6 pages, the middle is 2 and the order is 2, 1, 3, 0, 4, 5, of which the first five are
  // tried.
  const candidates = [...pages.keys()].sort((a, b) => Math.abs(a - middle) - Math.abs(b - middle));
  for (const index of candidates.slice(0, 5)) {
    const words = longParagraphs(file, index);
    const { size } = pages[index] as (typeof pages)[number];
    // Measured from the top of the paragraph's first word.
    const heightOf = ([word]: Word[]) => Math.abs((word?.box[1] ?? 0) - size.height / 2);
    const [paragraph] = words.sort((a, b) => heightOf(a) - heightOf(b));
    const word = paragraph?.[Math.floor(paragraph.length / 2)];
    if (!word) continue;
    const at = await sheetAt(page, index, size.width);
    await page.mouse.click(...(await at(...endOf(word))));
    const typed = page.locator('.typed-paragraph[contenteditable]');
    await typed.waitFor({ timeout: 10_000 });
    await page.keyboard.type(SENTENCE);
    if (!(await typed.textContent())?.includes(SENTENCE.trim())) throw new Error('the text was not typed');
    await page.keyboard.press('Escape');
    return;
  }
  throw new Error('no paragraph');
}

const LEAST_LINES = 3;

/** As `pdftotext` sees them. */
function longParagraphs(file: string, index: number): Word[][] {
  const page = String(index + 1);
  const layout = String(execFileSync('pdftotext', ['-bbox-layout', '-f', page, '-l', page, file, '-']));
  // The first piece of each split is what stands before the first block or line, so it is dropped.
  // A single line of two words or fewer rules out its block.
  return layout
    .split('<block ')
    .slice(1)
    .map(block => block.split('<line '))
    .filter(
      ([, ...lines]) => lines.length >= LEAST_LINES && lines.every(line => (line.match(/<word/g)?.length ?? 0) > 2),
    )
    .map(([, ...lines]) =>
      lines.flatMap(line =>
        Array.from(
          line.matchAll(/<word xMin="(.+?)" yMin="(.+?)" xMax="(.+?)" yMax="(.+?)">([^<]*)/g),
          ([, x1, y1, x2, y2, text = '']): Word => ({ text, box: [Number(x1), Number(y1), Number(x2), Number(y2)] }),
        ),
      ),
    );
}
