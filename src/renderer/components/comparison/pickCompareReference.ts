import { IMPORT_EXTENSIONS } from '../../../core/creation/fileKinds';
import { acceptChanges } from '../../../core/office/acceptChanges';
import { t } from '../../i18n';
import { asPdf, isPdf } from '../../pdf/asPdf';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../pdf/opening/source';
import { setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { pick } from '../../window/pick';
import { readable } from '../files/incoming/takeable';

const FILTERS = [
  { name: t('PDF ou Word'), extensions: ['pdf', 'docx', 'doc', 'odt', 'rtf'] },
  { name: t('Fichiers pris en charge'), extensions: [...IMPORT_EXTENSIONS] },
];

/**
 * Another version of the document, which the user chooses: as a PDF, with the name of the file that it was made of, and
 * with the password that opens it. Null when he chooses none or can't open it, and after a failure: he has been told.
 */
export async function pickCompareReference(app: AppWindow): Promise<DocumentFile | null> {
  const [file] = await pick(app).files(t('Document de référence'), FILTERS, false);
  if (!file) return null;
  if (isPdf(file)) return readable(app, file);

  const made: DocumentFile[] = [];
  // Comparing can take a minute.
  await app.run(t('comparaison'), async inner => {
    inner.track(() => t('Conversion du document Word en PDF pour la comparaison…'))(0, 1);
    const accepted = { ...file, bytes: acceptChanges(file.bytes) };
    const pdf = await asPdf(inner.platform, accepted, inner.signal).catch(error => {
      inner.signal.throwIfAborted();
      setNotice(inner, t('Comparaison impossible : {cleanError}', { cleanError: describeLoadError(error) }));
    });
    inner.signal.throwIfAborted();
    if (pdf) made.push({ ...pdf, name: file.name });
  });
  return made[0] ?? null;
}
