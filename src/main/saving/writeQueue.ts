import { resolve } from 'node:path';

/** Writes of the same file follow each other, those of other files run side by side. */
export function createWriteQueue() {
  /** Of each file, the write that came last. */
  const last = new Map<string, Promise<unknown>>();
  /** The writes running or waiting, each with the path that it was given. */
  const all = new Set<{ path: string }>();
  let waiting: (() => void)[] = [];

  async function run<Result>(path: string, task: () => Result | Promise<Result>): Promise<Result> {
    // On Windows two spellings that differ in case name one file.
    const file = resolve(path).toLowerCase();
    const write = { path };
    all.add(write);
    const result = Promise.resolve(last.get(file)).then(task);
    const settled = result.catch(() => {});
    last.set(file, settled);
    await settled;

    if (last.get(file) === settled) last.delete(file);
    all.delete(write);
    if (!all.size) {
      const released = waiting;
      waiting = [];
      for (const release of released) release();
    }
    return result;
  }

  return {
    run,
    /** Of the writes running or waiting. */
    paths: () => Array.from(all, ({ path }) => path),
    active: () => all.size,
    /** Once no write is under way. */
    whenIdle: () => (!all.size ? Promise.resolve() : new Promise<void>(resolve => waiting.push(resolve))),
  };
}

/** Every write of a user's file goes through this one. */
export const documentQueue = createWriteQueue();
