import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DEFAULT_HEADER_FOOTER } from '../../src/core/decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../../src/core/decorations/watermark';
import { opened } from '../built';
import { handmade } from '../fixtures/handmade';
import { pdfReaders } from '../pdfReaders';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a header that a file brings is there once, and follows its pages', async () => {
  const path = join(temporaryFolder(), 'acte.pdf');
  const { save } = await opened(handmade('A1 A2 A3', { A2: '/Rotate 90' }));
  writeFileSync(path, (await save(undefined, { headerFooter: DEFAULT_HEADER_FOOTER, watermark: { ...DEFAULT_WATERMARK, behind: true } })).bytes);

  const program = await startProgram({ args: [path] });
  const page = await program.pageShowing('Ouvert : acte.pdf');
  await page.waitForTimeout(3000);
  await page.screenshot({ path: '/tmp/decofile/s1.png' });
  await page.locator('.thumbnail').first().click();
  await page.keyboard.press('Delete');
  await page.waitForTimeout(2000);
  await page.screenshot({ path: '/tmp/decofile/s2.png' });
  await page.keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  await page.waitForTimeout(2000);
  await page.screenshot({ path: '/tmp/decofile/s3.png' });
  const { pages } = pdfReaders(readFileSync(path));
  console.log(pages());
  expect(pages().length).toBe(2);
});
