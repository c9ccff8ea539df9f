// The texts of a long document, read for its first search and kept for the next ones.
import { type EngineDocument, MAX_WHOLE_BYTES } from '../../opening/engine';
import type { DocumentSource } from '../../opening/source';
import { shareBytes } from '../../workers/shareBytes';
import { startWorker } from '../../workers/startWorker';
import type { ReadText } from './textReader';

const MOST_WORKERS = 4;
/** From so many pages on, another worker is worth its start. */
const PAGES_FOR_ONE = 50;
const PAGES_AT_ONCE = 25;
/** In less time than a worker starts, the engine has read all of a document: it has the file open. */
const SHORT = 100;
/** So many pages of a longer document the engine reads while the workers start. */
const READ_BY_ENGINE = 20;
/** After the last search: often the next one comes at once. */
const REST_MS = 2000;

export interface Wanted {
  pageIndex: number;
  take(text: ReadText): void;
}

interface FileTexts {
  /** By page. */
  texts: Map<number, Promise<ReadText>>;
  wanted: Wanted[];
  working: number;
  searches: number;
}

const files = new WeakMap<EngineDocument, FileTexts>();

/** What has been read here, or is being read. Nothing for a page that is left to the engine. */
export const readText = async (pdf: EngineDocument, pageIndex: number): Promise<ReadText | undefined> =>
  files.get(pdf)?.texts.get(pageIndex);

/** Reads these pages of a file where that is faster than by the engine. Who calls it tells when its search is over. */
export function readTexts(source: DocumentSource, pageIndices: readonly number[]): () => void {
  const file: FileTexts = files.get(source.pdf) ?? { texts: new Map(), wanted: [], working: 0, searches: 0 };
  files.set(source.pdf, file);
  const { texts, wanted } = file;

  const isLarge = source.bytes.length > MAX_WHOLE_BYTES;
  // To read a page, the engine asks for its pictures too.
  const ofEngine = isLarge ? 0 : pageIndices.length < SHORT ? SHORT : READ_BY_ENGINE;
  const missing = pageIndices.slice(ofEngine).filter(pageIndex => !texts.has(pageIndex));
  for (const pageIndex of missing) texts.set(pageIndex, new Promise(take => wanted.push({ pageIndex, take })));
  if (wanted.length && file.working === 0) void (isLarge ? readLarge : readByWorkers)(source, file);

  file.searches++;
  return () => {
    file.searches--;
    setTimeout(() => {
      if (file.searches) return;
      for (const { pageIndex, take } of wanted.splice(0)) {
        texts.delete(pageIndex);
        take(null);
      }
    }, REST_MS);
  };
}

async function readLarge(source: DocumentSource, file: FileTexts) {
  file.working++;
  try {
    const { readHere } = await import('./readHere');
    while (file.wanted.length) await readHere(source, file.wanted);
  } catch {
    leaveToEngine(file.wanted.splice(0));
  } finally {
    file.working--;
  }
}

async function readByWorkers(source: DocumentSource, file: FileTexts) {
  const most = Math.max(1, Math.min(MOST_WORKERS, (navigator.hardwareConcurrency || 2) - 1));
  const useful = Math.min(most, Math.ceil(file.wanted.length / PAGES_FOR_ONE));
  const shared = shareBytes(source.bytes);
  // Starting together, workers would take each other's time.
  await readOn(source, file, shared, () => {
    while (file.working < useful && file.wanted.length) void readOn(source, file, shared);
  });
}

async function readOn(
  { password, pdf }: DocumentSource,
  file: FileTexts,
  shared: Promise<Blob>,
  onOpened?: () => void,
) {
  file.working++;
  const { call, end } = startWorker('fileTexts', {});
  let some: Wanted[] = [];
  try {
    await call('open', await shared, password, pdf.numPages);
    onOpened?.();
    for (some = file.wanted.splice(0, PAGES_AT_ONCE); some.length; some = file.wanted.splice(0, PAGES_AT_ONCE)) {
      const read = await call(
        'read',
        some.map(({ pageIndex }) => pageIndex),
      );
      for (const [index, { take }] of some.entries()) take(read[index] ?? null);
    }
  } catch {
    leaveToEngine([...some, ...file.wanted.splice(0)]);
  } finally {
    file.working--;
    end();
  }
}

function leaveToEngine(pages: readonly Wanted[]) {
  for (const { take } of pages) take(null);
}
