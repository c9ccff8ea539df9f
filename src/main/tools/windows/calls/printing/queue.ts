import { library, type WindowsCall } from '../library';
import { lastError } from '../windowsError';
import { openPrinter, readTable, textAt } from './spooler';

const spooler = library('winspool.drv');
const enumJobs: WindowsCall = spooler.func(
  'int32 __stdcall EnumJobsW(uintptr_t printer, uint32 first, uint32 most, uint32 level, void *table, uint32 size, _Out_ uint32 *needed, _Out_ uint32 *count)',
);
const setJob: WindowsCall = spooler.func(
  'int32 __stdcall SetJobW(uintptr_t printer, uint32 job, uint32 level, void *facts, uint32 order)',
);
const DELETE = 5;
/** There is no such job, or none any more. */
const UNKNOWN_JOB = 87;
const ALL = 0x7fffffff;

/** Size of a JOB_INFO_2, and places in it. */
const JOB = 160;
const [ID, USER, DOCUMENT, STATUS] = [0, 24, 32, 104];

/** The flags of a status, by the names of Windows. */
const STATES = Object.entries({
  Paused: 1,
  Error: 2,
  Deleting: 4,
  Spooling: 8,
  Printing: 0x10,
  Offline: 0x20,
  PaperOut: 0x40,
  // A job that the printer keeps may only be called retained after its print.
  Printed: 0x80 | 0x2000,
  Deleted: 0x100,
  Blocked: 0x200,
  UserIntervention: 0x400,
  Restart: 0x800,
});

function open(name: string) {
  const printer = openPrinter(name);
  if (!printer) throw lastError();
  return printer;
}

export function printJobs(name: string) {
  const printer = open(name);
  const { table, count } = readTable((...room) => enumJobs(printer, 0, ALL, 2, ...room));
  return readJobs(table, count);
}

export const readJobs = (table: Buffer, count: number) =>
  Array.from({ length: count }, (_, at) => {
    const job = table.subarray(at * JOB);
    const status = job.readUInt32LE(STATUS);
    return {
      id: job.readUInt32LE(ID),
      document: textAt(job, DOCUMENT),
      user: textAt(job, USER),
      status: STATES.flatMap(([state, flags]) => (status & flags ? [state] : [])).join(', '),
    };
  });

export function removeJobs(name: string, ids: readonly number[]) {
  const printer = open(name);
  const failures = ids.flatMap(id => {
    if (setJob(printer, id, 0, null, DELETE)) return [];
    const error = lastError();
    return error.code === UNKNOWN_JOB ? [] : [error];
  });
  // The others are gone all the same.
  if (failures[0]) throw failures[0];
}
