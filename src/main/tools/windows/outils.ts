import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { spendHiddenWindow } from './calls/front';
import { library } from './calls/library';
import { showSharply } from './calls/sharpDialogs';
import type { Call, Command } from './command';

/** Each loads with its own file. */
const COMMANDS = import.meta.glob<{ default: Command }>(['./commands/*.ts', '!**/*.test.ts']);

const terminate: (process: number, code: number) => unknown = library('kernel32.dll').func(
  'int32 __stdcall TerminateProcess(intptr_t process, uint32 code)',
);
const THIS_PROCESS = -1;

/** Runs the command that the core asks for, and ends: drivers, mail programs and cards load their code into this process. */
async function run([name = '', ...options]: string[]) {
  const load = COMMANDS[`./commands/${name}.ts`];
  if (!load) throw new Error(`Commande inconnue : ${name}`);
  // Drivers and cards may show something in any of them.
  showSharply();
  spendHiddenWindow();
  const call: Call = {
    option(asked) {
      const at = options.indexOf(asked);
      return at < 0 ? '' : (options[at + 1] ?? '');
    },
    input: () => text(process.stdin),
    requests: () => createInterface(process.stdin),
    write,
  };
  return (await load()).default(call);
}

const write = (line: string) => new Promise<void>(resolve => process.stdout.write(`${line}\n`, () => resolve()));

/**
 * At once: what foreign code has left running does not keep the process, and none of it is asked to clean up, where
 * drivers crash or hang. The answer would count for nothing then.
 */
async function end(answer: unknown, code: number) {
  if (answer !== undefined) await write(JSON.stringify(answer));
  terminate(THIS_PROCESS, code);
}

run(process.argv.slice(2)).then(
  answer => end(answer, 0),
  error => end({ error: error instanceof Error ? error.message : String(error) }, 1),
);
