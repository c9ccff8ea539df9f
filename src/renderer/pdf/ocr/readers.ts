import { createCaller, type Reply } from '../../../shared/workerCalls';
import { t } from '../../i18n';
import { unlessAborted } from '../unlessAborted';
import type { PageReader } from './readingWorker';
import { pagesAtATime } from './readPages';

/** Each takes 150 MB. A start takes a fifth of a second. */
const PATIENCE_MS = 5000;

type Reader = ReturnType<typeof startReader>;

const idle = new Map<Reader, ReturnType<typeof setTimeout>>();
let busy = 0;
const waiting: (() => void)[] = [];

function startReader() {
  const worker = new Worker(new URL('./readingWorker.ts', import.meta.url), { type: 'module' });
  const { call, takeReply, giveUp } = createCaller<PageReader>(question => {
    const bitmaps = question.values.flatMap(value => ('bitmap' in value ? [value.bitmap] : []));
    worker.postMessage(question, bitmaps);
  });
  let isBroken = false;
  function end() {
    isBroken = true;
    worker.terminate();
  }
  worker.onmessage = ({ data }: MessageEvent<Reply>) => takeReply(data);
  worker.onerror = cause => {
    end();
    giveUp(new Error(t('La reconnaissance du texte s’est interrompue.'), { cause }));
  };
  return { call, end, isBroken: () => isBroken };
}

/**
 * Has a worker for a while. There are as many as pages can be read side by side; others wait for their turn. An abort ends the
 * worker: nothing else stops the engine.
 */
export async function withReader<Result>(
  work: (call: Reader['call']) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  if (busy >= pagesAtATime()) await new Promise<void>(resolve => waiting.push(resolve));
  else busy++;
  try {
    signal?.throwIfAborted();
    const [reader = startReader()] = idle.keys();
    clearTimeout(idle.get(reader));
    idle.delete(reader);
    try {
      return await unlessAborted(signal, work(reader.call));
    } catch (error) {
      if (signal?.aborted) reader.end();
      throw error;
    } finally {
      if (!reader.isBroken())
        idle.set(
          reader,
          setTimeout(() => idle.delete(reader) && reader.end(), PATIENCE_MS),
        );
    }
  } finally {
    const next = waiting.shift();
    if (next) next();
    else busy--;
  }
}
