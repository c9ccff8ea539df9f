import { pruneResources } from '../content/resources';
import { annotations } from '../pdf/annotations';
import { refsFrom } from '../pdf/cleanup';
import { entryAt, inheritedAt } from '../pdf/objects';
import type { PDFDocument, PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';

/**
 * Pages often share their resources: one that draws no part of what was redacted may still bring it along. `undrawn` is
 * what redacted pages have ceased to draw. As soon as a page is found that draws it, it may stay.
 */
export function dropUndrawn(out: PDFDocument, undrawn: ReadonlySet<PDFRef>) {
  const left = new Set(undrawn);
  /** Most pages share their resources. */
  const known = new Map<PDFObject, readonly PDFRef[]>();
  function undrawnFrom(object: PDFObject) {
    const refs = known.get(object) ?? [...refsFrom(out.context, [object])].filter(ref => undrawn.has(ref));
    known.set(object, refs);
    return refs;
  }

  for (const page of out.getPages()) {
    if (left.size === 0) return;
    if (!drawnWith(page).some(object => undrawnFrom(object).some(ref => left.has(ref)))) continue;
    pruneResources([page]);
    for (const ref of refsFrom(out.context, drawnWith(page))) left.delete(ref);
  }
}

function drawnWith(page: PDFPage): PDFObject[] {
  const looks = annotations(page).flatMap(({ dict }) => [entryAt(dict, 'AP'), entryAt(dict, 'MK')]);
  return [inheritedAt(page.node, 'Resources'), ...looks].filter(object => object !== undefined);
}
