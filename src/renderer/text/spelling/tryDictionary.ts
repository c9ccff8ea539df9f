import type { NamedFile } from '../../../core/spelling/dictionaryFiles';
import { inWorker } from '../../pdf/workers/startWorker';

/** The slowest that are known take 3 seconds. */
const PATIENCE_MS = 60_000;

/** Whether the engine can use a dictionary. It is tried apart, where it can take neither memory nor time from anybody. */
export const tryDictionary = (files: readonly NamedFile[]) =>
  inWorker('speller', { patienceMs: PATIENCE_MS }, ({ call }) => call('isUsable', files)).catch(() => false);
