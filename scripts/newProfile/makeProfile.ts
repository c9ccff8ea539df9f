import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startAhead } from '../../src/main/shell/chromium/browser/startAhead.ts';
import { startShell } from '../../src/main/shell/chromium/chromiumShell.ts';
import type { ChromiumView } from '../../src/main/shell/chromium/chromiumView.ts';
import { evaluate } from '../../src/main/shell/chromium/protocol/evaluate.ts';
import type { Dialogs, Shell } from '../../src/main/shell/shell.ts';

/** In these the browser keeps its installed apps, and scripts with what it has compiled of them. */
const KEPT = [
  'Default/Sync Data/LevelDB',
  'Default/Web Applications/Manifest Resources',
  'Default/Cache',
  'Default/Code Cache',
];

/** In ms. What scripts ask for by themselves has come by then. */
const LOOK_AGAIN = 500;
/** Until all scripts of the page have run. */
const SCRIPTS_RUN = `(async () => {
  for (let seen = -1; ; ) {
    const scripts = performance.getEntriesByType('resource').filter(({ name }) => /\\/assets\\/.*\\.js$/.test(name));
    if (scripts.length === seen) return;
    seen = scripts.length;
    await Promise.all(scripts.map(({ name }) => import(name)));
    await new Promise(done => setTimeout(done, ${LOOK_AGAIN}));
  }
})()`;

/** Has a browser install the app and run the scripts of a tab, as the first starts do without such a profile. */
export async function makeProfile(folder: string, pages: string) {
  const trial = mkdtempSync(join(tmpdir(), 'ostrel-profile-'));
  const ahead = await startAhead({ profile: trial, headless: true, inBackground: true });
  const dialogs = () => ({}) as Dialogs;
  const { shell } = await startShell({ ahead, profile: trial, pages: { folder: pages }, dialogs });
  try {
    // The browser keeps what it compiles from the second time on.
    for (const _ of [1, 2]) await runTab(shell);
    await shell.stop();
    rmSync(folder, { recursive: true, force: true });
    for (const part of KEPT) cpSync(join(ahead.launch.profile, part), join(folder, part), { recursive: true });
  } finally {
    await shell.stop();
    rmSync(trial, { recursive: true, force: true, maxRetries: 5 });
  }
}

async function runTab(shell: Shell) {
  const view = shell.createView() as ChromiumView;
  const loaded = new Promise<void>(resolve => view.onLoaded(resolve));
  view.load('interface');
  await loaded;
  const { session } = await view.page;
  await evaluate(session, { expression: SCRIPTS_RUN, awaitPromise: true });
  view.close();
}
