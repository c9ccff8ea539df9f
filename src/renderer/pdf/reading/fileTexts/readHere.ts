// The texts of a file with large pictures: copying it for workers would take longer than reading its pages here.
import { pageContentStreams } from '../../../../core/content/pageContent';
import { asDict, asStream, dictAt, entriesOf, inheritedAt, nameAt } from '../../../../core/pdf/objects';
import type { PDFPage } from '../../../../core/pdf/pdflib';
import { createPauses } from '../../drawing/inTurn';
import type { DocumentSource } from '../../opening/source';
import { nextTask } from '../../workers/nextTask';
import type { Wanted } from './readTexts';
import { packedText } from './textReader';

/** As they are packed: what is longer would hold up the page, and is left to the engine. */
const MOST_BYTES = 32 * 1024;

export async function readHere({ editable, pdf }: DocumentSource, wanted: Wanted[]) {
  const doc = await editable;
  const pages = doc.getPageCount() === pdf.numPages ? doc.getPages() : [];
  const pause = createPauses(nextTask);
  for (let next = wanted.shift(); next; next = wanted.shift()) {
    const page = pages[next.pageIndex];
    next.take(page && isShort(page) ? packedText(page) : null);
    await pause();
  }
}

function isShort(page: PDFPage) {
  const drawn = entriesOf(dictAt(asDict(inheritedAt(page.node, 'Resources')), 'XObject'));
  const forms = drawn
    .flatMap(([, object]) => asStream(object) ?? [])
    .filter(({ dict }) => nameAt(dict, 'Subtype') !== 'Image');
  const bytes = [...pageContentStreams(page), ...forms].reduce((sum, stream) => sum + stream.getContentsSize(), 0);
  return bytes < MOST_BYTES;
}
