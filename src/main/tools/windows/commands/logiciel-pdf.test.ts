import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import type { Call } from '../command';

const [USER, MACHINE] = ['HKEY_CURRENT_USER\\Software', 'HKEY_LOCAL_MACHINE\\Software'];
/** Wine reads none of the user's own. */
const CLASSES = `${MACHINE}\\Classes`;
const KINDS = ['Essai.PDF', 'Autre.PDF', 'Applications\\Essai é.exe'];

testWith.windows('the program for PDF files is the one that opens them, however it was chosen', async () => {
  const folder = temporaryFolder();
  const [ours = '', other = ''] = ['Essai é.exe', 'autre.exe'].map(name => join(folder, name));
  for (const program of [ours, other]) writeFileSync(program, '');

  /** A list of keys, each with the text of one value; without one the key goes. */
  function change(...changes: [key: string, name?: string, text?: string][]) {
    const file = join(folder, 'essai.reg');
    const quoted = (text: string) => `"${text.replace(/[\\"]/g, '\\$&')}"`;
    const lines = changes.flatMap(([key, name, text]) =>
      name === undefined
        ? [`[-${key}]`]
        : [`[${key}]`, `${name ? quoted(name) : '@'}=${text === undefined ? '-' : quoted(text)}`],
    );
    writeFileSync(file, `\ufeff${['Windows Registry Editor Version 5.00', ...lines, ''].join('\r\n')}`, 'utf16le');
    execFileSync('reg', ['import', file], { stdio: 'ignore' });
  }
  const open = (kind: string) => change([`${CLASSES}\\.pdf`, '', kind]);
  const register = (root: string) =>
    change(
      [`${root}\\RegisteredApplications`, 'OstrelPDF', 'Software\\Essai\\Capabilities'],
      [`${root}\\Essai\\Capabilities\\FileAssociations`, '.pdf', 'Essai.PDF'],
    );
  const { default: run } = await import('./logiciel-pdf');
  const ask = (program: string) => run({ option: () => program } as Partial<Call> as Call);

  const { registryText } = await import('../../../system/windows/registryText');
  const before = registryText('machine', 'Software\\Classes\\.pdf').text;
  onTestFinished(() =>
    change(
      [`${CLASSES}\\.pdf`, '', before || undefined],
      ...KINDS.map((kind): [string] => [`${CLASSES}\\${kind}`]),
      ...[USER, MACHINE].flatMap((root): [string, string?][] => [
        [`${root}\\RegisteredApplications`, 'OstrelPDF'],
        [`${root}\\Essai`],
      ]),
    ),
  );
  const commands = KINDS.map((kind): [string, string, string] => [
    `${CLASSES}\\${kind}\\shell\\open\\command`,
    '',
    `"${kind === 'Autre.PDF' ? other : ours}" "%1"`,
  ]);
  change(...commands);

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
  change([`${CLASSES}\\.pdf`, '']);
  expect(ask(ours)).toMatchObject({ found: true, isDefault: false });
});
