export type Queue = <Result>(task: () => Result | Promise<Result>) => Promise<Result>;

/** Runs tasks one after the other. One that fails does not hold up the next. */
export function createQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return task => {
    const run = last.then(task);
    last = run.catch(() => {});
    return run;
  };
}
