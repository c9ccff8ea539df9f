import { copyFile, open, readdir, rename, stat, unlink } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { privateFolder } from '../../files/privateFolder';
import { fillFreeName } from '../../folders/freeNames';

/** A job of the printer, as the system's queue lists it. */
export interface SpoolJob {
  id: number;
  document: string;
  /** Perhaps with a domain before it. */
  user: string;
  printed: boolean;
}

/** One that has become this user's. */
export interface ReceivedPrint {
  path: string;
  /** Under which a program has sent it; empty when that is not known. */
  jobName: string;
}

export interface SpoolWatcherOptions {
  folder: string;
  /** Where the user's prints lie until they are made. */
  inbox: string;
  user: string;
  /** Undefined when the queue can't be read. */
  readJobs(): Promise<SpoolJob[] | undefined>;
  removeJobs(ids: readonly number[]): Promise<void>;
  onPrint(print: ReceivedPrint): void;
  onError(error: unknown): void;
  /** In ms. */
  interval?: number;
}

const INTERVAL = 1000;
const TAIL = 1024;

/** Takes the finished prints of its user out of the folder into which the printer writes. */
export class SpoolWatcher {
  #timer: NodeJS.Timeout | undefined;
  #busy = false;
  readonly #sizes = new Map<string, number>();

  constructor(readonly options: SpoolWatcherOptions) {}

  start() {
    this.#timer ??= setInterval(() => void this.tick(), this.options.interval ?? INTERVAL);
    void this.tick();
  }

  stop() {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  /** Looks once. */
  async tick() {
    if (this.#busy) return;
    this.#busy = true;
    const { folder, inbox, onPrint, onError } = this.options;
    try {
      for (const name of await readdir(folder).catch(() => [])) {
        if (!/\.pdf$/i.test(name)) continue;
        const path = join(folder, name);
        if (!(await this.#isComplete(path))) continue;
        const taken = await fillFreeName(join(await privateFolder(inbox), basename(path)), free => move(path, free));
        if (taken) onPrint({ path: taken, jobName: '' });
      }
    } catch (error) {
      onError(error);
    } finally {
      this.#busy = false;
    }
  }

  /** It has stopped growing, and has an end. */
  async #isComplete(path: string) {
    const { size } = await stat(path);
    const isStable = size > 0 && this.#sizes.get(path) === size;
    this.#sizes.set(path, size);
    if (!isStable) return false;
    const file = await open(path);
    try {
      const tail = Buffer.alloc(Math.min(TAIL, size));
      await file.read(tail, 0, tail.length, size - tail.length);
      return /%%EOF\s*$/.test(tail.toString('latin1'));
    } finally {
      await file.close();
    }
  }
}

async function move(from: string, to: string) {
  try {
    await rename(from, to);
  } catch {
    // Another disk.
    await copyFile(from, to);
    await unlink(from);
  }
}
