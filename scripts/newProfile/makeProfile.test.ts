import { cpSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startShell } from '../../src/main/shell/chromium/chromiumShell.ts';
import { startAhead } from '../../src/main/shell/chromium/startAhead.ts';
import type { Dialogs } from '../../src/main/shell/shell.ts';
import { temporaryFolder } from '../../test/temporaryFolder.ts';
import { makeProfile } from './makeProfile.ts';

test.skipIf(process.platform === 'win32')('a first start has the app without installing it', async () => {
  const folder = temporaryFolder();
  const newProfile = join(folder, 'new');
  await makeProfile(newProfile);
  const pages = join(folder, 'pages');
  cpSync(join(import.meta.dirname, '../../src/renderer/public/blank.html'), join(pages, 'blank.html'));

  const ahead = await startAhead({ profile: folder, newProfile, headless: true });
  expect(ahead.first?.door).not.toBeNull();
  const { shell, firstPage } = await startShell({
    ahead,
    profile: folder,
    pages: { folder: pages },
    dialogs: () => ({}) as Dialogs,
  });
  onTestFinished(() => shell.stop());
  // The browser finds no page to install the app from.
  await firstPage;
  expect(readdirSync(folder).sort()).toEqual(['navigateur', 'new', 'pages']);
});
