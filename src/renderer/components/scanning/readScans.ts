import { setOcrWords } from '../../../core/document/pageEdits';
import { type Pages, rotatePages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/describeLoadError';
import { readPages } from '../../pdf/ocr/readPages';
import { recognizePageDetailed } from '../../pdf/ocr/recognize';
import { pageViewFor } from '../../pdf/pageView';
import { loadOcrChoice, ocrLanguage } from '../../state/ocr';
import type { ActionWindow } from '../../window/appWindow';

interface ReadScans {
  /** Gives them their words, and turns those that came on their side or upside down. */
  finish(pages: Pages): Pages;
  /** Why some have no text, in whole sentences. */
  unread: string[];
}

/** Recognises the text of new pages, in the language of the window. None is lost by a failure or a stop. */
export async function readScans(app: ActionWindow, pages: Pages): Promise<ReadScans> {
  const { signal } = app;
  const { length } = pages;
  const { language, autoOrient, deskew, detection } = loadOcrChoice(app.get(ocrLanguage).language);
  const tell = (done: number) =>
    signal.aborted ||
    app.track(done => t('Reconnaissance du texte : page {x}/{length}…', { x: Math.min(done + 1, length), length }))(
      done,
      length,
    );

  tell(0);
  const { read, failed, stopped } = await readPages(
    pages,
    async page => {
      const source = app.doc.source(page.sourceId);
      if (!source) throw new Error(t('Fichier du document non reçu.'));
      const view = await pageViewFor(page, source);
      return recognizePageDetailed(view, language, page.rotation, { autoOrient, deskew, detection, signal });
    },
    { signal, onPage: tell },
  );
  const words = new Map(Array.from(read, ([id, { words }]) => [id, words]));
  const [[, error] = []] = failed;
  const unread: string[] = [];
  if (stopped) unread.push(t('La reconnaissance du texte a été arrêtée.'));
  if (failed.size)
    unread.push(
      t('Texte de {length} page(s) non reconnu : {error}', { length: failed.size, error: describeLoadError(error) }),
    );
  const finish = (pages: Pages) =>
    Array.from(read).reduce<Pages>(
      (pages, [id, { orientation }]) => (orientation ? rotatePages(pages, new Set([id]), orientation) : pages),
      setOcrWords(pages, words),
    );
  return { finish, unread };
}
