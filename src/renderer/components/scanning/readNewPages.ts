import type { Pages } from '../../../core/document/pageList';
import { withReadings } from '../../../core/ocr/pageReading';
import { t } from '../../i18n';
import { readScans } from '../../pdf/ocr/readScans';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentSource } from '../../pdf/opening/source';
import { loadOcrChoice, ocrLanguage } from '../../state/ocr/ocr';
import type { ActionWindow } from '../../window/appWindow';

interface ReadPages {
  /** Gives the pages their words, and turns those that came on their side or upside down. */
  finish(pages: Pages): Pages;
  /** Why some have no text, in whole sentences. */
  unread: string[];
}

/** Recognises the text of scanned pages, in the language of the window. None is lost by a failure or a stop. */
export async function readNewPages(app: ActionWindow, pages: Pages): Promise<ReadPages> {
  const { signal } = app;
  const { length } = pages;
  const step = app.track(done =>
    t('Reconnaissance du texte : page {x}/{length}…', { x: Math.min(done + 1, length), length }),
  );
  const onPage = (done: number) => signal.aborted || step(done, length);
  onPage(0);
  const { read, failed, stopped } = await readScans(
    pages,
    page => app.doc.source(page.sourceId) as DocumentSource,
    loadOcrChoice(app.get(ocrLanguage).language),
    { signal, onPage },
  );
  const unread: string[] = [];
  if (stopped) unread.push(t('La reconnaissance du texte a été arrêtée.'));
  const [failure] = failed.values();
  if (failure)
    unread.push(
      t('Texte de {length} {length|page|pages} non reconnu : {error}', {
        length: failed.size,
        error: describeLoadError(failure),
      }),
    );
  return { finish: pages => withReadings(pages, read), unread };
}
