import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Starts without hardware acceleration and with the default display, for this launch only. */
export const SAFE_SWITCH = '--sans-echec';

/** The commands that a launch may ask for. */
export const SHORTCUT_COMMANDS = ['open', 'fromFile', 'add', 'scan', 'batch'] as const;
export type ShortcutCommand = (typeof SHORTCUT_COMMANDS)[number];

const isPdf = (argument: string) => argument.toLowerCase().endsWith('.pdf');

/**
 * The arguments as any core of this user understands them: PDF paths are made absolute by the launch that got them,
 * since the core that opens the files was started in another folder.
 */
export const readArguments = (args: readonly string[], folder: string) =>
  args.map(argument => (isPdf(argument) ? absolutePath(argument, folder) : argument));

export const pdfArgs = (args: readonly string[]) => args.filter(isPdf);

export function commandArg(args: readonly string[]): ShortcutCommand | null {
  for (const argument of args) {
    const command = SHORTCUT_COMMANDS.find(id => argument === `--commande=${id}`);
    if (command) return command;
  }
  return null;
}

const WINDOWS_PATH = /^([a-z]:[\\/]|\\\\)/i;

function absolutePath(argument: string, folder: string): string {
  if (WINDOWS_PATH.test(argument)) return argument;
  return resolve(folder, /^file:/i.test(argument) ? pathOfAddress(argument) : argument);
}

/** Many desktops hand files over as addresses. One that names no file here is reported later, when it can't be read. */
function pathOfAddress(address: string) {
  try {
    return fileURLToPath(address);
  } catch {
    return address;
  }
}
