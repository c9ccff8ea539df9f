import { EventEmitter } from 'node:events';
import { basename } from 'node:path';
import { Readable, Writable } from 'node:stream';
import { note } from '../journal/journal';
import { type Order, type ProcessThread, type Report, startThread } from './processThread';
import { type ToolError, toolLaunchError } from './toolError';
import { toolHeldLine } from './toolJournal';
import { launchOf, requireTool } from './toolPath';

/** In ms. A process that took the system longer to create is worth a line in the journal. */
const SLOW_LAUNCH_MS = 2_000;

interface ToolStart {
  file: string;
  /** Added to the core's own environment. */
  env?: Record<string, string> | undefined;
  /** Connects standard input. */
  input: boolean;
  givesWay?: boolean | undefined;
}

interface ToolEvents {
  created: [];
  /** The process was not created, or the thread that watched it is gone. Nothing follows. */
  error: [ToolError];
  exit: [code: number | null, signal: string | null];
}

const running = new Set<ToolProcess>();
// Windows does this by itself, even for a core that was killed.
process.once('exit', () => {
  for (const tool of running) tool.killNow();
});

/** A process of the helper program. None outlives the core. */
export class ToolProcess extends EventEmitter<ToolEvents> {
  /** Ends once the process has ended and `exitCode` is known. */
  readonly stdout = new Readable({ encoding: 'utf8', read() {} });
  readonly stdin = new Writable({
    decodeStrings: false,
    write: (text, _encoding, done) => {
      this.#tell({ input: String(text) });
      done();
    },
    final: done => {
      this.#tell({ input: null });
      done();
    },
  });
  exitCode: number | null = null;
  readonly #command: string;
  readonly #file: string;
  readonly #thread: ProcessThread;
  #pid: number | undefined;

  constructor(command: string, args: string[], { file, env, ...start }: ToolStart) {
    requireTool(command, file);
    super();
    this.#command = command;
    this.#file = basename(file);
    this.#thread = startThread({ ...launchOf(file, command, args), env: { ...process.env, ...env }, ...start });
    running.add(this);

    this.#thread.on('message', report => this.#take(report));
    // The thread's exit follows, and is heard below.
    this.#thread.on('error', () => {});
    this.#thread.on('exit', () => this.#lose());
    this.#thread.unref();
  }

  kill() {
    this.#tell('kill');
  }

  /** Without the help of its thread. */
  killNow() {
    try {
      if (this.#pid) process.kill(this.#pid, 'SIGKILL');
    } catch {
      // The process has just ended.
    }
  }

  #tell(order: Order) {
    this.#thread.postMessage(order);
  }

  #take(report: Report) {
    switch (report.is) {
      case 'created':
        this.#pid = report.pid;
        if (report.ms >= SLOW_LAUNCH_MS) note(...toolHeldLine(this.#command, report.ms, this.#file));
        this.emit('created');
        break;
      case 'output':
        this.stdout.push(report.text);
        break;
      case 'refused':
        running.delete(this);
        this.emit('error', toolLaunchError(this.#command, report));
        break;
      case 'ended':
        running.delete(this);
        this.exitCode = report.code;
        this.stdout.push(null);
        this.emit('exit', report.code, report.signal);
    }
  }

  #lose() {
    if (!running.has(this)) return;
    this.killNow();
    this.#take({ is: 'refused', code: 'EWORKER', message: '' });
  }
}
