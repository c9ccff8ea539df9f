import type { Binaries } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { createByteList } from '../../pdf/file/byteList';
import { entriesText } from '../../pdf/file/literalText';
import { numberedObject } from '../../pdf/file/serialise';
import { PDFDocument, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import { latin1Bytes } from '../../pdf/strings';
import { hexText } from '../../pdf/textString';
import { createFontsFor } from '../../systemFonts/fontsFor';
import { appearanceRect } from '../file/appearance';
import { createCommentStreams } from '../file/commentStreams';
import { heldBinaries } from '../file/heldBinaries';
import { type CommentTools, newAnnotation } from '../file/writeComment';
import { newNotes } from '../file/writeThread';
import { leadersAmong } from '../proposals';
import { textAround } from './fdfAnnotation';

const HEADER = latin1Bytes('%FDF-1.2\n%\xe2\xe3\xcf\xd3\n');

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
  const out = await PDFDocument.create({ updateMetadata: false });
  const { context } = out;
  const tools: CommentTools = {
    out,
    fontsFor: await createFontsFor(out),
    streams: createCommentStreams(out, new Map(), heldBinaries(pages, binaries)),
    onLost,
    // Of all looks, only a picture stands nowhere else.
    withoutLook: comment => comment.kind !== 'stamp' || !comment.image,
  };

  const listed = pages.flatMap(({ annotations }, page) => {
    const leaders = leadersAmong(annotations);
    // What the notes answer may be in another file, so it is named and not referred to.
    return annotations.map(comment => {
      const notes = newNotes(comment, hexText(comment.id), () => appearanceRect(comment));
      return { page, comment, notes, leader: leaders.get(comment) };
    });
  });
  const count = listed.reduce((count, { notes }) => count + 1 + notes.length, 0);
  const file = createByteList();
  /** Where each object begins. */
  const places: number[] = [];
  function begin() {
    places.push(file.length);
    file.add(`${places.length} 0 obj\n`);
  }
  const others = new Map<PDFRef, number>();
  /** What annotations lead to comes after them, in the order in which it is met. */
  function reference(ref: PDFRef) {
    if (!context.lookup(ref)) return undefined;
    const number = others.get(ref) ?? 2 + count + others.size;
    others.set(ref, number);
    return `${number} 0 R`;
  }

  file.add(HEADER);
  begin();
  const annots = Array.from({ length: count }, (_, index) => `${index + 2} 0 R`).join(' ');
  const name = fileName ? ` /F ${hexText(fileName)}` : '';
  file.add(`<</FDF <</Annots [${annots}]${name}>> /Type /Catalog>>\nendobj\n`);
  for (const { page, comment, notes, leader } of listed) {
    // As a save writes them, with what holds only in such a file.
    const { entries, copy } = await newAnnotation(comment, tools);
    begin();
    const grouped = leader ? { ...entries, IRT: hexText(leader.id), RT: 'Group' } : entries;
    const [start, end] = textAround(grouped, page, reference);
    file.add(start);
    file.addHex(copy);
    file.add(end);
    for (const note of notes) {
      begin();
      file.add(`<<${entriesText(note, reference)}/Page ${page}>>\nendobj\n`);
    }
  }
  for (const [ref, number] of others) {
    places.push(file.length);
    file.add(...numberedObject(`${number} 0`, context.lookup(ref) as PDFObject, reference));
  }
  // Readers may do without the table, but would have to search the file for its objects.
  const table = file.length;
  const rows = places.map(place => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  const Size = places.length + 1;
  file.add(`xref\n0 ${Size}\n0000000000 65535 f \n${rows}`);
  file.add(`trailer\n<</Root 1 0 R /Size ${Size}>>\nstartxref\n${table}\n%%EOF\n`);
  return file.join();
}
