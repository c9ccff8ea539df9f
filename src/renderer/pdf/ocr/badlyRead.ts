import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { type Rect, shareInside } from '../../../core/geometry/geometry';
import type { OcrWord } from '../../../core/text/ocrWord';
import { wordsLeft } from '../../../core/text/scans/wordsLeft';
import { pageViewFor } from '../editing/pageView';
import type { DocumentSource } from '../opening/source';
import { pageIsScan, pageTextInfo } from '../reading/pageText';
import { pagesAtATime, readPagesSideBySide } from './readPagesSideBySide';
import { unreadAreas } from './recognize';

/** Of the words below it, half are wrong. */
const LEAST_CONFIDENCE = 60;
/** Of what is marked already. */
const COVERED = 0.7;
/** So far the text of a file may lie beside its letters, in shares of its height. */
const BESIDE = 0.3;

/** A worker takes as long to start as to look at so many. */
const PAGES_FOR_A_WORKER = 6;

/** By the words of a page, which it keeps until they change. */
const known = new WeakMap<readonly OcrWord[], readonly Rect[]>();

/**
 * The numbers of the scans whose text was recognised, but for some places, or badly: a name there escapes every search. What
 * will be redacted anyway doesn't count.
 */
export async function badlyRead(
  pages: Pages,
  source: (id: string) => DocumentSource | undefined,
  signal: AbortSignal,
  onPage?: (done: number) => void,
): Promise<number[]> {
  const { read, failed } = await readPagesSideBySide(
    pages,
    async page => {
      const file = source(page.sourceId);
      if (!file || !(await pageIsScan(file, page.pageIndex))) return false;
      const areas = await areasOn(page, file, signal);
      return areas.some(area => page.redactions.reduce((share, zone) => share + shareInside(area, zone), 0) < COVERED);
    },
    {
      signal,
      ...(onPage && { onPage }),
      atATime: Math.min(pagesAtATime(), Math.ceil(pages.length / PAGES_FOR_A_WORKER)),
    },
  );
  signal.throwIfAborted();
  return pages.flatMap(({ id }, index) => (read.get(id) || failed.has(id) ? index + 1 : []));
}

async function areasOn(page: PageRef, file: DocumentSource, signal: AbortSignal) {
  const words = wordsLeft(page);
  const areas = known.get(words) ?? (await lookAt(page, words, file, signal));
  known.set(words, areas);
  return areas;
}

async function lookAt(page: PageRef, words: readonly OcrWord[], file: DocumentSource, signal: AbortSignal) {
  const view = await pageViewFor(page, file);
  const { rects } = await pageTextInfo(view.pdf, view.pageIndex);
  const inFile = rects.map(([left, bottom, right, top]): Rect => {
    const beside = BESIDE * Math.min(right - left, top - bottom);
    return [left - beside, bottom - beside, right + beside, top + beside];
  });
  const sure = words.filter(({ confidence = 100 }) => confidence >= LEAST_CONFIDENCE).map(({ rect }) => rect);
  // Where nothing was recognised, the search says so itself.
  return sure.length + inFile.length ? unreadAreas(view, page.rotation, [...inFile, ...sure], signal) : [];
}
