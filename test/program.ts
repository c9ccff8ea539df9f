import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Locator, type Page } from 'playwright-core';
import { onTestFailed, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { lastEntry } from '../src/main/launch/coreEntries';
import type {} from '../src/renderer/desktop';
import { PATIENCE } from './patience';
import { temporaryFolder } from './temporaryFolder';

const CORE = join(import.meta.dirname, '../dist/main/index.js');
/** Of the browser: `npm run windows` gives one of Linux. */
const PROCESSES = process.env.LINUX_PROGRAMS ? 'Z:/proc' : '/proc';
const PLACES_OF_WORDS = 'main, .status-bar, .follow-bar, [role=dialog], [role=alertdialog]';

type AtEnd = (end: () => void | Promise<void>) => void;

/** Starts the built core, or the file of an installed program. Whatever happens in the test, the process ends with it, in order. */
export function startCore(
  args: string[],
  folder: string,
  env: NodeJS.ProcessEnv,
  atEnd: AtEnd = onTestFinished,
  installed = process.env.OSTREL_PROGRAM,
) {
  const core = spawn(installed ?? process.execPath, [...(installed ? [] : [CORE]), ...args], {
    cwd: folder,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const ended = once(core, 'exit');
  let output = '';
  for (const stream of [core.stdout, core.stderr]) stream.on('data', text => (output += text));

  async function stop() {
    core.kill();
    let forced = false;
    const late = setTimeout(() => {
      forced = core.kill('SIGKILL');
    }, PATIENCE);
    await ended;
    clearTimeout(late);
    if (forced) throw new Error(`the program had to be ended by force\n${output}`);
  }
  atEnd(stop);
  return { process: core, ended, stop, output: () => output };
}
export type Core = ReturnType<typeof startCore>;

export type Program = Awaited<ReturnType<typeof startProgram>>;

interface Start {
  /** The file of an installed program, which takes the place of the one that was built. */
  installed?: string;
  args?: string[];
  folder?: string;
  profile?: string;
  /** Without one the program runs unseen. */
  display?: string;
  /** On a display: whether the program's splash may come, which takes its time. */
  splash?: boolean;
  /** Takes what ends the program, in place of the end of the test. */
  atEnd?: AtEnd;
}

/** Starts the program and joins its pages. */
export async function startProgram(start: Start = {}) {
  const { args = [], folder = tmpdir(), display, splash, atEnd = onTestFinished, installed } = start;
  const { profile = userProfile(atEnd) } = start;
  let browserProcess = '';
  // It ends by itself after a core that was killed, and until then writes into its profile.
  const browserEnded = async () => void (await vi.waitUntil(() => !existsSync(browserProcess)));
  atEnd(browserEnded);
  if (display && !splash) writeFileSync(join(profile, 'demarrage.json'), '{"ecran":false}');
  const env: NodeJS.ProcessEnv = { OSTREL_PROFILE: profile };
  if (display) Object.assign(env, { DISPLAY: display, OSTREL_BROWSER: browserToJoin() });
  else env.OSTREL_HEADLESS = '1';
  const core = startCore(args, folder, env, atEnd, installed);
  const context = await joinPages(core, profile, atEnd);
  browserProcess = `${PROCESSES}/${await browserId(context)}/exe`;

  const pageShowing = (text: string) => pageOf(context, text);
  return {
    core,
    profile,
    pages: () => context.pages(),
    firstPage: () => context.pages()[0] as Page,
    pageShowing,
    /** The dialog that asks for a file or a folder, once it is there. */
    fileDialog: () =>
      vi.waitFor(() => {
        const found = context.pages().find(page => page.url().includes('dialogs/files'));
        return found ?? Promise.reject(new Error('no file dialog'));
      }),
    /** Presses a button of the message box that says this. */
    async answer(message: string, button: string) {
      const box = await pageShowing(message);
      await clickToClose(box.getByRole('button', { name: button, exact: true }));
    },
    /** Leaves one new tab and an empty `localStorage`, whatever the tabs hold. */
    async closeTabs() {
      const former = context.pages();
      await former[0]?.evaluate(() => {
        localStorage.clear();
        window.desktop?.closeAllTabs();
      });
      await vi.waitFor(async () => {
        const [page, ...others] = context.pages();
        const question = others.find(page => page.url().includes('dialogs/message'));
        await question?.getByRole('button', { name: /^(Tout fermer sans enregistrer|Fermer sans nettoyer)$/ }).click();
        if (!page || others.length || former.includes(page)) throw new Error('former tabs are still there');
        await page.getByRole('tab').first().waitFor();
      });
    },
    /** As the close button of the window does. */
    async askToClose(page: Page) {
      const session = await context.newCDPSession(page);
      // Answered only once the page has closed, which the program may refuse.
      session.send('Page.close').catch(() => {});
    },
    /** Ends the core at once, as a power cut would. The browser follows by itself. */
    async cutOff() {
      core.process.kill('SIGKILL');
      await core.ended;
      await browserEnded();
    },
    /** The same, with what the browser hasn't written yet. */
    async cutPower() {
      process.kill(await browserId(context), 'SIGKILL');
      core.process.kill('SIGKILL');
      await core.ended;
      await browserEnded();
    },
    /** Ends the process of a page, as a lack of memory would. */
    async crash(page: Page) {
      const session = await context.newCDPSession(page);
      session.send('Page.crash').catch(() => {});
    },
    /** The browser does nothing any more, so the program needs its whole patience to end. */
    async freezeBrowser() {
      process.kill(await browserId(context), 'SIGSTOP');
    },
    /** Starts the program once more, as a double click on a file does. */
    launch: (launched: string[], from = folder) => startCore(launched, from, env),
    recoveryCopies: () =>
      readdirSync(profile)
        .filter(name => name === 'Récupération')
        .flatMap(name => readdirSync(join(profile, name)))
        .filter(name => name.endsWith('.json')),
    journal: () =>
      readdirSync(join(profile, 'journal'))
        .map(name => readFileSync(join(profile, 'journal', name), 'utf8'))
        .join(''),
  };
}

/** The page that holds the text, or says it in its status bar, once there is one. The tab strips name the other pages too. */
const pageOf = (context: BrowserContext, text: string) =>
  vi.waitFor(async () => {
    // Others come and go while these are asked.
    const pages = context.pages();
    const shown = await Promise.all(
      // A page that has crashed shows nothing.
      pages.map(page =>
        page
          .locator(PLACES_OF_WORDS)
          .getByText(text)
          .first()
          .isVisible()
          .catch(() => false),
      ),
    );
    const page = pages[shown.indexOf(true)];
    if (!page) throw new Error(`no page shows « ${text} »: ${pages.map(each => each.url())}`);
    return page;
  });

/** Joins a program that something else starts again with this profile, such as an update. It ends with the test. */
export async function joinReturned(profile: string) {
  const context = await joinPages({ ended: new Promise(() => {}), output: () => '' }, profile, onTestFinished);
  const browserProcess = `${PROCESSES}/${await browserId(context)}/exe`;
  const { pid = 0 } = await lastEntry(profile);
  onTestFinished(async () => {
    process.kill(pid);
    await vi.waitUntil(() => !existsSync(browserProcess));
  });
  return { pageShowing: (text: string) => pageOf(context, text) };
}

/** Clicks a button that closes its page. */
export async function clickToClose(button: Locator) {
  await button.waitFor();
  // The page may be gone before the browser has confirmed the click.
  const clicked = button.click().catch(error => /has been closed/.test(error.message) || Promise.reject(error));
  await Promise.all([button.page().waitForEvent('close'), clicked]);
}

let shared: Promise<Program> | undefined;
const endsOfShared: Parameters<AtEnd>[0][] = [];

/**
 * The program that the journeys of a process share, with these files opened: each start takes some seconds. It is for
 * those that leave nothing behind but tabs and `localStorage`. A journey that fails ends it.
 */
export async function shareProgram(...files: string[]) {
  onTestFailed(endShared);
  shared ??= startShared();
  const program = await shared;
  onTestFinished(async ({ task }) => {
    if (task.result?.state !== 'fail') await program.closeTabs();
  });
  if (files.length) program.launch(files);
  return program;
}

async function startShared() {
  atProcessEnd(endShared);
  const program = await startProgram({ atEnd: end => endsOfShared.unshift(end) });
  // One that has crashed fails one journey, not the next.
  program.core.process.once('exit', () => {
    shared = undefined;
  });
  return program;
}

async function endShared() {
  shared = undefined;
  for (const end of endsOfShared.splice(0)) await end();
}

/** Its name has a blank, as that of every user. */
function userProfile(atEnd: AtEnd) {
  const profile = join(temporaryFolder(atEnd), 'Ostrel PDF');
  mkdirSync(profile);
  return profile;
}

/** On a screen the program opens no debugging port: here the browser adds one by itself. */
function browserToJoin() {
  const script = join(temporaryFolder(), 'chromium');
  writeFileSync(script, '#!/bin/sh\nexec chromium --remote-debugging-port=0 "$@"\n', { mode: 0o755 });
  return script;
}

/** Joins the browser once, when its first page has loaded: joining earlier can hang. */
async function joinPages(core: Pick<Core, 'ended' | 'output'>, profile: string, atEnd: AtEnd) {
  const address = await Promise.race([
    vi.waitFor(async () => {
      const [port] = readFileSync(join(profile, 'navigateur/DevToolsActivePort'), 'utf8').split('\n');
      if (!(await firstPageReady(`127.0.0.1:${port}`))) throw new Error('no page has loaded');
      return `http://127.0.0.1:${port}`;
    }),
    core.ended.then(() => {
      throw new Error(`the program has ended by itself\n${core.output()}`);
    }),
  ]);
  const browser = await chromium.connectOverCDP(address, { timeout: PATIENCE });
  atEnd(() => browser.close());
  const [context] = browser.contexts();
  if (!context) throw new Error('the browser has no pages');
  context.setDefaultTimeout(PATIENCE);
  // The library lets a page go that asks to stay, unless someone listens: the program alone answers.
  context.on('dialog', () => {});
  return context;
}

async function browserId(context: BrowserContext) {
  const session = await context.browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  return processInfo.find(({ type }) => type === 'browser')?.id ?? Number.NaN;
}

async function firstPageReady(address: string) {
  const targets = (await (await fetch(`http://${address}/json/list`)).json()) as {
    type: string;
    url: string;
    webSocketDebuggerUrl: string;
  }[];
  const page = targets.find(({ type, url }) => type === 'page' && url.includes('/interface'));
  if (!page) return false;

  const socket = new WebSocket(page.webSocketDebuggerUrl);
  try {
    await once(socket, 'open');
    const expression = `document.readyState === 'complete' && document.body.innerText.trim() !== ''`;
    socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression } }));
    const [answer] = await once(socket, 'message');
    return JSON.parse(String(answer)).result?.result?.value === true;
  } finally {
    socket.terminate();
  }
}
