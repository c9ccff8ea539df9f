import { paintsSomething } from '../comments/file/hasLook';
import { type PlacedLook, paintLooks } from '../content/annotationDrawings';
import { createDrawAround } from '../content/drawAround';
import { isolateResources } from '../content/resources';
import type { PageAnnotation } from '../pdf/annotations';
import { asStream, ensureDict, nameAt, numberAt } from '../pdf/objects';
import type { PDFDocument, PDFPage, PDFRef } from '../pdf/pdflib';
import { type DrawnTag, pageMcids } from '../structure/tagChanges';
import { spokenField } from './spokenField';

export interface LookOnPage extends PageAnnotation {
  look: PlacedLook;
}

/** Of other comments, the page shows no word that a reader for the blind could say. */
const SPOKEN = ['Widget', 'FreeText', 'Stamp'];

/** Gives a function that draws annotations into their page, and tells by their references how they are tagged there. */
export function createAnnotationDrawing(doc: PDFDocument, hasTags: boolean) {
  const around = createDrawAround(doc.context);

  return async (page: PDFPage, annotations: readonly LookOnPage[]): Promise<[PDFRef, DrawnTag][]> => {
    // A form has hundreds of empty fields.
    const drawn = annotations.filter(({ look }) => {
      const form = asStream(doc.context.lookup(look.form));
      return form && paintsSomething(form);
    });
    if (drawn.length === 0) return [];
    isolateResources(page);
    const resources = ensureDict(page.node, 'Resources');
    const tags: [PDFRef, DrawnTag][] = [];
    let last = hasTags ? Math.max(-1, ...pageMcids(page)) : -1;
    const operators = drawn.map(({ ref, dict, look }) => {
      const painted = paintLooks([look], resources).join('\n');
      if (!hasTags) return painted;
      const isSpoken = numberAt(dict, 'StructParent') !== undefined && SPOKEN.includes(nameAt(dict, 'Subtype') ?? '');
      if (!ref || !isSpoken) return `/Artifact BMC ${painted} EMC`;
      tags.push([ref, { page: page.ref, mcid: ++last, attributes: spokenField(dict) }]);
      return `/Span <</MCID ${last}>> BDC ${painted} EMC`;
    });
    await around.over(page, operators.join('\n'));
    return tags;
  };
}
