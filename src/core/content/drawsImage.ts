import { asDict, dictAt, inheritedAt, nameAt, streamAt } from '../pdf/objects';
import type { PDFPage, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streamBytes';
import { isName } from './operands';
import { pageContentBytes } from './pageContent';
import { parseContent } from './parseContent';

/** Longer content is a drawing, and takes long to read: that of a scan is a line or two. */
const LONGEST_CONTENT = 1 << 20;

/** Whether a page shows a picture, by itself or in a form. */
export const drawsImage = (page: PDFPage) => !drawnImages(page).next().done;

/** The pictures that a page shows; undefined for each that stands in its content. */
export function* drawnImages(page: PDFPage): Generator<PDFStream | undefined, void> {
  const seen = new Set<PDFStream>();
  const waiting = [
    { data: pageContentBytes(page, undefined, () => {}), resources: asDict(inheritedAt(page.node, 'Resources')) },
  ];
  for (const { data, resources } of waiting) {
    for (const { op, args } of data.length > LONGEST_CONTENT ? [] : parseContent(data)) {
      if (op === 'BI') yield undefined;
      const name = args.at(-1);
      const drawn = op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
      if (!drawn || seen.has(drawn)) continue;
      seen.add(drawn);
      if (nameAt(drawn.dict, 'Subtype') === 'Image') yield drawn;
      else
        waiting.push({
          data: readableBytes(drawn) ?? new Uint8Array(),
          resources: dictAt(drawn.dict, 'Resources') ?? resources,
        });
    }
  }
}
