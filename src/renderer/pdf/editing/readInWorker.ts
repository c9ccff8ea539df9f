// The worker that reads pages for their editing: it starts with the first question, and ends when there are none for a
// while.
import type { PageAlone } from '../../../core/pdf/pageAlone';
import { t } from '../../i18n';
import { createPauses } from '../drawing/inTurn';
import { type DocumentSource, editableDoc } from '../opening/source';
import { startWorker } from '../workers/startWorker';
import { whileNeeded } from '../workers/whileNeeded';

/** So many the worker keeps. Others have to be handed over again. */
const MOST_PAGES = 16;

/**
 * One page handed to the worker. `questions` counts those still under way, and while there are any
 * the page is not forgotten.
 */
interface HeldPage {
  alone: Promise<PageAlone>;
  questions: number;
}

function startReader() {
  const gone = () => {
    // By now another reader may have taken the place, and that one must stay.
    if (reader === started) reader = undefined;
  };
  const brokenOff = () => t('La lecture de la page s’est interrompue.');
  const { call, sendFile, end } = startWorker('editing', { gone, brokenOff });
  const during = whileNeeded(end);
  /** The one that was used last comes last. */
  const pages = new Map<string, HeldPage>();

  function hold(name: string, source: DocumentSource, pageIndex: number) {
    const page = pages.get(name) ?? { alone: hand(name, source, pageIndex), questions: 0 };
    // A Map leaves a key that it already has in its place, so the page moves to the end only by
    // being deleted first.
    pages.delete(name);
    pages.set(name, page);
    return page;
  }

  async function hand(name: string, source: DocumentSource, pageIndex: number) {
    const [{ pageAlone }, doc] = await Promise.all([import('../../../core/pdf/pageAlone'), editableDoc(source)]);
    const alone = await pageAlone(doc, doc.getPage(pageIndex), createPauses());
    // Questions wait for this promise, so none about the page is put before its file has been
    // sent.
    await sendFile(name, ...alone.file);
    return alone;
  }

  const started = {
    ask: <Answer>(
      source: DocumentSource,
      pageIndex: number,
      question: (ask: typeof call, name: string, alone: PageAlone) => Promise<Answer>,
      patienceMs?: number,
    ) =>
      during(async () => {
        const name = `${source.id} ${pageIndex}`;
        const page = hold(name, source, pageIndex);
        // Counted before the wait below, or another question that ends meanwhile could have this
        // page forgotten while it is being handed over.
        page.questions++;
        try {
          return await question(call, name, await page.alone);
        } finally {
          page.questions--;
          // Starts at the page unused for longest: with 17 held, the first without questions goes,
          // and 16 end the loop. If all have some, more than 16 stay until a later question ends.
          for (const [name, { questions }] of pages) {
            if (pages.size <= MOST_PAGES) break;
            if (questions === 0 && pages.delete(name)) void call('forget', name);
          }
        }
      }, patienceMs),
  };
  return started;
}

let reader: ReturnType<typeof startReader> | undefined;

export const readInWorker: ReturnType<typeof startReader>['ask'] = (...asked) => {
  // Once `gone` has cleared it, the next question starts a worker with an empty list of pages.
  reader ??= startReader();
  return reader.ask(...asked);
};
