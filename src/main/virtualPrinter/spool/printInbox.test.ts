import { mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { systemTemporaryFolder, temporaryFolder, temporaryProfile } from '../../../../test/temporaryFolder';
import { cleanInbox, inboxFolder, takeIntoInbox } from './printInbox';

temporaryProfile();

test('a week after it was printed a print goes, unless its user still wants a PDF of it', async () => {
  systemTemporaryFolder();
  const spool = temporaryFolder();
  const take = (name: string, days: number) => {
    const path = join(spool, name);
    writeFileSync(path, name);
    const time = Date.now() / 1000 - days * 24 * 60 * 60;
    utimesSync(path, time, time);
    return takeIntoInbox(path, name);
  };
  await take('vieux.pdf', 8);
  await take('récent.pdf', 6);
  await cleanInbox([await take('en attente.pdf', 9)]);
  expect(readdirSync(await inboxFolder()).sort()).toEqual(['en attente.pdf', 'récent.pdf']);
});

test.runIf(process.platform === 'win32')('prints outlive the session on a server that removes its folder', async () => {
  const temporary = systemTemporaryFolder();
  mkdirSync(join(temporary, '3'));
  vi.stubEnv('TEMP', join(temporary, '3'));
  expect(await inboxFolder()).toBe(join(temporary, 'Ostrel PDF', 'Impressions'));
});
