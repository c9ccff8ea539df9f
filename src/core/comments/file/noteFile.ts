import { compact } from '../../../shared/compact';
import { mimeOf } from '../../attachments/mimeOf';
import { embeddedStream, fileNameOf, mimeTypeOf, toldSize } from '../../attachments/readAttachments';
import type { Binaries } from '../../document/binaries';
import { t } from '../../i18n';
import { dictAt, textAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import type { NoteAttachment } from '../annotation';

/** The file that an annotation brings along (ISO 32000-1, 12.5.6.15). Its bytes are read when they are asked for. */
export function noteFile(dict: PDFDict, binaries: Binaries): NoteAttachment | undefined {
  const specification = dictAt(dict, 'FS');
  const stream = embeddedStream(specification);
  if (!specification || !stream) return undefined;
  const read = () => readableBytes(stream)?.slice();
  const size = toldSize(stream) ?? read()?.length;
  if (size === undefined) return undefined;
  const name = fileNameOf(specification) || t('fichier');
  return compact({
    name,
    binary: binaries.keepStream(stream, read),
    mime: mimeTypeOf(stream) ?? mimeOf(name),
    size,
    description: textAt(specification, 'Desc') || undefined,
  });
}
