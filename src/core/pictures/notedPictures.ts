import { setEntries } from '../pdf/objects';
import { type PDFDocument, PDFRawStream } from '../pdf/pdflib';
import { storedJpeg } from './storedJpeg';
import { notesIn, withoutNotes } from './withoutNotes';

export interface NotedPicture {
  /** All that its notes say, among other signs. */
  words(): string;
  /** Takes the notes out of the document. */
  forget(): void;
}

/** The photographs of a document in which cameras and programs have noted where, when and by whom they were taken. */
export function notedPictures({ context }: PDFDocument): NotedPicture[] {
  return context.enumerateIndirectObjects().flatMap(([ref, stream]) => {
    const stored = stream instanceof PDFRawStream ? storedJpeg(stream) : undefined;
    const notes = stored ? notesIn(stored.jpeg) : [];
    if (!stored || notes.length === 0) return [];
    const { dict } = stream as PDFRawStream;
    return {
      words: () => notes.map(([start, end]) => wordsIn(stored.jpeg.subarray(start, end))).join('\n'),
      forget() {
        setEntries(dict, { Filter: 'DCTDecode', DecodeParms: stored.parameters });
        context.assign(ref, PDFRawStream.of(dict, withoutNotes(stored.jpeg) as Uint8Array));
      },
    };
  });
}

/** Three letters or more: what else may be read as text is none. */
const READABLE = /[^\p{C}\ufffd]{3,}/gu;

/** Cameras write ASCII, others UTF-8 or Latin letters, and Windows two bytes for each letter, wherever these begin. */
const wordsIn = (note: Uint8Array) =>
  ['utf-8', 'latin1', 'utf-16le']
    .flatMap(encoding =>
      [note, ...(encoding === 'utf-16le' ? [note.subarray(1)] : [])].map(bytes => decoded(bytes, encoding)),
    )
    .flatMap(text => text.match(READABLE) ?? [])
    .join('\n');

const decoded = (bytes: Uint8Array, encoding: string) => new TextDecoder(encoding).decode(bytes);
