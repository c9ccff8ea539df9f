import { nextTask } from '../../pdf/workers/nextTask';

/** Does works one by one, the newest first: who has just opened a menu doesn't wait for what is fetched ahead. */
export function newestFirst() {
  const waiting: (() => void)[] = [];
  return <Result>(work: () => Result | Promise<Result>) =>
    new Promise<Result>(resolve => {
      waiting.push(() => resolve((async () => work())()));
      void nextTask().then(() => waiting.pop()?.());
    });
}
