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
  writeFileSync(
    path,
    (await save(undefined, { headerFooter: DEFAULT_HEADER_FOOTER, watermark: { ...DEFAULT_WATERMARK, behind: true } }))
      .bytes,
  );

  const program = await startProgram({ args: [path] });
  const page = await program.pageShowing('Ouvert : acte.pdf');
  const footer = page.locator('.viewer-page .page-decorations').first().getByText('Page 1 sur 3');
  await footer.waitFor();
  // Its own space, and not that of an icon.
  const sheet = await page.locator('.viewer-page .page-decorations').first().boundingBox();
  expect(sheet?.width).toBeGreaterThan(300);

  await page.locator('.thumb-page').first().click();
  await page.keyboard.press('Delete');
  await page.getByRole('dialog').getByRole('button', { name: 'Supprimer' }).click();
  await page.locator('.viewer-page .page-decorations').first().getByText('Page 1 sur 2').waitFor();
  await page.keyboard.press('Control+s');
  await page.getByText(`Enregistré : ${path}`).waitFor();
  const read = pdfReaders(readFileSync(path)).pages();
  expect(read.map(text => text.match(/A\d|Page.*/g))).toEqual([
    ['A2', 'Page 1 sur 2'],
    ['A3', 'Page 2 sur 2'],
  ]);
});
