import type { BinaryId } from '../../document/binaries';
import { asDict, asRef, asStream, dictAt, entryAt, numberAt, streamAt } from '../../pdf/objects';
import type { PDFDocument, PDFObject, PDFRef, PDFStream } from '../../pdf/pdflib';
import { sameBytes } from '../../pdf/strings';
import { embedPicture } from '../../pictures/embedPicture';
import type { NoteAttachment } from '../annotation';
import type { TakenComment } from '../takenComment';
import { binaryOf } from './binariesOf';
import { dateEntry } from './commentEntries';
import { IMAGE_KEY } from './storedComment';

export type CommentStreams = ReturnType<typeof createCommentStreams>;

/**
 * The pictures and files of comments in the output, each there once: `inFiles` are those that came with the opened files.
 * One that is missing or damaged is undefined.
 */
export function createCommentStreams(
  { context }: PDFDocument,
  inFiles: ReadonlyMap<BinaryId, PDFRef>,
  binaries: ReadonlyMap<BinaryId, Uint8Array> = new Map(),
) {
  const refs = new Map<BinaryId, PDFRef | undefined>(inFiles);

  /** The user may choose a file again that is in the document since long ago. */
  function withoutDouble(ref: PDFRef) {
    const stream = asStream(context.lookup(ref));
    const isSame = (other: PDFRef | undefined) => sameStream(other && asStream(context.lookup(other)), stream);
    return [...refs.values()].find(isSame) ?? ref;
  }

  async function once(id: BinaryId, write: (bytes: Uint8Array) => PDFRef | Promise<PDFRef | undefined>) {
    const bytes = refs.has(id) ? undefined : binaries.get(id);
    const ref = bytes && (await write(bytes));
    if (ref) refs.set(id, withoutDouble(ref));
    return refs.get(id);
  }

  return {
    picture: (id: BinaryId) => once(id, bytes => embedPicture(context, bytes).catch(() => undefined)),
    file: ({ binary, mime }: NoteAttachment, modified: string) =>
      once(binary, bytes => {
        const Params = { Size: bytes.length, ModDate: dateEntry(modified) };
        return context.register(context.flateStream(bytes, { Type: 'EmbeddedFile', Subtype: mime, Params }));
      }),
  };
}

const sameStream = (a: PDFStream | undefined, b: PDFStream | undefined): boolean =>
  a && b
    ? numberAt(a.dict, 'Width') === numberAt(b.dict, 'Width') &&
      sameBytes(a.getContents(), b.getContents()) &&
      sameStream(streamAt(a.dict, 'SMask'), streamAt(b.dict, 'SMask'))
    : a === b;

/** Of a page in the output: `annots` are the entries of /Annots as they were copied. */
interface CopiedPage {
  record: { takenComments?: readonly TakenComment[] };
  annots: readonly PDFObject[];
}

/** Where the pictures and files are that came with the annotations of the opened files. */
export function streamsInFiles({ context }: PDFDocument, pages: readonly CopiedPage[]) {
  const refs = new Map<BinaryId, PDFRef>();
  for (const { record, annots } of pages) {
    for (const { index, read } of record.takenComments ?? []) {
      const id = binaryOf(read);
      const annotation = id && asDict(context.lookup(annots[index]));
      if (!annotation) continue;
      const files = dictAt(dictAt(annotation, 'FS'), 'EF');
      const ref = asRef(entryAt(annotation, IMAGE_KEY) ?? entryAt(files, 'UF') ?? entryAt(files, 'F'));
      if (ref) refs.set(id, ref);
    }
  }
  return refs;
}
