import { isCutShort } from '../../../../core/pdf/file/lacksEnd';
import { findWord } from '../../../../core/pdf/strings';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../../pdf/opening/source';

/** The failure of `app.doc`, in a sentence that names the file. */
export function notOpened(cause: unknown, files: readonly DocumentFile[]) {
  const file = files[Object(cause).fileIndex];
  if (!file) return cause;
  const { name, bytes } = file;
  const isCut =
    Object(cause).name === 'InvalidPDFException' && findWord(bytes.subarray(0, 9), '%PDF') >= 0 && isCutShort(bytes);
  const reason = isCut ? t('sa fin manque. Copiez-le ou téléchargez-le de nouveau.') : describeLoadError(cause);
  return notOpenedFor(reason, name, cause);
}

export const notOpenedFor = (reason: string, name: string, cause: unknown) =>
  new Error(t('« {name} » ne peut pas être ouvert : {error}', { name, error: reason.replace(/[^.]$/, '$&.') }), {
    cause,
  });
