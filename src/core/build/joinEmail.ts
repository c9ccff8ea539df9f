import { writeAttachments } from '../attachments/writeAttachments';
import { freeNames } from '../document/attachment';
import { t } from '../i18n';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import { findWord } from '../pdf/strings';
import { type CombineFile, combineFiles } from './combineFiles';

export interface EmailPart {
  name: string;
  contentType: string;
  /** The rank of its file. */
  file: number;
  /** The rank of the PDF whose pages shall follow the message. For an attached PDF it is that of `file`. */
  pages?: number | undefined;
}

export interface EmailPdfResult {
  bytes: Uint8Array;
  /** How many attachments are files in the PDF. */
  attached: number;
  /** How many follow the message as pages. */
  converted: number;
}

/** The printed message with its attachments: as pages, or as files where that was not asked for or fails. */
export async function joinEmail(
  printed: Uint8Array,
  title: string,
  list: readonly EmailPart[],
  files: readonly Uint8Array[],
): Promise<EmailPdfResult> {
  const parts = list.map(({ name, contentType, file, pages }) => ({
    name,
    contentType,
    bytes: files[file] as Uint8Array,
    pages: pages === undefined ? undefined : files[pages],
  }));
  const message = { name: title || t('(sans objet)'), bytes: printed };
  const { bytes, added } = await withPages(message, parts);
  // A signature of the sender is valid in his own file only.
  const attached = parts.filter(part => !added.has(part) || findWord(part.bytes, '/ByteRange') >= 0);

  const doc = await openPdf(bytes);
  if (title) doc.setTitle(title);
  // Files of one name would overwrite each other when they are all saved.
  const freeName = freeNames();
  writeAttachments(
    doc,
    attached.map(({ name, bytes, contentType }) => ({
      name: freeName(name),
      bytes,
      mimeType: contentType || 'application/octet-stream',
      description: t('Pièce jointe de l’e-mail'),
    })),
  );
  return { bytes: await savePdf(doc), attached: attached.length, converted: added.size };
}

async function withPages<Part extends { name: string; pages?: Uint8Array | undefined }>(
  message: CombineFile,
  parts: readonly Part[],
) {
  const wanted = parts.flatMap(part => (part.pages ? [{ part, file: { name: part.name, bytes: part.pages } }] : []));
  const combine = async (chosen: typeof wanted) => ({
    bytes: chosen.length
      ? (await combineFiles([message, ...chosen.map(({ file }) => file)], { title: message.name, bookmarks: true }))
          .bytes
      : message.bytes,
    added: new Set(chosen.map(({ part }) => part)),
  });
  try {
    return await combine(wanted);
  } catch {
    // A protected or damaged attachment must not keep out the others.
    const sound: typeof wanted = [];
    for (const one of wanted) {
      const joins = await combineFiles([one.file]).then(
        () => true,
        () => false,
      );
      if (joins) sound.push(one);
    }
    return combine(sound).catch(() => combine([]));
  }
}
