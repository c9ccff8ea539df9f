import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { strFromU8, unzipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { crashCause } from './crashWindow';
import { note } from './journal';
import { createSupportReport } from './supportReport';

vi.mock('../system/openWithSystem');
temporaryProfile();

test('the report has the cause and the journal, and neither the home folder nor the memory of a page', async () => {
  const folder = temporaryFolder();
  const shell = Object.assign(new FakeShell(), { dumpFolder: folder, engine: () => Promise.reject(new Error('lost')) });
  mkdirSync(join(folder, 'pending'));
  writeFileSync(join(folder, 'pending/a.dmp'), 'mot de passe');
  note('INFO', 'essai', 'une ligne');
  const { saveReport } = createSupportReport({
    shell,
    safeMode: false,
    lastCrash: () => crashCause('onglet', `dans ${homedir()}/a`),
    tabPages: () => [],
    accelerationSummary: () => 'active',
    splashEnabled: () => true,
    printerSummary: () => 'Imprimante',
  });
  shell.dialogs.picks.push(join(folder, 'absent/r.zip'), join(folder, 'r.zip'));
  await expect(saveReport(null, 'aide')).rejects.toThrow('n’a pas pu être enregistré ici (ENOENT)');

  const members = unzipSync(readFileSync((await saveReport(null, 'aide')) as string));
  expect(Object.keys(members)).toEqual(['rapport.txt', 'rapport.json', 'journal/ostrel-pdf.log']);
  expect(strFromU8(members['rapport.txt'] as Uint8Array)).toMatch(
    /l’onglet a été rechargé\nLe .*\n {2}dans %USERPROFILE%\/a\n.*Carte : inconnue.*a\.dmp.*une ligne/s,
  );
});
