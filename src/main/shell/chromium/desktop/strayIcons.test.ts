import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { removeStrayIcons } from './strayIcons';

test('only icons that start the browser with the program’s profile go', async () => {
  const [desktop, profile] = [temporaryFolder(), join('Ostrel PDF', 'navigateur')];
  const started = (folder: string) => `chrome --user-data-dir="${folder}" --app-id=abc`;
  writeFileSync(join(desktop, 'Ostrel PDF.lnk'), Buffer.from(started(profile), 'utf16le'));
  writeFileSync(join(desktop, 'chrome-abc-Default.desktop'), `Exec=${started(profile)}`);
  writeFileSync(join(desktop, 'Messagerie.lnk'), Buffer.from(started('Chrome'), 'utf16le'));
  writeFileSync(join(desktop, 'notes.txt'), started(profile));

  await removeStrayIcons(profile, [desktop, join(desktop, 'missing')]);
  expect(readdirSync(desktop).sort()).toEqual(['Messagerie.lnk', 'notes.txt']);
});
