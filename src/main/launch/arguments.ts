import { existsSync } from 'node:fs';
import { isAbsolute, resolve, win32 } from 'node:path';
import { fileURLToPath } from 'node:url';
import { kindOfType } from '../../core/creation/fileKinds';
import { extensionOf } from '../../core/document/canOpenAttachment';

/** Starts without hardware acceleration and with the default display, for this launch only. */
export const SAFE_SWITCH = '--sans-echec';

/** Starts without a window, ready for what is printed, unless there is a file to open. */
export const BACKGROUND_SWITCH = '--imprimante';

/** The commands that a launch may ask for. */
export const SHORTCUT_COMMANDS = ['open', 'fromFile', 'add', 'scan', 'batch'] as const;
export type ShortcutCommand = (typeof SHORTCUT_COMMANDS)[number];

/** The program opens it, as a PDF if it is none. Of what lies on disk and has no type that it knows, it says why not. */
const isFile = (argument: string) =>
  !!kindOfType(extensionOf(argument)) || (isAbsolute(argument) && existsSync(argument));

/**
 * The arguments as any core of this user understands them: paths are made absolute by the launch that got them,
 * since the core that opens the files was started in another folder.
 */
export const readArguments = (args: readonly string[], folder: string) =>
  args.map(argument => {
    const path = absolutePath(argument, folder);
    return argument && isFile(path) ? path : argument;
  });

export const fileArgs = (args: readonly string[]) => args.filter(isFile);

export const isBackgroundStart = (args: readonly string[]) => args.includes(BACKGROUND_SWITCH) && !args.some(isFile);

export function commandArg(args: readonly string[]): ShortcutCommand | null {
  for (const argument of args) {
    const command = SHORTCUT_COMMANDS.find(id => argument === `--commande=${id}`);
    if (command) return command;
  }
  return null;
}

const WINDOWS_PATH = /^([a-z]:[\\/]|\\\\)/i;

function absolutePath(argument: string, folder: string): string {
  if (WINDOWS_PATH.test(argument)) return win32.normalize(argument);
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
