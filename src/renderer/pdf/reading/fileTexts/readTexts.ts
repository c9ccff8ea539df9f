// The texts of a long document, read by workers for its first search and kept for the next ones.
import { unpackItems } from '../../../../core/search/packedItems';
import type { PageTextItem } from '../../../../core/search/prepare';
import { type EngineDocument, MAX_WHOLE_BYTES } from '../../opening/engine';
import type { DocumentSource } from '../../opening/source';
import { shareTextOf } from './shareTextOf';
import { startReader } from './startReader';
import type { ReadText, SharedFile } from './textReader';

const MOST_WORKERS = 4;
/** From so many pages on, another worker is worth its start. */
const PAGES_FOR_ONE = 50;
const PAGES_AT_ONCE = 25;
/** In less time than a worker starts, the engine has read all of a document: it has the file open. */
const SHORT = 100;
/** Of a longer one it reads these meanwhile. */
const READ_BY_ENGINE = 20;
/** After the last search: often the next one comes at once. */
const REST_MS = 2000;

interface Wanted {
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

/** What workers have read, or are reading. Nothing for a page that is left to the engine. */
export async function readItems(pdf: EngineDocument, pageIndex: number): Promise<PageTextItem[] | undefined> {
  const text = await files.get(pdf)?.texts.get(pageIndex);
  return text ? unpackItems(text) : undefined;
}

/** Has workers read these pages of a file where that is faster. Who calls it tells when its search is over. */
export function readTexts(source: DocumentSource, pageIndices: readonly number[]): () => void {
  const file: FileTexts = files.get(source.pdf) ?? { texts: new Map(), wanted: [], working: 0, searches: 0 };
  files.set(source.pdf, file);
  const { texts, wanted } = file;

  // The engine would have to be given all pictures of a large file.
  const isLarge = source.bytes.length > MAX_WHOLE_BYTES;
  const ofEngine = isLarge ? 0 : pageIndices.length < SHORT ? SHORT : READ_BY_ENGINE;
  const missing = pageIndices.slice(ofEngine).filter(pageIndex => !texts.has(pageIndex));
  for (const pageIndex of missing) texts.set(pageIndex, new Promise(take => wanted.push({ pageIndex, take })));

  const most = Math.max(1, Math.min(MOST_WORKERS, (navigator.hardwareConcurrency || 2) - 1));
  const useful = Math.min(most, Math.ceil(wanted.length / PAGES_FOR_ONE));
  // Starting together, workers would take each other's time.
  if (useful > 0 && file.working === 0) {
    const shared = shareTextOf(source.bytes);
    void readOn(source, file, shared, () => {
      while (file.working < useful && wanted.length) void readOn(source, file, shared);
    });
  }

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

async function readOn(
  { password, pdf }: DocumentSource,
  file: FileTexts,
  shared: Promise<SharedFile>,
  onOpened?: () => void,
) {
  file.working++;
  const { call, end } = startReader();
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
    // The engine reads what is left.
    for (const { take } of [...some, ...file.wanted.splice(0)]) take(null);
  } finally {
    file.working--;
    end();
  }
}
