import type { PageRef } from '../../../../core/document/pageRef';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../../pdf/opening/source';
import { setNotice } from '../../../state/frame/status';
import { ocrLanguage } from '../../../state/ocr/ocr';
import { keepReading, readingOf, scannedPages } from '../../../state/ocr/scannedPages';
import type { AppWindow } from '../../../window/appWindow';

/** Reads the paragraphs on the picture of a page. It goes on when the page leaves the view, until somebody stops it. */
export async function readScan(app: AppWindow, page: PageRef, source: DocumentSource) {
  const leaving = new AbortController();
  // This object doubles as the token of the run: isCurrent compares by identity, so a later
  // reading of the page makes this one stale.
  const reading = { stop: () => leaving.abort() };
  keepReading(app, page, reading);
  const isCurrent = () => readingOf(app.get(scannedPages), page) === reading;
  // Stopping clears the entry at once, without waiting for the recognition to end, unless another
  // reading has taken the place.
  leaving.signal.addEventListener('abort', () => isCurrent() && keepReading(app, page, undefined));
  try {
    const { readScannedPage } = await import('../../../pdf/ocr/scannedPage/readScannedPage');
    // The import takes no signal, so a stop during it is noticed only here.
    leaving.signal.throwIfAborted();
    const blocks = await readScannedPage(page, source, app.get(ocrLanguage).language, leaving.signal);
    if (isCurrent()) keepReading(app, page, { blocks });
  } catch (error) {
    // After a stop the entry is already cleared, so the rejection that follows ends here without a
    // notice.
    if (!isCurrent()) return;
    console.error(error);
    keepReading(app, page, undefined);
    setNotice(app, t('Le texte de la page n’a pas pu être lu : {error}', { error: describeLoadError(error) }));
  }
}
