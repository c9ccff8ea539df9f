import type { Page } from 'playwright-core';
import type { Word } from '../popplerWords';

/** Scrolls to a page of the advanced editor, and answers where a point of it lies in the window. */
export async function sheetAt(page: Page, index: number, pageWidth: number) {
  const sheet = page.locator(`.advanced-editor [data-index="${index}"]`);
  const viewer = page.locator('.advanced-editor .viewer');
  // Only pages near the view have a sheet.
  await page.getByRole('spinbutton', { name: 'Page', exact: true }).fill(String(index + 1));
  await sheet.evaluate(element => element.scrollIntoView({ block: 'start' }));
  await sheet.locator('.advanced-paragraphs').waitFor();
  const boxOf = async () => (await sheet.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  return async (x: number, y: number): Promise<[number, number]> => {
    const scale = (await boxOf()).width / pageWidth;
    const window = (await viewer.boundingBox()) ?? { y: 0, height: 0 };
    const below = (await boxOf()).y + y * scale - (window.y + window.height / 2);
    await viewer.evaluate((element, by) => element.scrollBy(0, by), below);
    await page.waitForTimeout(200);
    const box = await boxOf();
    return [box.x + x * scale, box.y + y * scale];
  };
}

/** Just after its last letter. */
export const endOf = ({ box: [, top, right, foot] }: Word) => [right - 0.5, (top + foot) / 2] as const;
