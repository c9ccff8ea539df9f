import type { PrinterState } from '../../../bridge/virtualPrinter';
import { isRecord, parseJson } from '../../../shared/json';
import type { SpoolJob } from '../spool/printOwners';
import { obstacleText } from './obstacleText';

/** With this code an installation ends that finds no driver. */
const NO_DRIVER = 3;

export function parsePrinterState(output: string): PrinterState | null {
  const state = parseBetween(output, '{', '}');
  if (!isRecord(state) || typeof state.installed !== 'boolean') return null;
  const { installed, healthy, driver, spool, obstacle } = state;
  return {
    installed,
    healthy: healthy === true,
    driver: driver === true,
    spool: typeof spool === 'string' ? spool : '',
    obstacle: obstacleText(obstacle ?? (driver !== true && NO_DRIVER)) ?? '',
  };
}

/** Undefined for what is no list. */
export function parseJobs(output: string): SpoolJob[] | undefined {
  const jobs = parseBetween(output, '[', ']');
  if (!Array.isArray(jobs)) return undefined;
  return jobs.flatMap((job: unknown) => {
    if (!isRecord(job) || typeof job.id !== 'number') return [];
    const { id, document, user, status } = job;
    return { id, document: String(document ?? ''), user: String(user ?? ''), printed: isPrinted(String(status ?? '')) };
  });
}

const isPrinted = (status: string) => /\bPrinted\b/i.test(status) && !/\b(Printing|Spooling)\b/i.test(status);

/** Progress lines may stand around the answer. */
function parseBetween(output: string, first: string, last: string): unknown {
  const [from, to] = [output.indexOf(first), output.lastIndexOf(last)];
  return from < 0 || to < from ? undefined : parseJson(output.slice(from, to + 1));
}
