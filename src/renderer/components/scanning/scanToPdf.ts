import { EMPTY_EXTRAS } from '../../../core/document/extras';
import { insertionIndexAfterSelection, type Pages } from '../../../core/document/pageList';
import { DEFAULT_MRC } from '../../../core/mrc/mrcPage';
import { t } from '../../i18n';
import { imageFilesToPdf } from '../../pdf/creation/images';
import { convertToMrc } from '../../pdf/mrc/convertToMrc';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../pdf/opening/source';
import { nextProfileId, STANDARD } from '../../state/creationProfiles/nextProfile';
import { documentState, hasDoc } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import { loadScanSettings, type ScanOutcome, type ScanSettings, scanResultOf } from '../../state/ocr/scanning';
import { makeEditable } from '../../state/ocr/startEditable';
import { selection } from '../../state/selection';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { insertAdded } from '../files/incoming/addFiles';
import { openFiles } from '../files/opening/openDocuments';
import { acquire } from './acquire';
import { canAppend } from './canAppend';
import { markScans } from './markScans';
import { readNewPages } from './readNewPages';
import { withProfile } from './withProfile';

const NOTES: Readonly<Record<ScanOutcome, string>> = {
  image: t('. « Reconnaître le texte » les rend cherchables'),
  editable: t(', texte reconnu : modifiez-le avec « Modifier le texte »'),
  searchable: t(', texte reconnu (PDF avec recherches)'),
  mrc: t(', texte reconnu, en PDF MRC compact'),
};

/**
 * Scans pages into the open document or a new one, with their text. Once there are pages nothing loses them: a failure or
 * the user's cancel leaves out only what would have come after.
 */
export async function scanToPdf(app: AppWindow, settings: ScanSettings) {
  let isEditable = false;
  const isDone = await app.run(t('numérisation'), async app => {
    const { pictures, simplex, troubles } = await acquire(app, settings);
    const { length } = pictures;
    if (length === 0) return setNotice(app, troubles.join(' '));

    // Without the signal: a cancel must not undo the scan.
    const bytes = await imageFilesToPdf(pictures, settings.pageSize === 'fit' ? 'scan' : 'a4');
    const scan: Scan = {
      file: { name: t('Numérisation.pdf'), bytes, unsaved: true, scanned: true },
      outcome: scanResultOf(settings),
      troubles,
    };
    const isFree = !app.get(hasDoc);
    const added = (settings.target === 'append' ? await append(app, scan) : undefined) ?? (await openHere(app, scan));
    const outcome = added ? await readAdded(app, scan, added) : await openFinished(app, scan);

    const note = outcome ? NOTES[outcome] : '';
    const shown = added ?? (isFree ? app.get(documentState).pages : undefined);
    const marked = scan.outcome === 'image' ? '' : await markScans(app, shown, settings.marks);
    const oneSide = simplex ? t(' (recto seul : ce scanner ne numérise pas en recto verso)') : '';
    const done = t('{length} page(s) numérisée(s){ocrNote}.', { length, ocrNote: `${note}${oneSide}` });
    const said = [done, marked].filter(Boolean).join(' ');
    // What is missing comes first: a small window cuts the end off.
    if (troubles.length) setNotice(app, [...troubles, said].join(' — '));
    else setStatus(app, said);
    isEditable = !!shown && outcome === 'editable';
  });
  if (isEditable) await makeEditable(app);
  return isDone;
}

/** As the last time, without a dialog. */
export function scanQuick(app: AppWindow) {
  const settings = loadScanSettings();
  return scanToPdf(app, { ...settings, target: app.get(canAppend) ? settings.target : 'new' });
}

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

/** As the document of this window, unless it has one. A compact file has to be finished first, as one with a profile. */
async function openHere(app: ActionWindow, { file, outcome }: Scan): Promise<Pages | undefined> {
  if (app.get(hasDoc) || outcome === 'mrc' || nextProfileId() !== STANDARD) return undefined;
  await openFiles(app, [file]);
  return app.get(documentState).pages;
}

/** Answers what the pages have become; nothing when some have no text. Those of a document are never made compact. */
async function readAdded(
  app: ActionWindow,
  { outcome, troubles }: Scan,
  pages: Pages,
): Promise<ScanOutcome | undefined> {
  if (outcome === 'image') return 'image';
  const { finish, unread } = await readNewPages(app, pages);
  // This change belongs to the step that has brought the pages.
  app.doc.correct(finish);
  troubles.push(...unread);
  return unread.length ? undefined : outcome === 'editable' ? outcome : 'searchable';
}

/** With its text in the file, wherever it opens. Answers what it has become; nothing when something went wrong. */
async function openFinished(app: ActionWindow, { file, outcome, troubles }: Scan): Promise<ScanOutcome | undefined> {
  let { bytes } = file;
  let reached: ScanOutcome = outcome === 'mrc' ? 'searchable' : outcome;
  const before = troubles.length;
  try {
    if (outcome !== 'image') bytes = await withText(app, file, troubles);
    if (outcome === 'mrc' && !app.signal.aborted) {
      const copy = await convertToMrc(bytes, DEFAULT_MRC, app.track('PDF MRC'));
      if (copy.after < copy.before) [bytes, reached] = [copy.bytes, 'mrc'];
    }
  } catch (error) {
    troubles.push(app.signal.aborted ? t('La compression a été arrêtée.') : describeLoadError(error));
  }
  await openFiles(app, [await withProfile(app, { ...file, bytes }, troubles)]);
  return troubles.length === before ? reached : undefined;
}

async function withText(app: ActionWindow, file: DocumentFile, troubles: string[]) {
  try {
    const { pages } = await app.doc.load([file], { beside: [] });
    const { finish, unread } = await readNewPages(app, pages);
    troubles.push(...unread);
    return (await app.doc.build(finish(pages), { extras: EMPTY_EXTRAS })).bytes;
  } finally {
    app.doc.releaseUnused();
  }
}
