/*
 * Makes a profile from a small copy of the pages, then deletes the script and the install page and
 * starts a browser with that profile as newProfile. The title that the script sets can then only
 * come from what makeProfile kept. One temporary folder holds the pages, the made profile and the
 * profile of the start, so the last check sees whatever the start leaves there.
 */
import { cpSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startAhead } from '../../src/main/shell/chromium/browser/startAhead.ts';
import { startShell } from '../../src/main/shell/chromium/chromiumShell.ts';
import type { ChromiumView } from '../../src/main/shell/chromium/chromiumView.ts';
import { evaluate } from '../../src/main/shell/chromium/protocol/evaluate.ts';
import type { Dialogs } from '../../src/main/shell/shell.ts';
import { temporaryFolder } from '../../test/temporaryFolder.ts';
import { makeProfile } from './makeProfile.ts';

test.skipIf(process.platform === 'win32')('a first start has the app and the scripts of a tab already', async () => {
  const folder = temporaryFolder();
  const [pages, newProfile] = [join(folder, 'pages'), join(folder, 'new')];
  cpSync(join(import.meta.dirname, '../../src/renderer/public'), pages, { recursive: true });
  mkdirSync(join(pages, 'assets'));
  writeFileSync(join(pages, 'interface.html'), '<script type="module" src="/assets/tab-1.js"></script>');
  // 1000 times "kept" makes some 8000 characters, so that the compiled form stands out by its
  // size. at(-1) takes the last one, and the title becomes kept.
  writeFileSync(join(pages, 'assets/tab-1.js'), `document.title = [${'"kept", '.repeat(1000)}].at(-1);`);
  await makeProfile(newProfile, pages);
  // Of a script that it has only seen, the browser notes the time.
  const compiled = join(newProfile, 'Default/Code Cache/js');
  expect(readdirSync(compiled).map(name => statSync(join(compiled, name)).size)).toContainEqual(
    expect.toSatisfy(size => size > 1000),
  );

  // The browser finds neither a page to install the app from nor the script.
  for (const gone of ['install.html', 'assets']) rmSync(join(pages, gone), { recursive: true });
  const ahead = await startAhead({ profile: folder, newProfile, headless: true });
  expect(ahead.first?.door).not.toBeNull();
  const dialogs = () => ({}) as Dialogs;
  const { shell, firstPage } = await startShell({ ahead, profile: folder, pages: { folder: pages }, dialogs });
  onTestFinished(() => shell.stop());
  const view = shell.createView() as ChromiumView;
  view.load('interface');
  await firstPage;
  const { session } = await view.page;
  // Polled, as the script may run only after the page counts as loaded.
  await expect.poll(() => evaluate(session, { expression: 'document.title' })).toMatchObject({ value: 'kept' });
  // Beside new and pages, which the test made itself, the start leaves just navigateur.
  expect(readdirSync(folder).sort()).toEqual(['navigateur', 'new', 'pages']);
});
