import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { interruptedRewrites } from '../../src/main/saving/interruptedRewrites';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a start puts right a file that was left half written, and pages that the browser has zoomed', async () => {
  const profile = temporaryFolder();
  const [file, copy] = [join(profile, 'rapport.pdf'), join(profile, 'copie.pdf')];
  writeFileSync(file, '%PDF-1.7 half');
  writeFileSync(copy, '%PDF-1.7 as it was');
  const rewrites = interruptedRewrites(profile);
  rewrites.add(file, copy);
  await rewrites.begin(copy, [new TextEncoder().encode('%PDF-1.7 half and half')]);
  const zooms = { per_host_zoom_levels: { x: { 'ostrel.localhost': { zoom_level: -6 } } } };
  mkdirSync(join(profile, 'navigateur/Default'), { recursive: true });
  writeFileSync(join(profile, 'navigateur/Default/Preferences'), JSON.stringify({ partition: zooms }));

  const { answer, firstPage } = await startProgram({ profile });
  expect(await firstPage().evaluate(() => devicePixelRatio)).toBe(1);
  await answer('« rapport.pdf » est sans doute incomplet', 'Rétablir la copie');
  await expect.poll(() => readFileSync(file, 'utf8')).toBe('%PDF-1.7 as it was');
});
