/*
 * Measures how long the slowest key press takes while a sentence is typed into a converted page.
 * Each round opens the manual in the program anew, makes it editable, scrolls to a page full of
 * text, clicks into a paragraph and types. The other side of the contest is a constant, so the
 * ratio tells how far the slowest key is from being noticed.
 */
import { NOTICED_MS, timeKeys } from './keyTimes';
import { SHORT_MANUAL } from './material';
import { buildProgram, openInProgram } from './program';
import type { Row } from './row';

/** A page of the manual that is full of text, and where a long paragraph lies on it. */
const [PAGE, PAGES, MIDDLE_OF_TEXT] = [9, 52, 0.4];
const SENTENCE = 'Le contrat est conclu pour une nouvelle durée de trois ans entre les parties.';

async function typeIntoText() {
  const program = await openInProgram(SHORT_MANUAL);
  try {
    const { page } = program;
    await page.getByRole('button', { name: 'Rendre éditable' }).first().click();
    await page.getByRole('button', { name: 'Convertir' }).click();
    await page.locator('.advanced-editor .advanced-paragraphs').first().waitFor();
    const sheet = page.locator(`.advanced-editor [data-index="${PAGE}"]`);
    // Scrolls by a share of the whole height, 9/52 here, which brings the page near enough for its
    // paragraphs to appear; they are waited for next.
    await page.locator('.advanced-editor .viewer').evaluate((view, part) => {
      view.scrollTop = view.scrollHeight * part;
    }, PAGE / PAGES);
    await sheet.locator('.advanced-paragraphs').waitFor();
    const { x, y, width, height } = (await sheet.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
    await page.mouse.click(x + width / 2, y + height * MIDDLE_OF_TEXT);
    const typed = page.locator('.typed-paragraph[contenteditable]');
    await typed.waitFor();
    // The first letter makes the paragraph one of the editor's own.
    await page.keyboard.type('A');
    await page.waitForTimeout(1000);
    // Timing starts only now, so that the first letter's extra work isn't counted.
    const longestKey = await timeKeys(page);
    // As a quick hand does.
    await page.keyboard.type(SENTENCE, { delay: 60 });
    const longest = await longestKey();
    // Without this check, keys that went nowhere would pass for very quick ones.
    if (!(await typed.textContent())?.includes(SENTENCE)) throw new Error('the text was not typed');
    return longest;
  } finally {
    await program.stop();
  }
}

export const advancedEditor: Row = {
  work: 'the slowest letter in the advanced editor, until the next picture',
  peer: 'what nobody notices',
  unit: 'ms',
  goal: 1,
  rounds: 3,
  async start() {
    buildProgram();
    return { ours: typeIntoText, theirs: () => NOTICED_MS };
  },
};
