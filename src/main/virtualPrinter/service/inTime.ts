import { setTimeout as delay } from 'node:timers/promises';
import { codedError } from '../../saving/writeError';

/** In ms. A server that has gone away may keep the user waiting for minutes. */
const PATIENCE = 10_000;

/** What a folder answers. Fails as a lost connection does when that takes too long. */
export async function inTime<Result>(work: Promise<Result>): Promise<Result> {
  const answered = new AbortController();
  const late = delay(PATIENCE, undefined, { signal: answered.signal }).then(() => {
    throw codedError('ETIMEDOUT', 'the folder does not answer');
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    answered.abort();
  }
}
