import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { takeTurns } from '../../../../../test/takeTurns';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { changeRegistry } from '../../../../../test/windowsRegistry';
import type { Call } from '../command';

takeTurns();

const [USER, MACHINE] = ['HKEY_CURRENT_USER\\Software', 'HKEY_LOCAL_MACHINE\\Software'];
/** Wine reads none of the user's own. */
const CLASSES = `${MACHINE}\\Classes`;
const KINDS = ['Essai.PDF', 'Autre.PDF', 'Applications\\Essai é.exe'];

testWith.windows('the program for PDF files is the one that opens them, however it was chosen', async () => {
  const folder = temporaryFolder();
  const [ours = '', other = ''] = ['Essai é.exe', 'autre.exe'].map(name => join(folder, name));
  for (const program of [ours, other]) writeFileSync(program, '');

  const open = (kind: string) => changeRegistry({ [`${CLASSES}\\.pdf`]: { '': kind } });
  const register = (root: string) =>
    changeRegistry({
      [`${root}\\RegisteredApplications`]: { OstrelPDF: 'Software\\Essai\\Capabilities' },
      [`${root}\\Essai\\Capabilities\\FileAssociations`]: { '.pdf': 'Essai.PDF' },
    });
  const { default: run } = await import('./logiciel-pdf');
  const ask = (program: string) => run({ option: () => program } as Partial<Call> as Call);

  const { registryText } = await import('../../../system/windows/registryText');
  const before = registryText('machine', 'Software\\Classes\\.pdf').text;
  const classes = KINDS.map(kind => `${CLASSES}\\${kind}`);
  onTestFinished(() =>
    changeRegistry({
      [`${CLASSES}\\.pdf`]: { '': before || null },
      ...Object.fromEntries([...classes, `${USER}\\Essai`, `${MACHINE}\\Essai`].map(key => [key, null])),
      [`${USER}\\RegisteredApplications`]: { OstrelPDF: null },
      [`${MACHINE}\\RegisteredApplications`]: { OstrelPDF: null },
    }),
  );
  const commands = classes.map(key => [
    `${key}\\shell\\open\\command`,
    { '': `"${key.endsWith('Autre.PDF') ? other : ours}" "%1"` },
  ]);
  changeRegistry(Object.fromEntries(commands));

  open('Essai.PDF');
  expect(ask(ours)).toEqual({ found: false, isDefault: true });
  register(MACHINE);
  expect(ask(ours.toUpperCase())).toEqual({ found: true, isDefault: true, scope: 'machine' });
  register(USER);
  open('Autre.PDF');
  expect(ask(ours)).toEqual({ found: true, isDefault: false, scope: 'user' });
  expect(ask(other)).toEqual({ found: false, isDefault: true });
  // By « Open with », which gives it a kind of document of its own.
  open('Applications\\Essai é.exe');
  expect(ask(ours)).toMatchObject({ isDefault: true });
  changeRegistry({ [`${CLASSES}\\.pdf`]: { '': null } });
  expect(ask(ours)).toMatchObject({ found: true, isDefault: false });
});
