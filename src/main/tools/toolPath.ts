import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { ToolError } from './toolError';

const SUFFIX = process.platform === 'win32' ? '.exe' : '';
export const TOOL_FILE = `ostrel-outils${SUFFIX}`;
/** The 32-bit build, for scanners with TWAIN drivers. */
export const TOOL32_FILE = `ostrel-outils-32${SUFFIX}`;

/** Seen from the built core, `dist/main`. */
const FOLDER = join(import.meta.dirname, '../../resources/outils');

export const toolPath = (file = TOOL_FILE) => join(FOLDER, file);

/** Without it, what only the system can tell is not offered. */
export const hasHelper = () => existsSync(toolPath());

export function requireTool(command: string, path: string) {
  if (existsSync(path)) return;
  throw new ToolError('absent', `ostrel-outils ${command} : programme d’aide introuvable (${path})`);
}
