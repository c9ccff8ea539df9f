import { existsSync, mkdirSync, symlinkSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { lentFolder, removeOldLentFolders } from './lentFolders';

const YESTERDAY = Date.now() / 1000 - 25 * 60 * 60;

function useTemporaryFolder() {
  const folder = temporaryFolder();
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, folder);
  onTestFinished(() => void vi.unstubAllEnvs());
}

async function lend(purpose: 'attachments' | 'mails', { folderAge = YESTERDAY, fileAge = YESTERDAY } = {}) {
  const folder = await lentFolder(purpose);
  const file = join(folder, 'contrat.pdf');
  writeFileSync(file, '');
  utimesSync(file, fileAge, fileAge);
  utimesSync(folder, folderAge, folderAge);
  return folder;
}

test('copies for other programs go a day after their last change', async () => {
  useTemporaryFolder();
  const now = Date.now() / 1000;
  const old = [await lend('attachments'), await lend('mails')];
  const kept = [await lend('attachments', { fileAge: now }), await lend('mails', { folderAge: now })];
  await removeOldLentFolders();
  expect([old.map(existsSync), kept.map(existsSync)]).toEqual([
    [false, false],
    [true, true],
  ]);
});

test.skipIf(process.platform === 'win32')(
  'where another user has taken the name, nothing of it is touched',
  async () => {
    useTemporaryFolder();
    const documents = join(temporaryFolder(), 'documents');
    const treasure = join(documents, 'thèse');
    mkdirSync(treasure, { recursive: true });
    utimesSync(treasure, YESTERDAY, YESTERDAY);
    symlinkSync(documents, join(tmpdir(), 'ostrel-pdf-pieces-jointes'));
    const own = await lend('attachments');
    expect(dirname(own)).toMatch(/ostrel-pdf-pieces-jointes-\w+$/);
    await removeOldLentFolders();
    expect([existsSync(treasure), existsSync(own)]).toEqual([true, false]);
  },
);
