/*
 * Checks that a save cut short is put right later: a rewrite of a file is noted in a profile
 * folder together with a copy, and a program started on that same profile then offers to restore
 * it.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { interruptedRewrites } from '../../src/main/saving/interruptedRewrites';
import { startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a file left half written is put right at the next start', async () => {
  const profile = temporaryFolder();
  const [file, copy] = [join(profile, 'rapport.pdf'), join(profile, 'copie.pdf')];
  writeFileSync(file, '%PDF-1.7 half');
  writeFileSync(copy, '%PDF-1.7 as it was');
  const rewrites = interruptedRewrites(profile);
  rewrites.add(file, copy);
  // Nothing here ends the rewrite, so the program starts with it still under way.
  await rewrites.begin(copy, [new TextEncoder().encode('%PDF-1.7 half and half')]);

  const { answer } = await startProgram({ profile });
  await answer('« rapport.pdf » est sans doute incomplet', 'Rétablir la copie');
  await expect.poll(() => readFileSync(file, 'utf8')).toBe('%PDF-1.7 as it was');
});
