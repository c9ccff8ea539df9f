import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { isProgramFile } from '../programFile';
import { ToolError } from './toolError';

const isWindows = process.platform === 'win32';
const SUFFIX = isWindows ? '.exe' : '';
/** Seen from the built core, `dist/main`. */
const FOLDER = join(import.meta.dirname, '../../resources/outils');
/** Which commands it runs itself, `windows/commands` tells. */
const OWN_PROGRAM = join(import.meta.dirname, 'outils.js');

/** Scanners with TWAIN drivers are asked by a program of 32 bits, as these are. */
const OF_32_BITS = ['twain-liste', 'twain-numeriser'];
/** It asks Windows for the rights of an administrator, which a script may not have. */
const ALONE = ['imprimante-changer'];

/** The program that runs a command, whether it is there or not. One in `resources/outils` comes before our own. */
export function toolPath(command = ''): string {
  const native = (name: string) => join(FOLDER, name + SUFFIX);
  if (OF_32_BITS.includes(command)) return native('ostrel-outils-32');
  const given = native('ostrel-outils');
  if (!isWindows || existsSync(given)) return given;
  return ALONE.includes(command) ? native(command) : OWN_PROGRAM;
}

/** Without it, what only the system can tell is not offered. */
export const hasHelper = (command?: string) => existsSync(toolPath(command));

export function requireTool(command: string, path: string) {
  if (existsSync(path)) return;
  throw new ToolError('absent', `ostrel-outils ${command} : programme d’aide introuvable (${path})`);
}

/** What the system has to start: a script needs Node.js, and the installed program's file has it within. */
export const launchOf = (path: string, command: string, args: string[]) =>
  path.endsWith('.js')
    ? { file: process.execPath, args: [isProgramFile ? '--outil' : path, command, ...args] }
    : { file: path, args: [command, ...args] };
