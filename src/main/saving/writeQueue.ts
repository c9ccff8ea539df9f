import { resolve } from 'node:path';

/** Writes of the same file follow each other, those of other files run side by side. */
export function createWriteQueue() {
  /** Of each file, the write that came last. */
  const last = new Map<string, Promise<unknown>>();
  let active = 0;
  let waiting: (() => void)[] = [];

  async function run<Result>(path: string, task: () => Result | Promise<Result>): Promise<Result> {
    // On Windows two spellings that differ in case name one file.
    const file = resolve(path).toLowerCase();
    active++;
    const result = Promise.resolve(last.get(file)).then(task);
    const settled = result.catch(() => {});
    last.set(file, settled);
    await settled;

    if (last.get(file) === settled) last.delete(file);
    active--;
    if (active === 0) {
      const released = waiting;
      waiting = [];
      for (const release of released) release();
    }
    return result;
  }

  return {
    run,
    /** The writes running or waiting. */
    active: () => active,
    /** Once no write is under way. */
    whenIdle: () => (active === 0 ? Promise.resolve() : new Promise<void>(resolve => waiting.push(resolve))),
  };
}

/** Every write of a user's file goes through this one. */
export const documentQueue = createWriteQueue();
