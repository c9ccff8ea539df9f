/*
 * Converts one web page, or the pages linked from it when `levels` isn't 0, then has the PDF
 * finished by `finishCreated`, opens it and reports. A site arrives as separate PDFs, which are
 * combined in a worker. Its progress is kept in two counts that both the message and the Escape
 * key read.
 */
import type { WebPdfOptions, WebSource } from '../../../../core/creation/webPages';
import { withoutPdf } from '../../../../shared/fileName';
import { noteStep } from '../../../activityNotes';
import { t } from '../../../i18n';
import { combineInWorker } from '../../../pdf/building/combineInWorker';
import { whileReporting } from '../../../pdf/printing/whileReporting';
import { webPdfUi } from '../../../state/webPdf';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { finishCreated, tellCreated } from '../../files/incoming/finishCreated';
import { openFiles } from '../../files/opening/openDocuments';
import { consume, isModal } from '../../kit/keys/focus';

/** Converts the page, or the site from there on, and opens it as a new document. */
export const createFromWeb = (app: AppWindow, source: WebSource, name: string, options: WebPdfOptions) =>
  app.run(t('page web → PDF'), async app => {
    app.set(webPdfUi, { open: false });
    app.track(() => t('Chargement et mise en page de la page web…'))(0, 1);
    const { bytes, stoppedAfter } = options.levels
      ? await siteToPdf(app, source, name, options)
      : { ...(await app.platform.web.toPdf(source, options, app.signal)), stoppedAfter: 0 };
    const { file, trouble } = await finishCreated(app, { name, bytes, unsaved: true });
    await openFiles(app, [file]);
    const done = t('Page convertie en PDF ({name}) : pensez à l’enregistrer.', { name });
    // `stoppedAfter` is the number of pages kept by a site that was stopped. It is 0 otherwise,
    // and the filter below then drops this sentence.
    const stopped = stoppedAfter && t('Arrêté : {length} page(s) gardée(s).', { length: stoppedAfter });
    tellCreated(app, [stopped, done].filter(Boolean).join(' '), trouble);
  });

/** One PDF with a bookmark for each page. Escape ends it with the pages that there are. */
async function siteToPdf(app: ActionWindow, source: WebSource, name: string, options: WebPdfOptions) {
  const { web } = app.platform;
  const tell = app.track((done, found) =>
    t(
      'Page web : {done} page(s) converties sur {found} trouvée(s)… (Échap pour arrêter et garder les pages déjà converties)',
      { done, found },
    ),
  );
  // The page itself counts as found from the start. As long as none is done, Escape isn't taken
  // here.
  let [done, found] = [0, 1];
  const site = web.site(source, options, (...counts) => {
    [done, found] = counts;
  });
  const watching = new AbortController();
  const takeKey = (press: KeyboardEvent) => {
    // Without a page to keep it cancels, as ever.
    if (press.key !== 'Escape' || isModal() || done === 0) return;
    consume(press);
    // This doesn't abort the signal: `site` is still awaited, and can yield the pages converted so
    // far with `stopped` set.
    web.stop();
  };
  // Captured at the window, the key comes here before it reaches listeners further in. The signal
  // removes the listener in `finally`, however the conversion ends.
  addEventListener('keydown', takeKey, { capture: true, signal: watching.signal });
  try {
    const { pages, stopped } = await whileReporting(site, () => tell(done, found));
    if (pages.length === 0) throw new Error(t('aucune page convertie'));
    const files = pages.map(({ title, bytes }) => ({ name: title, bytes }));
    // Hides the options of the web page within this block. With `keepExtension` a page titled
    // 'Accueil.pdf' keeps its full title as its bookmark.
    const options = { bookmarks: true, keepExtension: true, title: withoutPdf(name), onStep: noteStep };
    const combined = await combineInWorker(files, options, app.signal);
    return { bytes: combined.bytes, stoppedAfter: stopped ? pages.length : 0 };
  } catch (failure) {
    // Reached for a failed combining too: the site is told to stop before the failure goes on to
    // the caller.
    web.stop();
    throw failure;
  } finally {
    watching.abort();
  }
}
