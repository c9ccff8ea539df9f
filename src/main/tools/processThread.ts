import { MessageChannel, type MessagePort, Worker } from 'node:worker_threads';
import { giveWay } from './giveWay';

interface Launch {
  file: string;
  args: string[];
  env: NodeJS.ProcessEnv;
  /** Connects standard input. */
  input: boolean;
  /**
   * The program starts further processes, which end with it. What it writes of its errors then belongs to its output.
   */
  group?: boolean;
  /** Whatever the user types or looks at comes first. */
  givesWay?: boolean | undefined;
}

/** What the thread tells of its process. After "refused" or "ended" it says nothing more. */
export type Report =
  | { is: 'created'; pid: number; ms: number }
  | { is: 'output'; text: string }
  | { is: 'refused'; code?: string | undefined; message: string }
  | { is: 'ended'; code: number | null; signal: string | null };

/** Text for standard input, which null closes. */
export type Order = { input: string | null } | 'kill';

/** As much of a thread as a port has too. */
export interface ProcessThread {
  postMessage(order: Order): void;
  on(event: 'message', take: (report: Report) => void): unknown;
  on(event: 'error' | 'exit', take: () => void): unknown;
  unref(): void;
}

/**
 * Antivirus and program control can hold up the creation of a process for seconds, and with it the thread that asks.
 * Each process therefore has a thread of its own, which ends with it.
 */
export function startThread(launch: Launch): ProcessThread {
  const code = `const { workerData, parentPort } = require('node:worker_threads');
    (${holdProcess})(workerData, parentPort, ${giveWay});`;
  try {
    return new Worker(code, { eval: true, workerData: launch });
  } catch {
    // The system has no thread left: the core creates the process itself.
    const { port1, port2 } = new MessageChannel();
    holdProcess(launch, port2, giveWay);
    return port1;
  }
}

/** Creates a process and watches it. The thread gets the text of this function alone: nothing around it exists there. */
function holdProcess(
  { file, args, env, input, group = false, givesWay }: Launch,
  core: MessagePort,
  lower: typeof giveWay,
) {
  const { spawn } = process.getBuiltinModule('node:child_process');
  /** In ms. After the end of the process, what it wrote last is read within this time. */
  const LAST_OUTPUT = 500;
  const report = (message: Report) => core.postMessage(message);
  const finish = (message: Report) => {
    report(message);
    core.close();
  };

  try {
    const asked = performance.now();
    const isWindows = process.platform === 'win32';
    const child = spawn(file, args, {
      env,
      windowsHide: true,
      detached: group && !isWindows,
      stdio: [input ? 'pipe' : 'ignore', 'pipe', group ? 'pipe' : 'ignore'],
    });
    if (givesWay && child.pid) lower(child.pid, group);
    const endGroup = () => {
      try {
        if (isWindows) {
          const taskkill = `${process.env.SystemRoot}\\System32\\taskkill.exe`;
          const end = spawn(taskkill, ['/pid', `${child.pid}`, '/t', '/f'], { windowsHide: true });
          end.once('error', () => child.kill('SIGKILL'));
        } else if (child.pid) process.kill(-child.pid, 'SIGKILL');
      } catch {
        // None of the processes is left.
      }
    };
    if (child.pid) report({ is: 'created', pid: child.pid, ms: performance.now() - asked });
    child.on('error', ({ code, message }: NodeJS.ErrnoException) => {
      if (!child.pid) finish({ is: 'refused', code, message });
    });
    child.once('exit', () => {
      if (group && !isWindows) endGroup();
      // A program that it started can hold the output open for as long as it runs.
      const late = setTimeout(() => {
        child.stdout?.destroy();
        child.stderr?.destroy();
      }, LAST_OUTPUT);
      child.once('close', (code, signal) => {
        clearTimeout(late);
        finish({ is: 'ended', code, signal });
      });
    });
    for (const output of [child.stdout, child.stderr])
      output?.setEncoding('utf8').on('data', text => report({ is: 'output', text }));
    // A program may end without reading.
    child.stdin?.on('error', () => {});
    core.on('message', (order: Order) => {
      if (order === 'kill' && group) endGroup();
      else if (order === 'kill') child.kill('SIGKILL');
      else if (order.input === null) child.stdin?.end();
      else child.stdin?.write(order.input);
    });
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    finish({ is: 'refused', code, message });
  }
}
