import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { holdFile } from '../../../../test/holdFile';
import { systemTemporaryFolder, temporaryFolder, temporaryProfile } from '../../../../test/temporaryFolder';
import { createKeptPrints } from './keptPrints';
import { inboxFolder } from './printInbox';

temporaryProfile();

test('a print without an answer outlives any end of the program and an emptied temporary folder', async () => {
  systemTemporaryFolder();
  const [spool, profile] = [temporaryFolder(), temporaryFolder()];
  const { take, release } = createKeptPrints(profile);
  const print = (content: string) => {
    writeFileSync(join(spool, 'impression.pdf'), content);
    return take(join(spool, 'impression.pdf'), 'Lettre.pdf');
  };
  const inInbox = async () => {
    const folder = await inboxFolder();
    return readdirSync(folder).map(name => readFileSync(join(folder, name), 'latin1'));
  };
  const first = await print('un');
  expect([await inInbox(), readdirSync(spool)]).toEqual([['un'], []]);
  rmSync(await inboxFolder(), { recursive: true });
  const second = await print('deux');

  // What a power cut leaves of a print that was just being moved.
  const leftovers = ['Plan.pdf', 'Plan.pdf.part'].map(name => join(dirname(first), name));
  for (const [index, path] of leftovers.entries()) writeFileSync(path, 'x'.repeat(index));
  const found = createKeptPrints(profile).list();
  expect(found.map(path => readFileSync(path, 'latin1')).sort()).toEqual(['deux', 'un']);
  expect([first, second].map(path => basename(path))).toEqual(['Lettre.pdf', 'Lettre (2).pdf']);
  expect(leftovers.some(existsSync)).toBe(false);

  for (const path of found) await release(path);
  expect([createKeptPrints(profile).list(), (await inInbox()).sort()]).toEqual([[], ['deux', 'un']]);
});

test('a profile that takes nothing holds up no print', async () => {
  systemTemporaryFolder();
  const folder = temporaryFolder();
  for (const name of ['profil', 'impression.pdf']) writeFileSync(join(folder, name), name);
  const taken = await createKeptPrints(join(folder, 'profil')).take(join(folder, 'impression.pdf'), 'Lettre.pdf');
  expect(taken).toBe(join(await inboxFolder(), 'Lettre.pdf'));
});

test('of a print whose PDF needs a password nothing stays', async () => {
  systemTemporaryFolder();
  const spool = temporaryFolder();
  const { take, erase, list } = createKeptPrints(temporaryFolder());
  const print = (content: string) => {
    writeFileSync(join(spool, 'impression.pdf'), content);
    return take(join(spool, 'impression.pdf'), 'Salaires.pdf');
  };
  await print('un');
  const secret = await print('deux');
  if (process.platform === 'win32') {
    const READING = 1;
    setTimeout(await holdFile(secret, READING), 300);
  }
  await erase(secret);
  expect([list().length, readdirSync(await inboxFolder())]).toEqual([1, ['Salaires.pdf']]);
});
