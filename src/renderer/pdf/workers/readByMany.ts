import type { Pages } from '../../../core/document/pageList';
import { groupBy } from '../../../shared/groupBy';
import type { DocumentSource } from '../opening/source';
import { blobOf } from './blobOf';
import { unlessAborted } from './unlessAborted';

/** Each takes its time until it reads fast. */
const MOST_WORKERS = 4;
/** From so many more pages on, another one is worth its start. */
const PAGES_FOR_ONE = 90;
/** Each has the whole file, and makes more of it. */
const MOST_BYTES = 200 * 1024 ** 2;
const PAGES_AT_ONCE = 30;
/** Whoever waits for the first of them has an answer soon. */
const FIRST_PAGES = 5;

/** A worker that has one file open at a time. */
export interface FileReader<Answer> {
  open(file: Blob, password: string | undefined): Promise<unknown>;
  read(some: Pages): Promise<Answer>;
  end(): void;
}

interface Reading<Answer> {
  source(id: string): DocumentSource | undefined;
  signal: AbortSignal;
  start(): FileReader<Answer>;
  /** Some pages at a time, in no order. */
  onRead(some: Pages, answer: Answer): Promise<void>;
}

interface Chunk {
  from: DocumentSource;
  some: Pages;
}

/** Has several workers look through all pages. */
export async function readByMany<Answer>(pages: Pages, { source, signal, start, onRead }: Reading<Answer>) {
  const chunks: Chunk[] = [...groupBy(pages, ({ sourceId }) => sourceId)].flatMap(([id, own]) => {
    const from = source(id);
    return from ? chunksOf(own).map(some => ({ from, some })) : [];
  });
  const largest = chunks.reduce((most, { from }) => Math.max(most, from.bytes.length), 1);
  const files = new Map<DocumentSource, Promise<Blob>>();
  function fileOf(from: DocumentSource) {
    const file = files.get(from) ?? blobOf(from.bytes);
    files.set(from, file);
    return file;
  }

  let tellOpened = () => {};
  const oneHasOpened = new Promise<void>(resolve => {
    tellOpened = resolve;
  });

  async function readOn() {
    const reader = start();
    let opened: DocumentSource | undefined;
    async function readNext() {
      // Pages are taken once their file is open: whoever needs them in their order would wait for it.
      for (let next = chunks[0]; next && next.from !== opened; next = chunks[0]) {
        const { from } = next;
        await reader.open(await fileOf(from), from.password);
        opened = from;
        tellOpened();
      }
      const some = chunks.shift()?.some;
      return some && { some, answer: await reader.read(some) };
    }
    function askNext() {
      const next = unlessAborted(signal, readNext());
      // Who waits for it hears of its failure.
      next.catch(() => {});
      return next;
    }
    try {
      let next = askNext();
      for (let read = await next; read; read = await next) {
        // The worker goes on while the page takes over what was found.
        next = askNext();
        await onRead(read.some, read.answer);
      }
    } finally {
      reader.end();
    }
  }
  const cores = navigator.hardwareConcurrency || 2;
  const useful = Math.min(MOST_WORKERS, cores - 1, chunks.length, Math.ceil(pages.length / PAGES_FOR_ONE));
  const count = Math.max(1, Math.min(useful, Math.floor(MOST_BYTES / largest)));
  // Starting together, they would take each other's time, and the first answer would come late.
  const first = readOn();
  const others = Array.from({ length: count - 1 }, () => Promise.race([oneHasOpened, first]).then(readOn));
  await Promise.all([first, ...others]);
}

function chunksOf(pages: Pages) {
  const chunks: Pages[] = [pages.slice(0, FIRST_PAGES)];
  for (let at = FIRST_PAGES; at < pages.length; at += PAGES_AT_ONCE) chunks.push(pages.slice(at, at + PAGES_AT_ONCE));
  return chunks;
}
