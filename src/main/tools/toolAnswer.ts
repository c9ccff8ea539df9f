import { t } from '../i18n';
import { TOOL_FAILURES, ToolError } from './toolError';

export interface ToolAnswer {
  /** 0: done; 1: the answer says in `error` why not. */
  code: 0 | 1;
  /** An object or a list. */
  data: unknown;
  /** All that the program wrote, progress lines included. */
  stdout: string;
}

/** With it and higher ones, Windows ends a program that has failed: 0xC0000005 after a wrong access to memory. */
const FIRST_CRASH = 0x80000000;

/** Reads what a program wrote until it ended; one that was killed has no exit code. */
export function toolAnswer(command: string, code: number | null, stdout: string): ToolAnswer {
  const data = parseAnswer(stdout);
  if (data && (code === 0 || code === 1)) return { code, data, stdout };
  if (code === null || code >= FIRST_CRASH) {
    const how = code === null ? 'sans code' : `code 0x${code.toString(16)}`;
    throw new ToolError('crash', `ostrel-outils ${command} : arrêt brutal (${how})`);
  }
  const error = errorOf(data);
  throw new ToolError(
    'output',
    `ostrel-outils ${command} : réponse inattendue (code ${code})${error && ` : ${error}`}`,
  );
}

function parseAnswer(stdout: string): object | null {
  const lines = stdout.split('\n').filter(line => !line.startsWith('@'));
  try {
    const data = JSON.parse(lines.join('\n').trim());
    return typeof data === 'object' ? data : null;
  } catch {
    return null;
  }
}

/** The reason that an answer gives for a failure, or nothing. */
export function errorOf(data: unknown): string {
  const { error }: { error?: unknown } = Object(data);
  return typeof error === 'string' ? error : '';
}

/** What a command that succeeded answered; for one that failed, throws its reason, translated where it is one of ours. */
export function toolData({ code, data }: ToolAnswer): unknown {
  if (code === 0) return data;
  throw new Error(t(errorOf(data) || TOOL_FAILURES.output));
}

/** The answer of a command that gives an object: anything else counts as an empty one. */
export function toolResult(answer: ToolAnswer): Record<string, unknown> {
  const data = toolData(answer);
  return Array.isArray(data) ? {} : Object(data);
}
