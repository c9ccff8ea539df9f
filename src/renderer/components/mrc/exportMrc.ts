import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import type { MrcOptions } from '../../../core/mrc/mrcPage';
import { isProtected } from '../../../core/protection/security';
import { samePath } from '../../../shared/recentFolders';
import { locale, t } from '../../i18n';
import { passwordsOf } from '../../pdf/buildDocument';
import { convertToMrc, type MrcResult } from '../../pdf/mrc/convertToMrc';
import { readPages } from '../../pdf/ocr/readPages';
import { recognizePage } from '../../pdf/ocr/recognize';
import { needsRecognition } from '../../pdf/pageText';
import { pageViewFor } from '../../pdf/pageView';
import type { DocumentSource } from '../../pdf/source';
import { baseName, documentState } from '../../state/document';
import { ocrLanguage } from '../../state/ocr';
import { setStatus } from '../../state/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/prompts';
import { unlockAttachments } from '../protection/unlockAttachments';
import { savedApart } from '../saving/leftOut';

/** Saves a compact copy of the document, protected as the document is. The document itself stays as it is. */
export const exportMrc = (app: AppWindow, options: MrcOptions) =>
  app.run(t('conversion MRC'), async app => {
    if (!(await unlockAttachments(app))) return;
    const { pages, sources, extras } = app.get(documentState);
    const { security, certificates } = extras;
    // Never in the clear instead.
    if (certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
    const recognised = options.ocr ? await withWords(app, pages) : { pages, failed: 0 };
    const built = await app.doc.build(recognised.pages, {
      isWhole: true,
      plain: true,
      keepLayerState: true,
      title: app.get(baseName),
      signal: app.signal,
    });
    const copy = await convertToMrc(
      built.bytes,
      options,
      app.track('PDF MRC'),
      isProtected(security) ? { security, passwords: [...passwordsOf(sources).values()] } : undefined,
    );
    if (copy.after >= copy.before && !(await isWanted(copy))) return setStatus(app, '');

    const location = await app.platform.chooseSavePath(t('{x} (MRC).pdf', { x: app.get(baseName) }));
    if (location === null) return setStatus(app, '');
    if (samePath(location, app.get(documentState).file?.location ?? ''))
      throw new Error(t('Ce fichier est celui du document ouvert : donnez un autre nom à la copie.'));
    // The user has just agreed to replace what is there now.
    const expected = await app.platform.fileVersion(location).catch(() => undefined);
    await app.platform.saveTo(location, copy.bytes, expected);
    const { failed: count } = recognised;
    const unread = count ? ` ${t('{count} page(s) n’ont pas pu être reconnues.', { count })}` : '';
    setStatus(app, savedApart(built, t('Copie enregistrée'), `${summary(copy)} — ${location}`) + unread);
  });

/** The scans among them get words, which the document itself doesn't. */
async function withWords(app: ActionWindow, pages: Pages): Promise<{ pages: Pages; failed: number }> {
  const sourceOf = (page: PageRef) => app.doc.source(page.sourceId) as DocumentSource;
  const scans: PageRef[] = [];
  for (const page of pages)
    if (!page.ocrWords.length && (await needsRecognition(sourceOf(page), page.pageIndex))) scans.push(page);
  const step = app.track(t('Reconnaissance du texte'));
  const { language } = app.get(ocrLanguage);
  const recognise = async (page: PageRef) =>
    recognizePage(await pageViewFor(page, sourceOf(page)), language, page.rotation);
  step(0, scans.length);
  const { read, failed } = await readPages(scans, recognise, {
    signal: app.signal,
    onPage: done => app.signal.aborted || step(done, scans.length),
  });
  app.signal.throwIfAborted();
  return {
    pages: pages.map(page => ({ ...page, ocrWords: read.get(page.id) ?? page.ocrWords })),
    failed: failed.size,
  };
}

const sizeText = (bytes: number) => t('{n} Ko', { n: Math.round(bytes / 1024).toLocaleString(locale) });

const isWanted = ({ before, after }: MrcResult) =>
  askConfirm({
    title: t('PDF MRC'),
    message: t('La copie ne serait pas plus petite : {before} → {after}. L’enregistrer quand même ?', {
      before: sizeText(before),
      after: sizeText(after),
    }),
    confirm: t('Enregistrer'),
  });

function summary({ before, after, kept, compact, blackWhite }: MrcResult) {
  const parts = [
    kept && t('{kept} page(s) numérique(s) gardée(s)', { kept }),
    compact && t('{compact} page(s) déjà compacte(s) gardée(s)', { compact }),
    blackWhite && t('{blackWhite} page(s) en noir et blanc sans fond', { blackWhite }),
  ].filter(Boolean);
  const sizes = `PDF MRC : ${sizeText(before)} → ${sizeText(after)}`;
  return parts.length ? `${sizes} (${parts.join(', ')})` : sizes;
}
