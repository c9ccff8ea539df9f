import type { SoughtText } from '../../../../core/advancedEditor/changes/occurrences';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { groupBy } from '../../../../shared/groupBy';
import type { DocumentSource } from '../../../pdf/opening/source';
import { blobOf } from '../../../pdf/workers/blobOf';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import type { FoundOnPage, SoughtPage } from './paragraphFinder';
import { startFinder } from './startFinder';

/** Each takes its time until it reads fast. */
const MOST_WORKERS = 4;
/** From so many more pages on, another one is worth its start. */
const PAGES_FOR_ONE = 90;
/** Each has the whole file, and makes more of it. */
const MOST_BYTES = 200 * 1024 ** 2;
const PAGES_AT_ONCE = 30;

interface Finding {
  source(id: string): DocumentSource | undefined;
  sought: SoughtText;
  signal: AbortSignal;
  /** Some pages at a time, in no order. */
  onRead(pages: readonly ReadPage[]): Promise<void>;
}

export interface ReadPage extends FoundOnPage {
  page: PageRef;
}

interface Chunk {
  from: DocumentSource;
  some: Pages;
}

/** Looks for a text in the paragraphs of all pages, many at a time. */
export async function findParagraphs(pages: Pages, { source, sought, signal, onRead }: Finding) {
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

  async function readOn() {
    const { call, end } = startFinder();
    let opened: DocumentSource | undefined;
    async function read({ from, some }: Chunk) {
      if (from !== opened) await call('open', await fileOf(from), from.password);
      opened = from;
      return { some, found: await call('find', some.map(soughtPage), sought) };
    }
    function askNext() {
      const next = chunks.shift();
      const answer = next && unlessAborted(signal, read(next));
      // Who waits for it hears of its failure.
      answer?.catch(() => {});
      return answer;
    }
    try {
      for (let now = askNext(); now; ) {
        const { some, found } = await now;
        // The worker goes on while the page takes over what was found.
        now = askNext();
        await onRead(some.map((page, index) => ({ page, ...(found[index] as FoundOnPage) })));
      }
    } finally {
      end();
    }
  }
  const cores = navigator.hardwareConcurrency || 2;
  const useful = Math.min(MOST_WORKERS, cores - 1, chunks.length, Math.ceil(pages.length / PAGES_FOR_ONE));
  const count = Math.max(1, Math.min(useful, Math.floor(MOST_BYTES / largest)));
  await Promise.all(Array.from({ length: count }, readOn));
}

const chunksOf = (pages: Pages) =>
  Array.from({ length: Math.ceil(pages.length / PAGES_AT_ONCE) }, (_, at) =>
    pages.slice(at * PAGES_AT_ONCE, (at + 1) * PAGES_AT_ONCE),
  );

function soughtPage({ pageIndex, textEdits, hiddenTextGone }: PageRef): SoughtPage {
  const edits = textEdits.filter(edit => !isScanEdit(edit));
  return {
    pageIndex,
    hiddenTextGone,
    ...(edits.length > 0 && { texts: Object.fromEntries(edits.map(({ id, text }) => [id, text])) }),
  };
}
