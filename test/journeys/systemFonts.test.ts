/*
 * Runs the real program and calls its desktop functions from inside the page: one lists the
 * installed font families, the other hands over the bytes of a font file. The test relies on
 * DejaVu Sans being installed with the same bytes as the fixture.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { dejaVuSans } from '../fixtures/fonts';
import { startProgram } from '../program';

test('a page gets the installed families, and the file of a face', async () => {
  const page = (await startProgram()).firstPage();

  const families = await page.evaluate(() => window.desktop?.listFonts());
  expect(families).toContainEqual(expect.objectContaining({ family: 'DejaVu Sans', bold: true }));

  const read = (family: string) =>
    page.evaluate(async family => {
      const file = await window.desktop?.readFont(family, false, false);
      if (!file) return file;
      const digest = await crypto.subtle.digest('SHA-256', file.bytes.slice());
      return { subset: file.subset, digest: [...new Uint8Array(digest)] };
    }, family);
  const digest = [...createHash('sha256').update(dejaVuSans()).digest()];
  expect(await read('DejaVu Sans')).toEqual({ subset: true, digest });
  // A path is not a family name, so it gets null.
  expect(await read('/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf')).toBeNull();
});
