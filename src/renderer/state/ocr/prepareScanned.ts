import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { hasText, withReadings } from '../../../core/ocr/pageReading';
import { t } from '../../i18n';
import { createPauses } from '../../pdf/drawing/inTurn';
import { pageViewFor } from '../../pdf/editing/pageView';
import { readScans } from '../../pdf/ocr/readScans';
import type { DocumentSource } from '../../pdf/opening/source';
import type { ActionWindow } from '../../window/appWindow';
import { loadOcrChoice, ocrLanguage } from './ocr';

/** What a conversion does with pages that have no text: their picture, their recognised text, nothing; or it stops. */
export type ScannedChoice = 'image' | 'ocr' | 'skip' | 'stop';

interface Prepared {
  pages: Pages;
  /** Scans whose text could not be recognised. They stay pictures. */
  unread: number;
  /** Pages whose text was recognised for it. */
  recognised: number;
}

/** Most are looked at in less time than it takes to tell so. */
const PAGES_A_STEP = 20;

/**
 * The pages that a conversion gets, or a sentence that says why there are none. The document stays as it is. To stop, the
 * first `stopPages` must all be scans.
 */
export async function prepareScanned(
  app: ActionWindow,
  pages: Pages,
  scanned: ScannedChoice,
  language: OcrLanguage = app.get(ocrLanguage).language,
  stopPages = 3,
): Promise<Prepared | string> {
  if (scanned === 'image') return { pages, unread: 0, recognised: 0 };
  const sourceOf = (page: PageRef) => app.doc.source(page.sourceId) as DocumentSource;
  const looked = scanned === 'stop' ? pages.slice(0, stopPages) : pages;
  const scans: PageRef[] = [];
  const look = app.track(t('Analyse des pages'));
  const { createScanFinder } = await import('../../pdf/reading/scanFinder');
  const unreadOf = createScanFinder();
  const pause = createPauses();
  for (const [index, page] of looked.entries()) {
    const wait = pause();
    if (wait) await wait;
    if (index % PAGES_A_STEP === 0) look(index, looked.length);
    const unread = !page.ocrWords.length && (await unreadOf(await pageViewFor(page, sourceOf(page))));
    if (unread === 'all' || (unread && scanned === 'ocr')) scans.push(page);
  }

  if (scans.length === 0) return { pages, unread: 0, recognised: 0 };
  if (scanned === 'stop') {
    if (scans.length < looked.length) return { pages, unread: 0, recognised: 0 };
    return t(
      'Conversion arrêtée : les premières pages sont des images (document numérisé). Lancez la reconnaissance du texte (OCR), ou choisissez « Reconnaître le texte » pour les pages numérisées.',
    );
  }
  if (scanned === 'skip') {
    const others = pages.filter(page => !scans.includes(page));
    return others.length
      ? { pages: others, unread: 0, recognised: 0 }
      : t('Rien à convertir : toutes les pages choisies sont numérisées.');
  }

  const step = app.track(t('Reconnaissance du texte'));
  step(0, scans.length);
  const { read, failed } = await readScans(scans, sourceOf, loadOcrChoice(language), {
    signal: app.signal,
    onPage: done => app.signal.aborted || step(done, scans.length),
  });
  app.signal.throwIfAborted();
  const recognised = Array.from(read.values()).filter(hasText).length;
  return { pages: withReadings(pages, read), unread: failed.size, recognised };
}
