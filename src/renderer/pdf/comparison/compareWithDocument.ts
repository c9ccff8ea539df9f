import type {
  CompareOptions,
  CompareOutcome,
  Difference,
  DiffPlace,
  PagePair,
} from '../../../core/comparison/difference';
import type { Rect } from '../../../core/document/geometry';
import type { Pages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { textViewFor } from '../editing/pageView';
import { type EngineDocument, loadPdf } from '../opening/engine';
import type { DocumentFile, DocumentSource } from '../opening/source';
import { pdfPageWords } from '../reading/pdfPageWords';

interface Watching {
  /** A sentence for the user. */
  onProgress?(text: string): void;
  signal?: AbortSignal;
}

interface Word {
  text: string;
  rect: Rect;
}

/** The document as it is now beside another PDF. */
export async function compareWithDocument(
  pages: Pages,
  source: (id: string) => DocumentSource | undefined,
  { bytes, password }: DocumentFile,
  options: CompareOptions = {},
  { onProgress, signal }: Watching = {},
): Promise<CompareOutcome> {
  const other = await loadPdf(bytes, password);
  try {
    const reference: Word[][] = [];
    for (let index = 0; index < other.pdf.numPages; index++) {
      signal?.throwIfAborted();
      onProgress?.(
        t('Lecture du document de référence : page {x}/{numPages}…', { x: index + 1, numPages: other.pdf.numPages }),
      );
      reference.push(await wordsOn(other.pdf, index));
    }
    const open: Word[][] = [];
    for (const [index, page] of pages.entries()) {
      signal?.throwIfAborted();
      onProgress?.(t('Lecture du document ouvert : page {x}/{length}…', { x: index + 1, length: pages.length }));
      const file = source(page.sourceId);
      const view = file && (await textViewFor(page, file));
      open.push(view ? await wordsOn(view.pdf, view.pageIndex) : []);
    }
    return compare(options.openIsOld ? [open, reference] : [reference, open], options);
  } finally {
    await other.destroy();
  }
}

async function wordsOn(pdf: EngineDocument, pageIndex: number): Promise<Word[]> {
  const found = await pdfPageWords(pdf, pageIndex);
  return found.map(({ text, x, y, width, height }) => ({ text, rect: [x, y, x + width, y + height] }));
}

/** Page by page, in their order. */
function compare([older, newer]: [Word[][], Word[][]], options: CompareOptions): CompareOutcome {
  const differences: Difference[] = [];
  const pairs: PagePair[] = [];
  const placeOf = (page: number, words: readonly Word[]): DiffPlace => ({ page, rects: words.map(({ rect }) => rect) });
  for (let page = 0; page < Math.max(older.length, newer.length); page++) {
    const [old, now] = [older[page], newer[page]];
    const [gone, come] = [old ?? [], now ?? []].map((words, side, sides) => {
      const others = new Set(sides[1 - side]?.map(({ text }) => text));
      return words.filter(({ text }) => !others.has(text));
    }) as [Word[], Word[]];
    const kind = !old
      ? 'added'
      : !now
        ? 'removed'
        : gone.length && come.length
          ? 'changed'
          : come.length
            ? 'added'
            : 'removed';
    const isDifferent = !old || !now || gone.length + come.length > 0;
    pairs.push({
      older: old ? page : null,
      newer: now ? page : null,
      status: !old ? 'added' : !now ? 'removed' : isDifferent ? 'different' : 'identical',
      differences: isDifferent ? [differences.length] : [],
    });
    if (!isDifferent) continue;
    differences.push({
      kind,
      older: old ? [placeOf(page, gone)] : [],
      newer: now ? [placeOf(page, come)] : [],
      before: gone.map(({ text }) => text).join(' '),
      after: come.map(({ text }) => text).join(' '),
      ...((!old || !now) && { wholePage: true }),
    });
  }
  const count = (words: Word[][]) => words.reduce((sum, { length }) => sum + length, 0);
  return {
    differences,
    pairs,
    words: { added: 0, removed: 0, formatted: 0, identical: count(newer) },
    pageCount: { older: older.length, newer: newer.length },
    options,
  };
}
