// The real program, unseen, as its user has it open for days. Its pages are driven by the browser's protocol alone: a
// test library would have them keep what they load.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocket } from 'ws';

const CORE = join(import.meta.dirname, '../main/index.js');
const LONGEST_WAIT_MS = 120_000;
/**
 * The bit for Ctrl among the modifiers of the browser's protocol.
 */
const CONTROL = 2;
/** The browser pools the memory of ended workers for a second before it gives it back. */
const GIVEN_BACK_MS = 2000;

export type Program = Awaited<ReturnType<typeof startProgram>>;
type Session = Awaited<ReturnType<typeof joinTarget>>;

/** With its start page. */
export async function startProgram() {
  // A profile of its own keeps this run apart from others, and `stop` removes it.
  const profile = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const env = { ...process.env, OSTREL_PROFILE: profile, OSTREL_HEADLESS: '1' };
  // Port 0 lets the system pick a free one. Node then tells the address on stderr, which is why
  // only that is piped.
  const core = spawn(process.execPath, ['--inspect=127.0.0.1:0', CORE], { env, stdio: ['ignore', 'ignore', 'pipe'] });
  const [inspected] = await once(core.stderr, 'data');
  // Nobody reads the rest, but it has to flow off: a full pipe could block the program.
  core.stderr.resume();
  const coreSession = await joinTarget(/ws:\S+/.exec(String(inspected))?.[0] ?? '');

  const portFile = join(profile, 'navigateur/DevToolsActivePort');
  // The first line of this file is the port. Waiting for the line break makes sure that the number
  // is complete.
  await until(() => existsSync(portFile) && readFileSync(portFile, 'utf8').includes('\n'));
  const [port] = readFileSync(portFile, 'utf8').split('\n');
  const listPages = async () => {
    const targets = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as Record<string, string>[];
    return targets.filter(({ type, url }) => type === 'page' && url?.includes('/interface'));
  };
  // The browser may answer before its page exists, so the list is asked for until the page is in
  // it.
  let [target] = await listPages();
  for (; !target; [target] = await listPages()) await sleep(50);
  const page = await joinTarget(target.webSocketDebuggerUrl ?? '');
  // Reports the page's workers on this same socket. `joinTarget` notes their sessions, and
  // `collectGarbage` needs them to reach the workers.
  await page.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });

  return {
    /** As a double click on a file does. */
    open: (file: string) => once(spawn(process.execPath, [CORE, file], { env, stdio: 'ignore' }), 'exit'),
    run: (expression: string) => run(page, expression),
    // The double negation makes a plain boolean of it, since an element could not be sent back as
    // a value.
    until: (expression: string) => until(() => run(page, `!!(${expression})`)),
    type: (text: string) => page.send('Input.insertText', { text }),
    async press(key: string, modifiers = 0) {
      const text = key === 'Enter' ? '\r' : undefined;
      // Only Enter has a text with it. Other keys are sent as raw ones, so that Ctrl and F write
      // no letter.
      await page.send('Input.dispatchKeyEvent', { type: text ? 'keyDown' : 'rawKeyDown', key, text, modifiers });
      await page.send('Input.dispatchKeyEvent', { type: 'keyUp', key, modifiers });
    },
    control(key: string) {
      // Uses `this`, so it must be called on the program and not be passed on alone.
      return this.press(key, CONTROL);
    },
    /** In MB, without what nobody refers to any more. */
    async memory() {
      // What the first round sets free may let go of more.
      for (let round = 0; round < 2; round++) {
        // Core first, then the page with its workers. The wait after it gives the browser time to
        // hand the memory back.
        for (const { collectGarbage } of [coreSession, page]) await collectGarbage();
        await sleep(GIVEN_BACK_MS);
      }
      const sum = (pids: number[]) => pids.reduce((total, pid) => total + megabytes(pid), 0);
      // The browser is whatever the core has started, with all processes below it. The core itself
      // is counted apart.
      const browser = childrenOf(core.pid as number).flatMap(withDescendants);
      // Chromium names the kind of a process in its arguments. Renderers count as pages, the rest
      // as the browser.
      const pages = browser.filter(pid => readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes('--type=renderer'));
      return {
        core: sum([core.pid as number]),
        browser: sum(browser.filter(pid => !pages.includes(pid))),
        pages: sum(pages),
      };
    },
    async stop() {
      // Listens before the kill, so that the exit can't be missed.
      const ended = once(core, 'exit');
      // It would wait for its debugger to leave.
      coreSession.leave();
      core.kill();
      await ended;
      // Only after the core has ended. The retries help where files still change while the folder
      // is being removed.
      rmSync(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    },
  };
}

async function until(isSo: () => unknown) {
  // Looks first and waits afterwards, so something that is already so costs no pause. It looks
  // again every 20 ms and gives up after two minutes.
  for (const latest = performance.now() + LONGEST_WAIT_MS; !(await isSo()); await sleep(20)) {
    if (performance.now() > latest) throw new Error(`The program is never so: ${isSo}`);
  }
}

interface Answer {
  id?: number;
  method?: string;
  params?: { sessionId: string };
  result?: Record<string, unknown>;
  error?: unknown;
}

/**
 * Speaks the debugging protocol over one socket: `send` numbers each request and waits until the
 * answer with that number comes in. Events arrive on the same socket without a number. The core
 * and the page are both joined this way.
 */
async function joinTarget(address: string) {
  const socket = new WebSocket(address);
  await once(socket, 'open');
  const waiting = new Map<number | undefined, (answer: Answer) => void>();
  /** Their sessions. */
  const workers = new Set<string>();
  socket.on('message', data => {
    const answer = JSON.parse(String(data)) as Answer;
    const { id, method, params } = answer;
    // Events keep the set of workers up to date, so that it holds only those still attached.
    if (params && method === 'Target.attachedToTarget') workers.add(params.sessionId);
    if (params && method === 'Target.detachedFromTarget') workers.delete(params.sessionId);
    waiting.get(id)?.(answer);
    waiting.delete(id);
  });
  let count = 0;
  async function send(method: string, params = {}, sessionId?: string) {
    // One count serves the page and its workers, so a number is never used twice on this socket.
    const id = ++count;
    socket.send(JSON.stringify({ id, method, params, sessionId }));
    // An answer can only come in on a later turn of the event loop, so it is early enough to
    // register for it after sending.
    const { result, error } = await new Promise<Answer>(resolve => waiting.set(id, resolve));
    if (error) throw new Error(`${method}: ${JSON.stringify(error)}`);
    return result ?? {};
  }
  return {
    send,
    async collectGarbage() {
      // A worker may end meanwhile.
      const ofWorker = (id: string) => Promise.race([send('HeapProfiler.collectGarbage', {}, id), sleep(2000)]);
      // One that fails doesn't stop the others. A worker that has ended may never answer, so each
      // gets two seconds at most.
      await Promise.allSettled([send('HeapProfiler.collectGarbage'), ...[...workers].map(ofWorker)]);
    },
    leave: () => socket.terminate(),
  };
}

async function run({ send }: Session, expression: string) {
  // Waits for a promise to settle, and sends the value itself instead of a reference to it.
  const { result } = await send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
  // Without a result this gives undefined, which `until` takes as not yet so.
  return Object(result).value;
}

/**
 * Linux lists children under the thread that started them, so the lists of all threads are joined.
 * Each list ends in a space, and the filter drops the empty piece this leaves.
 */
const childrenOf = (pid: number) =>
  readdirSync(`/proc/${pid}/task`)
    .flatMap(thread => readFileSync(`/proc/${pid}/task/${thread}/children`, 'utf8').split(' '))
    .filter(Boolean)
    .map(Number);

/**
 * The process itself comes first, followed by its children and theirs, down to those without any.
 */
const withDescendants = (pid: number): number[] => [pid, ...childrenOf(pid).flatMap(withDescendants)];

/** Of a process alone: what it shares depends on who else runs. */
const megabytes = (pid: number) =>
  Number(/^Private_Dirty:\s*(\d+)/m.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1]) / 1024;
