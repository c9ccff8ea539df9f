import { basename } from 'node:path';
import type { PrintRunResult } from '../../../bridge/printWindow';
import { jobDocumentName } from '../../../core/printProfiles/printNames';
import { isMissing } from '../../files/fileFacts';
import type { OwnWindow } from '../../shell/ownWindow';
import type { ReceivedPrint } from '../spool/spoolWatcher';
import { createWaitingPrints } from './waitingPrints';

export interface PrintJob extends ReceivedPrint {
  id: string;
  /** Of the printed document. */
  name: string;
  /** Counted while its window opens. */
  pages?: Promise<number>;
  window?: OwnWindow | undefined;
  /** How often its window has failed. */
  failures: number;
  making?: Promise<PrintRunResult> | undefined;
}

/** The prints of this run without an answer, and the list by which the next run finds them. `folder` is the program's profile. */
export function createPrintJobs(folder: string) {
  const jobs = new Map<string, PrintJob>();
  const waiting = createWaitingPrints(folder);
  const former = [...waiting.list()];
  let count = 0;

  function register(print: ReceivedPrint): PrintJob {
    const { path, jobName } = print;
    const name = jobName ? jobDocumentName(jobName) : basename(path).replace(/\.pdf$/i, '');
    const job: PrintJob = { ...print, id: String(++count), name, failures: 0 };
    jobs.set(job.id, job);
    return job;
  }

  return {
    register,
    /** For the next run, should this one end before there is a job. */
    keep: waiting.add,
    get: (id: string) => jobs.get(id),
    all: () => [...jobs.values()],
    /** Prints of an earlier run become jobs of this one. */
    async bringBack() {
      for (const print of former.splice(0)) {
        if (await isMissing(print.path)) waiting.remove(print.path);
        else register(print);
      }
    },
    /** To be called once the print's PDF is there, or nobody wants one. */
    forget(job: PrintJob, isSecret = false) {
      if (jobs.delete(job.id)) waiting.remove(job.path, isSecret);
    },
    /** Another place takes it, once, and has it when `take` settles. */
    handOver(job: PrintJob, take: () => Promise<void>) {
      if (jobs.delete(job.id)) void take().then(() => waiting.remove(job.path));
    },
    take: waiting.take,
    /** The paths of those that nobody has answered, or whose PDF could not be made. */
    wantedPrints: () => waiting.list().map(({ path }) => path),
  };
}
