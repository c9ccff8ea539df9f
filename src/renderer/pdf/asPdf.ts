import type { PlatformFile } from '../../bridge/documents';
import { kindOfType } from '../../core/creation/fileKinds';
import { fileType } from '../../core/creation/fileType';
import { extensionOf } from '../../core/document/canOpenAttachment';
import { t } from '../i18n';
import { type Conversions, convertToPdf, officeToPdfs } from './creation/convertToPdf';
import { describeLoadError } from './opening/describeLoadError';
import type { DocumentFile } from './opening/source';

/** A PDF stays as it is, with the passwords that were given for it. */
export const isPdf = (file: PlatformFile) => extensionOf(file.name) === 'pdf' && fileType(file) === 'pdf';

/**
 * A file of any kind as a PDF. Its bytes tell the kind where its name is wrong. What is made of another file is a document
 * that lies on no disk yet. Fails with a sentence that names the file.
 */
export async function asPdf(platform: Conversions, file: PlatformFile, signal?: AbortSignal): Promise<DocumentFile> {
  if (isPdf(file)) return file;
  const fail = (error: unknown) => {
    signal?.throwIfAborted();
    throw notConverted(error, file.name);
  };
  const { bytes, archive, attached: _, ...facts } = await convertToPdf(platform, file, signal).catch(fail);
  const made = { ...createdFile(file.name, bytes, file.location), ...facts };
  if (!archive) return made;
  const { asArchive } = await import('./creation/asArchive');
  return { ...made, bytes: await asArchive(bytes, archive, signal).catch(fail), isFinished: true };
}

/** Documents that share a start of their program, which takes longer than most of them. */
export const MOST_DOCUMENTS = 10;

/** Office documents as PDFs, all in one run of their program. One that fails keeps no other back. */
export async function officeAsPdfs(
  platform: Pick<Conversions, 'office'>,
  files: readonly PlatformFile[],
  pages = '',
  signal?: AbortSignal,
): Promise<(DocumentFile | Error)[]> {
  const pdfs = await officeToPdfs(platform, files, pages, signal);
  return pdfs.map((pdf, rank) => {
    const { name = '', location } = files[rank] ?? {};
    return pdf instanceof Error ? pdf : createdFile(name, pdf, location);
  });
}

/** The PDF that was made of the file `name`, which lies at `madeOf`. */
export function createdFile(name: string, bytes: Uint8Array, madeOf?: string): DocumentFile {
  const type = extensionOf(name);
  const stem = kindOfType(type) ? name.slice(0, -type.length - 1) : name;
  return { name: `${stem}.pdf`, bytes, unsaved: true, madeOf };
}

function notConverted(cause: unknown, name: string) {
  const error = describeLoadError(cause);
  if (error.includes(name)) return cause;
  return new Error(t('« {name} » n’a pas pu être converti : {error}', { name, error }), { cause });
}
