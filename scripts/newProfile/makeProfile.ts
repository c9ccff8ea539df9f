import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startPageServer } from '../../src/main/shell/chromium/pageServer.ts';
import { installUnseen } from '../../src/main/shell/chromium/runningBrowser.ts';
import { beginBrowser, startAhead } from '../../src/main/shell/chromium/startAhead.ts';

/** In these the browser keeps its installed apps. */
const OF_APPS = ['Default/Sync Data/LevelDB', 'Default/Web Applications/Manifest Resources'];

/** Lets a browser install the app, as the first start does without such a profile, and keeps what it has written of it. */
export async function makeProfile(folder: string) {
  const trial = mkdtempSync(join(tmpdir(), 'ostrel-profile-'));
  const { port, launch } = await startAhead({ profile: trial, headless: true, inBackground: true });
  const server = startPageServer({ folder: join(import.meta.dirname, '../../src/renderer/public') }, port);
  try {
    await installUnseen(beginBrowser(launch), server);
    rmSync(folder, { recursive: true, force: true });
    for (const part of OF_APPS) cpSync(join(launch.profile, part), join(folder, part), { recursive: true });
  } finally {
    await server.stop();
    rmSync(trial, { recursive: true, force: true, maxRetries: 5 });
  }
}
