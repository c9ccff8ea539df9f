import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import type { Slice } from '../../window/slices';
import type { FileList } from './fileList';

/** The state of a dialog that works on a list of files. */
export interface FileWork {
  files: Slice<FileList>;
  run: Slice<FileRun>;
}

export interface FileRun {
  phase: 'setup' | 'running' | 'finished';
  /** Of its files, by `keyOf`. */
  statuses: ReadonlyMap<string, BatchFileStatus>;
  /** How many files are in the run. */
  count: number;
  /** Null once it is asked to stop. */
  stop: (() => void) | null;
  /** What went wrong, or is to be known of the last action. */
  message: string;
}

export const NOT_RUN: FileRun = { phase: 'setup', statuses: new Map(), count: 0, stop: null, message: '' };

export const isToCheck = (status: BatchFileStatus) => status.state === 'done' && !!status.toCheck;

/** What has become of so many files until now. */
export function countStatuses(statuses: FileRun['statuses'], count: number) {
  const counts = { running: 0, done: 0, failed: 0, stopped: 0 };
  for (const { state } of statuses.values()) counts[state]++;
  const { done, failed } = counts;
  const toCheck = Array.from(statuses.values()).filter(isToCheck).length;
  return { done, failed, toCheck, ended: done + failed, isWhole: done + failed === count };
}

/** Soon for the first, which shows that it has begun. Then files report many steps a second, and nobody reads that fast. */
const FIRST_SHOWN_MS = 100;
const SHOWN_EACH_MS = 1000;

/** Notes what each file tells, and shows many at a time. */
export function gatherStatuses(show: (statuses: FileRun['statuses']) => void) {
  const known = new Map<string, BatchFileStatus>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wait = FIRST_SHOWN_MS;
  function showAll() {
    timer = undefined;
    wait = SHOWN_EACH_MS;
    show(new Map(known));
  }
  return {
    known,
    note(key: string, status: BatchFileStatus) {
      known.set(key, status);
      timer ??= setTimeout(showAll, wait);
    },
    end() {
      clearTimeout(timer);
      showAll();
    },
  };
}
