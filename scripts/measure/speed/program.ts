// The real program, unseen, with one document open in it.
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { type BrowserContext, chromium } from 'playwright-core';

const PROJECT = join(import.meta.dirname, '../..');
/** Whatever the program does behind its first picture is over by then. */
const REST_MS = 8000;

/** Builds the program as it stands, where something has changed. */
export function buildProgram() {
  const build = 'import("./scripts/prepare.mjs").then(({ build }) => build())';
  const { status, stderr } = spawnSync(process.execPath, ['-e', build], { cwd: PROJECT, encoding: 'utf8' });
  if (status !== 0) throw new Error(`The program can't be built: ${stderr}`);
}

/** Opens a file in a new profile. The page is there once the program has come to rest. */
export async function openInProgram(file: string, restMs = REST_MS) {
  const profile = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const core = spawn(process.execPath, [join(PROJECT, 'dist/main/index.js'), file], {
    env: { ...process.env, OSTREL_PROFILE: profile, OSTREL_HEADLESS: '1' },
    stdio: 'ignore',
  });
  async function stop() {
    core.kill();
    await once(core, 'exit');
    await sleep(500);
    rmSync(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
  }
  try {
    const portFile = join(profile, 'navigateur/DevToolsActivePort');
    while (!existsSync(portFile)) await sleep(50);
    await sleep(1000);
    const [port, path] = readFileSync(portFile, 'utf8').split('\n');
    const browser = await chromium.connectOverCDP(`ws://127.0.0.1:${port}${path}`);
    const [context] = browser.contexts() as [BrowserContext];
    let page = context.pages().find(one => one.url().includes('interface.html'));
    for (; !page; page = context.pages().find(one => one.url().includes('interface.html'))) await sleep(50);
    await page.locator('.viewer-page canvas').first().waitFor({ timeout: 60_000 });
    await sleep(restMs);
    return { page, session: await browser.newBrowserCDPSession(), stop };
  } catch (error) {
    await stop();
    throw error;
  }
}

export type OpenedProgram = Awaited<ReturnType<typeof openInProgram>>;
