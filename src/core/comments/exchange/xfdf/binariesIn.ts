import { compact } from '../../../../shared/compact';
import { fileName } from '../../../../shared/fileName';
import { mimeOf } from '../../../attachments/mimeOf';
import type { Binaries } from '../../../document/binaries';
import { t } from '../../../i18n';
import { base64Bytes } from '../../../pdf/decodeBase64';
import { inflateUpTo } from '../../../pdf/streams/inflateUpTo';
import { MAX_STREAM_BYTES } from '../../../pdf/streams/streamBytes';
import { fromHex, latin1Bytes } from '../../../pdf/strings';
import { checkPicture } from '../../../pictures/checkPicture';
import type { NoteAttachment, StampImage } from '../../annotation';
import type { XfdfElement } from './readElements';

interface Held {
  image?: StampImage;
  attachment?: NoteAttachment;
}

/** Finds the pictures of stamps and the files of notes. Nothing for a picture that no document could hold. */
export function xfdfBinaries(binaries: Pick<Binaries, 'keep'>) {
  /** One stamp may stand on every page. */
  const pictures = new Map<string, Promise<StampImage | undefined>>();

  async function readPicture(base64: string): Promise<StampImage | undefined> {
    const bytes = base64Bytes(base64);
    const picture = await checkPicture(bytes).catch(() => undefined);
    return picture && { format: picture.format, binary: binaries.keep(bytes) };
  }

  return async ({ name, attributes, parts }: XfdfElement): Promise<Held | undefined> => {
    if (name === 'stamp') {
      const base64 = parts.find(part => part.name === 'image')?.text.trim();
      if (!base64) return {};
      const known = pictures.get(base64) ?? readPicture(base64);
      pictures.set(base64, known);
      const image = await known;
      return image && { image };
    }
    const bytes = name === 'fileattachment' ? fileIn(parts.find(part => part.name === 'data')) : undefined;
    if (!bytes) return {};
    const file = fileName(attributes.get('file') ?? '') || t('fichier');
    return {
      attachment: compact({
        name: file,
        binary: binaries.keep(bytes),
        mime: attributes.get('mimetype') || mimeOf(file),
        size: bytes.length,
        description: attributes.get('description'),
      }),
    };
  };
}

/** As a stream of a PDF has it, or its own content. Nothing for what can't be read. */
function fileIn(data: XfdfElement['parts'][number] | undefined): Uint8Array | undefined {
  if (!data) return undefined;
  const { attributes, text } = data;
  const bytes = attributes.get('encoding')?.toLowerCase() === 'ascii' ? latin1Bytes(text) : fromHex(text);
  const filter = attributes.get('MODE')?.toLowerCase() === 'filtered' ? '' : (attributes.get('filter') ?? '');
  if (!filter) return bytes;
  try {
    return /^\/?(?:FlateDecode|Fl)$/.test(filter) ? inflateUpTo(bytes, MAX_STREAM_BYTES) : undefined;
  } catch {
    return undefined;
  }
}
