/*
 * Turns the open document into a compact MRC copy and saves it under a name of its own.
 * `makeCompact` prepares the pages, builds a PDF from them, converts it and attaches the
 * document's protection; `saveCopy` calls it and then asks `says` for the closing message. A null
 * from `makeCompact` means that there is no copy.
 */
import type { MrcOptions } from '../../../core/mrc/mrcPage';
import { t } from '../../i18n';
import { passwordsOf } from '../../pdf/building/buildDocument';
import { convertToMrc, type MrcResult } from '../../pdf/mrc/convertToMrc';
import { baseName, documentState } from '../../state/document/document';
import { encryptionOfDocument } from '../../state/document/encryption';
import { setStatus } from '../../state/frame/status';
import { prepareScanned } from '../../state/ocr/prepareScanned';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { savedApart } from '../files/saving/leftOut';
import { saveCopy } from '../files/saving/saveCopy';
import { isSmallEnough, kilobytes } from '../files/saving/smallerCopy';

/** Saves a compact copy of the document, protected as the document is. The document itself stays as it is. */
export const exportMrc = (app: AppWindow, options: MrcOptions) =>
  app.run(t('conversion MRC'), app =>
    saveCopy(app, {
      of: 'document',
      name: t('{x} (MRC).pdf', { x: app.get(baseName) }),
      make: app => makeCompact(app, options),
      says(copy, location) {
        // Pages whose text could not be recognised do not stop the copy. They are counted and
        // mentioned at the end of the message; a count of zero adds nothing.
        const { unread: count } = copy;
        const unread = count
          ? ` ${t('{count} {count|page n’a pas pu être reconnue|pages n’ont pas pu être reconnues}.', { count })}`
          : '';
        return savedApart(copy, t('Copie enregistrée'), `${summary(copy)} — ${location}`) + unread;
      },
    }),
  );

async function makeCompact(app: ActionWindow, options: MrcOptions) {
  const { pages, sources, extras } = app.get(documentState);
  // Gives either the prepared pages or a text that says why there are none. That text goes to the
  // status, and the run ends before anything is built.
  const prepared = await prepareScanned(app, pages, options.ocr ? 'ocr' : 'image');
  if (typeof prepared === 'string') {
    setStatus(app, prepared);
    return null;
  }
  const built = await app.doc.build(prepared.pages, {
    isWhole: true,
    plain: true,
    title: app.get(baseName),
    signal: app.signal,
  });
  // Protection is handed to the conversion, as that writes the final bytes. The passwords are
  // those of the document's sources.
  const security = await encryptionOfDocument(app, extras);
  const protection = { security, passwords: [...passwordsOf(sources).values()] };
  const copy = await convertToMrc(built.bytes, options, app.track('PDF MRC'), protection);
  // The copy is made in full before its size can be judged; if the check declines it, nothing is
  // saved.
  if (!(await isSmallEnough(t('PDF MRC'), copy))) return null;
  // The order matters: where both results have a field of the same name, the one from the
  // conversion replaces the one from the build.
  return { ...built, ...copy, unread: prepared.unread };
}

/**
 * Counts of zero drop out through the filter. With two pages kept and all else zero, the sizes are
 * followed by one remark in brackets; with no counts at all, the brackets are left out too.
 */
function summary({ before, after, kept, compact, blackWhite, undrawn }: MrcResult) {
  const parts = [
    kept && t('{kept} page(s) numérique(s) gardée(s)', { kept }),
    compact && t('{compact} {compact|page déjà compacte gardée|pages déjà compactes gardées}', { compact }),
    blackWhite && t('{blackWhite} page(s) en noir et blanc sans fond', { blackWhite }),
    undrawn && t('{undrawn} {undrawn|page endommagée gardée|pages endommagées gardées}', { undrawn }),
  ].filter(Boolean);
  const sizes = `PDF MRC : ${kilobytes(before)} → ${kilobytes(after)}`;
  return parts.length ? `${sizes} (${parts.join(', ')})` : sizes;
}
