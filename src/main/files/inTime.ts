import { codedError } from '../saving/writeError';

/** In ms. A server that has gone away may keep the user waiting for minutes. */
const PATIENCE = 10_000;

/** What a folder answers. Fails as a lost connection does when that takes too long. */
export const inTime = <Result>(work: Promise<Result>, patience = PATIENCE) =>
  new Promise<Result>((resolve, reject) => {
    const late = setTimeout(() => reject(codedError('ETIMEDOUT', 'the folder does not answer')), patience);
    void work.then(resolve, reject).finally(() => clearTimeout(late));
  });
