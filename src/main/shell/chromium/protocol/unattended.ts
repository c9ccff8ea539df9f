import { logError } from '../../../journal/errorLog';
import { TargetGone } from './protocol';

/** Lets work go on that nobody waits for. What has gone meanwhile needs none; any other failure is logged. */
export function unattended(work: Promise<unknown>) {
  work.catch((failure: Error) => {
    if (failure instanceof TargetGone) return;
    logError({ source: 'navigateur', message: failure.message, detail: failure.stack });
  });
}
