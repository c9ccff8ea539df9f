import { basename } from 'node:path';
import { note } from '../journal/journal';
import { toolEndLine, toolJournalLine } from './toolJournal';
import { toolPath } from './toolPath';
import { ToolProcess } from './toolProcess';

/**
 * Starts a command that stays open: it answers each request line with one line, in order. The caller writes and reads
 * the lines, takes "error" and "exit", and kills the process that it no longer needs.
 */
export function startTool(command: string, args: string[] = [], { exe = toolPath(command) } = {}): ToolProcess {
  const file = basename(exe);
  const started = performance.now();
  const duration = () => performance.now() - started;
  const noteFailure = (error: Error) => note(...toolJournalLine(command, error, duration(), file));
  try {
    const tool = new ToolProcess(command, args, { file: exe, input: true });
    tool.once('error', noteFailure);
    tool.once('exit', (code, signal) => note(...toolEndLine(command, code, signal, duration(), file)));
    return tool;
  } catch (error) {
    noteFailure(error as Error);
    throw error;
  }
}
