// The index that a document carries itself.
import type { IndexedContent } from '../../../../core/search/embeddedIndex';
import { FULL_CONTENT } from '../../../../core/search/indexedKinds';
import { readEmbeddedIndex } from '../../../../core/search/storedIndex';
import { t } from '../../../i18n';
import { inFileWorkers } from '../../../pdf/fileSearch/inFileWorkers';
import { editableDoc } from '../../../pdf/opening/source';
import { handOver } from '../../../pdf/workers/handOver';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { embeddedIndexState, type OtherIndexes } from '../../../state/search/textIndexes';
import type { AppWindow } from '../../../window/appWindow';

/** Looks for indexes that the document has not taken over: those of other programs, and those that are out of date. */
export async function lookForOthers(app: AppWindow) {
  // Null tells the dialog that the look is under way, and takes away the answer of an earlier one.
  app.set(embeddedIndexState, { others: null });
  const { extras, sources } = app.get(documentState);
  const found = new Set<OtherIndexes>();
  // With an index of its own the document's sources are not opened at all, and the answer is none.
  if (!extras.embeddedIndex)
    for (const source of sources) {
      // A source that can't be opened or read counts as one without an index, so it does not end
      // the look at the others.
      const index = await editableDoc(source)
        .then(readEmbeddedIndex)
        .catch(() => null);
      if (index?.kind === 'other') found.add('other');
      else if (index && !index.valid) found.add('stale');
    }
  // One answer stands for all sources, and other goes before stale: a document put together from
  // one of each is told to have another program's index.
  app.set(embeddedIndexState, { others: found.has('other') ? 'other' : found.has('stale') ? 'stale' : 'none' });
}

/** Makes an index of the document as it is now. It fails with the signal's reason once that is aborted. */
export async function createEmbeddedIndex(
  app: AppWindow,
  onPage: (done: number, count: number) => void,
  signal: AbortSignal,
) {
  // The page ids below come from this moment, not from after the awaits. A page removed during the
  // indexing therefore shows up as a change in the dialog.
  const { pages, extras } = app.get(documentState);
  // The former index is left out of the bytes from which the new one is made.
  const { bytes } = await app.doc.build(undefined, { plain: true, signal, extras: { ...extras, embeddedIndex: null } });
  let content: IndexedContent | Error | undefined;
  // The worker queue is made for many files; here it gets a single one, already in memory, so its
  // size is its length and no reading is needed.
  await inFileWorkers<Uint8Array, IndexedContent>([bytes], {
    sizeOf: async ({ length }) => length,
    read: async bytes => ({ bytes, gaps: [] }),
    ask: (call, _file, { bytes, gaps }) => call('extract', handOver(bytes), gaps, FULL_CONTENT),
    onPage,
    // Success and failure both arrive here, so the answer is kept and judged once the queue has
    // ended.
    onEnd(_index, answer) {
      content = answer;
    },
    signal,
  });
  // Thrown on to the caller, whose catch shows it; the extras then remain as they were.
  if (!content || content instanceof Error) throw content;
  const embeddedIndex = { created: new Date().toISOString(), pageIds: pages.map(({ id }) => id), content };
  // Builds on the extras as they are now, so other changes made to them during the indexing are
  // kept.
  app.doc.updateExtras(extras => ({ ...extras, embeddedIndex }));
  setStatus(
    app,
    t('Index incorporé prêt ({count} page(s)) : il sera écrit dans le PDF à l’enregistrement.', {
      count: pages.length,
    }),
  );
}

export function removeEmbeddedIndex(app: AppWindow) {
  app.doc.updateExtras(extras => ({ ...extras, embeddedIndex: null }));
  // Settles the answer without looking at the sources again, so the dialog goes straight to saying
  // that there is no index.
  app.set(embeddedIndexState, { others: 'none' });
  setStatus(app, t('Index incorporé supprimé : il sera retiré du PDF à l’enregistrement.'));
}
