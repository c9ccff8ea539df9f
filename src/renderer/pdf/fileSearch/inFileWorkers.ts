import type { Unread } from '../../../bridge/files';
import type { LeanFile } from '../../../bridge/leanFile';
import { t } from '../../i18n';
import { createRoom } from '../workers/createRoom';
import { type Started, startWorker } from '../workers/startWorker';
import { unlessAborted } from '../workers/unlessAborted';

/** A worker takes its time until it reads fast, and some 50 MB. */
const MOST_WORKERS = 4;
/** After a search there often is another one, for which they are warm. */
const REST_MS = 30_000;
/** So much all files that are being read may have. A larger one is read alone. */
const MOST_BYTES = 160 * 1024 ** 2;
/** Without a sign of life of a worker, which a damaged page can hold for ever. */
const PATIENCE_MS = 60_000;

const REASONS: Readonly<Record<Unread, string>> = {
  gone: t('introuvable : il a peut-être été déplacé ou supprimé'),
  locked: t('ouvert dans un autre logiciel, ou vous n’avez pas le droit de le lire'),
  broken: t('illisible sur le disque'),
};

export interface FileSource<File> {
  /** In bytes, as far as it is known. */
  sizeOf(file: File): Promise<number>;
  /** The bytes go over to a worker: nobody else may need them. */
  read(file: File): Promise<LeanFile | Unread>;
}

type Call = Started<'fileSearch'>['call'];

interface FileWork<File, Answer> extends FileSource<File> {
  /** Each worker is told once what to do, then asked for one file after the other. */
  prepare?(call: Call): Promise<unknown>;
  ask(call: Call, file: File, content: LeanFile): Promise<Answer>;
  onStart?(file: File): void;
  /** Now and then, while a long file is being read. */
  onPage?(done: number, count: number): void;
  /** In the order in which they are done. A failure says why, in the words of a user. */
  onEnd(index: number, answer: Answer | Error): void;
  signal: AbortSignal;
}

/** Has several files read at a time, with little memory. It fails with the signal's reason once that is aborted. */
export async function inFileWorkers<File, Answer>(files: readonly File[], work: FileWork<File, Answer>) {
  const { signal, onEnd } = work;
  signal.throwIfAborted();
  const enter = createRoom(MOST_BYTES);
  let next = 0;

  /** Nothing when there is none left. */
  function readNext() {
    const index = next++;
    const file = files[index];
    if (file === undefined) return undefined;
    const reading = unlessAborted(signal, work.sizeOf(file).then(enter)).then(async hold => {
      const content = await unlessAborted(signal, work.read(file)).catch((error: Error) => error);
      // What is left out takes no memory.
      if (typeof content === 'object' && 'bytes' in content) hold(content.bytes.length);
      return { leave: () => hold(0), content };
    });
    // Who asks for it hears of its failure.
    reading.catch(() => {});
    return { index, file, reading };
  }

  async function readOn() {
    let worker: Reader | undefined;
    async function ask(file: File, content: LeanFile | Unread | Error) {
      if (content instanceof Error) throw content;
      if (typeof content === 'string') throw new Error(REASONS[content]);
      if (!worker?.isAlive()) {
        worker = takeWorker(work.onPage);
        await work.prepare?.(worker.call);
      }
      return work.ask(worker.call, file, content);
    }
    try {
      for (let now = readNext(); now; ) {
        const { index, file, reading } = now;
        const { leave, content } = await reading;
        // It comes from the disk while the worker is busy.
        now = readNext();
        work.onStart?.(file);
        const answer = await unlessAborted(signal, ask(file, content)).catch((error: Error) => error);
        leave();
        signal.throwIfAborted();
        onEnd(index, answer);
      }
    } finally {
      if (signal.aborted) worker?.end();
      else if (worker?.isAlive()) rest(worker);
    }
  }
  const cores = Math.max((navigator.hardwareConcurrency || 2) - 1, 1);
  await Promise.all(Array.from({ length: Math.min(cores, MOST_WORKERS, files.length) }, readOn));
}

type Reader = ReturnType<typeof startReader>;
type OnPage = FileWork<unknown, unknown>['onPage'];

/** The workers that have nothing to do, each with the timer that will end it. */
const resting = new Map<Reader, ReturnType<typeof setTimeout>>();

function takeWorker(onPage: OnPage) {
  const [worker = startReader()] = resting.keys();
  clearTimeout(resting.get(worker));
  resting.delete(worker);
  worker.onPage = onPage;
  return worker;
}
function rest(worker: Reader) {
  const end = () => {
    resting.delete(worker);
    worker.end();
  };
  resting.set(worker, setTimeout(end, REST_MS));
}

function startReader() {
  let isAlive = true;
  const { call, end } = startWorker('fileSearch', {
    patienceMs: PATIENCE_MS,
    brokenOff: () => t('sa lecture s’est interrompue'),
    gone() {
      isAlive = false;
    },
    page: {
      async onPage(done, count): Promise<void> {
        started.onPage?.(done, count);
      },
    },
  });
  const started = { call, end, isAlive: () => isAlive, onPage: undefined as OnPage };
  return started;
}
