import { IDENTITY, type Matrix, multiplyMatrices } from '../geometry/geometry';
import { cloneDirect } from '../pdf/cloneDirect';
import { asDict, dictAt, dictOf, entriesOf, inheritedAt, numbersAt, setEntry } from '../pdf/objects';
import type { PDFContext, PDFDict, PDFPage, PDFRef } from '../pdf/pdflib';
import { isolateResources } from './resources';

/**
 * Takes patterns along where all content of a page is moved: they lie on the page itself, whatever its operators do
 * before they paint (ISO 32000-1, 8.7.3.1). Pages that shared one go on doing so.
 */
export function createPatternMover(context: PDFContext) {
  const moved = new Map<string, PDFRef>();
  return (page: PDFPage, matrix: Matrix) => {
    if (!dictAt(asDict(inheritedAt(page.node, 'Resources')), 'Pattern')?.keys().length) return;
    isolateResources(page);
    const patterns = dictAt(dictAt(page.node, 'Resources'), 'Pattern') as PDFDict;
    for (const [name, entry] of entriesOf(patterns)) {
      const pattern = context.lookup(entry);
      if (!pattern || !dictOf(pattern)) continue;
      const key = `${entry} ${matrix}`;
      let ref = moved.get(key);
      if (!ref) {
        const copy = cloneDirect(pattern, context);
        const own = numbersAt(dictOf(pattern), 'Matrix') ?? [];
        const isWhole = own.length === 6 && !own.includes(undefined);
        const before = isWhole ? (own as unknown as Matrix) : IDENTITY;
        setEntry(dictOf(copy) as PDFDict, 'Matrix', multiplyMatrices(before, matrix));
        ref = context.register(copy);
        moved.set(key, ref);
      }
      setEntry(patterns, name, ref);
    }
  };
}
