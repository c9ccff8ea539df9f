import type { FileWatch } from './fileInWork';

/** For work that tells how many pages are done: the user reads which one it is at. */
export const progressWatch = ({ signal, onStep }: FileWatch, textOf: (page: number, count: number) => string) => ({
  signal,
  onProgress: (done: number, count: number) => onStep(textOf(Math.min(Math.floor(done) + 1, count), count)),
});
