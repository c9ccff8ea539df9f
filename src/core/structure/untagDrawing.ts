import { parseContent } from '../content/parseContent';
import { asDict, asStream, deleteEntries, dictAt, entriesOf, nameAt } from '../pdf/objects';
import { type PDFContext, PDFRef } from '../pdf/pdflib';
import { packedAnew } from '../pdf/streams/packedAnew';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1 } from '../pdf/strings';

const NUMBER = /\/MCID\s*\d+/;
const SPACE = 32;

/**
 * Takes the numbers of tagged content out of a form that came from another document, and out of those that it draws: on
 * their new page the same numbers are those of other texts, and some readers would read out the wrong ones.
 */
export async function untagDrawing(context: PDFContext, form: PDFRef, seen = new Set<PDFRef>()) {
  const stream = asStream(context.lookup(form));
  if (!stream || nameAt(stream.dict, 'Subtype') !== 'Form' || seen.has(form)) return;
  seen.add(form);
  deleteEntries(stream.dict, 'StructParent', 'StructParents');
  const resources = dictAt(stream.dict, 'Resources');
  for (const [, marks] of entriesOf(dictAt(resources, 'Properties'))) deleteEntries(asDict(marks), 'MCID');
  const data = readableBytes(stream);
  const untagged = data && withoutNumbers(data);
  if (untagged) context.assign(form, await packedAnew(stream, untagged));
  for (const drawn of dictAt(resources, 'XObject')?.values() ?? [])
    if (drawn instanceof PDFRef) await untagDrawing(context, drawn, seen);
}

function withoutNumbers(data: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  if (!NUMBER.test(latin1(data))) return undefined;
  const untagged = data.slice();
  for (const { op, start, end } of parseContent(data)) {
    const number = (op === 'BDC' || op === 'DP') && NUMBER.exec(latin1(data.subarray(start, end)));
    if (number) untagged.fill(SPACE, start + number.index, start + number.index + number[0].length);
  }
  return untagged;
}
