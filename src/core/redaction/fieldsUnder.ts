import { isCovered } from '../comments/commentsLeft';
import type { FileForm, FormWidget } from '../forms/formWidget';
import type { Rect } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFDocument } from '../pdf/pdflib';
import { readForeignRedactions } from './readForeignRedactions';
import { beyondEdges } from './redactedAreas';

/** The names of the fields that have a place under one of the zones; `view` is what is seen of their page. */
export function fieldsUnder(widgets: readonly Pick<FormWidget, 'name' | 'rect'>[], zones: readonly Rect[], view: Rect) {
  const areas = beyondEdges(zones, view);
  return widgets.flatMap(({ name, rect }) => (isCovered(rect, areas) ? name : []));
}

/** Those that lie under marks for redaction in a file, where nobody has applied them yet. */
export const fieldsMarked = (doc: PDFDocument, { widgets }: FileForm) =>
  [...widgets].flatMap(([index, own]) => {
    const page = doc.getPage(index);
    const marks = readForeignRedactions(page);
    return marks.length
      ? fieldsUnder(
          own,
          marks.flatMap(({ rects }) => rects),
          visibleBox(page),
        )
      : [];
  });
