import { EMPTY_EXTRAS } from '../../../core/document/extras';
import { insertionIndexAfterSelection, type Pages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { imageFilesToPdf } from '../../pdf/creation/images';
import { describeLoadError } from '../../pdf/describeLoadError';
import type { DocumentFile } from '../../pdf/source';
import { documentState, hasDoc } from '../../state/document';
import { type ScanOutcome, type ScanSettings, scanResultOf } from '../../state/scanning';
import { selection } from '../../state/selection';
import { setNotice, setStatus } from '../../state/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { openFiles } from '../document/openDocuments';
import { insertAdded } from '../pages/addFiles';
import { acquire } from './acquire';
import { readScans } from './readScans';

const NOTES: Readonly<Record<ScanOutcome, string>> = {
  image: t('. « Reconnaître le texte » les rend cherchables'),
  searchable: t(', texte reconnu (PDF avec recherches)'),
};

/**
 * Scans pages into the open document or a new one, with their text. Once there are pages nothing loses them: a failure or
 * the user's cancel leaves out only what would have come after.
 */
export const scanToPdf = (app: AppWindow, settings: ScanSettings) =>
  app.run(t('numérisation'), async app => {
    const { pictures, simplex, troubles } = await acquire(app, settings);
    const { length } = pictures;
    if (length === 0) return setNotice(app, troubles.join(' '));

    // Without the signal: a cancel must not undo the scan.
    const bytes = await imageFilesToPdf(pictures, settings.pageSize === 'fit' ? 'scan' : 'a4');
    const scan: Scan = {
      file: { name: t('Numérisation.pdf'), bytes, unsaved: true },
      outcome: scanResultOf(settings),
      troubles,
    };
    const added = (settings.target === 'append' && (await append(app, scan))) || (await openHere(app, scan));
    const isRead = added ? await readAdded(app, scan, added) : await openElsewhere(app, scan);

    const note = isRead ? NOTES[scan.outcome] : '';
    const oneSide = simplex ? t(' (recto seul : ce scanner ne numérise pas en recto verso)') : '';
    const done = t('{length} page(s) numérisée(s){ocrNote}.', { length, ocrNote: `${note}${oneSide}` });
    if (troubles.length) setNotice(app, [done, ...troubles].join(' '));
    else setStatus(app, done);
  });

interface Scan {
  file: DocumentFile;
  outcome: ScanOutcome;
  /** Whole sentences for the user. */
  troubles: string[];
}

/** After the selected pages, or at the end. Nothing when the document takes none. */
async function append(app: ActionWindow, { file, troubles }: Scan): Promise<Pages | undefined> {
  if (!app.get(hasDoc)) return undefined;
  try {
    const { pages } = await app.doc.load([{ ...file, name: t('Numérisation') }]);
    await insertAdded(app, pages, before => insertionIndexAfterSelection(before, app.get(selection).pages));
    return pages;
  } catch (error) {
    troubles.push(describeLoadError(error));
    return undefined;
  }
}

/** As the document of this window, unless it has one. */
async function openHere(app: ActionWindow, { file }: Scan): Promise<Pages | undefined> {
  if (app.get(hasDoc)) return undefined;
  await openFiles(app, [file]);
  return app.get(documentState).pages;
}

/** Answers whether the text of all pages is there, if it was wanted. */
async function readAdded(app: ActionWindow, { outcome, troubles }: Scan, pages: Pages) {
  if (outcome === 'image') return true;
  const { finish, unread } = await readScans(app, pages);
  // It belongs to the step that has brought the pages.
  app.doc.correct(finish);
  troubles.push(...unread);
  return unread.length === 0;
}

/** In another tab: its text goes there in the file. */
async function openElsewhere(app: ActionWindow, { file, outcome, troubles }: Scan) {
  let { bytes } = file;
  const before = troubles.length;
  if (outcome !== 'image') {
    try {
      const { pages } = await app.doc.load([file], { beside: [] });
      const { finish, unread } = await readScans(app, pages);
      troubles.push(...unread);
      ({ bytes } = await app.doc.build(finish(pages), { extras: EMPTY_EXTRAS }));
    } catch (error) {
      troubles.push(describeLoadError(error));
    } finally {
      app.doc.releaseUnused();
    }
  }
  await openFiles(app, [{ ...file, bytes }]);
  return troubles.length === before;
}
