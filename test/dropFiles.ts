import type { Page } from 'playwright-core';

/** Lets files on disk fall on a page, as from a folder's window: by a quick hand, which no movement announces there. */
export async function dropFiles(page: Page, files: readonly string[]) {
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files: [...files], dragOperationsMask: 1 };
  for (const [type, y] of [
    ['dragEnter', 10],
    ['drop', 400],
  ] as const)
    await session.send('Input.dispatchDragEvent', { type, x: 400, y, data });
}
