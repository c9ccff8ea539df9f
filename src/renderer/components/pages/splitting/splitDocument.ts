/*
 * Saves the parts of a split and opens another PDF to be split in place of the document.
 * `splitDocument` turns each part into a list of pages and lets `saveParts` write them inside
 * `saveCopy`, which gets the closing message too. `pickOther` gives the opened file that can be
 * passed on as `from`.
 */
import { pagesAt } from '../../../../core/document/pageList';
import { partPages, type SplitPart } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';
import { type OpenedSource, openSource } from '../../../pdf/opening/openSource';
import { documentState } from '../../../state/document/document';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { pick } from '../../../window/pick';
import { takeable } from '../../files/incoming/takeable';
import { takesSaved } from '../../files/incoming/takesSaved';
import { notOpened } from '../../files/opening/notOpened';
import { savedApart } from '../../files/saving/leftOut';
import { saveCopy } from '../../files/saving/saveCopy';
import { saveParts } from './saveParts';

/** Saves the parts of the document, or of another opened file. False when the user picks no folder for them. */
export async function splitDocument(app: ActionWindow, parts: readonly SplitPart[], from: OpenedSource | null) {
  // Comes before the pages are read, since ending the typing may still change the document.
  finishTyping(app);
  const { pages } = from ?? app.get(documentState);
  const { length } = parts;
  return saveCopy(app, {
    of: from ? 'otherFile' : 'pages',
    // The inner `app` hides the outer one on purpose of scope: the saving runs in the window that
    // `saveCopy` hands over, with its signal.
    make: app =>
      saveParts(app, {
        title: t('Dossier où enregistrer les parties'),
        parts: parts.map(part => ({ name: part.name, pages: pagesAt(pages, partPages(part)) })),
        ...(from && { from }),
      }),
    says: ({ folder, losses }) =>
      savedApart(losses, t('Enregistré'), t('{length} fichier(s) enregistré(s) dans {folder}', { length, folder })),
  });
}

/** Another PDF to split, opened apart: the document stays as it is. Who gets it ends it. */
export async function pickOther(app: AppWindow, signal: AbortSignal): Promise<OpenedSource | null> {
  const [file] = await pick(app).pdfs(t('PDF à diviser'), false);
  // Each step runs only if the one before gave something, so giving up at any of them ends in
  // null.
  const taken = file && (await takesSaved(app, [file])) && (await takeable(app, file, signal));
  if (!taken) return null;
  const opened = await openSource(taken).catch(error => {
    throw notOpened(Object.assign(error, { fileIndex: 0 }), [taken]);
  });
  // The signal may abort while the file opens. Nobody receives the source then, so it is destroyed
  // here.
  if (!signal.aborted) return opened;
  await opened.source.destroy();
  return null;
}
