import { spawnSync } from 'node:child_process';
import { basename } from 'node:path';
import { note } from '../journal/journal';
import { releaseOwner } from './releaseOwner';
import { type ToolAnswer, toolAnswer } from './toolAnswer';
import { ToolError, toolLaunchError } from './toolError';
import { toolJournalLine } from './toolJournal';
import { launchOf, requireTool, toolPath } from './toolPath';
import { ToolProcess } from './toolProcess';

/** In ms. */
const DEFAULT_TIMEOUT = 30_000;

export interface RunOptions {
  /** In ms, from the creation of the process or from its "@pret"; 0 waits without end. */
  timeout?: number;
  /** In ms: how long the program may take to show its dialog, which it tells with "@pret". */
  readyTimeout?: number;
  /**
   * In ms, in place of the others: how long the program may say nothing while it works. From "@pret" to "@ferme" its user
   * has all the time he wants.
   */
  silence?: number;
  /** Added to the core's own environment. */
  env?: Record<string, string>;
  /** What the program reads on its standard input. */
  input?: string;
  /** Gets each progress line, without its "@". */
  onSignal?: (signal: string) => void;
  /** Ends the program. */
  signal?: AbortSignal;
  /** Whatever the user does meanwhile comes first. */
  givesWay?: boolean;
  exe?: string;
}

/**
 * Runs one command of the helper program. Fails with a `ToolError` when there is no answer; one with code 1 is an
 * answer too, whose reason `toolData` throws.
 */
export async function runTool(command: string, args: string[] = [], options: RunOptions = {}): Promise<ToolAnswer> {
  const noteEnd = startRun(command, options.exe);
  try {
    const answer = await launchTool(command, args, options);
    noteEnd(answer);
    return answer;
  } catch (error) {
    await releaseOwner(options.env?.OSTREL_OWNER ?? args[args.indexOf('--fenetre') + 1]);
    noteEnd(error as Error);
    throw error;
  }
}

export type RunTool = typeof runTool;

/** Blocks the core until the program ends: for what must still happen while the core itself ends. */
export function runToolSync(
  command: string,
  args: string[] = [],
  options: Pick<RunOptions, 'timeout' | 'exe'> = {},
): ToolAnswer {
  const noteEnd = startRun(command, options.exe);
  try {
    const answer = launchToolSync(command, args, options);
    noteEnd(answer);
    return answer;
  } catch (error) {
    noteEnd(error as Error);
    throw error;
  }
}

function startRun(command: string, exe = toolPath(command)) {
  const started = performance.now();
  return (outcome: ToolAnswer | Error) =>
    note(...toolJournalLine(command, outcome, performance.now() - started, basename(exe)));
}

const late = (command: string, ms: number, wording = 'pas de réponse') =>
  new ToolError('timeout', `ostrel-outils ${command} : ${wording} en ${Math.round(ms / 1000)} s`);

async function launchTool(command: string, args: string[], options: RunOptions) {
  const {
    timeout = DEFAULT_TIMEOUT,
    readyTimeout = 0,
    silence = 0,
    env,
    input,
    onSignal,
    signal,
    givesWay,
    exe = toolPath(command),
  } = options;
  signal?.throwIfAborted();
  const tool = new ToolProcess(command, args, { file: exe, env, input: input !== undefined, givesWay });
  if (input !== undefined) tool.stdin.end(input);

  let timer: NodeJS.Timeout | undefined;
  let stdout = '';
  try {
    await new Promise<void>((resolve, reject) => {
      const limit = (ms: number, wording?: string) => {
        clearTimeout(timer);
        if (ms > 0) timer = setTimeout(() => reject(late(command, ms, wording)), ms);
      };
      const readSignals = createSignalReader(signal => {
        if (silence > 0) limit(signal === 'pret' ? 0 : silence);
        else if (signal === 'pret' && readyTimeout > 0) limit(timeout);
        onSignal?.(signal);
      });
      tool.once('created', () =>
        readyTimeout > 0 ? limit(readyTimeout, 'pas de boîte affichée') : limit(silence || timeout),
      );
      tool.once('error', reject);
      signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
      tool.stdout.on('data', (text: string) => {
        stdout += text;
        readSignals(text);
      });
      tool.stdout.once('end', resolve);
    });
  } catch (error) {
    tool.kill();
    tool.stdout.destroy();
    throw error;
  } finally {
    clearTimeout(timer);
  }
  return toolAnswer(command, tool.exitCode, stdout);
}

/** Tells each whole line that begins with "@", without it. */
function createSignalReader(tell: (signal: string) => void) {
  let begun = '';
  return (text: string) => {
    const lines = (begun + text).split('\n');
    const last = lines.pop() ?? '';
    // An answer can be one line of many megabytes: its first character is enough to pass it over.
    begun = last.startsWith('@') ? last : last.slice(0, 1);
    for (const line of lines) if (line.startsWith('@')) tell(line.slice(1).replace(/\r$/, ''));
  };
}

function launchToolSync(
  command: string,
  args: string[],
  { timeout = DEFAULT_TIMEOUT, exe = toolPath(command) }: RunOptions,
) {
  requireTool(command, exe);
  const { error, status, stdout } = spawnTool(launchOf(exe, command, args), timeout);
  // The time also runs out when another program holds the output open; the answer is there by then.
  if (error && status === null) {
    throw error.code === 'ETIMEDOUT' ? late(command, timeout) : toolLaunchError(command, error);
  }
  return toolAnswer(command, status, stdout);
}

function spawnTool({ file, args }: ReturnType<typeof launchOf>, timeout: number) {
  try {
    const { error, status, stdout } = spawnSync(file, args, {
      timeout,
      killSignal: 'SIGKILL',
      encoding: 'utf8',
      maxBuffer: Number.POSITIVE_INFINITY,
      stdio: ['ignore', 'pipe', 'ignore'],
      windowsHide: true,
    });
    return { error: error as NodeJS.ErrnoException | undefined, status, stdout };
  } catch (error) {
    return { error: error as NodeJS.ErrnoException, status: null, stdout: '' };
  }
}
