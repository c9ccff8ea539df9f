import type { PlatformFile } from '../../bridge/documents';
import { extensionOf } from '../../core/attachments/canOpenAttachment';
import { t } from '../i18n';
import type { DocumentFile } from './source';

/** The extensions of the files of which `asPdf` makes a PDF, without their dot. */
export const PDF_SOURCES: readonly string[] = ['pdf'];

/** A file as a PDF. One that is a PDF already stays as it is, with the passwords that were given for it. */
export async function asPdf(file: PlatformFile): Promise<DocumentFile> {
  if (PDF_SOURCES.includes(extensionOf(file.name))) return file;
  throw new Error(t('« {name} » n’est pas un PDF, et ne peut pas encore être converti.', { name: file.name }));
}
