import { t } from '../../i18n';
import { asPdf } from '../../pdf/asPdf';
import { isCertificateError, isPasswordError } from '../../pdf/opening/describeLoadError';
import { startPdf } from '../../pdf/opening/engine';
import type { DocumentFile } from '../../pdf/opening/source';
import type { FileReference } from '../../platform/batch';
import { inbox } from '../../state/ocr/inbox';
import type { AppWindow } from '../../window/appWindow';
import { finishCreated, lasting, tellCreated } from '../files/incoming/finishCreated';
import { readable } from '../files/incoming/takeable';
import { notOpened } from '../files/opening/notOpened';
import { openDocuments } from '../files/opening/openDocuments';
import { whole } from './whole';

/** A file that was changed before is not being written now. */
const FRESH_MS = 60_000;

/** Opens a scan as a document of its own, and puts its file away. One that can't be read stays where it is. */
export async function openFromInbox(app: AppWindow, file: FileReference) {
  const { name } = file;
  if (await isBeingWritten(app, file))
    throw new Error(t('« {name} » est encore en cours d’écriture : réessayez dans un instant.', { name }));
  const { bytes } = await app.platform.readFile(file.location);
  const pdf = await openable(app, await asPdf(app.platform, { name, bytes }));
  if (!pdf) return;
  const { file: finished, trouble } = await finishCreated(lasting(app), pdf);
  await openDocuments(app, [[finished]]);
  const isMoved = app.get(inbox).moveAfterOpen;
  if (isMoved) await app.platform.batch.moveToProcessed(file.location);
  const x = isMoved ? t(' (rangée dans « Traités »)') : '';
  tellCreated(app, t('Numérisation ouverte : {name}{x}.', { name, x }), trouble);
}

async function isBeingWritten(app: AppWindow, file: FileReference) {
  const [facts] = await app.platform.fileInfo([file.location]);
  // The clock of a network drive may be ahead.
  if (!facts || Math.abs(Date.now() - facts.modified) > FRESH_MS) return false;
  return (await whole(app, [file])).length === 0;
}

/**
 * Before its file is put away, and in this tab, whichever shows it: with the password that it takes. Null when the user
 * gives none.
 */
async function openable(app: AppWindow, pdf: DocumentFile): Promise<DocumentFile | null> {
  try {
    const { destroy } = await startPdf(pdf.bytes, pdf.password);
    await destroy();
    return pdf;
  } catch (cause) {
    const { withReason } = await import('../../pdf/opening/readSource');
    const error = await withReason(cause, pdf.bytes);
    const unlocked = isPasswordError(error) ? await readable(app, pdf) : pdf;
    if (unlocked === pdf) throw notOpened(Object.assign(Object(error), { fileIndex: 0 }), [pdf]);
    return !unlocked || isCertificateError(error) ? unlocked : openable(app, unlocked);
  }
}
