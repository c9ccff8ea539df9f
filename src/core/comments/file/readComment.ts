import { isRecord } from '../../../shared/json';
import type { Binaries, BinaryId } from '../../document/binaries';
import type { Fields } from '../../document/soundValues';
import { imageFile } from '../../pdf/imageFile';
import { nameAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { checkedComment } from '../checkComment';
import { currentComment } from './currentComment';
import { noteFile } from './noteFile';
import { readEntries } from './readEntries';
import { steadyId } from './steadyId';
import { IMAGE_KEY } from './storedComment';

/**
 * The comment for which an annotation stands. `stored` is its private copy, of which a damaged one counts as none. Where
 * that is a guest, another program has made the annotation.
 */
export function readComment(dict: PDFDict, stored: Fields | undefined, binaries: Binaries, now: string) {
  const copy = stored && checkedComment(withBinaries(dict, stored, binaries));
  const entries = readEntries(dict, now, stored?.guest ? undefined : copy);
  if (copy) return entries ? currentComment(copy, entries) : copy;
  const attachment = nameAt(dict, 'Subtype') === 'FileAttachment' ? (noteFile(dict, binaries) ?? {}) : undefined;
  return entries && checkedComment({ id: steadyId('opdf', dict), ...entries, attachment });
}

/** A comment that has lost its file goes on without it. */
function withBinaries(dict: PDFDict, stored: Fields, binaries: Binaries): Fields {
  const { image, attachment } = stored;
  if (!image && !attachment) return stored;
  const picture = streamAt(dict, IMAGE_KEY);
  const streamed = picture && binaries.keepStream(picture, () => imageFile(picture));
  const inline = inlineBinary(attachment, binaries);
  const inlineFile = isRecord(attachment) && inline && { ...attachment, binary: inline };
  return {
    ...stored,
    image: isRecord(image) ? { ...image, binary: inlineBinary(image, binaries) ?? streamed } : undefined,
    attachment: attachment ? (noteFile(dict, binaries) ?? inlineFile) : undefined,
  };
}

/** Old copies hold their picture or file themselves. */
function inlineBinary(held: unknown, binaries: Binaries): BinaryId | undefined {
  const base64 = isRecord(held) ? held.base64 : undefined;
  try {
    return typeof base64 === 'string' && base64 ? binaries.keep(latin1Bytes(atob(base64))) : undefined;
  } catch {
    return undefined;
  }
}
