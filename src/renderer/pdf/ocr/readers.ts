import { t } from '../../i18n';
import { startWorker } from '../workers/startWorker';
import { unlessAborted } from '../workers/unlessAborted';
import { forgetFiles } from './pageToRead';
import { pagesAtATime } from './readPagesSideBySide';

/** So long a worker is kept that has nothing to do: it takes some 150 MB, and a second to start. */
const PATIENCE_MS = 15_000;

type Reader = ReturnType<typeof startReader>;

/** With the timers that end them. */
const idle = new Map<Reader, ReturnType<typeof setTimeout>>();
let busy = 0;
const waiting: (() => void)[] = [];

function startReader() {
  const reader = startWorker('recognition', { gone: () => void idle.delete(reader) });
  return reader;
}

function takeReader() {
  const [reader = startReader()] = idle.keys();
  clearTimeout(idle.get(reader));
  idle.delete(reader);
  return reader;
}

function rest() {
  if (!busy && !idle.size) forgetFiles();
}

function endIdle(reader: Reader) {
  reader.end();
  rest();
}

/**
 * Has a worker to itself for a while. There are as many as pages can be read side by side; who comes later waits. An abort
 * ends the worker, since nothing else stops its engine; so does a failure, after which the engine may fail for ever.
 */
export async function withReader<Result>(
  work: (call: Reader['call']) => Promise<Result>,
  signal?: AbortSignal,
  sayFailed = () => t('La reconnaissance du texte s’est interrompue.'),
): Promise<Result> {
  if (busy >= pagesAtATime()) await new Promise<void>(resolve => waiting.push(resolve));
  else busy++;
  try {
    signal?.throwIfAborted();
    const reader = takeReader();
    try {
      const result = await unlessAborted(signal, work(reader.call));
      idle.set(reader, setTimeout(endIdle, PATIENCE_MS, reader));
      return result;
    } catch (error) {
      reader.end();
      throw signal?.aborted ? error : new Error(sayFailed(), { cause: error });
    }
  } finally {
    const next = waiting.shift();
    if (next) next();
    else busy--;
    rest();
  }
}
