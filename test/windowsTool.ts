import { join } from 'node:path';
import { type RunTool, runTool } from '../src/main/tools/runTool';

/** What calls Windows for the built core. */
export const WINDOWS_TOOL = join(import.meta.dirname, '../dist/main/outils.js');

/** Runs one of its commands as the built core does, in a process of its own. */
export const runWindowsTool: RunTool = (command, args, options) =>
  runTool(command, args, { ...options, exe: WINDOWS_TOOL });
