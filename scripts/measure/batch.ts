// Times the batch dialog of the built program on files, beside qpdf, run for each.
//   npm run measure -- batch [--check "LABEL OF AN OPERATION"]… [--profile FOLDER] FILE_OR_FOLDER…
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';
import { WebSocket } from 'ws';
import { dropFiles } from '../../test/dropFiles';
import { browserPath, pdfFiles } from './files';
import { secondsOfChildren } from './secondsOfChildren';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    check: { type: 'string', multiple: true, default: [] },
    profile: { type: 'string' },
  },
});
const files = pdfFiles(positionals).map(file => resolve(file));
const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
const results = join(folder, 'results');
const profile = join(folder, 'profile');
// The program gets a new profile and an empty folder for results, so neither earlier settings nor
// earlier files affect the run.
for (const made of [results, profile]) mkdirSync(made);
if (values.profile) mkdirSync(values.profile, { recursive: true });

/** A picture among them lets a batch start that has no operation. */
const picture = join(folder, 'point.png');
writeFileSync(
  picture,
  Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
);

/**
 * Starts the built core from the folder beside the measures. With --profile, Node.js writes the
 * core's processor profile when that process ends.
 */
const core = spawn(
  process.execPath,
  [
    ...(values.profile ? ['--cpu-prof', `--cpu-prof-dir=${values.profile}`] : []),
    join(import.meta.dirname, '../main/index.js'),
  ],
  {
    env: { ...process.env, OSTREL_PROFILE: profile, OSTREL_HEADLESS: '1', OSTREL_BROWSER: browserPath() },
    stdio: 'ignore',
  },
);

/** Seconds of processor time and megabytes, of each kind of process that the program has. */
function usage() {
  const used = new Map<string, { seconds: number; megabytes: number }>();
  const own = new Set([core.pid]);
  for (const pid of readdirSync('/proc')
    .map(Number)
    .filter(Boolean)
    .sort((a, b) => a - b)) {
    try {
      // Splitting after the bracketed command name makes index 0 the state, 1 the parent, 11 and
      // 12 the user and system time, and 21 the resident pages.
      const stat = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ').map(Number) ?? [];
      if (pid !== core.pid && !own.has(stat[1] as number)) continue;
      own.add(pid);
      const command = readFileSync(`/proc/${pid}/cmdline`, 'utf8');
      // Chromium's child processes name their kind, as in --type=renderer. The main one has no
      // such argument and counts as "browser".
      const kind = pid === core.pid ? 'core' : (/--type=([\w-]+)/.exec(command)?.[1] ?? 'browser');
      const { seconds, megabytes } = used.get(kind) ?? { seconds: 0, megabytes: 0 };
      // Time is read as 100 ticks a second: 250 ticks in user mode and 50 in the system make 3
      // seconds.
      const time = ((stat[11] as number) + (stat[12] as number)) / 100;
      // Memory is read as pages of 4 KB, 256 to the megabyte, so 25,600 pages are 100 MB. Memory
      // that processes share counts in each of them.
      used.set(kind, { seconds: seconds + time, megabytes: megabytes + (stat[21] as number) / 256 });
    } catch {
      // It has ended meanwhile.
    }
  }
  return used;
}

// If a step below throws, the core would otherwise outlive this script.
process.on('exit', () => core.kill());

/** Joins the browser once its first page has loaded: joining earlier can hang. */
async function firstPage() {
  for (;;) {
    await new Promise(resolve => setTimeout(resolve, 500));
    try {
      // The browser writes the port that it chose on the first line of this file. Until the file
      // exists, reading it throws and the loop tries again.
      const [port] = readFileSync(join(profile, 'navigateur/DevToolsActivePort'), 'utf8').split('\n');
      const address = `127.0.0.1:${port}`;
      const targets = (await (await fetch(`http://${address}/json/list`)).json()) as { type: string; url: string }[];
      if (!targets.some(({ type, url }) => type === 'page' && url.includes('/interface'))) continue;
      const browser = await chromium.connectOverCDP(`http://${address}`);
      const page = browser.contexts()[0]?.pages()[0];
      if (page) return { address, browser, page };
    } catch {
      // It hasn't started yet.
    }
  }
}

const { address, browser, page } = await firstPage();
// 0 lifts the time limit, since taking in many files can last longer than the library's usual
// wait.
page.setDefaultTimeout(0);
await page.evaluate(folder => localStorage.setItem('ostrel.lots.dossier', folder), results);
await page.getByRole('tab').first().waitFor();
await page.keyboard.press('Control+5');
await page.getByText('Vous pouvez aussi glisser des fichiers ici.').waitFor();
await dropFiles(page, [...files, picture]);
for (const label of values.check) await page.getByLabel(label, { exact: true }).check();
// The button counts the picture too: for 3 files it must say 4. Waiting for that number ensures
// that all were taken in before the clock starts.
await page.getByRole('button', { name: `Lancer le traitement (${files.length + 1})` }).waitFor();

// Whoever joins the browser through this library is sent all that the page and the core exchange.
const { targetInfo } = await (await page.context().newCDPSession(page)).send('Target.getTargetInfo');
await browser.close();
/**
 * A bare connection to the same page. The target's id had to be asked for while the library was
 * still joined.
 */
const socket = new WebSocket(`ws://${address}/devtools/page/${targetInfo.targetId}`);
await once(socket, 'open');

/**
 * Takes the very next message for the answer, without looking at its id. So calls must be awaited
 * one after another, and no event may come between question and answer.
 */
async function ask(method: string, params = {}) {
  socket.send(JSON.stringify({ id: 1, method, params }));
  const [answer] = await once(socket, 'message');
  return JSON.parse(String(answer)).result;
}

/** Runs in the page, from the start of the batch to its end. */
function runHere() {
  const press = (text: RegExp) =>
    [...document.querySelectorAll('button')].find(({ textContent }) => text.test(textContent ?? ''))?.click();
  press(/^Lancer le traitement/);
  return new Promise(resolve => {
    // Looks five times a second, so the end is noticed up to 200 ms late, which is part of the
    // measured time.
    const looking = setInterval(() => {
      // Each protected file asks.
      press(/^(Ignorer tout|Lancer quand même)$/);
      const told = document.querySelector('.dialog-aside [role=status]')?.textContent;
      if (!told) return;
      clearInterval(looking);
      resolve(told);
    }, 200);
  });
}

if (values.profile) {
  await ask('Profiler.enable');
  await ask('Profiler.start');
}
const tasks: { name: string; pid: number; tid: number; tdur?: number; args: { name?: string } }[] = [];
/**
 * Listens from before the trace starts, so that neither a batch of events nor the closing message
 * can be missed.
 */
const traced = new Promise<void>(resolve => {
  socket.on('message', data => {
    const { method, params } = JSON.parse(String(data));
    if (method === 'Tracing.dataCollected') tasks.push(...params.value);
    if (method === 'Tracing.tracingComplete') resolve();
  });
});
const traceConfig = { includedCategories: ['disabled-by-default-devtools.timeline'] };
await ask('Tracing.start', { transferMode: 'ReportEvents', traceConfig });
const before = usage();
const began = performance.now();
const { result } = await ask('Runtime.evaluate', {
  expression: `(${runHere})()`,
  awaitPromise: true,
  returnByValue: true,
});
const ms = performance.now() - began;
const after = usage();
const told: string = result.value;
await ask('Tracing.end');
// The events come after the answer to Tracing.end, so the list is complete only once this
// resolves.
await traced;
if (values.profile) {
  const { profile } = await ask('Profiler.stop');
  writeFileSync(join(values.profile, 'page.cpuprofile'), JSON.stringify(profile));
}
socket.terminate();
/**
 * Events named thread_name tell what each thread is. They give the main threads of the pages, by
 * which the tasks are picked out below.
 */
const pages = tasks.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain');
/**
 * A thread is known by process and thread number together. Durations are in microseconds: 12,345
 * becomes 12 ms.
 */
const longest = tasks
  .filter(({ name, pid, tid }) => name === 'RunTask' && pages.some(page => page.pid === pid && page.tid === tid))
  .map(({ tdur = 0 }) => Math.round(tdur / 1000))
  .sort((a, b) => b - a);
core.kill();
// Waiting for the core to end keeps it from slowing qpdf down, and lets it finish writing a
// profile.
await once(core, 'exit');

const [qpdfStart, childrenBefore] = [performance.now(), secondsOfChildren()];
// Files go through qpdf one by one, each over the output of the last. Its exit status isn't looked
// at, so files that it refuses count with the time they took.
for (const file of files)
  spawnSync('qpdf', ['--no-warn', file, join(folder, 'qpdf.pdf')], { stdio: 'ignore', timeout: 60_000 });
const qpdfMs = performance.now() - qpdfStart;
const qpdfSeconds = secondsOfChildren() - childrenBefore;
rmSync(folder, { recursive: true });

/**
 * Processor time is the difference between both readings, in tenths: 12.34 after 2.11 gives 10.2.
 * A kind of process that appeared during the batch counts from 0. Memory, printed below, is that
 * of the second reading alone.
 */
const seconds = Object.fromEntries(
  [...after].map(([kind, { seconds }]) => [kind, Math.round((seconds - (before.get(kind)?.seconds ?? 0)) * 10) / 10]),
);
console.log(told, {
  'ours, s': ms / 1000,
  'qpdf, s': qpdfMs / 1000,
  'processor time, s': Object.values(seconds).reduce((sum, one) => sum + one, 0),
  'of these': seconds,
  'of qpdf, s': qpdfSeconds,
  'longest tasks of the page, ms of processor time': longest.slice(0, 5).join(' '),
  'memory, MB': Object.fromEntries([...after].map(([kind, { megabytes }]) => [kind, Math.round(megabytes)])),
});
