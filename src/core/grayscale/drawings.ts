import { appearancesOn, contentOf, DRAWING } from '../content/resources';
import { asDict, dictAt, entriesOf, inheritedAt } from '../pdf/objects';
import type { PDFDict, PDFObject, PDFPage, PDFStream } from '../pdf/pdflib';

/** All that pages draw with, and what is drawn beside their own contents, each with its resources. */
export function drawingsOn(pages: readonly PDFPage[]) {
  const resources = new Set<PDFDict>();
  const streams = new Map<PDFStream, PDFDict | undefined>();

  function enter(object: PDFObject | undefined, around: PDFDict | undefined) {
    const content = contentOf(object);
    const own = dictAt(content?.holder, 'Resources');
    if (own) resources.add(own);
    for (const stream of content?.streams ?? []) if (!streams.has(stream)) streams.set(stream, own ?? around);
  }

  for (const page of pages) {
    const own = asDict(inheritedAt(page.node, 'Resources'));
    if (own) resources.add(own);
    for (const look of appearancesOn(page)) enter(look, own);
  }
  // A set's loop also goes through what is added meanwhile.
  for (const dict of resources)
    for (const kind of DRAWING) for (const [, object] of entriesOf(dictAt(dict, kind))) enter(object, dict);
  return { resources, streams };
}
