import { joinBytes } from '../../../shared/joinBytes';
import type { Binaries } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { numberedObject } from '../../pdf/file/serialise';
import { entryAt, setEntries } from '../../pdf/objects';
import { type PDFDict, PDFDocument, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { hexText } from '../../pdf/textString';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { createCommentStreams } from '../file/commentStreams';
import { heldBinaries } from '../file/heldBinaries';
import { type CommentTools, writeNewComment } from '../file/writeComment';
import { writeThread } from '../file/writeThread';

const HEADER = latin1Bytes('%FDF-1.2\n%\xe2\xe3\xcf\xd3\n');
const CATALOGUE = 1;

/**
 * The comments as a file of their own (ISO 32000-1, 12.7.7), with their private copies, pictures and files. `fileName` is
 * that of the PDF to which they belong. `onLost` hears of each picture or file that can't be read.
 */
export async function exportCommentsFdf(
  pages: readonly Pick<PageRef, 'annotations'>[],
  fileName: string | undefined,
  binaries: Pick<Binaries, 'get'>,
  onLost = () => {},
): Promise<Uint8Array> {
  const { context, listed } = await annotationsOf(pages, binaries, onLost);
  const numbers = new Map<PDFRef, number>();
  /** Each object gets its number where it is first met, and is written after those that were met before. */
  function reference(ref: PDFRef) {
    if (!context.lookup(ref)) return undefined;
    const number = numbers.get(ref) ?? CATALOGUE + 1 + numbers.size;
    numbers.set(ref, number);
    return `${number} 0 R`;
  }

  const annots = listed.map(reference).join(' ');
  const file = fileName ? ` /F ${hexText(fileName)}` : '';
  const catalogue = `<</FDF <</Annots [${annots}]${file}>> /Type /Catalog>>`;
  const parts: Uint8Array[] = [];
  /** What comes after the parts: nearly all is text, of which bytes are made at once. */
  let text = '';
  let length = 0;
  function add(...more: (string | Uint8Array)[]) {
    for (const part of more) {
      length += part.length;
      if (typeof part === 'string') text += part;
      else {
        parts.push(latin1Bytes(text), part);
        text = '';
      }
    }
  }

  add(HEADER);
  const places = [length];
  add(`${CATALOGUE} 0 obj\n${catalogue}\nendobj\n`);
  for (const [ref, number] of numbers) {
    places.push(length);
    add(...numberedObject(`${number} 0`, context.lookup(ref) as PDFObject, reference));
  }
  // Readers may do without the table, but would have to search the file for its objects.
  const rows = places.map(place => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  const Size = places.length + 1;
  const table = `xref\n0 ${Size}\n0000000000 65535 f \n${rows}`;
  add(`${table}trailer\n<</Root ${CATALOGUE} 0 R /Size ${Size}>>\nstartxref\n${length}\n%%EOF\n`);
  return joinBytes([...parts, latin1Bytes(text)]);
}

/** As a save writes them, with what holds only in such a file. */
async function annotationsOf(
  pages: readonly Pick<PageRef, 'annotations'>[],
  binaries: Pick<Binaries, 'get'>,
  onLost: () => void,
) {
  const out = await PDFDocument.create({ updateMetadata: false });
  const { context } = out;
  const streams = createCommentStreams(out, new Map(), heldBinaries(pages, binaries));
  const tools: CommentTools = {
    out,
    fontsFor: await createFontsFor(out),
    streams,
    onLost,
    // Only a picture stands nowhere else.
    withoutLook: comment => comment.kind !== 'stamp' || !comment.image,
  };

  // The same for all: their coordinates are those of their own pages.
  const sheet = out.addPage();
  const listed: PDFRef[] = [];
  for (const [index, { annotations }] of pages.entries()) {
    for (const comment of annotations) {
      const ref = await writeNewComment(sheet, comment, tools);
      const dict = context.lookup(ref) as PDFDict;
      const notes = writeThread(sheet, { ref, dict }, comment).added;
      const name = entryAt(dict, 'NM');
      for (const note of notes) {
        // What they answer may be in another file, so it is named and not referred to.
        setEntries(context.lookup(note) as PDFDict, { IRT: name, Page: index, P: undefined, AP: undefined });
      }
      setEntries(dict, { Page: index, P: undefined });
      listed.push(ref, ...notes);
    }
  }
  return { context, listed };
}
